#pragma once

#include <functional>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "data/rewards/RewardScreens.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/progression/Reward.h"
#include "protocol/shop/Currency.h"

class Button;
class GroupFade;
class Particles;
class RewardWidget;
class Text;

/// What the player has just been given: a row of tiles pops in on a band, currencies fly into their
/// counters, and a tap anywhere closes it. What he is given meanwhile joins the row.
/// `RewardService::ShowRewardAnimation` opens it.
class ScreenRewardsCollected : public Component, public ICoversMenu, public IRewardsCollected {
 public:
  /// `hideCurrencyWidgets`: nothing flies. `disableCurrencyDetails`: tiles take no taps.
  void Present(const std::vector<Reward>& rewards, bool hideCurrencyWidgets,
               bool disableCurrencyDetails, std::function<void()> onCloseComplete = {}) override;
  bool TakesMore() const override;
  void Close() override { _closing = true; }

 private:
  struct Gain {
    Currency currency;
    int32_t amount;
    size_t place;  ///< among `_tiles`
    bool hasFlown = false;
  };

  RewardWidget& AddTile(const Reward& reward, float scale, bool takesTaps);
  void PlaceRow(size_t tiles);
  Task Presentation();
  void PopIn();
  void FlyCurrencies();
  void RaiseCounters();

  // Set in the template.
  Ref<GroupFade> _screenFadeGroup;
  Ref<Rect> _frameRect;
  float _frameStartHeight = 100;
  float _frameHeight = 230;
  Ref<Object> _grandPrizeLook;
  Ref<Rect> _rewardsLayoutRoot;
  Ref<Text> _remark;  ///< about the reward, or why it isn't the one that was promised
  Ref<Text> _continueText;
  Ref<Button> _fullscreenSkipBtn;
  Template<RewardWidget> _rewardTemplate;
  Template<RewardWidget> _rewardTemplateGrandPrize;
  /// Of the tiles, from three on.
  float _crowdedScale = 1;
  Ref<Particles> _rewardParticleSystem;

  bool _closing = false;
  bool _isGrandPrize = false;
  std::vector<Reward> _shown;  // until he has tapped
  std::vector<Ref<RewardWidget>> _tiles;
  std::vector<Gain> _currencies;
  std::vector<std::function<void()>> _onCloseComplete;

  BOOST_DESCRIBE_CLASS(ScreenRewardsCollected, (Component), (Close), (),
                       (_screenFadeGroup, _frameRect, _frameStartHeight, _frameHeight,
                        _grandPrizeLook, _rewardsLayoutRoot, _remark, _continueText,
                        _fullscreenSkipBtn, _rewardTemplate, _rewardTemplateGrandPrize,
                        _crowdedScale, _rewardParticleSystem))
};
