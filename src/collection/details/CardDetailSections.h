#pragma once

#include "engine/scene/Template.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/ProgressElements.h"
#include "ui/binding/ValueElements.h"

class Animator;
class CardPackView;
class MissionWidget;
class ScrollView;
class Text;
struct CardRewardsCollectedComplete;

// The parts of a card's details that the player scrolls through.

/// The research pack that has the card with this id in it.
class CardDetailCardPack : public DataObserver<IntDataElement> {
  void ObserverAwake() override;
  void UpdateState() override;
  void ShowLatest() { Redraw(); }

  Ref<CardPackView> _cardPackView = MayBeMissing;
  Ref<Text> _packName;
  /// Off for a card that is in no pack.
  Ref<Object> _section;

  BOOST_DESCRIBE_CLASS(CardDetailCardPack, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _cardPackView, _packName, _section))
};

/// The card's mission that has a reward to claim, else the one that the player is at, or the last
/// one when he has done them all.
class CardDetailMissions : public DataObserver<MissionsDataElement> {
  void UpdateState() override;

  Ref<Object> _missionsRoot, _lockedTextRoot;
  Template<MissionWidget> _missionTemplate;
  /// "Locked" until there is a first one.
  Ref<Animator> _animator;

  Ref<MissionWidget> _row;

  BOOST_DESCRIBE_CLASS(CardDetailMissions, (DataObserver<MissionsDataElement>), (), (),
                       (_dataTag, _missionsRoot, _lockedTextRoot, _missionTemplate, _animator))
};

enum class TargetRewardType { None, Skin, FieldNote };

/// After a level-up has been celebrated, brings the skin or the note that it gave into view.
class CardDetailsScrollToReward : public DataObserver<CardDataElement> {
  void UpdateState() override {}
  void ObserverOnEnable() override;
  void OnCollected(const CardRewardsCollectedComplete& event);
  static TargetRewardType TargetOf(const Reward& reward);

  TargetRewardType _rewardType = TargetRewardType::None;
  Ref<ScrollView> _scrollRect;
  Ref<Rect> _scrollTarget;

  BOOST_DESCRIBE_CLASS(CardDetailsScrollToReward, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _rewardType, _scrollRect, _scrollTarget))
};

/// The picture above a list: it gives way as the list is scrolled, but never wholly.
class ShrinkingHeader : public Component {
 public:
  void Created() override;

 private:
  void Follow();
  void FitToScreen();

  Ref<ScrollView> _list;
  float _lowest = 0;
  /// On a short phone it begins lower, so that this much of the list is seen.
  float _roomBelow = 0;

  float _wantedHeight = 0;
  float _fullHeight = 0;

  BOOST_DESCRIBE_CLASS(ShrinkingHeader, (Component), (), (), (_list, _lowest, _roomBelow))
};
