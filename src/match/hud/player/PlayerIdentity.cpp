/*
 * Shows whose side of the screen is whose: colours graphics with the pro's colour, announces that
 * a player has passed, and hands player data to the profile view. The components work
 * independently, each picking out of the match commands what concerns its owner. Only the passed
 * text keeps state, holding back a change until the phase allows it.
 */
#include "match/hud/player/PlayerIdentity.h"

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "menu/profile/PlayerProfileDataSubject.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/MatchPlayers.h"
#include "protocol/match/ProsAndColors.h"
#include "protocol/match/Turns.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(PlayerBackgroundColor);
REGISTER_COMPONENT(SetToProColor);
REGISTER_COMPONENT(PlayerHasPassedText);
REGISTER_COMPONENT(MatchPlayerInfo);

void PlayerBackgroundColor::Enabled() {
  Listen(&PlayerBackgroundColor::OnProsAndColors);
}

// Only the hue changes: an image with an alpha of 0.3 keeps it. Empty entries in the list are
// skipped.
void PlayerBackgroundColor::OnProsAndColors(const SetPlayerProfessionalsAndColor& pros) {
  const Color color = PlayerOwner::ProColorOf(*this, pros);
  for (const Ref<Graphic>& image : _images) {
    if (image) image->SetColor(color.WithAlpha(image->Alpha()));
  }
}

void SetToProColor::Enabled() {
  Listen(&SetToProColor::OnProsAndColors);
}

void SetToProColor::OnProsAndColors(const SetPlayerProfessionalsAndColor& pros) {
  Get<Graphic>()->SetColor(PlayerOwner::ProColorOf(*this, pros, !_useAltColor));
}

void PlayerHasPassedText::Created() {
  Get<GroupFade>()->SetAlpha(0);
  Listen(&PlayerHasPassedText::OnSetPlayerHasPassedTheirTurn);
  Listen(&PlayerHasPassedText::OnSetMatchPhaseCommand);
}

void PlayerHasPassedText::OnSetPlayerHasPassedTheirTurn(
    const SetPlayerHasPassedTheirTurnCommand& command) {
  // Dropped rather than stored while the object is hidden, so it will not be made up for later.
  // Phase commands have no such check.
  if (!GetObject().IsActiveInHierarchy() || command.player_id != PlayerOwner::IdOf(*this)) return;
  _desiredPassedState = command.value;
  Evaluate();
}

// During these four phases the text is frozen. A wish that arrives meanwhile is remembered, and
// the Evaluate call here carries it out when another phase begins.
void PlayerHasPassedText::OnSetMatchPhaseCommand(const SetMatchPhaseCommand& command) {
  const std::string& phase = command.Phase;
  _canChangeState = phase != "Energize" && phase != "End" && phase != "Start" && phase != "Round";
  Evaluate();
}

// Acts only on a real change, so a repeated command does not play the fade and the sound again.
void PlayerHasPassedText::Evaluate() {
  if (!_canChangeState || _desiredPassedState == _passedState) return;
  _passedState = _desiredPassedState;
  GroupFade& fader = *Get<GroupFade>();
  StopTweens(GetObject());
  // A punch that was stopped halfway would otherwise leave the text at an odd size.
  GetRect().SetScale(1);
  if (_passedState) {
    FadeTo(fader, 1, 0.66).From(0);
    PunchScale(*this, {0.33f, 0.33f}, 1);
    GetService<AudioManagerService>()->PlaySfxGeneric("Pass Turn");
  } else {
    FadeTo(fader, 0, 0.66);
  }
}

void MatchPlayerInfo::Enabled() {
  Listen(&MatchPlayerInfo::OnSetPlayerInfoCommand);
  Listen(&MatchPlayerInfo::OnShowSelectedProfessionalsCommand);
}

void MatchPlayerInfo::OnSetPlayerInfoCommand(const SetPlayerInfoCommand& command) {
  if (command.PlayerId == PlayerOwner::IdOf(*this)) _dataSubject->SetPlayerData(command.Info);
}

// The owner's id serves as the index into the list, so an owner outside its range is ignored.
void MatchPlayerInfo::OnShowSelectedProfessionalsCommand(
    const ShowSelectedProfessionalsCommand& command) {
  const auto seat = size_t(PlayerOwner::IdOf(*this));
  if (seat >= command.PlayerStats.size()) return;
  const auto& player = command.PlayerStats[seat];
  // An entry with id 0 still counts if it says that it is valid; otherwise the data shown before
  // stays.
  const bool isNamed = player.PlayerId != 0 || player.IsValid();
  if (isNamed) _dataSubject->SetPlayerData(player);
}
