#pragma once

#include <string>
#include <vector>

#include "cards/character/LayerRoots.h"
#include "core/ServiceLocator.h"
#include "data/cards/AbilityFxFallbackSettings.h"
#include "engine/assets/Assets.h"
#include "engine/scene/Template.h"
#include "protocol/collection/CardDbRecord.h"

class CardSlot;

/// Shows who does what to whom: something flies from the card to the room, and bursts there. Of all
/// that could stand for an ability it takes the most special one: the skin's, the card's, the
/// class's or everybody's, chosen separately for the effect, its first sound and its hit.
///
/// An effect is a template "VFX/Ability/NAME". A child with a `Projectile` flies; every other child
/// is switched off there, begins at the hit, and removes itself. `ClassTinted` parts get the colour
/// of the card's class.
class AbilityEffects : public Component,
                       public IContainerService,
                       public NonAddableContainerService {
 public:
  struct Use {
    CardDbRecord card;
    std::string ability;
    std::string trigger;
    std::string skin;
    std::string skinSet;
    Vec3 from, to;
    Ref<CardSlot> room;  ///< whose friend is hit, if any
    Seconds duration = 0;
  };

  /// Fetches all effects of the board, so that none is late when it is first needed.
  void Created() override;
  void Disabled() override;

  /// The first names of the search can be passed over.
  void Play(const Use& use, size_t startAtIndex = 0);
  void PlayAbilityVFXAtPath(const std::string& path, const Use& use, const std::string& hitSound);

 private:
  void Launch(const Template<>& effect, const Use& use, const std::string& hitSound);
  /// A layer of the friend in the room if the part asks for one, else this.
  Object& PlaceFor(const Object& part, const CardSlot* room) const;

  // Set in the template.
  AbilityFxFallbackSettings _abilityFxFallbackSettings;

  std::vector<AssetHandle<TemplateFile>> _atHand;

  BOOST_DESCRIBE_CLASS(AbilityEffects, (Component), (), (), (_abilityFxFallbackSettings))
};

/// This part of an effect lies on a layer of the friend that is hit.
class CardLayerInfo : public Component {
 public:
  eLayerDepth Depth = eLayerDepth::None;

  BOOST_DESCRIBE_CLASS(CardLayerInfo, (Component), (Depth), (), ())
};

/// The graphic beside it takes the colour of the class whose ability it shows.
class ClassTinted : public Component {
  BOOST_DESCRIBE_CLASS(ClassTinted, (Component), (), (), ())
};
