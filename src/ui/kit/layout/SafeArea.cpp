/*
 * Fit() turns the screen's safe area into the panel's anchors and then dispatches an event. The
 * other two components listen for it and work out their own offsets from the margins, which are
 * read back from those anchors. Both also adjust once when enabled, without waiting for an event.
 */
#include "ui/kit/layout/SafeArea.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Screen.h"
#include "engine/ui/UiRoot.h"

REGISTER_COMPONENT(SafeArea);
REGISTER_COMPONENT(BleedToVerticalScreenEdges);
REGISTER_COMPONENT(StandsOnScreenEdge);

namespace {
/// Whole units, so that no seam of the screen shows through. A rounding error doesn't add one.
float RoundedUp(float margin) {
  // 12.0004 stays 12, while 12.3 becomes 13.
  return std::ceil(margin - 0.001f);
}
}  // namespace

void SafeArea::Enabled() {
  Screen::Of(GetWorld()).resized.Add(this, &SafeArea::Fit);
  Fit();
}

void SafeArea::Fit() {
  const Screen& screen = Screen::Of(GetWorld());
  const Vec2 size = screen.Size();
  if (size.x <= 0 || size.y <= 0) return;  // minimised
  const Box free = screen.SafeArea();
  // Anchors are parts of the screen: with 2000 units of height and a free box from 100 to 1900
  // they run from 0.05 to 0.95.
  Panel().SetAnchors({free.x / size.x, free.y / size.y},
                     {free.Right() / size.x, free.Top() / size.y});
  Panel().SetOffsets({}, {});
  // Comes last, since listeners compute their margins from the new anchors.
  DispatchEvent(SafeAreaUpdated());
}

float SafeArea::RootHeight() const {
  const auto* root = GetObject().FindInAncestors<UiRoot>();
  return root ? root->GetRect().Height() : 0;
}

float SafeArea::GetTopMargin() const {
  return RootHeight() * (1 - Panel().AnchorMax().y);
}
float SafeArea::GetBottomMargin() const {
  return RootHeight() * Panel().AnchorMin().y;
}

void BleedToVerticalScreenEdges::Enabled() {
  Listen(&BleedToVerticalScreenEdges::OnSafeArea);
  Bleed();
}

void BleedToVerticalScreenEdges::Bleed() {
  const auto* safeArea = FindAbove<SafeArea>();
  if (!safeArea) return;
  Rect& rect = GetRect();
  Vec2 low = rect.OffsetMin(), high = rect.OffsetMax();
  // Offsets count upwards, so the top edge moves out by plus the margin and the bottom edge by
  // minus the margin.
  if (_top) high.y = RoundedUp(safeArea->GetTopMargin());
  if (_bottom) low.y = -RoundedUp(safeArea->GetBottomMargin());
  rect.SetOffsets(low, high);
}

void StandsOnScreenEdge::Enabled() {
  Listen(&StandsOnScreenEdge::OnSafeArea);
  Stand();
}

void StandsOnScreenEdge::Stand() {
  const auto* safeArea = FindAbove<SafeArea>();
  if (!safeArea) return;
  // Counted from `_place` and not from where it stands now, or repeated events would add up.
  GetRect().SetAnchoredPosition(
      {GetRect().AnchoredPosition().x, _place - RoundedUp(safeArea->GetBottomMargin())});
}
