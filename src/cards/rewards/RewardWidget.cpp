/*
 * Turns a reward and its entry into values on a data subject, and decides what a tap does.
 * Initialize stores reward, entry and claim info, then ParseData writes everything anew; a
 * matching entry update or a successful claim changes the stored entry and runs ParseData again.
 * State() is derived from the entry each time, so tile, button and tap follow the same rule. The
 * daily drip and the pro level feed the same base from other data and replace parts of the tap.
 */
#include "cards/rewards/RewardWidget.h"

#include "cards/card/CardDetails.h"
#include "cards/rewards/ScreenCurrencyDetails.h"
#include "cards/rewards/ScreenRewardDetails.h"
#include "core/GameEventDispatcher.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/rewards/DailyDripService.h"
#include "data/rewards/RewardScreens.h"
#include "data/rewards/RewardService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "protocol/collection/DeckModel.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ProgressElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(RewardWidget);
REGISTER_COMPONENT(DailyDripWidget);
REGISTER_COMPONENT(ProLevelRewardWidget);

namespace {
/// A tile that waits for the server.
constexpr float kPale = 0.66f;

/// Items have a name instead of an amount.
bool IsItem(const Reward& reward) {
  // Card has to be named here because Explains covers only skins, emotes and profile themes.
  return reward.Type == RewardType::Card || ScreenRewardDetails::Explains(reward);
}
}  // namespace

void RewardWidget::Enabled() {
  Listen(&RewardWidget::OnEntryUpdated);
  // An entry with Id 0 means the tile follows none: nothing is requested here, and OnEntryUpdated
  // ignores what arrives.
  if (_rewardEntry.Id != 0) GetService<RewardService>()->RequestRewardEntry(_rewardEntry.Id);
}

void RewardWidget::Initialize(const Reward* reward, const RewardEntry& entry,
                              const ClaimInfo& info) {
  if (!reward) return LogError("reward widget initialized with null reward");
  _reward = *reward;
  _rewardEntry = entry;
  _claimInfo = info;
  ParseData();
}

RewardWidget::RewardState RewardWidget::State() const {
  // Granted is asked first, so an entry that isn't granted counts as Default even if its Claimed
  // flag is set.
  if (!_rewardEntry.Granted()) return RewardState::Default;
  return _rewardEntry.Claimed ? RewardState::Claimed : RewardState::Granted;
}

bool RewardWidget::HasDetails() const {
  return _currencyType != Currency::Unknown || IsItem(_reward);
}

void RewardWidget::ParseData() {
  // Kept in a field because HasDetails and ShowDetails read it later; until the first ParseData it
  // is Unknown.
  _currencyType = RewardService::RewardTypeToCurrency(_reward.Type);
  const bool isItem = IsItem(_reward);
  const bool isBytes = _currencyType == Currency::CardByte;
  // For bytes the card comes from the reward itself, and replaces whatever CardId the caller put
  // into the claim info.
  if (isBytes) _claimInfo.CardId = uint32_t(_reward.Data.FirstId());
  // Bytes have no picture of their own, but their card's bag.
  const std::string icon = isBytes ? "" : _reward.GetIconAssetKey();
  const RewardMetadata& metadata = _reward.Metadata;

  _subject->Set(AssetKeyDataElement(icon), "IconAssetKeyArt");
  _subject->Set(RewardAssetDataElement(icon, _currencyType, isBytes ? _reward.Data.FirstId() : 0),
                "RewardAsset");
  // Only an item that is a grand prize goes without this text. An amount shows even on a grand
  // prize, since IsItem is false for it.
  _subject->Set(BoolDataElement(!isItem || !metadata.IsGrandPrize), "AltTextEnabled");
  _subject->Set(BoolDataElement(!isItem), "AltTextBackingEnabled");
  _subject->Set(
      StringDataElement(isItem ? metadata.AlternativeText : std::to_string(_reward.Amount)),
      "AltText");
  _subject->Set(StringDataElement(metadata.Description), "DescriptionText");
  _subject->Set(BoolDataElement(_triangleEnabled), "TriangleEnabled");
  _subject->Set(IntDataElement(int32_t(State())), "RewardState");
  _subject->Set(BoolDataElement(CanBeClaimedHere()), "ClaimButtonEnabled");
  // Must follow each change of the entry: when a claimable tile becomes claimed, this call goes
  // from true to false, and ClaimTap then lets go of the view.
  _tap.Set(GetObject(), CanBeClaimedHere());
}

void RewardWidget::OnEntryUpdated(const RewardEntryUpdated& event) {
  _requesting = false;
  if (_rewardEntry.Id == 0 || event.RewardEntry.Id != _rewardEntry.Id) return;
  _rewardEntry = event.RewardEntry;
  ParseData();
}

void RewardWidget::ClaimReward() {
  if (_requesting) return;
  // A tile that can't be claimed explains itself, whether it is not granted yet, already claimed
  // or has its button disabled in the template.
  if (!CanBeClaimedHere()) return ShowDetails();
  if (!_reward.IsValid()) return;
  // Blocks further taps until the reply or an entry update clears it, so one claim isn't sent
  // twice.
  _requesting = true;
  auto& look = GetObject().GetOrAdd<GroupFade>();
  look.SetAlpha(kPale);
  // The entry's id is captured at the start. If the tile is given another entry before the reply
  // comes, the reply restores the look but doesn't mark the new entry as claimed.
  GetService<RewardService>()
      ->ClaimReward(_rewardEntry, _claimInfo)
      .Then(*this, [this, &look, id = _rewardEntry.Id](const auto& reply) {
        _requesting = false;
        look.SetAlpha(1);
        // Its entry comes a moment later: until then it must not be claimed again.
        if (!reply || id != _rewardEntry.Id) return;
        _rewardEntry.Claimed = true;
        ParseData();
      });
}

void RewardWidget::ShowDetails() {
  // Currencies go first, then cards, which have a screen of their own. In the last branch
  // HasDetails can only be true for the types that ScreenRewardDetails explains; a reward of
  // another kind opens nothing.
  if (_currencyType != Currency::Unknown) {
    ScreenCurrencyDetails::Show(*this, _currencyType, _reward.Data.FirstId());
  } else if (_reward.Type == RewardType::Card) {
    const CardDbRecord& card = GetService<CardDatabaseService>()->GetRecord(_reward.Data.FirstId());
    CardDetails::screens.viewable(*this, card, &GetRect(), nullptr, {});
  } else if (HasDetails()) {
    ScreenRewardDetails::Show(*this, _reward);
  }
}

void DailyDripWidget::Enabled() {
  // The base's Enabled isn't called, so this tile neither requests its entry nor hears entry
  // updates; it follows DailyDripUpdated instead.
  Listen(&DailyDripWidget::OnDailyDripUpdated);
}

void DailyDripWidget::Initialize(const Reward& reward, bool claimed) {
  GetObject().SetActive(reward.IsValid());
  Show(reward, claimed);
}

void DailyDripWidget::Show(const Reward& reward, bool claimed) {
  // The entry is put together here from a fixed id, the reward's id and the claimed flag, so that
  // State() works as for other tiles.
  RewardWidget::Initialize(reward, {StaticRewardEntryIdDailyDrip, reward.Id, claimed});
}

void DailyDripWidget::OnDailyDripUpdated(const DailyDripUpdated&) {
  DatabaseSeviceMethods::WhenLoaded(*GetService<DailyDripService>(), *this, [this](auto& service) {
    // The drip is read from the service, not from the event. Without one the tile keeps what it
    // shows, and Show leaves the object's active state alone.
    if (const auto& drip = service.InventoryDailyDrip()) Show(drip->Item, drip->Claimed);
  });
}

void DailyDripWidget::ClaimReward() {
  GetObject().GetOrAdd<BusyGroup>().While(GetService<DailyDripService>()->ClaimDailyDrip());
}

void ProLevelRewardWidget::Initialize(uint32_t professionalId, const ProfessionalLevel& level) {
  _level = level;
  // Without rewards the base gets null, logs an error and keeps its old contents. Without entries
  // a default entry is passed.
  RewardWidget::Initialize(
      level.Rewards.empty() ? nullptr : &level.Rewards.front(),
      level.RewardEntries.empty() ? RewardEntry() : level.RewardEntries.front(),
      {.ProfessionalId = professionalId, .Level = level.Level});
}

void ProLevelRewardWidget::OnClick() {
  if (State() != RewardState::Granted) {
    // The level is copied into the callback, so showing it doesn't depend on this widget.
    return GetService<ScreenManager>()->Get<IProRewardDetails>(
        [level = _level](IProRewardDetails& details) { details.ShowLevel(level); });
  }
  ClaimReward();
}
