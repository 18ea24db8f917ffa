/*
 * Fills the journey's banners, buttons and progress displays from `JourneyService`. `Init` stores
 * an id and sets what doesn't change with progress; a separate refresh reads the state anew, and
 * the location button and the node banner also run it on `NewContentUpdatedEvent`. The location
 * banner and the node banner share the completion markers in `NewContentPlayerPreference`: both
 * read them to show a challenge as just completed, and the node banner removes its own at the end
 * of the frame.
 */
#include "progression/journey/JourneyBanners.h"

#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/state/NewContent.h"
#include "data/cards/CardUtilities.h"
#include "data/cards/ColorPalette.h"
#include "data/progression/JourneyService.h"
#include "data/progression/MilestoneService.h"
#include "engine/device/Format.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(JourneyDistrictBanner);
REGISTER_COMPONENT(JourneyProgress);
REGISTER_COMPONENT(JourneyLocationBanner);
REGISTER_COMPONENT(JourneyLocationButton);
REGISTER_COMPONENT(JourneyNodeBanner);

using AssetLoaderExtensionMethods::ShowWhenLoaded;

namespace {
// 3 of 4 gives 0.75. A place without challenges gives 0 instead of a division by zero. Negative
// counts are raised to 0 because a caller passes `completed - 1`, which is -1 when nothing is
// done.
float ShareOfPlace(int completed, int total) {
  return total > 0 ? float(std::max(completed, 0)) / float(total) : 0;
}

bool IsJustCompleted(int32_t nodeId, const Component& view) {
  // A story is marked when it has been told; the server may not have recorded it.
  return view.GetService<JourneyService>()->IsNodeComplete(nodeId) &&
         view.GetService<NewContentPlayerPreference>()->HasRecord(
             {eNewContentType::JourneyNodeCompleted, nodeId});
}
}  // namespace

void JourneyBanner::Dress(const JourneyDistrict& district) {
  Color primary = _brandPrimary, secondary = _brandSecondary;
  std::string emblem = _brandLogo;
  if (district.Class != CardClassNil) {
    primary = ColorPalette::GetLegibleColorFromCardClass(district.Class);
    secondary = ColorPalette::GetLegibleColorInverseFromCardClass(district.Class);
    emblem = "ClassIcons[" + CardUtilities::GetNameFromCardClass(district.Class) + "]";
  }
  ShowWhenLoaded(*_classIcon, emblem);
  for (const Ref<Graphic>& graphic : _homeColorGraphics) graphic->SetColor(primary);
  for (const Ref<Graphic>& graphic : _awayColorGraphics) graphic->SetColor(secondary);
}

void JourneyDistrictBanner::Init(const JourneyDistrict& district) {
  Dress(district);
  // Kept for both kinds of district without a class; they differ only in the title.
  std::string icon = "Central";
  if (district.Class == CardClassNil) {
    _title->SetText(JourneyService::IsEventDistrict(district.Id) ? "Special Events"
                                                                 : "Headquarters");
  } else {
    icon = CardUtilities::GetNameFromCardClass(district.Class);
    _title->Say("{0} District", {icon});
  }
  ShowWhenLoaded(*_districtIcon, "Journey/DistrictIcons[Journey_Icons_" + icon + "]");
}

void JourneyProgress::SetProgressBar(float fraction) {
  // The small tolerance lets a fraction that rounding left just below 1 count as complete. The
  // percentage is then emptied and the badge takes over; 0.5 reads as 50 with a smaller percent
  // sign.
  const bool isComplete = fraction >= 1 - 1e-6f;
  _progressBar->SetFillAmount(fraction);
  _ring->SetFillAmount(fraction);
  _percent->SetText(isComplete ? "" : Format::Text("{0:N0}<size=65%>%</size>", {fraction * 100}));
  _completedBadge->SetActive(isComplete);
  _incompleteBadge->SetActive(!isComplete);
}

void JourneyLocationBanner::Init(int32_t locationId) {
  // Another place may have come just as far.
  if (std::exchange(_locationId, locationId) != locationId) _cachedStatus.reset();
  const auto* journey = GetService<JourneyService>();
  _title->SetText(journey->GetDistrictLocation(locationId).Name);
  Dress(journey->GetDistrictOfLocation(locationId));
  UpdateProgressStatus();
}

void JourneyLocationBanner::UpdateProgressStatus() {
  const auto* journey = GetService<JourneyService>();
  const auto [completed, total] = journey->GetLocationStatus(_locationId);
  const std::pair status(completed, total);
  // Compares and stores in one step. With an unchanged status it returns before the tween is
  // touched, so a refresh doesn't interrupt a filling that is under way. After a change of place
  // the cache is empty, and this never matches.
  if (std::exchange(_cachedStatus, status) == status) return;

  // An earlier filling would go on writing its own values over the new ones.
  _filling.Stop();
  const auto show = [this](float fraction) {
    _progress->SetProgressBar(fraction);
    // Plays at once for a place that was complete before, and only when the bar arrives for one
    // whose last step is being shown.
    if (fraction >= 1) _anim->Play("Complete");
  };
  const float end = ShareOfPlace(completed, total);
  const auto isNew = [this](const JourneyNode& node) { return IsJustCompleted(node.Id, *this); };
  if (std::ranges::none_of(journey->GetLocationNodes(_locationId), isNew)) return show(end);
  // One step back, however many challenges are new: with 3 of 4 done the bar starts at 0.5 and
  // moves to 0.75.
  const float start = ShareOfPlace(completed - 1, total);
  // The tween begins after a delay, and until then the bar must already stand at its start.
  show(start);
  _filling = Animate(
                 this, [start] { return start; }, show, end, 2)
                 .Delay(0.5)
                 .Ease(Ease::OutQuad);
}

void JourneyLocationButton::Created() {
  ListenToAny<NewContentUpdatedEvent>(*this, &JourneyLocationButton::Refresh);
}

// The thumbnail depends on the place alone and is loaded once here; what depends on progress is
// left to `Refresh`, which runs again on each event.
void JourneyLocationButton::Init(int32_t locationId) {
  _locationId = locationId;
  ShowWhenLoaded(*_thumbnail,
                 GetService<JourneyService>()->GetDistrictLocation(locationId).BackgroundAssetKey);
  Refresh();
}

void JourneyLocationButton::Refresh() {
  const auto* journey = GetService<JourneyService>();
  const bool isUnlocked = journey->IsLocationUnlocked(_locationId);
  const bool isNew = journey->HasSomethingNew(_locationId);
  _lockedRoot->SetActive(!isUnlocked);
  _unlockedRoot->SetActive(isUnlocked);
  _notification->SetActive(isNew);
  Get<Button>()->SetInteractable(isUnlocked);
  Get<LayoutElement>()->SetPreferredHeight(isUnlocked ? _unlockedHeight : _lockedHeight);
  // A locked place stops here: its title, progress and animation are filled in by the first
  // refresh after it opens.
  if (!isUnlocked) {
    // A negative level means that there is none to name, and the text is a plain "Locked". Level
    // 12 reads "Unlocks at LVL12".
    const int level = GetService<MilestoneService>()->GetLevelForJourneyLocationUnlock(_locationId);
    return _lockedText->SetText(
        level < 0
            ? "Locked"
            : Texts::Say("Unlocks at <style=LifetimeTavoCost><size=0.6em>LVL</size>{0}</style>",
                         {level}));
  }
  const auto [completed, total] = journey->GetLocationStatus(_locationId);
  _title->SetText(journey->GetDistrictLocation(_locationId).Name);
  _progress->SetProgressBar(ShareOfPlace(completed, total));
  // Set on every refresh of an open place, so the flag also falls again, once the first challenge
  // is done or nothing is new.
  _anim->Set("Unlock", completed == 0 && isNew);
}

void JourneyNodeBanner::Created() {
  ListenToAny<NewContentUpdatedEvent>(*this, &JourneyNodeBanner::UpdateState);
}

void JourneyNodeBanner::Init(int32_t nodeId, int32_t numberLabel) {
  _nodeId = nodeId;
  // The number is set only here; `UpdateState` leaves it alone.
  _dataSubject->Set(StringDataElement(Format::Number(numberLabel, "N0")), "Number");
  UpdateState();
}

void JourneyNodeBanner::UpdateState() {
  const auto* journey = GetService<JourneyService>();
  const JourneyNode& node = journey->GetNode(_nodeId);
  Progress state = journey->IsNodeUnlocked(_nodeId) ? Progress::Current : Progress::Locked;
  // Completion outweighs the lock: a completed challenge is never shown as locked, whatever
  // `IsNodeUnlocked` says.
  if (journey->IsNodeComplete(_nodeId)) {
    const bool isNew = IsJustCompleted(_nodeId, *this);
    // The celebration stays until the list is made anew.
    state =
        isNew || _shown == Progress::JustCompleted ? Progress::JustCompleted : Progress::Complete;
    // Owned by the service: the banner's level may not be switched on yet.
    if (isNew && !_forgetting.Running()) {
      // The handle keeps a second refresh in the same frame from starting another removal.
      _forgetting = GetService<JourneyService>()->Run(ForgetCompletion());
    }
  }
  // Remembered for the next call. Once the marker is gone `isNew` is false, and only this value
  // still tells a fresh completion from an old one.
  _shown = state;

  const bool isCurrent = state == Progress::Current;
  const std::string& host = node.Data.CharacterAssetKey;
  Get<Button>()->SetInteractable(state != Progress::Locked);
  Get<LayoutElement>()->SetPreferredHeight(isCurrent ? _focusedHeight : _regularHeight);
  _dataSubject->Set(StringDataElement(node.Data.Title), "Title");
  _dataSubject->Set(BoolDataElement(node.HasScenario()), "HasScenario");
  _dataSubject->Set(AssetKeyDataElement(host), "CharacterAssetKey");
  // Needs both: a current challenge without a host leaves the character hidden.
  _dataSubject->Set(BoolDataElement(isCurrent && !host.empty()), "ShowCharacter");
  _dataSubject->Set(BoolDataElement(journey->HasUnclaimedRewards(_nodeId)), "HasRewards");
  // Goes out as a number, from 0 for `Locked` to 3 for `Complete`. Reordering the enum changes
  // what the bindings receive.
  _dataSubject->Set(IntDataElement(int32_t(state)), "NodeProgressState");
}

Task JourneyNodeBanner::ForgetCompletion() {
  // The place's banner looks for the marker too.
  co_await EndOfFrame();
  // With the record gone `IsJustCompleted` is false for this challenge, so a banner made later
  // shows it as `Complete`.
  GetService<NewContentPlayerPreference>()->RemoveRecord(
      {eNewContentType::JourneyNodeCompleted, _nodeId});
}
