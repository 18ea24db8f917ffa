/*
 * Turns the reward of a level into elements that the bound views show: words, amount, and a
 * picture chosen by the reward's type. ShowCardLevel publishes the card and level, BeginReward
 * writes the words and clears the former picture, and ShowCardReward raises the flags of the new
 * one. Picture flags go through SetFlag, which records them so that the next BeginReward can lower
 * them. BeginReward must therefore come before any call that shows a picture.
 */
#include "collection/details/LevelRewardPanel.h"

#include "cards/character/SpineCharacter.h"
#include "core/ServiceLocator.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/ColorPalette.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/player/PlayerProfileCustomizationService.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

namespace {
StringDataElement Times(int64_t amount) {
  return StringDataElement(fmt::format("x{}", amount));
}
}  // namespace

DataSubject& LevelRewardPanel::dataSubject() const {
  return *Get<DataSubject>();
}

void LevelRewardPanel::ShowCardLevel(int32_t cardId, const CardLevelData& level) {
  const CardDbRecord& card = GetService<CardDatabaseService>()->GetRecord(cardId);
  dataSubject().Set(CardDataElement({.card_db_record = card}));
  dataSubject().Set(AssetKeyDataElement(card.GetSpriteAssetPath()), "Owner");
  dataSubject().Set(IntDataElement(level.Level), "RewardLevel");
  // The cast keeps the subtraction signed: level 5 gives 4, and 0 would give -1 instead of
  // wrapping around.
  dataSubject().Set(IntDataElement(int32_t(level.Level) - 1), "FormerLevel");

  const std::vector<Reward>& rewards = level.CardLevelRewards.GetRewards(card.card_type);
  // Settled before the early return, so a level without rewards hides the points too.
  _researchPointsDataSubject->GetObject().SetActive(!rewards.empty() &&
                                                    level.ResearchPointsAwarded != 0);
  if (rewards.empty()) return;
  _researchPointsDataSubject->Set(Times(level.ResearchPointsAwarded), "Amount");
  // This order matters: BeginReward lowers every recorded flag, including any that ShowCardReward
  // would have raised before it.
  BeginReward(rewards.front());
  ShowCardReward(card, rewards.front());
}

void LevelRewardPanel::BeginReward(const Reward& reward) {
  DataSubject& words = *_rewardDataSubject;
  words.Set(AssetKeyDataElement(reward.Metadata.AssetKeyArt));
  words.Set(StringDataElement(reward.Metadata.Description), "Description");
  SetRemark(reward.Metadata.SubDescription);
  words.Set(Times(reward.Amount), "Amount");
  // One tag carries a text and a flag. An amount of 1 publishes "x1" with the flag false, 2
  // publishes "x2" with it true.
  words.Set(BoolDataElement(reward.Amount > 1), "Amount");

  // The exchange empties the list while the loop walks its old content. Flags are recorded because
  // some tags are built from reward data and could not be listed here in advance.
  for (const std::string& tag : std::exchange(_flags, {})) {
    dataSubject().Set(BoolDataElement(false), tag);
  }
  // Otherwise the figure of a former reward would stay beside a picture that has none.
  _spineCharacter->Unload();
}

void LevelRewardPanel::SetRemark(const std::string& remark) {
  _rewardDataSubject->Set(StringDataElement(remark), "SubDescription");
  _rewardDataSubject->Set(BoolDataElement(!remark.empty()), "SubDescription");
}

void LevelRewardPanel::ShowCardReward(const CardDbRecord& card, const Reward& reward) {
  const std::string& type = reward.Type;
  const std::string currencyIcon =
      CurrencyService::GetIconFromCurrency(RewardType::ToCurrency(type));
  // Tested before the currency icon, so tokens get their bundle picture whatever icon the lookup
  // gives. A type that matches no branch keeps its words and shows no picture.
  if (type == RewardType::Tokens) {
    SetFlag("DefaultBackground");
    SetFlag("TokenBundleIcon");
  } else if (!currencyIcon.empty()) {
    ShowIcon("RewardIcon", currencyIcon);
  } else if (type == RewardType::CardLevelCardCosmetic) {
    ShowGoldenSkin(card);
  } else if (type == RewardType::CardLevelTapEmote) {
    ShowFriend(card, "", SpineView::AnimTapEmote);
  } else if (type == RewardType::CardLevelShader) {
    // The tag is built from the data: a value of 2 raises "Shader_2".
    SetFlag(fmt::format("Shader_{}", reward.Data.CardLevelShader));
    SetFlag("CharacterShadow");
    dataSubject().Set(AssetKeyDataElement(card.GetSpriteAssetPath()), "CharacterShadow");
  } else if (type == RewardType::CardLevelProfileTheme && card.card_level_metadata) {
    ShowTheme(card.card_level_metadata->ProfileTheme);
  } else if (type == RewardType::CardLevelFlavorText) {
    ShowIcon("RewardIcon", fmt::format("RewardIcon_FieldNotes{}", reward.Data.FlavorTexts));
  } else if (type == RewardType::CardLevelMissions) {
    ShowIcon("RewardIcon", "RewardIcon_CardMissions");
  }
}

void LevelRewardPanel::ShowGoldenSkin(const CardDbRecord& card) {
  const auto skin = GetService<CosmeticDatabaseService>()->GetGoldenSkin(card.card_template_id);
  // An id of 0 means that there is no such skin, and the reward then shows words only.
  if (skin.Record.CosmeticId != 0) ShowFriend(card, skin.Record.AssetName, SpineView::AnimIdle);
}

void LevelRewardPanel::ShowFriend(const CardDbRecord& card, const std::string& skin,
                                  const std::string& idle) {
  // Two animations, so the figure plays "spawn" once and then repeats the idle one.
  ShowCharacter("CardCharacters", card.canonical_name, skin, ColorPalette::ShaderLevelColor(1),
                {"spawn", idle});
}

void LevelRewardPanel::SetFlag(const std::string& tag) {
  _flags.push_back(tag);
  dataSubject().Set(BoolDataElement(true), tag);
}

void LevelRewardPanel::ShowIcon(const std::string& tag, const std::string& assetKey) {
  SetFlag("DefaultBackground");
  SetFlag(tag);
  dataSubject().Set(AssetKeyDataElement(assetKey), tag);
}

void LevelRewardPanel::ShowTheme(int32_t themeId) {
  const auto& themes = GetService<PlayerProfileCustomizationService>()->ActiveThemes();
  // Without a theme list, or with an id that is not in it, no flag is raised and the picture stays
  // empty.
  if (!themes) return;
  const auto theme = std::ranges::find(*themes, uint32_t(themeId), &PlayerThemeRecord::ID);
  if (theme == themes->end()) return;
  SetFlag("ProfileTheme");
  dataSubject().Set(AssetKeyDataElement(theme->AssetKey), "ProfileTheme");
}

void LevelRewardPanel::ShowCharacter(const std::string& path, const std::string& name,
                                     const std::string& skin, Color shadow,
                                     std::vector<std::string> animations) {
  SetFlag("DefaultBackground");
  SpineCharacter& figure = *_spineCharacter;
  // The callback owns the animation names, as loading may end after this method has returned. The
  // list must not be empty, since front() and back() are read.
  figure.Load(path, name, skin, _characterLayerRoots, shadow,
              [&figure, animations = std::move(animations)](auto, Skeleton* loaded) {
                // A failed load leaves the figure as it is.
                if (!loaded) return;
                figure.Show(true);
                // A single animation loops at once. With two, the first plays once and the second
                // is queued to loop; any between first and last would not be played.
                const bool isOnlyOne = animations.size() == 1;
                figure.PlayAnimation(figure.ResolveAnim(animations.front()), isOnlyOne);
                if (!isOnlyOne) figure.QueueAnimation(figure.ResolveAnim(animations.back()), true);
              });
}
