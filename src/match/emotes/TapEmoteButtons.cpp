/*
 * Drives the balloons that set off a trick. The base class passes calls on as animator triggers
 * and uses the button's interactable flag as its record of a press, while the variants decide whom
 * to ask and when to come back. A press lasts until ReEnter: on the board and for a pro that
 * follows an end event or a change of the connection, for a character the callback of its
 * animation.
 */
#include "match/emotes/TapEmoteButtons.h"

#include "cards/CardViewBoard.h"
#include "cards/character/SpineCardDataObserver.h"
#include "core/ListenToAny.h"
#include "data/emotes/EmoteService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Control.h"
#include "net/playback/Player.h"
#include "protocol/session/ConnectionEvents.h"

REGISTER_COMPONENT(TapEmoteButton);
REGISTER_COMPONENT(TapEmoteButtonBoardView);
REGISTER_COMPONENT(TapEmoteButtonSpineCharacter);
REGISTER_COMPONENT(TapEmoteButtonPro);

bool CanProTapEmote(const Component& context, int32_t proId) {
  if (context.GetService<Player>()->currentId == PlayerId::Spectator) return false;
  const auto& unlocks = context.GetService<ProfessionalDatabaseService>()->ProfessionalUnlocks();
  const auto found = unlocks.find(proId);
  return found != unlocks.end() && found->second.TapEmote;
}

void TapEmoteButton::Enter() {
  _animator->Trigger("In");
}

// Looks like a press but leaves the button interactable, so IsPressed doesn't change.
void TapEmoteButton::Hide() {
  _animator->Trigger("Pressed");
}

void TapEmoteButton::Press() {
  Hide();
  _button->SetInteractable(false);
}

bool TapEmoteButton::IsPressed() const {
  return !_button->IsInteractable();
}

void TapEmoteButton::ReEnter() {
  _animator->Trigger("ReEnter");
  _button->SetInteractable(true);
}

void TapEmoteButtonBoardView::Created() {
  Listen(&TapEmoteButtonBoardView::OnEnd);
  Listen(&TapEmoteButtonBoardView::OnMoved);
  Listen(&TapEmoteButtonBoardView::OnRemoved);
  Listen(&TapEmoteButtonBoardView::OnDestroyed);
  Listen(&TapEmoteButtonBoardView::OnHacked);
  ListenToAny<ConnectionStateChanged>(*this, &TapEmoteButtonBoardView::OnConnection);
}

void TapEmoteButtonBoardView::SetCardViewBoard(CardViewBoard& view) {
  _cardViewBoard = view;
}

void TapEmoteButtonBoardView::Started() {
  // While the trick is already playing the balloon stays away; the event of its end brings it in
  // through ReEnter.
  if (_cardViewBoard && !_cardViewBoard->AnimatingTapEmote) Enter();
}

void TapEmoteButtonBoardView::OnClick() {
  if (!_cardViewBoard) return;
  GetService<EmoteService>()->SendTapEmote(_cardViewBoard->GetCardData().id);
  Press();
}

void TapEmoteButtonBoardView::OnEnd(const EndTapEmote& event) {
  if (_cardViewBoard && event.CardInstanceId == _cardViewBoard->GetCardData().id) ReEnter();
}

/// As for a pro, the request may have been lost.
void TapEmoteButtonBoardView::OnConnection() {
  if (IsPressed() && _cardViewBoard && !_cardViewBoard->AnimatingTapEmote) ReEnter();
}

void TapEmoteButtonBoardView::HideIfOf(int32_t cardId) {
  if (_cardViewBoard && cardId == _cardViewBoard->GetCardData().id) GetObject().SetActive(false);
}

void TapEmoteButtonSpineCharacter::OnClick() {
  // The animation may outlast the button, so the callback holds a reference and checks it first.
  const auto again = [button = Ref<TapEmoteButtonSpineCharacter>(this)] {
    if (button) button->ReEnter();
  };
  // When the animation returns false the button stays as it was, ready for another tap.
  if (_spineCharacter && _spineCharacter->AnimateTapEmote(again)) Press();
}

void TapEmoteButtonPro::Created() {
  Listen(&TapEmoteButtonPro::OnEnd);
  // A request that was lost with the connection is never answered.
  ListenToAny<ConnectionStateChanged>(*this, &TapEmoteButtonPro::BeReady);
}

void TapEmoteButtonPro::Enabled() {
  // Still false at the first enabling, where Started plays the entrance instead. After a press it
  // is false too, and the balloon stays away until BeReady.
  if (_shouldBeVisible) ReEnter();
}

void TapEmoteButtonPro::Started() {
  Enter();
  _shouldBeVisible = true;
}

void TapEmoteButtonPro::OnClick() {
  GetService<EmoteService>()->SendProTapEmote();
  Press();
  _shouldBeVisible = false;
}

void TapEmoteButtonPro::OnEnd(const EndProTapEmote& event) {
  if (event.PlayerId == GetService<Player>()->currentId) BeReady();
}

void TapEmoteButtonPro::BeReady() {
  // The exchange sets the flag and returns what it was, so a second event in a row finds true and
  // doesn't play the return again.
  if (!std::exchange(_shouldBeVisible, true)) ReEnter();
}
