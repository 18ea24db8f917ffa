#pragma once

#include "protocol/Command.h"
#include "protocol/collection/ProfessionalDbRecord.h"
#include "protocol/match/PlayerId.h"

/// Both pros of the match are known: portraits and colours follow them.
struct SetPlayerProfessionalsAndColor : ICommand {
  ProfessionalDbRecord playerPro;
  ProfessionalDbRecord opponentPro;
  bool UseAnimatedPortraits = false;

  const ProfessionalDbRecord& GetProRecord(PlayerSide owner) const {
    return owner == PlayerSide::Opponent ? opponentPro : playerPro;
  }
  /// Only the opponent changes colours, when both have the same pro.
  bool ShouldOwnerUseHomeColors(PlayerSide owner) const {
    return owner != PlayerSide::Opponent || playerPro.id != opponentPro.id;
  }
};
