#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "engine/device/DateTime.h"
#include "protocol/Command.h"
#include "protocol/progression/Reward.h"
#include "protocol/shop/Currency.h"

struct EntryCost {
  Currency Type = Currency::Unknown;
  uint32_t Amount = 0;
};

/// How a challenge presents itself.
struct PvpChallengeMetadata {
  std::string BannerKeyArt;
  std::string ButtonKeyArt;
  std::string Title;
  std::string Subtitle;
  std::string Description;
  std::string EventSection;  ///< "TodaysEvent": among the day's events
};

/// How far the player has got.
struct PvpChallengeStatus {
  uint32_t ChallengeId = 0;
  uint32_t Wins = 0;
  uint32_t Losses = 0;
  uint32_t Completed = 0;                         ///< how often, from entry to end
  bool PaidToEnter = false;                       ///< he is in it, maybe for nothing
  std::map<uint32_t, RewardEntry> RewardEntries;  ///< by the wins that have earned them
  bool Unlocked = false;                          ///< open to him whatever his level

  bool HasClaimableRewards() const;
};

/// Matches against others until the player has won or lost enough of them. The more he wins, the
/// more rewards he gets. It is there for some days.
struct PvpChallenge {
  uint32_t Id = 0;  ///< 0: none
  DateTime End;
  uint32_t Wins = 0;                   ///< complete it
  uint32_t Losses = 0;                 ///< end it
  int32_t FreeEntries = 0;             ///< the first ones
  ::EntryCost EntryCost;               ///< of each after those
  std::map<uint32_t, Reward> Rewards;  ///< by the wins that earn them
  PvpChallengeMetadata Metadata;
  PvpChallengeStatus Status;

  bool IsValid() const { return Id != 0; }
  bool IsCompleted() const { return Status.Wins >= Wins || Status.Losses >= Losses; }
  int FreeEntriesLeft() const { return std::max(FreeEntries - int(Status.Completed), 0); }
  /// Negative: it stands before the other.
  int CompareTo(const PvpChallenge& other) const;
};

struct GetActivePvpChallengesRequest : ICommand {};
struct GetActivePvpChallengesResponse : IImmediateCommand {
  std::string Error;
  std::vector<PvpChallenge> Challenges;
};

/// What all answers about one challenge have.
struct PvpChallengeAnswer {
  std::string Error;
  uint32_t ChallengeId = 0;
  PvpChallengeStatus Status;
};

struct EnterPvpChallengeRequest : ICommand {
  uint32_t ChallengeId = 0;
};
struct EnterPvpChallengeResponse : IImmediateCommand, PvpChallengeAnswer {};

/// The player can enter it anew.
struct ResetPvpChallengeRequest : ICommand {
  uint32_t ChallengeId = 0;
};
struct ResetPvpChallengeResponse : IImmediateCommand, PvpChallengeAnswer {};

/// Comes unasked, after a match.
struct RecordPvpChallengeProgressResponse : IImmediateCommand, PvpChallengeAnswer {};
