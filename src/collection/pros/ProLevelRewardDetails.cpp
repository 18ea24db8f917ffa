/*
 * Fills a panel with the reward of a pro's level, and the celebration that builds on it.
 * `ShowLevel` and `Celebrate` both end up in the three-argument `Initialize`, which publishes the
 * title and the pro, then lets `ShowPicture` choose a picture by the reward's type. The two close
 * differently: the panel through its overlay, the celebration through its animator, with
 * `AnimateCloseCallback` to destroy it.
 */
#include "collection/pros/ProLevelRewardDetails.h"

#include "cards/character/SpineView.h"
#include "collection/pros/ProFigure.h"
#include "core/ServiceLocator.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/emotes/EmoteService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(ProLevelRewardDetails);
REGISTER_COMPONENT(ProLevelRewardCollected);

void ProLevelRewardDetails::Initialize(const ProfessionalLevel& level) {
  // A level without rewards is shown with a default `Reward`, as `front()` needs a vector that
  // isn't empty.
  Initialize(level.ProId, level.Rewards.empty() ? Reward() : level.Rewards.front(), level.Level);
}

void ProLevelRewardDetails::Initialize(uint32_t professionalId, const Reward& reward,
                                       uint32_t level) {
  GetObject().SetActive(true);
  const auto& pros = *GetService<ProfessionalDatabaseService>();
  const ProfessionalDbRecord& pro = pros.GetRecord(int32_t(professionalId));
  DataSubject& subject = dataSubject();
  subject.Set(TitleDataElement(Texts::Say("Level {0} Rewards", {level})));
  // An unknown pro has the id 0; the panel then goes without his pictures.
  if (pro.id != 0) {
    ParseProOnStage(subject, pro, "ProImageWin");
    // Has to follow `ParseProOnStage`, which publishes the "ProFigure" that is read here.
    subject.Set(AssetKeyDataElement(subject.Get<AssetKeyDataElement>("ProFigure")->AssetKey()),
                "Owner");
  }
  // The icon comes from the level's own record, not from the `reward` that was passed in.
  for (const ProfessionalLevel& each : pros.GetLevels(pro.id)) {
    if (each.Level != level || each.Rewards.empty()) continue;
    subject.Set(AssetKeyDataElement(each.Rewards.front().GetIconAssetKey()), "HexIcon");
  }
  BeginReward(reward);
  ShowPicture(pro, reward);
}

void ProLevelRewardDetails::ShowPicture(const ProfessionalDbRecord& pro, const Reward& reward) {
  const std::string& type = reward.Type;
  const int32_t firstId = reward.Data.FirstId();
  const std::string currencyIcon =
      CurrencyService::GetIconFromCurrency(RewardType::ToCurrency(type));
  // Currencies are settled first, by whether they have an icon; the other types are compared only
  // when there is none.
  if (!currencyIcon.empty()) {
    ShowIcon("RewardIcon", currencyIcon);
  } else if (type == RewardType::Card) {
    const auto* card = GetService<CardDatabaseService>()->TryGetRecord(uint32_t(firstId));
    // A card that the database doesn't know leaves the picture out, as does an unknown emote
    // below.
    if (card) ShowIcon("RewardIconCard", card->GetSpriteAssetPath());
  } else if (type == RewardType::Emote) {
    const auto& emotes = GetService<EmoteService>()->Emotes();
    const auto emote = emotes.find(uint32_t(firstId));
    if (emote != emotes.end()) ShowIcon("RewardIconEmote", emote->second.AssetKey);
  } else if (type == RewardType::ProfileTheme) {
    ShowTheme(firstId);
  } else if (type == RewardType::Title) {
    SetFlag("DefaultBackground");
    SetFlag("RewardIconTitle");
  } else if (type == RewardType::ProLevelFlavorText) {
    // A `FlavorTexts` of 2 gives "RewardIcon_FieldNotes2".
    ShowIcon("RewardIcon", fmt::format("RewardIcon_FieldNotes{}", reward.Data.FlavorTexts));
  } else if (type == RewardType::ProLevelTapEmote) {
    ShowCharacter("Pros", pro.Name, "", pro.GetColor(true, false), {SpineView::AnimTapEmote});
  }
}

void ProLevelRewardDetails::Close() {
  // Destroyed in the callback, as the object is still needed while the overlay closes.
  Get<OverlayScreen>()->Close([this] { GetObject().Destroy(); });
}

void ProLevelRewardDetails::ShowLevel(const ProfessionalLevel& level) {
  Initialize(level);
  GetObject().SetActive(true);
}

void ProLevelRewardCollected::Celebrate(uint32_t professionalId, const Reward& reward,
                                        uint32_t level) {
  Initialize(professionalId, reward, level);
  // Kept for `AnimateCloseCallback`, which no longer gets the reward.
  _isSuperpower = reward.Type == RewardType::Card;
  if (reward.Type == RewardType::ProLevelFlavorText) {
    const auto& pro = GetService<ProfessionalDatabaseService>()->GetRecord(int32_t(professionalId));
    // 1 picks the first text, any other number the second.
    SetRemark(reward.Data.FlavorTexts == 1 ? pro.FlavorText1 : pro.FlavorText2);
  }
  GetObject().SetActive(true);
}

void ProLevelRewardCollected::Close() {
  // The exchange returns the former value, so a second tap doesn't trigger the animation again.
  if (!std::exchange(_isClosing, true)) _animator->Trigger("Close");
}

void ProLevelRewardCollected::AnimateCloseCallback() {
  _isClosing = false;
  // Comes before `Destroy`, since it works with this component.
  if (_isSuperpower) Explain(*this, StateKeys::kFtueCollectionProUnlockedAltSuperpower);
  GetObject().Destroy();
}
