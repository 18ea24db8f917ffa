#pragma once

#include <optional>
#include <vector>

#include "cards/rewards/ClaimTap.h"
#include "engine/scene/Component.h"
#include "protocol/progression/Mission.h"

class Animator;
class DataSubject;

// The rows of missions. They don't listen: whoever lists them binds them anew when missions arrive.

/// The right end of a mission's row: what it brings. Once the mission is finished it is the button
/// that claims that; before and after, a tap explains the first reward.
class MissionRewardArea : public Component {
 public:
  void OnClick();

 protected:
  /// `cardId`: whose bytes they are; without one each reward names its own card.
  void Show(const std::vector<Reward>& rewards, std::optional<int32_t> cardId, bool granted,
            bool claimed);
  virtual void Claim() = 0;
  virtual bool IsBeingClaimed() const = 0;

 private:
  /// A row may be given another mission meanwhile.
  void WaitWhileBeingClaimed();

  Ref<DataSubject> _subject;
  /// How many rewards the template has room for.
  int _places = 3;

  ClaimTap _tap;
  Reward _first;

  BOOST_DESCRIBE_CLASS(MissionRewardArea, (Component), (OnClick), (), (_subject, _places))
};

class MissionsRewardWidget : public MissionRewardArea {
 public:
  void ParseData(const Mission& mission);

 private:
  void Claim() override;
  bool IsBeingClaimed() const override;

  int32_t _playerDataId = 0;

  BOOST_DESCRIBE_CLASS(MissionsRewardWidget, (MissionRewardArea), (), (), ())
};

class SpecialMissionsRewardWidget : public MissionRewardArea {
 public:
  void ParseData(const EventMission& mission);

 private:
  void Claim() override;
  bool IsBeingClaimed() const override;

  int32_t _gameDataId = 0;

  BOOST_DESCRIBE_CLASS(SpecialMissionsRewardWidget, (MissionRewardArea), (), (), ())
};

/// A row that is under way, finished or claimed. Going from one to the next is animated; a row that
/// is given another mission starts anew.
class MissionRow : public Component {
 public:
  void SetGranted(bool granted);
  void SetClaimed(bool claimed);

  void Enabled() override { TellAnimators(); }

 protected:
  template <class M>
  void Show(int32_t id, const M& mission, const std::string& description);

  Ref<DataSubject> _subject;

 private:
  void TellAnimators();

  Ref<Animator> _missionAnimator;
  Ref<Animator> _rewardAnimator;

  std::optional<int32_t> _missionId;
  bool _granted = false;
  bool _claimed = false;

  BOOST_DESCRIBE_CLASS(MissionRow, (Component), (), (_subject), (_missionAnimator, _rewardAnimator))
};

/// A daily, weekly or card mission.
class MissionWidget : public MissionRow {
 public:
  /// `showGroup`: its card, or the picture of its list, stands at the left.
  void ParseData(const Mission& mission, bool showGroup);
  void SetGroupTitle(const std::string& title);
  /// Its bar grows from nothing, once.
  void Start();

 private:
  Ref<MissionsRewardWidget> _rewardWidget;
  Ref<Animator> _barAnimator = MayBeMissing;

  BOOST_DESCRIBE_CLASS(MissionWidget, (MissionRow), (), (), (_rewardWidget, _barAnimator))
};

/// A mission of an event.
class SpecialMissionWidget : public MissionRow {
 public:
  void ParseData(const EventMission& mission);

 private:
  Ref<SpecialMissionsRewardWidget> _rewardWidget;

  BOOST_DESCRIBE_CLASS(SpecialMissionWidget, (MissionRow), (), (), (_rewardWidget))
};
