/*
 * Fills mission rows and their reward areas from mission data, and turns a tap on a reward into a
 * claim or an explanation. A row's ParseData sets its texts, progress and animators, then hands
 * the same mission to its reward widget, which stores the id and publishes the rewards under
 * numbered tags. The two kinds of mission share this path and differ in the id they store and the
 * service and request they claim with. That stored id also decides whether the area shows as busy.
 */
#include "cards/missions/MissionWidgets.h"

#include <utility>

#include "cards/rewards/ScreenCurrencyDetails.h"
#include "cards/rewards/ScreenRewardDetails.h"
#include "core/audio/AudioManagerService.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/missions/EventMissionService.h"
#include "data/missions/MissionsService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ProgressElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/LocalizationUtilities.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(MissionsRewardWidget);
REGISTER_COMPONENT(SpecialMissionsRewardWidget);
REGISTER_COMPONENT(MissionWidget);
REGISTER_COMPONENT(SpecialMissionWidget);

namespace {
std::string RewardTag(size_t index) {
  // Tags count from 1: index 0 gives "RewardImage_1".
  return fmt::format("RewardImage_{}", index + 1);
}
}  // namespace

void MissionRewardArea::Show(const std::vector<Reward>& rewards, std::optional<int32_t> cardId,
                             bool granted, bool claimed) {
  for (size_t i = 0; i < rewards.size(); ++i) {
    const Reward& reward = rewards[i];
    const Currency currency = CurrencyService::GetCurrencyFromMissionRewardType(reward.Type);
    const bool isBytes = currency == Currency::CardByte;
    // The mission's own card comes first. Without one, a CardByte reward names its card through
    // its first id, and other currencies get 0.
    const int32_t card = cardId.value_or(isBytes ? reward.Data.FirstId() : 0);
    _subject->Set(CurrencyDataElement(currency, reward.Amount, card), RewardTag(i));
    // Not all rewards are currencies.
    _subject->Set(
        RewardAssetDataElement(isBytes && card ? "" : reward.GetIconAssetKey(), currency, card),
        RewardTag(i));
  }
  // An amount of 0 takes a place away, with what an earlier mission has left there.
  for (size_t i = rewards.size(); i < size_t(_places); ++i) {
    // With 3 places and 1 reward this clears "RewardImage_2" and "RewardImage_3"; when the rewards
    // fill the places or outnumber them, the loop doesn't run.
    _subject->Set(CurrencyDataElement(Currency::Unknown, 0, 0), RewardTag(i));
  }
  _subject->Set(BoolDataElement(granted), "Granted");
  _subject->Set(BoolDataElement(claimed), "Claimed");
  // A tap claims only between finishing and claiming; before and after that, OnClick goes on to
  // the details.
  _tap.Set(GetObject(), granted && !claimed);
  _first = rewards.empty() ? Reward{} : rewards.front();
  // Data can arrive while a claim is still under way, for instance when the widget is given that
  // mission again, so the busy state is taken up here as well.
  if (IsBeingClaimed()) WaitWhileBeingClaimed();
}

void MissionRewardArea::WaitWhileBeingClaimed() {
  // The condition reads the id at the time it is asked, so an area that has moved on to another
  // mission doesn't stay busy for the old one.
  GetObject().GetOrAdd<BusyGroup>().BusyUntil([this] { return !IsBeingClaimed(); });
}

void MissionRewardArea::OnClick() {
  if (_tap.Claims()) {
    // The claim goes out before the wait begins, because the wait ends as soon as no claim is
    // found under way.
    Claim();
    WaitWhileBeingClaimed();
    GetService<AudioManagerService>()->PlaySfxUI("Field Research/Field Research Claim Reward");
    return;
  }
  const auto first = _subject->Get<CurrencyDataElement>(RewardTag(0));
  if (!first) return;
  UiRoot* canvas = UiRoot::Of(GetObject());
  // A known currency has a screen of its own. Other rewards are explained from `_first`, and a tap
  // on one that has no explanation does nothing.
  if (first->Type() != Currency::Unknown) {
    ScreenCurrencyDetails::Show(*this, first->Type(), first->SubtypeId(), canvas);
  } else if (ScreenRewardDetails::Explains(_first)) {
    ScreenRewardDetails::Show(*this, _first, canvas);
  }
}

void MissionsRewardWidget::ParseData(const Mission& mission) {
  // The id must be stored before Show, which asks IsBeingClaimed about it at its end.
  _playerDataId = mission.PlayerDataId;
  Show(mission.Rewards, mission.GetCardId(), mission.IsFinished(), mission.Claimed);
}

void MissionsRewardWidget::Claim() {
  GetService<MissionsService>()->ClaimMission(_playerDataId);
}

bool MissionsRewardWidget::IsBeingClaimed() const {
  return IsAsking(*this, ClaimMissionRequest{.MissionId = _playerDataId});
}

void SpecialMissionsRewardWidget::ParseData(const EventMission& mission) {
  _gameDataId = mission.GameDataId;
  // No card id is passed here, so a CardByte reward falls back on the id in its own data.
  Show(mission.Rewards, std::nullopt, mission.IsFinished(), mission.Claimed);
}

void SpecialMissionsRewardWidget::Claim() {
  GetService<EventMissionService>()->ClaimEventMission(_gameDataId);
}

bool SpecialMissionsRewardWidget::IsBeingClaimed() const {
  return IsAsking(*this, ClaimEventMissionRequest{.EventMissionId = _gameDataId});
}

template <class M>
void MissionRow::Show(int32_t id, const M& mission, const std::string& description) {
  // A new row's animators begin with "Reset" by themselves.
  if (const auto before = std::exchange(_missionId, id); before && before != id) {
    // Reached only when a row passes from one mission to another: 7 followed by 9 resets both
    // animators, while 7 followed by 7 is a mere refresh and leaves them where they are.
    _missionAnimator->Trigger("Reset");
    _rewardAnimator->Trigger("Reset");
  }
  SetGranted(mission.IsFinished());
  SetClaimed(mission.Claimed);
  _subject->Set(StringDataElement(mission.Name), "Name");
  _subject->Set(StringDataElement(description), "Description");
  _subject->Set(ProgressDataElement(mission.Progress, mission.Goal), "Progress");
}

void MissionRow::SetGranted(bool granted) {
  _granted = granted;
  TellAnimators();
}

void MissionRow::SetClaimed(bool claimed) {
  _claimed = claimed;
  TellAnimators();
}

void MissionRow::TellAnimators() {
  // Both animators get both flags, whichever of the two setters was called.
  for (const Ref<Animator>& animator : {_missionAnimator, _rewardAnimator}) {
    animator->Set("Granted", _granted);
    animator->Set("Claimed", _claimed);
  }
}

void MissionWidget::ParseData(const Mission& mission, bool showGroup) {
  using namespace LocalizationUtilities;
  Show(mission.PlayerDataId, mission,
       KeyOrOwnText(*this, GetMissionDescriptionLocKey(mission), mission.Description));
  _rewardWidget->ParseData(mission);

  // Null when the mission has no card on record; the picture and title then come from the
  // mission's group metadata instead.
  const CardDbRecord* card = GetService<CardDatabaseService>()->TryGetRecord(mission.GetCardId());
  _subject->Set(BoolDataElement(showGroup), "ShowGroup");
  _subject->Set(BoolDataElement(card != nullptr), "IsCardMission");
  _subject->Set(
      AssetKeyDataElement(card ? card->GetSpriteAssetPath() : mission.Metadata.GroupAssetKey),
      "GroupAssetKey");
  SetGroupTitle(card ? card->name : mission.Metadata.GroupName);
}

void MissionWidget::SetGroupTitle(const std::string& title) {
  _subject->Set(StringDataElement(title), "GroupName");
}

void MissionWidget::Start() {
  if (_barAnimator) _barAnimator->Set("Start", true);
}

void SpecialMissionWidget::ParseData(const EventMission& mission) {
  // The description is shown as it stands, without the key lookup that MissionWidget does.
  Show(mission.GameDataId, mission, mission.Description);
  _rewardWidget->ParseData(mission);
}
