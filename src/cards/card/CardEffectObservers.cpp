/*
 * Turns changes in a card's data into materials, class effects, animations and particles. An
 * observer reads the element it is bound to, and some also look up the CardDataElement of the same
 * subject to learn which card or type it is. Looped effects sit in an EffectSlot that is shown or
 * cleared, while the cost, the foil and the skin need remembered state to tell a change from a
 * first value.
 */
#include "cards/card/CardEffectObservers.h"

#include "data/cards/CardUtilities.h"
#include "data/cards/ColorPalette.h"
#include "engine/draw/Material.h"
#include "engine/motion/Particles.h"
#include "engine/motion/Skeleton.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"

REGISTER_COMPONENT(CardCostAnimator);
REGISTER_COMPONENT(CardTreatmentObserver);
REGISTER_COMPONENT(SuperPowerTreatmentObserver);
REGISTER_COMPONENT(SuperPowerAddVFX);
REGISTER_COMPONENT(SuperpowerMatchHandObserver);
REGISTER_COMPONENT(CardBreadcrumbVFXObserver);
REGISTER_COMPONENT(SkinChangeParticleObserver);

namespace {
constexpr int kFinestLevel = 3;
constexpr float kDrawnHeight = 100;

// The name of the effect is built from the class, so a new class needs an effect of that name. Nil
// is how callers ask for no effect.
void ShowClassEffect(EffectSlot& slot, Component& owner, Object* container, CardClass cardClass) {
  if (!container || cardClass == CardClassNil) return slot.Clear();
  slot.Show(owner, *container, "VFX_LV3Card_" + CardUtilities::GetNameFromCardClass(cardClass),
            [](Object& effect) { effect.SetActive(true); });
}
}  // namespace

void CardCostAnimator::UpdateState() {
  const auto shown = GetDataSubject()->Get<CardDataElement>();
  const auto card =
      shown ? std::pair(shown->CardTemplateID(), shown->CardData().id) : std::pair(0, 0);
  const int32_t cost = TypedData()->Value();
  // The first cost is taken anew when either id differs. For one card that starts at 5, updates to
  // 3 and then 4 both queue the wobble, since both are below 5; going back to 5 doesn't.
  if (std::exchange(_card, card) != card) _firstCost = cost;
  if (cost < _firstCost) Target(_cardCostSkeletonGraphic).Queue("reduce_in");
}

void CardTreatmentObserver::UpdateState() {
  if (_materialLevels.empty()) return;
  // Relies on the check for an empty list above, as the upper bound would be -1 otherwise. With
  // three materials a level of 3 becomes 2, and the finest look stays off.
  const int level = std::clamp(TypedData()->CardFXLevel(), 0, int(_materialLevels.size()) - 1);
  const std::shared_ptr<Material>& foil = _materialLevels[size_t(level)];
  const bool isFinest = level == kFinestLevel;

  // Must come before new materials are set. A second update at level 3 would otherwise save the
  // foil as the material to go back to, and below level 3 this would overwrite the foil of an
  // image that is in both lists.
  for (const auto& [image, material] : std::exchange(_beforeLevel3, {}))
    image->SetMaterial(material);
  if (isFinest) {
    const auto refine = [this](const Ref<Image>& image, const std::shared_ptr<Material>& material) {
      _beforeLevel3.emplace_back(image, image->GetMaterial());
      image->SetMaterial(material);
    };
    for (const auto& image : _level3BackingImages) refine(image, foil);
    for (const auto& image : _level3SupplementalImages) refine(image, _level3SupplementalMaterial);
  } else {
    for (const auto& image : _backingImages) image->SetMaterial(foil);
  }
  if (_textBacking) _textBacking->SetEnabled(isFinest);
  ShowClassEffect(_level3Effect, *this, _level3SpecialEffectContainer.Get(),
                  isFinest ? TypedData()->CardClass() : CardClassNil);
  for (const auto& image : _shadow) {
    image->OwnMaterial().SetColor("_Color", ColorPalette::ShaderLevelColor(level));
  }
}

void SuperPowerTreatmentObserver::UpdateState() {
  // One template serves all types of cards.
  const bool isSuperpower = TypedData()->CardType() == CardType::Superpower;
  ShowClassEffect(_level3Effect, *this, _level3SpecialEffectContainer.Get(),
                  isSuperpower ? TypedData()->CardClass() : CardClassNil);
}

void SuperpowerMatchHandObserver::UpdateState() {
  const auto card = GetDataSubject()->Get<CardDataElement>();
  if (card && card->CardType() != CardType::Superpower) return _effect.Clear();
  // Without a class the effect stays as it is, whereas another type of card clears it above. When
  // the subject has no card yet, the class alone decides.
  if (TypedData()->Class() == CardClassNil) return;
  _effect.Show(
      *this, Target(_vfxRoot),
      "VFX/SuperPowerVFX_Card_" + CardUtilities::GetNameFromCardClass(TypedData()->Class()),
      [this](Object& effect) { SetUp(effect); });
}

void SuperpowerMatchHandObserver::SetUp(Object& effect) {
  if (Image* image = effect.Find<Image>(Search::All); image && _showDropShadow) {
    Shadow& shadow = image->GetObject().Add<Shadow>();
    shadow.SetColor({0, 0, 0, 0.2f});
    shadow.SetDistance({1, -2});
  }
  effect.GetRect().FillParent();
  ScaleToFit();
}

void SuperpowerMatchHandObserver::ScaleToFit() {
  Object* effect = _effect.Effect();
  // A rectangle 150 high gives a scale of 1.5, and the image below gets 1 / 1.5, so that the two
  // cancel out for it. No effect or no height gives 0 and ends here, before the division.
  const float scale = effect ? effect->GetRect().Height() / kDrawnHeight : 0;
  if (scale <= 0) return;
  effect->GetRect().SetScale({scale, scale, 1});
  // The picture is stretched with the rectangle already.
  if (Image* image = effect->Find<Image>(Search::All)) {
    image->GetRect().SetScale({1 / scale, 1 / scale, 1});
  }
}

void CardBreadcrumbVFXObserver::UpdateState() {
  if (!TypedData()->Value()) return _newVFX.Clear();
  const auto card = GetDataSubject()->Get<CardDataElement>();
  // Superpowers count as powers here; without a card the effect for friends is used.
  const bool isPower = card && card->CardType() != CardType::Friend;
  _newVFX.Show(*this, Target(_container),
               isPower ? "VFX/FX_CardStateNew_Power" : "VFX/FX_CardStateNew_Friend");
}

void SkinChangeParticleObserver::UpdateState() {
  const int32_t skin = TypedData()->CosmeticID();
  // The first skin is compared with itself and plays nothing. After that, going from 7 to 9 plays
  // once, and another update with 9 is silent.
  if (std::exchange(_cachedCosmeticId, skin).value_or(skin) != skin) Target(_particles).Play();
}
