#pragma once

#include "engine/ui/touch/Pointer.h"

class SpineCharacter;

/// Loads the friend of a card in the hand, unseen and in its skin, while a finger lies on the card:
/// so it is there when the finger stays and the card is held large. Six skins loaded all the time
/// would take 150 MB.
class FriendAtHand : public Component, public PressHandler {
 public:
  void OnPointerDown(PointerEvent& event) override;
  void OnPointerUp(PointerEvent& event) override;

 private:
  // Set in the template.
  Ref<SpineCharacter> _character;

  BOOST_DESCRIBE_CLASS(FriendAtHand, (Component), (), (), (_character))
};
