#include "shop/stalls/ShopEnvironment.h"

#include <numbers>

#include "core/GameEventDispatcher.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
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
std::vector<Currency> CountersOf(ShopType shop) {
  using enum Currency;
  if (shop == ShopType::CardShop) return {Premium, WildByte, Tavo, Token};
  if (shop == ShopType::DivudaExchangeShop) return {Premium, Token};
  return {Premium};
}

/// The stall goes on to both sides, for wide windows.
void ShowStall(Image& stall, const Sprite& picture, float alpha) {
  for (Image* part : stall.GetObject().FindAll<Image>()) {
    part->SetSprite(picture);
    part->SetAlpha(alpha);
  }
}

void FadeControls(GroupFade& group, float alpha, bool takesTaps) {
  group.SetAlpha(alpha);
  group.SetBlocksTouches(takesTaps);
}
}  // namespace

void ShopEnvironmentManager::Enabled() {
  Listen(&ShopEnvironmentManager::OnTabChanged);
  if (!_shopSections.empty()) ForceEnvironmentToShop(_shopIndex.value_or(0));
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

void ShopEnvironmentManager::Glide(const Tween& motion, float place) {
  const size_t to = SectionAt(place);
  // Who is on his way arrives first, unless he is sent back.
  const bool isBack = to == _seen.from && _seen.progress < 1;
  _glide = {motion, _seen, to, to == _seen.to ? 1.f : isBack ? 0.f : 2.f};
}

void ShopEnvironmentManager::EachFrame() {
  if (_shopSections.empty() || !_isOnShopPage) return;
  const float scrolled = _content->AnchoredPosition().y;
  if (_glide.motion.Running()) {
    const auto& [motion, start, to, end] = _glide;
    // The stall and the tab answer the tap at once.
    const float left = 1 - float(motion.Time() / motion.Length());
    const float way = Lerp(end, start.progress, left * left * left);
    way <= 1 ? Blend(start.from, start.to, way) : Blend(start.to, to, way - 1);
    if (std::abs(end - way) < 0.5f) SetCurrentShop(to);
    return _shopIndex.reset();
  }
  const size_t reached = SectionAt(scrolled), next = reached + 1;
  const float progress =
      next < _shopSections.size() ? 1 - (TopOf(next) - scrolled) / _transitionRange : 0;
  if (progress > 0) {
    if (_shopIndex || std::abs(progress - _prevP) > 1e-6f) SetTransitionElements(next, progress);
    if (progress != 0.5f) SetCurrentShop(progress < 0.5f ? reached : next);
    _prevP = progress;
    return _shopIndex.reset();
  }
  if (_shopIndex != reached) SetTransitionElements(std::max<size_t>(reached, 1), reached > 0);
  _shopIndex = reached;
  SetCurrentShop(reached);
}

void ShopEnvironmentManager::SetTransitionElements(size_t incoming, float progress) {
  if (_shopSections[incoming - 1].environmentAsset) return Blend(incoming - 1, incoming, progress);
  const float alpha = std::clamp(progress * 2.5f, 0.f, 1.f);
  FadeControls(*_environmentGroup, alpha, alpha > 0.75f);
  ForceEnvironmentToShop(incoming);
}

void ShopEnvironmentManager::ForceEnvironmentToShop(size_t index) {
  Blend(index, index, 1);
}

void ShopEnvironmentManager::Blend(size_t before, size_t after, float progress) {
  if (progress <= 0) return ForceEnvironmentToShop(before);
  _seen = {before, after, progress};
  const ShopSection &from = _shopSections[before], &to = _shopSections[after];
  Dress(Outgoing, from, 1 - progress);
  Dress(Incoming, to, progress);
  // The old stall stays whole behind the new one: nothing shines through.
  ShowStall(*_environmentImgs[Outgoing], from.environmentAsset, progress < 1);
  ShowStall(*_environmentImgs[Incoming], to.environmentAsset, progress);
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
  // So do their names on the sign: where the page comes to rest, none is written over the other.
  for (const Layer layer : {Outgoing, Incoming}) {
    Rect& name = _titleLogos[layer]->GetRect();
    const float away = (layer == Incoming) - progress;
    name.SetAnchoredPosition({away * name.Width(), name.AnchoredPosition().y});
  }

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

void ShopEnvironmentManager::Dress(Layer layer, const ShopSection& section, float alpha) {
  _characterImgs[layer]->SetSprite(section.shopKeepAsset);
  _characterImgs[layer]->SetAlpha(alpha);
  _shopkeepHighlights[layer]->SetColor(section.shopHighlight * Color().WithAlpha(alpha));
  _titleLogos[layer]->SetText(section.title);
  _titleLogos[layer]->SetAlpha(alpha);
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
