#pragma once

#include "collection/details/LevelRewardPanel.h"
#include "core/scenes/CoversMenu.h"
#include "engine/scene/Template.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/DataSubject.h"

class Animator;
class OverlayScreen;
class ScrollView;

/// What one level of a card brings, as a tile that a tap explains. It publishes "RewardLevel",
/// "RewardImage", "RewardImage_Locked", "RewardDescription", and "Claimed" or "Next".
class CardLevelRewardWidget : public DataSubject {
 public:
  void ParseData(const PlayerCardData& playerData, const CardLevelData& level);
  void OnClick();

  BOOST_DESCRIBE_CLASS(CardLevelRewardWidget, (DataSubject), (OnClick), (), ())
};

/// The tiles of all levels; none until the player has the card. Each new level brings the next one
/// into view, and otherwise the player may scroll as he likes.
class CardLevelRewardsCollection : public DataObserver<PlayerCardDataElement> {
  void UpdateState() override;
  void ObserverStart() override { BringNextIntoView(); }
  void BringNextIntoView();

  // Set in the template.
  Ref<Object> _rewardContainer;
  Template<CardLevelRewardWidget> _rewardWidget;
  Ref<Animator> _anim;
  Ref<ScrollView> _strip;

  std::vector<Ref<CardLevelRewardWidget>> _tiles;
  std::pair<uint32_t, size_t> _shown;  // the card and its level

  BOOST_DESCRIBE_CLASS(CardLevelRewardsCollection, (DataObserver<PlayerCardDataElement>), (), (),
                       (_dataTag, _rewardContainer, _rewardWidget, _anim, _strip))
};

/// Explains the reward of such a tile.
class CardLevelRewardDetails : public LevelRewardPanel, public ICoversMenu {
 public:
  /// Opens it.
  void CopyData(const DataSubject& source);
  void Close() override;

 private:
  Ref<OverlayScreen> _screen;

  BOOST_DESCRIBE_CLASS(CardLevelRewardDetails, (LevelRewardPanel), (Close), (), (_screen))
};
