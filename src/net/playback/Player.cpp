/*
 * Keeps the local player's id and the chosen pros as messages report them, and answers from these
 * two which side, pro and colour belong to whom. The ids double as indices into the list of pros.
 * The id should be known before the pros are shown, because the event about them is sent once,
 * with the sides as they are then.
 */
#include "net/playback/Player.h"

#include "core/GameEventDispatcher.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/MatchPlayers.h"
#include "protocol/match/ProsAndColors.h"

namespace {
/// Whoever has no side is shown as `P0`.
PlayerId SideOf(PlayerId id) {
  return id == PlayerId::Spectator || id == PlayerId::Null ? PlayerId::P0 : id;
}
}  // namespace

PlayerId GetOpponent(PlayerId id) {
  return id == PlayerId::P1 ? PlayerId::P0 : PlayerId::P1;
}

void Player::Enabled() {
  Listen(&Player::SetCurrentId);
  Listen(&Player::OnShowSelectedProfessionals);
}

void Player::SetCurrentId(const SetCurrentPlayerIdCommand& command) {
  currentId = command.value;
}

PlayerSide Player::GetOwnerFromId(PlayerId playerId) const {
  return playerId == currentId ? PlayerSide::Player : PlayerSide::Opponent;
}

PlayerId Player::GetIdFromOwner(PlayerSide owner) const {
  // The cast relies on both enums numbering their values alike.
  if (currentId == PlayerId::Spectator) return PlayerId(owner);
  return owner == PlayerSide::Player ? currentId : GetOpponent(currentId);
}

ProfessionalDbRecord Player::GetProfessionalRecordFromId(PlayerId id) const {
  const size_t index = size_t(SideOf(id));
  // Until the pros are known the list is empty, and the test pro stands in.
  return index < _selectedProRecords.size() ? _selectedProRecords[index]
                                            : ProfessionalDbRecord::GetEditorTestPro();
}

void Player::OnShowSelectedProfessionals(const ShowSelectedProfessionalsCommand& command) {
  // Checked before anything is stored, so a short list leaves the earlier selection in place.
  if (command.selected_professionals.size() < 2) {
    throw std::invalid_argument("a match needs the pros of both players");
  }
  _selectedProRecords = command.selected_professionals;
  const PlayerId local = SideOf(currentId);
  SetPlayerProfessionalsAndColor both;
  both.playerPro = GetProfessionalRecordFromId(local);
  both.opponentPro = GetProfessionalRecordFromId(GetOpponent(local));
  both.UseAnimatedPortraits = command.UseAnimatedPortraits;
  DispatchEvent(both);
}

Color Player::GetColor(PlayerId id, bool primary) const {
  // `GetOwnerFromId` would make both players opponents for a spectator, and with the same pro both
  // would wear away colours. Here `P0` counts as local and keeps the home colours, while `P1` gets
  // the away ones.
  const bool local = id == currentId || (currentId == PlayerId::Spectator && id == PlayerId::P0);
  const ProfessionalDbRecord pro = GetProfessionalRecordFromId(id);
  const bool home = ShouldOwnerUseHomeColors(local ? PlayerSide::Player : PlayerSide::Opponent, pro,
                                             GetProfessionalRecordFromId(GetOpponent(id)));
  return pro.GetColor(home, primary);
}
