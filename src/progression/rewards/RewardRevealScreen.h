#pragma once

#include <map>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/collection/PlayerCardData.h"
#include "protocol/progression/Reward.h"
#include "protocol/shop/Currency.h"

class Animator;
class Button;
class GroupFade;
class RevealWidget;

/// The prizes of a machine in the Byte Zone: a tile for each currency and for each card's bytes.
/// They are unwrapped one after the other, the lowest row first.
class RewardRevealScreen : public Component, public ICoversMenu {
 public:
  /// Lays the tiles out, unseen. `playerCards` are as they were before these rewards.
  void Initialize(const std::vector<Reward>& rewards,
                  const std::map<uint32_t, PlayerCardData>& playerCards);
  void StartSequence();
  /// The tile that is being unwrapped is done at once.
  void Skip();
  void Close() override;

  /// For its animation.
  void OnSummaryOpen();

 private:
  RevealWidget& AddTile(const std::string& rewardType);
  Task RevealAll();

  // Set in the template.
  /// By the rewards' type; what it doesn't name is shown as a currency.
  std::map<std::string, Template<RevealWidget>> _rewardMap;
  Template<RevealWidget> _currencyTemplate;
  Ref<Animator> _screenAnim;
  Ref<Rect> _rootSummary;
  Ref<Button> _backButton;
  Ref<GroupFade> _summaryBackBtnFadeGroup;
  Seconds _revealOffsetDuration = 0.25;

  std::vector<Ref<RevealWidget>> _reveals;
  Ref<RevealWidget> _currentWidget;

  BOOST_DESCRIBE_CLASS(RewardRevealScreen, (Component), (Skip, Close, OnSummaryOpen), (),
                       (_rewardMap, _currencyTemplate, _screenAnim, _rootSummary, _backButton,
                        _summaryBackBtnFadeGroup, _revealOffsetDuration))
};

/// As the Byte Zone asks for it.
class VendingMachineRewardRevealScreen : public RewardRevealScreen {
  BOOST_DESCRIBE_CLASS(VendingMachineRewardRevealScreen, (RewardRevealScreen), (), (), ())
};
