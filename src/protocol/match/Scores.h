#pragma once

#include <cstdint>
#include <vector>

#include "protocol/Command.h"
#include "protocol/match/PlayerId.h"

/// The players' scores, and the points that fly between cards and the scoreboard.

struct SetScoreToWinCommand : ICommand {
  int32_t ScoreToWin = 0;
};

struct SetPlayerScoreCommand : ICommand {
  PlayerId player_id = PlayerId::P0;
  int32_t value = 0;
};

/// The scores at which players get their superpowers.
struct SetSuperpowerIntervalsCommand : ICommand {
  std::vector<int32_t> superpower_thresholds;
};

struct SetPlayerIsBlockedFromCollectingHeartsTodayCommand : ICommand {
  PlayerId player_id = PlayerId::P0;
  bool value = false;
};

/// Points on their way, one after the other.
struct FlightAnimData {
  int32_t count = 0;                ///< negative when the player loses them
  int32_t duration_total = 0;       ///< milliseconds, until the last one has landed
  float duration_spawning_pct = 0;  ///< the part of it in which they set off
};

/// The score that a player had before the points arrive.
struct PlayerScoreData {
  PlayerId player_id = PlayerId::P0;
  int32_t original_score = 0;
  FlightAnimData flight_anim_data;
};

/// A card activates, and players get or lose points.
struct PlayCardActivationAnimationCommandV3 : ICommand {
  int32_t card_id = 0;
  std::vector<PlayerScoreData> player_score_data;
};

/// A card gives points to a player or takes some.
struct AnimateChangeHeartsInBankAbilityCommand : ICommand {
  PlayerId player_id = PlayerId::P0;
  int32_t original_score = 0;
  int32_t card_id_causing = 0;
  FlightAnimData flight_anim_data;
};

/// One card absorbs another.
struct AnimateAbsorbAbilityCommand : ICommand {
  int32_t card_id_affected = 0;
  int32_t card_id_causing = 0;
  FlightAnimData flight_anim_data;
};
