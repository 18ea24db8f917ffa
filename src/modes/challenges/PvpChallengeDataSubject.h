#pragma once

#include "ui/binding/DataSubject.h"

class RewardWidget;

/// Fills the button of one challenge against other players: the title "PVP CHALLENGE", its name,
/// "ButtonAsset", "ClaimableRewards", "TimeRemaining" if it "HasExpiration", and its grand prize.
/// The button goes with its challenge.
class PvpChallengeDataSubject : public DataSubject {
 public:
  /// Again whenever there is something new about it.
  void Initialize(uint32_t id);
  uint32_t ChallengeId() const { return _challengeId; }

  void Enabled() override { Refresh(); }

 private:
  void Refresh();

  // Set in the template.
  Ref<RewardWidget> _rewardWidget;
  float _roomForAmount = 18.446f;  // a prize of several rises this far, above its number

  std::optional<Vec2> _restingPlace;

  uint32_t _challengeId = 0;

  BOOST_DESCRIBE_CLASS(PvpChallengeDataSubject, (DataSubject), (), (),
                       (_rewardWidget, _roomForAmount))
};
