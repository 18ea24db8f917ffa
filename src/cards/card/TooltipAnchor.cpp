/*
 * Places a large card above or below a small one and hangs its column of explanations at one side.
 * Place works in the local units of the bounds and converts to the world only at the end. Both
 * components call it after the frame with the bounds they took in AddTooltip, so the card follows
 * the small one as that moves, turns or scales.
 */
#include "cards/card/TooltipAnchor.h"

#include <cmath>
#include <numbers>

#include "cards/card/CardExpandedView.h"
#include "engine/reflect/Register.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/UiRoot.h"
#include "ui/kit/UI.h"
#include "ui/kit/layout/SafeArea.h"

REGISTER_COMPONENT(TooltipAnchor);
REGISTER_COMPONENT(CardTooltipManager);

namespace {
/// What doesn't fit at all keeps its low end in sight.
float Within(float value, float low, float high) {
  // With low 10 and high 4, a value of 5 first becomes 4 and then 10, so low wins.
  return std::max(low, std::min(value, high));
}

void HangColumn(LayoutGroup& column, bool onRight) {
  const Vec2 corner{onRight ? 1.f : 0.f, 1};
  column.GetRect().SetAnchors(corner, corner);
  // The pivot mirrors the corner: at the right, the column's upper left corner meets the upper
  // right one of its parent.
  column.GetRect().SetPivot({1 - corner.x, 1});
  column.GetRect().SetAnchoredPosition({});
  column.SetAlignment(onRight ? Alignment::UpperLeft : Alignment::UpperRight);
}
}  // namespace

Rect* TooltipPlacement::FindScreen() const {
  const UiRoot* root = UI::GetTopmostCanvas(*this);
  return root ? &root->GetRect() : nullptr;
}

// All lengths are in the units of the bounds.
void TooltipPlacement::Place(Rect& card, LayoutGroup& column, const Rect& bounds) const {
  const Box room = bounds.LocalBox();
  const Vec2 size = card.Size();
  const Vec3 top = bounds.ToLocal(_topRoot->WorldPosition());
  const Vec3 bottom = bounds.ToLocal(_bottomRoot->WorldPosition());
  const float above = room.Top() - (top.y + size.y);
  const float below = bottom.y - size.y - room.y;
  // If neither side fits, the smaller overlap wins: -20 above and -50 below still means above.
  const bool onTop = above > 0 || above > below;
  Rect& root = onTop ? *_topRoot : *_bottomRoot;
  Vec3 place = onTop ? top : bottom;

  const float half = size.x / 2;
  const float atRight = room.Right() - (place.x + half);
  const bool onRight = atRight > column.GetRect().Width() || atRight > place.x - half - room.x;
  HangColumn(column, onRight);

  const Object& boxes = column.GetObject();
  // An inactive or empty column takes no room.
  const bool hasBoxes = boxes.IsActiveInHierarchy() && boxes.ChildCount() > 0;
  const float taken = hasBoxes ? column.GetRect().Width() : 0;
  const float length = std::max(size.y, hasBoxes ? column.GetRect().Height() : 0);
  const float margin = _boundsPadding.x + half;
  // With a room from 0 to 1000, padding 20, half 150 and a column of 200 at the right, x stays
  // between 170 and 630.
  place.x = Within(place.x, room.x + margin + (onRight ? 0 : taken),
                   room.Right() - margin - (onRight ? taken : 0));
  // On a low screen it covers the small card rather than leave the screen. The boxes hang from its
  // upper edge, and may reach below it.
  place.y = onTop ? std::min(std::max(place.y, room.y + length - size.y), room.Top() - size.y)
                  : std::max(place.y, room.y + length);

  if (card.GetObject().Parent() != &root.GetObject()) card.GetObject().SetParent(&root.GetObject());
  card.SetPivot({0.5f, onTop ? 0.f : 1.f});
  // The x axis of the bounds, as the root sees it, undoes the root's own turn and scale: under a
  // root at half size its length is 2, and so is the card's scale.
  const Vec3 across = root.ToWorld().Inverse().Direction(bounds.ToWorld().x);
  if (const float scale = across.Length(); scale != 0) {
    card.SetScale(scale);
    card.SetRotation({0, 0, std::atan2(across.y, across.x) * 180 / std::numbers::pi_v<float>});
    card.SetWorldPosition(bounds.ToWorld(place));
  }
}

void TooltipAnchor::AddTooltip(CardExpandedView& view) {
  _expandedView = view;
  _tooltipBounds = FindScreen();
  if (const auto* safe = FindAbove<SafeArea>()) _tooltipBounds = safe->GetRect();
  AfterFrame();
}

void TooltipAnchor::AfterFrame() {
  if (!_expandedView || !_tooltipBounds) return;
  Place(_expandedView->GetRect(), _expandedView->JargonLayoutGroup(), *_tooltipBounds);
}

bool CardTooltipManager::AddTooltip(Rect* expandedCard) {
  if (HasTooltip() || !expandedCard || !_active) return false;
  _expandedCard = expandedCard;
  expandedCard->GetObject().SetParent(&_topRoot->GetObject());
  expandedCard->SetAnchoredPosition({});
  expandedCard->GetObject().SetActive(true);
  _tooltipBounds = FindScreen();
  if (const auto* safe = _tooltipBounds ? _tooltipBounds->Find<SafeArea>() : nullptr) {
    _tooltipBounds = safe->GetRect();
  }
  return true;
}

bool CardTooltipManager::HasTooltip() const {
  // Place may move the card to either root, so both count. Once its owner takes it elsewhere, a
  // new one is accepted without any reset.
  return _topRoot->GetObject().ChildCount() + _bottomRoot->GetObject().ChildCount() > 0;
}

void CardTooltipManager::AfterFrame() {
  if (_tooltipBounds && _expandedCard && HasTooltip()) {
    Place(*_expandedCard, *_jargonLayoutGroup, *_tooltipBounds);
  }
}
