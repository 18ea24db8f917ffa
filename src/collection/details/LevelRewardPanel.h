#pragma once

#include <string>

#include "cards/character/LayerRoots.h"
#include "cards/character/SpineCharacter.h"
#include "ui/binding/DataSubject.h"

struct CardDbRecord;
struct CardLevelData;
struct Reward;

/// The base of screens that present what a level of a card or a pro brings. The reward's words go
/// to one subject, its research points to another. The subject beside the component tells which
/// picture stands for it: a flag and a key of the same tag, as `Collection/Details/Prize` shows
/// them.
class LevelRewardPanel : public Component {
 public:
  DataSubject& dataSubject() const;

 protected:
  /// The first reward for a card of its type; without one only the card and the level's number.
  void ShowCardLevel(int32_t cardId, const CardLevelData& level);

  /// Its words. The picture of the former reward goes.
  void BeginReward(const Reward& reward);
  /// Below its name; may be empty.
  void SetRemark(const std::string& remark);
  void SetFlag(const std::string& tag);
  /// On the default background.
  void ShowIcon(const std::string& tag, const std::string& assetKey);
  void ShowTheme(int32_t themeId);
  /// It begins with the first of the animations, and repeats the last.
  void ShowCharacter(const std::string& path, const std::string& name, const std::string& skin,
                     Color shadow, std::vector<std::string> animations);

 private:
  void ShowCardReward(const CardDbRecord& card, const Reward& reward);
  void ShowGoldenSkin(const CardDbRecord& card);
  void ShowFriend(const CardDbRecord& card, const std::string& skin, const std::string& idle);

  // Set in the template.
  Ref<DataSubject> _rewardDataSubject;
  Ref<DataSubject> _researchPointsDataSubject = MayBeMissing;
  Ref<SpineCharacter> _spineCharacter;
  LayerRoots _characterLayerRoots;

  std::vector<std::string> _flags;  // that are set

  BOOST_DESCRIBE_CLASS(LevelRewardPanel, (Component), (), (),
                       (_rewardDataSubject, _researchPointsDataSubject, _spineCharacter,
                        _characterLayerRoots))
};
