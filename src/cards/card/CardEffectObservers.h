#pragma once

#include <optional>
#include <vector>

#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/effects/EffectSlot.h"

class Image;
class Particles;
class Skeleton;

// What moves and glitters on a card. Each has one effect at most, and begins anew when its view is
// given another card.

/// The coin wobbles when the card costs less than it did at first.
class CardCostAnimator : public DataObserver<IntDataElement> {
  void UpdateState() override;

  Ref<Skeleton> _cardCostSkeletonGraphic = MayBeMissing;

  std::optional<std::pair<int32_t, int32_t>> _card;  // its ids in the catalogue and in the match
  int32_t _firstCost = 0;

  BOOST_DESCRIBE_CLASS(CardCostAnimator, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _cardCostSkeletonGraphic))
};

/// A card's foil, which gets finer as the player levels it up. The last level has an effect of the
/// card's class.
class CardTreatmentObserver : public DataObserver<CardDataElement> {
  void UpdateState() override;

  /// They get the material of the level; at level 3 those below do.
  std::vector<Ref<Image>> _backingImages;
  std::vector<std::shared_ptr<Material>> _materialLevels;
  std::vector<Ref<Image>> _level3BackingImages;
  std::vector<Ref<Image>> _level3SupplementalImages;
  std::shared_ptr<Material> _level3SupplementalMaterial;
  /// Only seen at level 3.
  Ref<Image> _textBacking = MayBeMissing;
  Ref<Object> _level3SpecialEffectContainer = MayBeMissing;
  /// They get the level's colour.
  std::vector<Ref<Image>> _shadow;

  std::vector<std::pair<Ref<Image>, std::shared_ptr<Material>>> _beforeLevel3;
  EffectSlot _level3Effect;

  BOOST_DESCRIBE_CLASS(CardTreatmentObserver, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _backingImages, _materialLevels, _level3BackingImages,
                        _level3SupplementalImages, _level3SupplementalMaterial, _textBacking,
                        _level3SpecialEffectContainer, _shadow))
};

/// That effect of the class, whatever the level: superpowers always have it.
class SuperPowerTreatmentObserver : public DataObserver<CardDataElement> {
  void UpdateState() override;

  Ref<Object> _level3SpecialEffectContainer = MayBeMissing;
  EffectSlot _level3Effect;

  BOOST_DESCRIBE_CLASS(SuperPowerTreatmentObserver, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _level3SpecialEffectContainer))
};

/// The same on top of a view that has its own treatment.
class SuperPowerAddVFX : public SuperPowerTreatmentObserver {
  BOOST_DESCRIBE_CLASS(SuperPowerAddVFX, (SuperPowerTreatmentObserver), (), (), ())
};

/// A superpower in the hand has the effect of its class, drawn for a height of 100 and scaled.
class SuperpowerMatchHandObserver : public DataObserver<ClassDataElement> {
 public:
  void RectChanged() override { ScaleToFit(); }

 private:
  void UpdateState() override;
  void SetUp(Object& effect);
  void ScaleToFit();

  Ref<Object> _vfxRoot = MayBeMissing;
  bool _showDropShadow = false;

  EffectSlot _effect;

  BOOST_DESCRIBE_CLASS(SuperpowerMatchHandObserver, (DataObserver<ClassDataElement>), (), (),
                       (_dataTag, _vfxRoot, _showDropShadow))
};

/// Sparkles around a card while it is new to the player.
class CardBreadcrumbVFXObserver : public DataObserver<BoolDataElement> {
  void UpdateState() override;

  Ref<Object> _container = MayBeMissing;
  EffectSlot _newVFX;

  BOOST_DESCRIBE_CLASS(CardBreadcrumbVFXObserver, (DataObserver<BoolDataElement>), (), (),
                       (_dataTag, _container))
};

/// A puff when the card changes its skin.
class SkinChangeParticleObserver : public DataObserver<CardDataElement> {
  void UpdateState() override;

  Ref<Particles> _particles = MayBeMissing;
  std::optional<int32_t> _cachedCosmeticId;

  BOOST_DESCRIBE_CLASS(SkinChangeParticleObserver, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _particles))
};
