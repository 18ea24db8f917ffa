/*
 * Fills a strip with one tile for each level record of a card, and opens a panel that explains the
 * tile the player taps. The collection observes the card's element, reuses or makes tiles to match
 * the records, and lets each tile publish its own data as a subject. A tap hands the tile through
 * the screen manager to the details, which copy its elements and read the card and level back from
 * them. A tile must therefore have parsed its data before it is tapped.
 */
#include "collection/details/CardLevelRewards.h"

#include "core/ServiceLocator.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/ScrollView.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/scrolling/ScrollRectUtilities.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(CardLevelRewardWidget);
REGISTER_COMPONENT(CardLevelRewardsCollection);
REGISTER_COMPONENT(CardLevelRewardDetails);

namespace {
/// "LevelRewards[Note_locked]"
std::string LockedKeyOf(std::string key) {
  // Puts the suffix before the key's last character, its closing bracket: "LevelRewards[Note]"
  // becomes the key above. An empty key stays empty, as size() - 1 would wrap around.
  return key.empty() ? key : key.insert(key.size() - 1, "_locked");
}
}  // namespace

void CardLevelRewardWidget::ParseData(const PlayerCardData& playerData,
                                      const CardLevelData& level) {
  const auto cardId = int32_t(playerData.CardId);
  Set(CardLevelDataElement(cardId, level));
  Set(BoolDataElement(playerData.Level >= level.Level), "Claimed");
  // With the card at level 3, tiles 1 to 3 are claimed, 4 is next, and later ones are neither.
  Set(BoolDataElement(playerData.Level + 1 == level.Level), "Next");
  Set(IntDataElement(level.Level), "RewardLevel");

  const CardType type = GetService<CardDatabaseService>()->GetRecord(cardId).card_type;
  const std::vector<Reward>& rewards = level.CardLevelRewards.GetRewards(type);
  if (rewards.empty()) return;
  const RewardMetadata& shown = rewards.back().Metadata;
  Set(AssetKeyDataElement(shown.AssetKeyArt), "RewardImage");
  Set(AssetKeyDataElement(LockedKeyOf(shown.AssetKeyArt)), "RewardImage_Locked");
  Set(StringDataElement(shown.Description), "RewardDescription");
}

void CardLevelRewardWidget::OnClick() {
  GetService<ScreenManager>()->Get<CardLevelRewardDetails>(
      [tile = Ref(*this)](CardLevelRewardDetails& details) {
        // The details may arrive after the tile has gone, hence the Ref and this test.
        if (tile) details.CopyData(*tile);
      });
}

void CardLevelRewardsCollection::UpdateState() {
  const PlayerCardData& card = TypedData()->PlayerCardData();
  _anim->Set("Locked", !card.Activated);
  const auto& levels = GetService<CardDatabaseService>()->CardLevels();
  const size_t count = card.Activated ? levels.size() : 0;
  for (; _tiles.size() > count; _tiles.pop_back()) _tiles.back()->GetObject().Discard();
  for (size_t i = 0; i < count; ++i) {
    // The player may have a finger on one that is there.
    if (i == _tiles.size()) _tiles.push_back(Instantiate(_rewardWidget, _rewardContainer));
    _tiles[i]->ParseData(card, levels[i]);
  }
  const std::pair<uint32_t, size_t> shown(card.CardId, card.Level);
  // The exchange stores the new pair and compares the old one, so a change of bytes alone
  // refreshes the tiles without moving the strip.
  if (std::exchange(_shown, shown) != shown) BringNextIntoView();
}

void CardLevelRewardsCollection::BringNextIntoView() {
  if (_tiles.empty()) return;
  // With records that start at level 1, the level is also the index of the next tile: level 3
  // gives index 3, the fourth tile. At the last level the index is held to the last tile.
  const auto& next = _tiles[std::min(_shown.second, _tiles.size() - 1)];
  ScrollRectUtilities::SnapTo(*_strip, next->GetRect(), true);
}

void CardLevelRewardDetails::CopyData(const DataSubject& source) {
  GetObject().SetActive(true);
  _screen->Open();
  // Must come before the read below, which finds the tile's level only once it has been copied
  // here.
  dataSubject().CopyData(&source);
  const auto row = dataSubject().Get<CardLevelDataElement>();
  dataSubject().Set(TitleDataElement(Texts::Say("Level {0} Rewards", {row->LevelData().Level})));
  ShowCardLevel(row->CardId(), row->LevelData());
}

void CardLevelRewardDetails::Close() {
  _screen->Close([this] { GetObject().Destroy(); });
}
