#pragma once

#include <cstdint>

#include "protocol/collection/DeckModel.h"
#include "protocol/players/PlayerContactPresence.h"
#include "protocol/players/PlayerCustomProfile.h"
#include "protocol/players/PlayerNameAndHash.h"

struct PlayerStats {
  uint32_t Wins = 0;
  uint32_t Losses = 0;
  int32_t Tavos = 0;
  int32_t Rating = 0;
  int32_t TeamBuilderWins = 0;
};

/// What a profile says besides the name.
struct PlayerDetails {
  PlayerStats Stats;
  PlayerCustomProfile CustomProfile;
  int32_t TavosToday = 0;
  int32_t SkinsCollected = 0;
  int32_t TavosAllTime = 0;
  int32_t CardsPurchased = 0;
  int32_t HighestRating = 0;
  int32_t PVPChallengeCompletions = 0;
  int32_t DailyChallengeWins = 0;
  int32_t DailyChallengeCurrentStreak = 0;
  int32_t DailyChallengeHighestStreak = 0;
  int32_t CCHighestScore = 0;
  int32_t CCCompletions = 0;
  int64_t CCFastestTime = 0;
  ::SelectedDeckInfo SelectedDeckInfo;
};

/// A player as others see them: in the contacts, on leaderboards, before and after a match.
struct PlayerInfoAndStats {
  PlayerNameAndHash NameAndHash;
  uint32_t PlayerId = 0;
  PlayerDetails Details;
  PlayerContactPresence Presence;
  bool Anonymous = false;

  /// Otherwise it stands for no player.
  bool IsValid() const { return NameAndHash.IsValid(); }
};
