#pragma once

#include "engine/scene/Component.h"
#include "protocol/board/BoardCards.h"
#include "protocol/board/CardAbilityAnimations.h"
#include "protocol/match/PlayerActions.h"

class Animator;
class Button;
class CardViewBoard;
class SpineCardDataObserver;
struct EndProTapEmote;
struct EndTapEmote;

/// Whether the player plays, and has unlocked this pro's answer to a tap.
bool CanProTapEmote(const Component& context, int32_t proId);

/// A small balloon on somebody who knows a trick. It pops at a tap, and is back when the trick is
/// over. Its look is `Match/Emotes/TapButton`.
class TapEmoteButton : public Component {
 public:
  virtual void OnClick() {}
  void Hide();

 protected:
  void Enter();
  void Press();
  bool IsPressed() const;
  void ReEnter();

 private:
  // Set in the template.
  Ref<Animator> _animator;
  Ref<Button> _button;

  BOOST_DESCRIBE_CLASS(TapEmoteButton, (Component), (OnClick), (), (_animator, _button))
};

/// On a friend in the house: both players see the trick. It goes when he leaves the room, or
/// changes sides.
class TapEmoteButtonBoardView : public TapEmoteButton {
 public:
  void SetCardViewBoard(CardViewBoard& view);
  void OnClick() override;
  void Created() override;
  void Started() override;

 private:
  void OnEnd(const EndTapEmote& event);
  void OnConnection();
  void OnMoved(const MoveCardCommand& command) { HideIfOf(command.card_id); }
  void OnRemoved(const RemoveCardCommand& command) { HideIfOf(command.card_id); }
  void OnDestroyed(const DestroyCardCommand& command) { HideIfOf(command.card_id); }
  void OnHacked(const AnimateChangeOwnerOfCardCommand& command) {
    HideIfOf(command.card_id_affected);
  }
  void HideIfOf(int32_t cardId);

  Ref<CardViewBoard> _cardViewBoard;

  BOOST_DESCRIBE_CLASS(TapEmoteButtonBoardView, (TapEmoteButton), (), (), ())
};

/// On a character outside of a match.
class TapEmoteButtonSpineCharacter : public TapEmoteButton {
 public:
  void OnClick() override;
  void Started() override { Enter(); }

 private:
  // Set in the template.
  Ref<SpineCardDataObserver> _spineCharacter = MayBeMissing;

  BOOST_DESCRIBE_CLASS(TapEmoteButtonSpineCharacter, (TapEmoteButton), (), (), (_spineCharacter))
};

/// On the player's portrait.
class TapEmoteButtonPro : public TapEmoteButton {
 public:
  void OnClick() override;
  void Created() override;
  void Enabled() override;
  void Started() override;

 private:
  void OnEnd(const EndProTapEmote& event);
  void BeReady();

  bool _shouldBeVisible = false;

  BOOST_DESCRIBE_CLASS(TapEmoteButtonPro, (TapEmoteButton), (), (), ())
};
