#pragma once

#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"

class SpineCharacter;

/// Keeps the friend of a card in the hand loaded in its skin, unseen, so that it is there at once
/// when the card is held large.
class FriendAtHand : public DataObserver<CardDataElement> {
  void UpdateState() override;

  Ref<SpineCharacter> _character = MayBeMissing;
  std::pair<std::string, int32_t> _kept;  // its name and skin

  BOOST_DESCRIBE_CLASS(FriendAtHand, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _character))
};
