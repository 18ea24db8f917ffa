#pragma once

#include "collection/details/LevelRewardPanel.h"
#include "core/scenes/CoversMenu.h"
#include "data/rewards/RewardScreens.h"
#include "protocol/collection/ProfessionalCommands.h"

class Animator;
class OverlayScreen;
struct ProfessionalDbRecord;

/// Explains what a pro's level brings.
class ProLevelRewardDetails : public LevelRewardPanel,
                              public ICoversMenu,
                              public IProRewardDetails {
 public:
  /// With the first of its rewards.
  void Initialize(const ProfessionalLevel& level);
  void Initialize(uint32_t professionalId, const Reward& reward, uint32_t level);
  void ShowLevel(const ProfessionalLevel& level) override;
  void Close() override;

 private:
  void ShowPicture(const ProfessionalDbRecord& pro, const Reward& reward);

  BOOST_DESCRIBE_CLASS(ProLevelRewardDetails, (LevelRewardPanel), (Close), (), ())
};

/// Celebrates it on the whole screen once it is claimed, until a tap. A newcomer then hears what to
/// do with his first new superpower.
class ProLevelRewardCollected : public ProLevelRewardDetails,
                                public IProRewardCollected,
                                public IFadesAway {
 public:
  void Celebrate(uint32_t professionalId, const Reward& reward, uint32_t level) override;
  void Close() override;
  bool IsClosing() const override { return _isClosing; }
  /// For the end of the closing animation.
  void AnimateCloseCallback();

 private:
  Ref<Animator> _animator;

  bool _isClosing = false;
  bool _isSuperpower = false;

  BOOST_DESCRIBE_CLASS(ProLevelRewardCollected, (ProLevelRewardDetails), (AnimateCloseCallback), (),
                       (_animator))
};
