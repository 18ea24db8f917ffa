#pragma once

#include <vector>

#include "core/ServiceLocator.h"
#include "protocol/collection/ProfessionalDbRecord.h"
#include "protocol/match/PlayerId.h"

struct SetCurrentPlayerIdCommand;
struct ShowSelectedProfessionalsCommand;

/// `P1` for everybody but `P1` itself.
PlayerId GetOpponent(PlayerId id);

/// Knows which of the match's players sits at this device, and which pros the two have chosen.
/// Views think in sides of the screen and messages in players: this is where one becomes the other.
class Player : public Component, public IContainerService {
 public:
  void Enabled() override;

  /// From the last match that the server told about; `Null` before the first.
  PlayerId currentId = PlayerId::Null;

  /// For somebody who only watches, everybody is an opponent.
  PlayerSide GetOwnerFromId(PlayerId playerId) const;
  /// Somebody who only watches sees `P0` on the player's side.
  PlayerId GetIdFromOwner(PlayerSide owner) const;

  ProfessionalDbRecord GetProfessionalRecordFromId(PlayerId id) const;
  /// The colour of a player's pro. When both have the same pro, the opponent wears the away
  /// colours.
  Color GetColor(PlayerId id, bool primary) const;
  static bool ShouldOwnerUseHomeColors(PlayerSide owner, const ProfessionalDbRecord& playerPro,
                                       const ProfessionalDbRecord& opponentPro) {
    return owner != PlayerSide::Opponent || playerPro.id != opponentPro.id;
  }

 private:
  void SetCurrentId(const SetCurrentPlayerIdCommand& command);
  void OnShowSelectedProfessionals(const ShowSelectedProfessionalsCommand& command);

  std::vector<ProfessionalDbRecord> _selectedProRecords;  // P0's and P1's
};
