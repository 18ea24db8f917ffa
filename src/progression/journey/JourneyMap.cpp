/*
 * Runs the journey map, the districts on it and the dashboard picture that leads there. A tap on a
 * district fetches the screens container and sends JourneyScreenToggled; the map answers by
 * setting both ends of its zoom and switching the animator. The container sends the same event
 * with isVisible false when it closes, which takes the map back. Counts, locks and new-content
 * marks are read from the services again at each notice, so no copy of the progress is kept here.
 */
#include "progression/journey/JourneyMap.h"

#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/NewContent.h"
#include "data/cards/CardUtilities.h"
#include "data/cards/ColorPalette.h"
#include "data/decks/DeckEvents.h"
#include "data/progression/JourneyService.h"
#include "data/progression/MilestoneService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "progression/journey/JourneyScreensContainer.h"
#include "progression/road/RoadWidgets.h"
#include "protocol/menu/ScreenEvents.h"
#include "ui/kit/animation/AnimatePositionToFromNormalized.h"
#include "ui/kit/effects/Iris.h"

REGISTER_COMPONENT(JourneyMap);
REGISTER_COMPONENT(WidgetDistrict);
REGISTER_COMPONENT(JourneyDashButton);

void JourneyMap::Started() {
  Follow<JourneyService>(*this, &JourneyMap::CountLocations);
  // Fills in the count at the start, without waiting for the service's next change.
  CountLocations();
  RaiseLevelRing(true);
  Listen(&JourneyMap::OnJourneyScreenToggled);
  // The deck builder opens behind the map.
  ListenToAny<DeckValidationFailed>(*this, &JourneyMap::Close);
}

void JourneyMap::CountLocations() {
  _locationTracker->Say("{0} Locations Completed",
                        {GetService<JourneyService>()->CompleteLocations()});
}

// Started passes true and Destroyed false, so the ring comes down again however the map goes away.
void JourneyMap::RaiseLevelRing(bool above) {
  DispatchEvent(ToggleWidgetAboveUI{
      .IsEnabled = above, .Target = &typeid(DiscoveryRoadWidgetShortTopNav), .Context = this});
}

// In both branches the start belongs to the whole map and the end to the zoomed one. The pivot is
// moved before the wrapper's world position is read, since that position depends on it.
void JourneyMap::OnJourneyScreenToggled(const JourneyScreenToggled& event) {
  // Once Close has run, a late toggle must not disturb the closing animation.
  if (_isClosing) return;
  Rect& wrapper = _mapWrapper->GetRect();
  const Vec3 rest = wrapper.GetObject().Parent()->GetRect().WorldPosition();
  if (!event.isVisible) {
    wrapper.MovePivot({0.5f, 0.5f});
    _mapWrapper->SetStartPosition(rest);
    _mapWrapper->SetEndPosition(wrapper.WorldPosition());
  } else if (event.Context) {
    const Box box = wrapper.LocalBox();
    const Vec2 spot =
        wrapper.ToLocal(event.Context->GetRect().WorldPosition()).Flat() - box.Position();
    // Turns the district's place into a share of the map's size. With a box at (-500, -300) of
    // 1000 by 600 and a district at local (250, 0), spot is (750, 300) and the pivot (0.75, 0.5).
    // That point then travels to the parent's position.
    wrapper.MovePivot({spot.x / box.width, spot.y / box.height});
    _mapWrapper->SetStartPosition(wrapper.WorldPosition());
    _mapWrapper->SetEndPosition(rest);
  }
  _animator->Set("zoom", event.isVisible);
}

void JourneyMap::Close() {
  // The exchange lets only the first call through, so the close action runs at most once.
  if (std::exchange(_isClosing, true)) return;
  if (_actionClosed) _actionClosed();
  // The way out of a match covers the map itself.
  _animator->Trigger(_actionClosed ? "Covered" : "Close");
}

const JourneyDistrict& WidgetDistrict::District() const {
  const auto* journey = GetService<JourneyService>();
  return _districtClass == CardClassNil ? journey->GetJourneyDistrict(_classlessDistrictID)
                                        : journey->GetJourneyDistrict(_districtClass);
}

void WidgetDistrict::Enabled() {
  ListenToAny<NewContentUpdatedEvent>(*this, &WidgetDistrict::UpdateNotification);
  // These names serve a district without a class. A class replaces them and also brings its icon
  // and colour: for a class named X the icon's key is "ClassIcons[X]".
  std::string name =
      JourneyService::IsEventDistrict(_classlessDistrictID) ? "Special Events" : "HQ";
  if (_districtClass != CardClassNil) {
    name = CardUtilities::GetNameFromCardClass(_districtClass);
    AssetLoaderExtensionMethods::ShowWhenLoaded(*_classIcon, "ClassIcons[" + name + "]");
    _districtColor->SetColor(ColorPalette::GetLegibleColorFromCardClass(_districtClass));
  }
  for (const Ref<Text>& text : _districtNames) text->SetText(name);
  // The road may open it before the player's eyes.
  Follow<JourneyService, MilestoneService>(*this, &WidgetDistrict::ShowLock);
  ShowLock();
}

void WidgetDistrict::ShowLock() {
  const bool isUnlocked = GetService<JourneyService>()->IsDistrictUnlocked(District().Id);
  const int level = GetService<MilestoneService>()->GetLevelForJourneyDistrictUnlock(District().Id);
  _unlockText->Say("{0:N0}", {level});
  _unlockText->GetObject().SetActive(level > 0);
  // Locked with _hideIfLocked set, both roots are off; otherwise exactly one of them is on.
  _lockedRoot->SetActive(!isUnlocked && !_hideIfLocked);
  _unlockedRoot->SetActive(isUnlocked);
  UpdateNotification();
}

void WidgetDistrict::UpdateNotification() {
  const auto* journey = GetService<JourneyService>();
  // One location with something new is enough; a district without locations gets no mark.
  _notification->SetActive(std::ranges::any_of(
      journey->GetDistrictLocations(District().Id),
      [journey](const JourneyLocation& each) { return journey->HasSomethingNew(each.Id); }));
}

void WidgetDistrict::OnClick() {
  // The map zooms only for a district that does open: nothing else would bring it back.
  GetService<ScreenManager>()->Get<JourneyScreensContainer>(
      [widget = Ref(*this)](JourneyScreensContainer& screens) {
        // The container may arrive after this widget has gone, hence the Ref instead of a plain
        // pointer.
        if (!widget) return;
        widget->DispatchEvent(JourneyScreenToggled{.isVisible = true, .Context = widget});
        screens.GetObject().SetActive(true);
        screens.Get<Iris>()->ComeFrom(*widget);
        screens.ViewDistrict(widget->District());
      });
}

void JourneyDashButton::Enabled() {
  ListenToAny<NewContentUpdatedEvent>(*this, &JourneyDashButton::Refresh);
  Refresh();
}

void JourneyDashButton::Refresh() {
  // Ends a picture task that is still waiting, so that two of them can't both set the image.
  StopTasks();
  Run(UpdatePicture());
}

Task JourneyDashButton::UpdatePicture() {
  const auto* journey = GetService<JourneyService>();
  co_await Until([journey] { return journey->IsLoaded(); });
  std::string latest;
  // The last record with a picture wins: pictures "a", "b" and an empty one, in this order, give
  // "b". Without any, the frame is switched off.
  for (const NewContentRecord& marker : GetService<NewContentPlayerPreference>()->GetRecordsOfType(
           eNewContentType::JourneyLocation)) {
    const std::string& picture = journey->GetDistrictLocation(marker.Id).BackgroundAssetKey;
    if (!picture.empty()) latest = picture;
  }
  _locationFrame->SetActive(!latest.empty());
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_locationImg, latest);
}
