/*
 * Explains skins, emotes and profile themes in an overlay. Show hands a copy of the reward to the
 * callback, which runs Init and then Open. Init picks title and text by the reward's type; a skin
 * with several possible ids takes its own path, where a few candidates replace the single image.
 * The body is laid out by DetailsText, as for currencies.
 */
#include "cards/rewards/ScreenRewardDetails.h"

#include "cards/rewards/ScreenCurrencyDetails.h"
#include "core/ServiceLocator.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/scenes/ScreenManager.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/Random.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "protocol/progression/Reward.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ProgressElements.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(ScreenRewardDetails);

bool ScreenRewardDetails::Explains(const Reward& reward) {
  // Reward tiles use this to tell items from amounts and to decide whether a tap opens this
  // screen. A type added here needs a branch in Init too, or it gets "Could not parse data."
  return reward.Type == RewardType::CardCosmetic || reward.Type == RewardType::Emote ||
         reward.Type == RewardType::ProfileTheme;
}

void ScreenRewardDetails::Show(const Component& context, const Reward& reward, UiRoot* below) {
  context.GetService<ScreenManager>()->Get<ScreenRewardDetails>(
      [reward](ScreenRewardDetails& details) {
        details.Init(reward);
        details.Open();
      },
      {.OriginCanvas = below});
}

void ScreenRewardDetails::Init(const Reward& reward) {
  // Starts from the single image with the candidates hidden; ShowRandomSkins turns that round and
  // switches on only as many as it fills.
  _image->GetObject().SetActive(true);
  for (const Ref<Image>& image : _randomCosmetics) image->GetObject().SetActive(false);

  if (reward.Type == RewardType::CardCosmetic) {
    // One id is a certain skin and is named directly. Several ids mean a draw, but that view also
    // needs places in the template.
    if (reward.Data.Ids.size() > 1 && !_randomCosmetics.empty()) {
      ShowRandomSkins(reward.Data.Ids);
    } else {
      _titleText->Say("{0} Skin", {Texts::Say(reward.Metadata.AlternativeText)});
    }
    Explain("Style your friends by equipping them with Skins!",
            "You get a hat! And you get a hat! And you get a hat!");
  } else if (reward.Type == RewardType::Emote) {
    _titleText->SetText("Emote");
    Explain(
        "Use emotes to communicate with your opponent during a match. Emotes can be equipped in "
        "the Collection tab.",
        "What a wonderful way to say hello!");
  } else if (reward.Type == RewardType::ProfileTheme) {
    _titleText->SetText("Profile Theme");
    Explain(
        "Decorate your Player Profile with this theme! You can customize your Profile from the "
        "Home tab.",
        "Now everyone will know how awesome I am.");
  } else {
    Explain("Could not parse data.", "");
  }
  _subject->Set(RewardAssetDataElement(reward.GetIconAssetKey()), "RewardAsset");
}

void ScreenRewardDetails::ShowRandomSkins(const std::vector<int32_t>& ids) {
  const auto* skins = GetService<CosmeticDatabaseService>();
  // The first id alone decides the set's name, so the ids are expected to belong to one set.
  const int32_t setId = skins->GetCosmeticById(ids.front()).Record.SetId;
  _titleText->Say("Random {0} Skin", {Texts::Say(skins->Cosmetics().GetSet(setId).Name)});
  _image->GetObject().SetActive(false);

  // Bounded by both lists, so neither is read past its end; places left over stay hidden from
  // Init.
  const size_t count = std::min(ids.size(), _randomCosmetics.size());
  // The candidates are neighbours in the list, from a random start. With 10 ids and 3 places the
  // bound is 10 - 3 = 7, the last start that fits, as it reads ids 7 to 9.
  const auto start = size_t(Random::Current().Int(0, int(ids.size() - count)));
  for (size_t i = 0; i < count; ++i) {
    Image& image = *_randomCosmetics[i];
    image.GetObject().SetActive(true);
    AssetLoaderExtensionMethods::ShowWhenLoaded(
        image, skins->GetCosmeticById(ids[start + i]).Record.GetSpriteAssetPath());
  }
}

void ScreenRewardDetails::Explain(std::string_view info, std::string_view flavor) {
  _bodyText->SetText(DetailsText(info, flavor));
}

void ScreenRewardDetails::Open() {
  GetObject().SetActive(true);
  _screen->Open();
}

void ScreenRewardDetails::Close() {
  // Destroyed only from the overlay's callback, as closing still uses the object.
  _screen->Close([this] { GetObject().Destroy(); });
}
