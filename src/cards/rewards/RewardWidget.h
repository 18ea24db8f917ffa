#pragma once

#include "cards/rewards/ClaimTap.h"
#include "engine/scene/Component.h"
#include "protocol/collection/ProfessionalCommands.h"
#include "protocol/progression/Reward.h"
#include "protocol/shop/Currency.h"

class DataSubject;
struct DailyDripUpdated;
struct RewardEntryUpdated;

/// One reward as a tile: its picture, and its amount or name. A tap claims it when it waits for the
/// player, and else explains what it is.
///
///     tile.Initialize(reward);          // only to look at
///     tile.Initialize(reward, entry);   // follows its entry: ready, then claimed
class RewardWidget : public Component {
 public:
  enum class RewardState : int32_t { Default, Granted, Claimed };

  /// Null is an error, and changes nothing.
  void Initialize(const Reward* reward, const RewardEntry& entry = {}, const ClaimInfo& info = {});
  void Initialize(const Reward& reward, const RewardEntry& entry = {}, const ClaimInfo& info = {}) {
    Initialize(&reward, entry, info);
  }
  const Reward& GetReward() const { return _reward; }
  /// Research points and the like explain themselves.
  bool HasDetails() const;
  /// The tap.
  virtual void ClaimReward();

  void Enabled() override;

 protected:
  RewardState State() const;

 private:
  void ParseData();
  bool CanBeClaimedHere() const { return State() == RewardState::Granted && !_disableClaimButton; }
  void ShowDetails();
  void OnEntryUpdated(const RewardEntryUpdated& event);

  // Set in the template.
  Ref<DataSubject> _subject;
  bool _disableClaimButton = false;
  bool _triangleEnabled = false;

  Reward _reward;
  RewardEntry _rewardEntry;
  ClaimInfo _claimInfo;
  Currency _currencyType = Currency::Unknown;
  bool _requesting = false;
  ClaimTap _tap;

  BOOST_DESCRIBE_CLASS(RewardWidget, (Component), (ClaimReward), (),
                       (_subject, _disableClaimButton, _triangleEnabled))
};

/// The card shop's present of the day.
class DailyDripWidget : public RewardWidget {
 public:
  /// It is hidden when there is no present.
  void Initialize(const Reward& reward, bool claimed);
  void ClaimReward() override;

  void Enabled() override;

 private:
  void Show(const Reward& reward, bool claimed);
  void OnDailyDripUpdated(const DailyDripUpdated& event);

  BOOST_DESCRIBE_CLASS(DailyDripWidget, (RewardWidget), (), (), ())
};

/// What a pro's level brings.
class ProLevelRewardWidget : public RewardWidget {
 public:
  /// Shows the first of the level's rewards.
  void Initialize(uint32_t professionalId, const ProfessionalLevel& level);
  void OnClick();

 private:
  ProfessionalLevel _level;

  BOOST_DESCRIBE_CLASS(ProLevelRewardWidget, (RewardWidget), (OnClick), (), ())
};
