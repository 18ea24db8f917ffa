#pragma once

#include "engine/scene/Component.h"

class Animator;
class CardDataSubject;
class CardLevelRewardWidget;
struct CardLeveled;

/// A card with its new level stamped on it, and what that has brought, until the player closes it.
class CardLevelUpRewardScreen : public Component {
 public:
  void PlayCardLevelUpSequence(const CardLeveled& event, std::function<void()> onFinished = {});
  void Close();
  bool Finished() const { return _finished; }

  /// For the end of the closing animation.
  void OnFinished();

 private:
  // Set in the template.
  Ref<Animator> _animator;
  Ref<CardDataSubject> _card;
  Ref<CardLevelRewardWidget> _levelRewardDataSource;

  bool _finished = false;
  std::function<void()> _onFinishedCallback;

  BOOST_DESCRIBE_CLASS(CardLevelUpRewardScreen, (Component), (Close, OnFinished), (),
                       (_animator, _card, _levelRewardDataSource))
};
