#pragma once

#include <functional>

#include "collection/details/LevelRewardPanel.h"
#include "core/scenes/CoversMenu.h"
#include "data/cards/CardEvents.h"
#include "engine/scene/Task.h"

class Animator;

/// Shows what a card's next level brings, and its price. Whoever opens it first puts the
/// `PlayerCardDataElement` on its subject. It closes when any card levels up, and when this one has
/// got there without an event.
class CardLevelUpConfirmation : public LevelRewardPanel, public ICoversMenu {
 public:
  void ParseNextLevelData() { ParseLevelData(CurrentLevel() + 1); }
  void ParseCurrentLevelData() { ParseLevelData(CurrentLevel()); }
  void ParseLevelData(uint32_t level);
  void Close() override;
  /// Not while the level is being paid: a player who left now might never see what it has brought.
  void OnClickClose();

  void Created() override;
  void Started() override;

 private:
  uint32_t CurrentLevel() const;
  void CloseWhenReached();

  BOOST_DESCRIBE_CLASS(CardLevelUpConfirmation, (LevelRewardPanel),
                       (ParseNextLevelData, ParseCurrentLevelData, Close, OnClickClose), (), ())
};

/// The player has seen what a card's new level has brought.
struct CardRewardsCollectedComplete {
  int32_t CardID = 0;
  int32_t Level = 0;
  Ref<Component> Context;
};

/// Celebrates a card's new level on the whole screen, when its turn has come, until a tap.
class ScreenRewardsCollectedCard : public CardLevelUpConfirmation {
 public:
  /// Several are shown one after the other.
  void PlayCardLevelUpSequence(const CardLeveled& event, std::function<void()> onFinished = {});
  void Close() override;
  /// For the end of the closing animation.
  void OnFinished() { _presentComplete = true; }

  void Created() override {}
  void Started() override {}  // each celebration has its sound

 private:
  Task Celebrate(CardLeveled event, std::function<void()> onFinished);

  Ref<Animator> _animator;

  int _queued = 0;
  bool _presentComplete = false;

  BOOST_DESCRIBE_CLASS(ScreenRewardsCollectedCard, (CardLevelUpConfirmation), (OnFinished), (),
                       (_animator))
};
