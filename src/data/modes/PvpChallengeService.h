#pragma once

#include <optional>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/modes/PvpChallenge.h"

struct RewardsClaimed;

/// The list has been read again.
struct PvpChallengesReceived {};
/// The player has got on in this challenge.
struct PvpChallengeUpdated {
  uint32_t Id = 0;
};

/// The challenges against other players that are open now.
class PvpChallengeService : public DatabaseService {
 public:
  /// Takes the entry fee, if there is one. Then comes `PvpChallengeUpdated`.
  Asked<EnterPvpChallengeResponse> EnterChallenge(uint32_t challengeId);
  /// After the end, to enter it once more.
  Asked<ResetPvpChallengeResponse> ResetChallenge(uint32_t challengeId);

  /// Asks at once, for views that can't wait until those that have ended are read anew.
  Asked<GetActivePvpChallengesResponse> ReadChallenges();

  /// Empty until they are loaded.
  const std::vector<PvpChallenge>& ActivePvpChallenges() const;
  /// Null: there is none. Good until the next list.
  const PvpChallenge* GetPvpChallenge(uint32_t id) const;

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override {
    return {GetActivePvpChallengesRequest{}};
  }
  bool IsLoaded() const override { return _challenges.has_value(); }
  std::string_view WhatExpires() const override { return "challenges"; }
  void Unload() override;

 private:
  std::string Contents() const override;
  std::vector<DateTime> Ends() const override;
  void OnChallenges(const GetActivePvpChallengesResponse& response);
  void OnEntered(const EnterPvpChallengeResponse& response);
  void OnReset(const ResetPvpChallengeResponse& response);
  void OnProgress(const RecordPvpChallengeProgressResponse& response);
  void OnRewardsClaimed(const RewardsClaimed& event);

  /// Null: the server has refused, or there is no such challenge any more.
  template <class Answer>
  const PvpChallenge* Update(const Answer& answer);

  std::optional<std::vector<PvpChallenge>> _challenges;
};
