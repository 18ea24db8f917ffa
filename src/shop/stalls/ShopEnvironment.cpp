#include "shop/stalls/ShopEnvironment.h"

#include <numbers>

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "protocol/shop/CurrencyWidgets.h"
#include "ui/kit/animation/TurnPage.h"
#include "ui/kit/controls/ChosenPlate.h"

REGISTER_ENUM(ShopType, CosmeticShop, CardShop, DivudaExchangeShop);
REGISTER_RECORD(ShopEnvironmentManager::ShopSection);
REGISTER_COMPONENT(ShopEnvironmentManager);
REGISTER_COMPONENT(ShopEnvironmentScaler);
REGISTER_COMPONENT(ShopNavBtn);

namespace {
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
  if (!_shopSections.empty()) SetTransitionElements(_seen);
}

float ShopEnvironmentManager::TopOf(size_t index) const {
  const bool hasStallAbove = index >= 2 || _shopSections.front().environmentAsset;
  return std::abs(_shopSections[index].shopRoot->AnchoredPosition().y) -
         (hasStallAbove ? GetRect().Height() : 0);
}

size_t ShopEnvironmentManager::SectionAt(float scrolled) const {
  size_t reached = 0;
  while (reached + 1 < _shopSections.size() && scrolled >= TopOf(reached + 1)) ++reached;
  return reached;
}

ShopEnvironmentManager::Change ShopEnvironmentManager::ChangeAt(float scrolled) const {
  const size_t reached = SectionAt(scrolled), next = reached + 1;
  const float progress =
      next < _shopSections.size() ? 1 - (TopOf(next) - scrolled) / _transitionRange : 0;
  return progress > 0 ? Change{reached, next, progress} : Change{reached, reached};
}

void ShopEnvironmentManager::Glide(const Tween& motion, float place) {
  const size_t to = SectionAt(place);
  const Change here = ChangeAt(_content->AnchoredPosition().y);
  // Into a stall that is in view already the scroll leads by itself.
  const bool isInView = to == here.from || to == here.to;
  if (isInView && _seen.from == here.from && _seen.to == here.to) return;
  _glide = motion;
  if (_seen == Change{to, to}) return;
  for (const Ref<Object>& page : _turned) TurnPage(*page, to > _seen.from ? 1 : -1);
  ForceEnvironmentToShop(to);
  SetCurrentShop(to);
}

void ShopEnvironmentManager::EachFrame() {
  if (_shopSections.empty() || !_isOnShopPage || _glide.Running()) return;
  const Change now = ChangeAt(_content->AnchoredPosition().y);
  if (now != _seen) SetTransitionElements(now);
  if (now.progress != 0.5f) SetCurrentShop(now.progress < 0.5f ? now.from : now.to);
}

void ShopEnvironmentManager::SetTransitionElements(const Change& change) {
  _seen = change;
  const ShopSection& to = _shopSections[change.to];
  // The first section may have no stall: the next one's fades in where it stands.
  const bool fadesIn = !_shopSections[change.from].environmentAsset;
  const float alpha = !to.environmentAsset ? 0
                      : fadesIn            ? std::min(change.progress * 2.5f, 1.f)
                                           : 1;
  FadeControls(*_environmentGroup, alpha, alpha > 0.75f);
  const ShopSection& from = fadesIn ? to : _shopSections[change.from];
  const float progress = fadesIn ? 1 : change.progress;

  Dress(Outgoing, from, -progress);
  Dress(Incoming, to, 1 - progress);
  for (const Ref<Graphic>& accent : _accents) {
    accent->SetColor(Lerp(from.accentColor, to.accentColor, progress));
  }
  const auto walk = [&](Layer layer, const Rect& start, const Rect& end) {
    Rect& keeper = _characterImgs[layer]->GetRect();
    keeper.SetLocalPosition(Lerp(start.LocalPosition(), end.LocalPosition(), progress));
    keeper.SetRotation({0, 0, 6 * std::sin(progress * 6 * std::numbers::pi_v<float>)});  // waddles
  };
  walk(Outgoing, *_characterTargetPos, *_characterExitPos);
  walk(Incoming, *_characterStartPos, *_characterTargetPos);

  if (_navPlate && from.navIconHighlight && to.navIconHighlight) {
    _navPlate->Place(from.navIconHighlight->GetObject().Parent()->GetRect(),
                     to.navIconHighlight->GetObject().Parent()->GetRect(), progress);
  }
  for (const auto part : {&ShopSection::navIconHighlight, &ShopSection::infoButtonCG}) {
    for (const ShopSection& section : _shopSections) {
      const Ref<GroupFade>& group = section.*part;
      if (!group) continue;
      const float share =
          (group == from.*part ? 1 - progress : 0) + (group == to.*part ? progress : 0);
      FadeControls(*group, share, share > 0.5f);
    }
  }
}

/// `away`: 1 is beside the window on the right, -1 on the left.
void ShopEnvironmentManager::Dress(Layer layer, const ShopSection& section, float away) {
  // The stall goes on to both sides, for wide windows.
  for (Image* part : _environmentImgs[layer]->GetObject().FindAll<Image>()) {
    part->SetSprite(section.environmentAsset);
  }
  _characterImgs[layer]->SetSprite(section.shopKeepAsset);
  _shopkeepHighlights[layer]->SetColor(section.shopHighlight);
  _titleLogos[layer]->SetText(section.title);
  for (Rect* each : {_stalls[layer].Get(), &_titleLogos[layer]->GetRect()}) {
    each->SetAnchoredPosition({away * each->Width(), each->AnchoredPosition().y});
    each->GetObject().SetActive(std::abs(away) < 1);
  }
}

void ShopEnvironmentManager::SetCurrentShop(size_t section) {
  const ShopType shop = _shopSections[section].Shop;
  if (std::exchange(_currentShop, shop) != shop) UpdateCurrencyWidgetsVisibility();
}

void ShopEnvironmentManager::UpdateCurrencyWidgetsVisibility() {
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
  const float share = _mappedScrollDistance > 0
                          ? std::clamp(scrolled / _mappedScrollDistance, 0.f, 1.f)
                          : float(scrolled > 0);
  _environment->SetSize(Axis::Vertical, Lerp(_maxHeight, _minHeight, share));
  if (_tutorialButton) _tutorialButton->SetAlpha(std::max(1 - 2 * share, 0.f));
  if (_leftTutorialButton) _leftTutorialButton->SetAlpha(std::max(2 * share - 1, 0.f));
}

void ShopNavBtn::ScrollToTarget() {
  Rect& content = *_scrollRect->Content();
  const float farthest = std::max(content.Height() - _scrollRect->Viewport().Height(), 0.f);
  const float place =
      std::clamp(std::abs(_targetSection->AnchoredPosition().y) - _headerOffset, 0.f, farthest);
  // Another tab's glide ends first, and with it its hold on the page.
  StopTweens(*_scrollRect);
  _scrollRect->StopMovement();
  _scrollRect->SetVertical(false);
  FindAbove<ShopEnvironmentManager>()->Glide(
      MoveTo(content, {content.AnchoredPosition().x, place}, 0.5)
          .Ease(Ease::InOutQuad)
          .Id(*_scrollRect)
          .OnEnd(this, [this] { _scrollRect->SetVertical(true); }),
      place);
}
