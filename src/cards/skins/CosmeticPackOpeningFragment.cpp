/*
 * Draws one tick of a bar from a fill image and an outline; a full tick has fill amount and alpha
 * both at 1, and a white outline. Initialize comes first, as it picks the sprite and the highlight
 * material by rarity. SetIsFull switches at once, while the animations start tweens after a delay.
 */
#include "cards/skins/CosmeticPackOpeningFragment.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"

REGISTER_RECORD(CosmeticPackOpeningFragment::RarityPips);
REGISTER_COMPONENT(CosmeticPackOpeningFragment);

namespace {
constexpr Seconds kTickChange = 0.333;
constexpr Color kFullOutline{1, 1, 1, 1};
constexpr Color kEmptyOutline{0.5f, 0.5f, 0.5f, 1};
}  // namespace

void CosmeticPackOpeningFragment::Initialize(int32_t rarity) {
  GetObject().SetActive(true);
  // A negative rarity turns into a huge size_t, so this one test covers both ends.
  if (size_t(rarity) >= _rarityGraphics.size()) return LogError("Byte rarity is outside array");
  _fragmentGraphic->SetSprite(_rarityGraphics[size_t(rarity)].fillGraphic);
  _highlightMat = _rarityGraphics[size_t(rarity)].highlightMaterial;
}

void CosmeticPackOpeningFragment::SetIsFull(bool full) {
  _fragmentGraphic->SetFillAmount(full ? 1 : 0);
  _fragmentGraphic->SetAlpha(full ? 1 : 0);
  _fragmentOutline->SetColor(full ? kFullOutline : kEmptyOutline);
}

void CosmeticPackOpeningFragment::SetHighlight(bool on) {
  _fragmentGraphic->SetMaterial(on ? _highlightMat : nullptr);
}

void CosmeticPackOpeningFragment::AnimateIn(Seconds delay) {
  MoveTo(*_animationRoot, {}, 0.5).From(Vec2{0, 27}).Ease(Ease::OutElastic).Delay(delay);
  FadeTo(*_animationRoot, 1, kTickChange).From(0.f).Delay(delay);
}

void CosmeticPackOpeningFragment::AnimateDeplete(Seconds delay) {
  FillTo(*_fragmentGraphic, 0, kTickChange).Ease(Ease::InCirc).Delay(delay);
  TintTo(*_fragmentOutline, kEmptyOutline, kTickChange).Delay(delay + 0.25);
}

void CosmeticPackOpeningFragment::AnimateFill(Seconds delay) {
  // SetIsFull(false) leaves the alpha at 0, and the growing fill would stay invisible without
  // this.
  _fragmentGraphic->SetAlpha(1);
  TintTo(*_fragmentOutline, kFullOutline, kTickChange).Delay(delay);
  FillTo(*_fragmentGraphic, 1, kTickChange).Delay(delay + 0.1);
}

void CosmeticPackOpeningFragment::AnimateFadeFill(Seconds delay) {
  // The reverse of AnimateFill: the whole shape is there from the start, and only its alpha rises.
  _fragmentGraphic->SetFillAmount(1);
  TintTo(*_fragmentOutline, kFullOutline, kTickChange).Delay(delay);
  FadeTo(*_fragmentGraphic, 1, kTickChange).From(0.f).Delay(delay + 0.1);
}
