/*
 * Picks the section of the scrolled page that is being read and turns stall, accents, tab
 * highlights and currency counters to it. Each frame the scroll position gives `_read`, `_seen`
 * moves a step towards it, and SetTransitionElements draws that state. A tab's glide sets `_read`
 * from its destination, and the scroll position has no say until the tween ends.
 * ShopEnvironmentScaler works apart from this and sizes the stall straight from the scroll offset.
 */
#include "shop/stalls/ShopEnvironment.h"

#include <numbers>

#include "core/GameEventDispatcher.h"
#include "engine/motion/Ease.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "protocol/shop/CurrencyWidgets.h"
#include "ui/kit/controls/ChosenPlate.h"

REGISTER_ENUM(ShopType, CosmeticShop, CardShop, DivudaExchangeShop);
REGISTER_RECORD(ShopEnvironmentManager::ShopSection);
REGISTER_COMPONENT(ShopEnvironmentManager);
REGISTER_COMPONENT(ShopEnvironmentScaler);
REGISTER_COMPONENT(ShopNavBtn);

namespace {
constexpr Seconds kTurnTime = 0.33;

std::vector<Currency> CountersOf(ShopType shop) {
  using enum Currency;
  if (shop == ShopType::CardShop) return {Premium, WildByte, Tavo, Token};
  if (shop == ShopType::DivudaExchangeShop) return {Premium, Token};
  return {Premium};
}

void FadeControls(GroupFade& group, float alpha, bool takesTaps) {
  group.SetAlpha(alpha);
  group.SetBlocksTouches(takesTaps);
}
}  // namespace

void ShopEnvironmentManager::Enabled() {
  Listen(&ShopEnvironmentManager::OnTabChanged);
  if (!_shopSections.empty()) ForceEnvironmentToShop(_read);
}

// A section at y -1500 below a stall 400 high gives 1100. Where the first section has no stall,
// the second is measured without the height.
float ShopEnvironmentManager::TopOf(size_t index) const {
  const bool hasStallAbove = index >= 2 || _shopSections.front().environmentAsset;
  return std::abs(_shopSections[index].shopRoot->AnchoredPosition().y) -
         (hasStallAbove ? GetRect().Height() : 0);
}

// Sections must be listed from top to bottom, as the search stops at the first one not reached.
// With a TopOf of 1100 and a range of 400, a section is read beyond 900; at exactly 900 the one
// above still is.
size_t ShopEnvironmentManager::SectionAt(float scrolled) const {
  size_t reached = 0;
  while (reached + 1 < _shopSections.size() &&
         scrolled > TopOf(reached + 1) - _transitionRange / 2) {
    ++reached;
  }
  return reached;
}

void ShopEnvironmentManager::Glide(const Tween& motion, float place) {
  _glide = motion;
  _read = SectionAt(place);
}

void ShopEnvironmentManager::EachFrame() {
  if (_shopSections.empty()) return;
  if (_isOnShopPage) {
    if (!_glide.Running()) _read = SectionAt(_content->AnchoredPosition().y);
    SetCurrentShop(_read);
  }

  Change now = _seen;
  // At either end one stall stands whole, so the pair can be replaced without a visible jump.
  // Going from 0 to 2 starts as {0, 2, 0} and runs up; going back from 2 to 1 starts as {1, 2, 1}
  // and runs down. If 1 is read halfway through {0, 2}, the goal is 0, and the turn to 1 starts
  // from there.
  const size_t shown = now.progress < 1 ? now.from : now.to;
  const bool stands = now.progress == 0 || now.progress == 1;
  if (stands && _read > shown) now = {shown, _read, 0};
  if (stands && _read < shown) now = {_read, shown, 1};
  // It turns to a third one when it has come to rest.
  const float goal = _read >= now.to ? 1 : 0;
  const float step = float(GetWorld().Time().unscaledDelta / kTurnTime);
  // Lands on the goal itself, which the exact tests for 0 and 1 need: 0.95 with a step of 0.1
  // becomes 1, not 1.05.
  now.progress = std::clamp(goal, now.progress - step, now.progress + step);
  if (now != _seen) SetTransitionElements(now);
}

void ShopEnvironmentManager::SetTransitionElements(const Change& change) {
  _seen = change;
  const ShopSection& to = _shopSections[change.to];
  const float turned = Eased(Ease::InOutQuad, change.progress);
  // The first section may have no stall: the next one's fades in where it stands.
  const bool fadesIn = !_shopSections[change.from].environmentAsset;
  const float alpha = !to.environmentAsset ? 0 : fadesIn ? std::min(turned * 2.5f, 1.f) : 1;
  FadeControls(*_environmentGroup, alpha, alpha > 0.75f);
  const ShopSection& from = fadesIn ? to : _shopSections[change.from];
  const float progress = fadesIn ? 1 : turned;

  Dress(Outgoing, from, -progress);
  Dress(Incoming, to, 1 - progress);
  for (const Ref<Graphic>& accent : _accents) {
    accent->SetColor(Lerp(from.accentColor, to.accentColor, progress));
  }
  const auto walk = [&](Layer layer, const Rect& start, const Rect& end) {
    Rect& keeper = _characterImgs[layer]->GetRect();
    keeper.SetLocalPosition(Lerp(start.LocalPosition(), end.LocalPosition(), progress));
    // Three full swings; the sine is 0 at both ends, so the keeper stands upright at rest.
    keeper.SetRotation({0, 0, 6 * std::sin(progress * 6 * std::numbers::pi_v<float>)});  // waddles
  };
  walk(Outgoing, *_characterTargetPos, *_characterExitPos);
  walk(Incoming, *_characterStartPos, *_characterTargetPos);

  const Ref<GroupFade>& chosen = _shopSections[_read].navIconHighlight;
  if (_navPlate && chosen) _navPlate->Choose(chosen->GetObject().Parent()->GetRect());
  for (const ShopSection& section : _shopSections) {
    if (const auto& highlight = section.navIconHighlight) highlight->SetAlpha(highlight == chosen);
    if (const Ref<GroupFade>& info = section.infoButtonCG) {
      // The shares are added, so a button common to both sections stays at 1 throughout.
      // Otherwise, at progress 0.3, the old one has 0.7 and takes the taps.
      const float share =
          (info == from.infoButtonCG ? 1 - progress : 0) + (info == to.infoButtonCG ? progress : 0);
      FadeControls(*info, share, share > 0.5f);
    }
  }
}

/// `away`: 1 is beside the window on the right, -1 on the left.
void ShopEnvironmentManager::Dress(Layer layer, const ShopSection& section, float away) {
  // The stall goes on to both sides, for wide windows.
  for (Image* part : _environmentImgs[layer]->GetObject().FindAll<Image>(Search::All)) {
    part->SetSprite(section.environmentAsset);
  }
  _characterImgs[layer]->SetSprite(section.shopKeepAsset);
  _shopkeepHighlights[layer]->SetColor(section.shopHighlight);
  _titleLogos[layer]->SetText(section.title);
  for (Rect* each : {_stalls[layer].Get(), &_titleLogos[layer]->GetRect()}) {
    // Each moves by its own width: with stalls 1000 wide and a progress of 0.25, the old one is at
    // -250 and the new one at 750, edge to edge.
    each->SetAnchoredPosition({away * each->Width(), each->AnchoredPosition().y});
    each->GetObject().SetActive(std::abs(away) < 1);
  }
}

void ShopEnvironmentManager::SetCurrentShop(size_t section) {
  const ShopType shop = _shopSections[section].Shop;
  // An empty `_currentShop` differs from every shop, so the first section read sends the counters.
  // Moving between sections of the same shop sends nothing.
  if (std::exchange(_currentShop, shop) != shop) UpdateCurrencyWidgetsVisibility();
}

void ShopEnvironmentManager::UpdateCurrencyWidgetsVisibility() {
  // Empty until a section has been read on the shop page. OnTabChanged has to call this itself,
  // since an unchanged `_currentShop` keeps SetCurrentShop quiet.
  if (!_currentShop) return;
  DispatchEvent(HideAllCurrencyWidgets{});
  for (const Currency currency : CountersOf(*_currentShop)) {
    DispatchEvent(
        ToggleCurrencyWidget{.IsVisible = true, .CurrencyType = currency, .Context = *this});
  }
}

void ShopEnvironmentManager::OnTabChanged(const TabChangedEvent& event) {
  _isOnShopPage = event.newPage == MenuPage::Shop;
  if (_isOnShopPage) UpdateCurrencyWidgetsVisibility();
}

void ShopEnvironmentScaler::Started() {
  _scrollReference->changed.Add(this, &ShopEnvironmentScaler::OnScroll);
}

void ShopEnvironmentScaler::OnScroll() {
  const float scrolled = _scrollReference->Content()->AnchoredPosition().y;
  // Without a distance this is a plain switch, which avoids dividing by zero. With 400, a scroll
  // of 100 gives 0.25: heights of 600 and 400 make 550, and the first button is at half alpha.
  const float share = _mappedScrollDistance > 0
                          ? std::clamp(scrolled / _mappedScrollDistance, 0.f, 1.f)
                          : float(scrolled > 0);
  _environment->SetSize(Axis::Vertical, Lerp(_maxHeight, _minHeight, share));
  if (_tutorialButton) _tutorialButton->SetAlpha(std::max(1 - 2 * share, 0.f));
  if (_leftTutorialButton) _leftTutorialButton->SetAlpha(std::max(2 * share - 1, 0.f));
}

void ShopNavBtn::ScrollToTarget() {
  Rect& content = *_scrollRect->Content();
  // Not below 0 when the content fits the viewport, because clamp needs its bounds in order.
  const float farthest = std::max(content.Height() - _scrollRect->Viewport().Height(), 0.f);
  const float place =
      std::clamp(std::abs(_targetSection->AnchoredPosition().y) - _headerOffset, 0.f, farthest);
  // Another tab's glide ends first, and with it its hold on the page.
  StopTweens(*_scrollRect);
  _scrollRect->StopMovement();
  _scrollRect->SetVertical(false);
  // The tab must have a manager above it. That gets the clamped place, so the section it chooses
  // is the one the page will really rest on, even near the end of the scroll.
  FindAbove<ShopEnvironmentManager>()->Glide(
      MoveTo(content, {content.AnchoredPosition().x, place}, 0.5)
          .Ease(Ease::InOutQuad)
          .Id(*_scrollRect)
          .OnEnd(this, [this] { _scrollRect->SetVertical(true); }),
      place);
}
