#pragma once

#include "engine/scene/Component.h"
#include "protocol/progression/Milestone.h"

class Animator;
class CardPackView;
class DataSubject;
class DynamicCardContainer;

/// A research pack rocks and bursts, and its card rises from it, along with a rebate if the player
/// has the card already. A tap skips the opening, and the next one ends the screen.
class ScreenRewardCardPack : public Component {
 public:
  void Initialize(const ResearchPack& pack);
  /// For a pack that was bought: after all other presentations, and again when a match has called
  /// the player away before he saw the card. The call comes when the screen covers what is behind
  /// it.
  void PresentSequence(std::function<void()> onFocus = {});
  /// At once.
  void Present();

  // For the template.
  void OnTap();
  void OnFocus();
  void OnRewardDisplayed() { _rewardDisplayed = true; }
  void OnFinished() { GetObject().Destroy(); }

  void Disabled() override;

 private:
  Task Presentation();
  bool HasRebate() const { return !_pack.Result.RebateType.empty(); }

  // Set in the template.
  Ref<Animator> _anim;
  Ref<DataSubject> _dataSubject;
  Ref<CardPackView> _cardPackView;
  Ref<CardPackView> _openedPackView;
  Ref<DynamicCardContainer> _cardDynamicContainer;

  ResearchPack _pack;
  bool _isBought = false;
  bool _rewardDisplayed = false;
  std::function<void()> _onFocusAction;

  BOOST_DESCRIBE_CLASS(ScreenRewardCardPack, (Component),
                       (OnTap, OnFocus, OnRewardDisplayed, OnFinished), (),
                       (_anim, _dataSubject, _cardPackView, _openedPackView, _cardDynamicContainer))
};
