/*
 * Shows the missions of the current event under its banner and records that they were seen. Open
 * and each EventMissionsReceived lead to OnEventMissionsReceived, which fills the banner through
 * _subject and then either spawns the rows or, with no missions, closes the screen.
 */
#include "progression/missions/ScreenSpecialMissions.h"

#include "cards/missions/MissionWidgets.h"
#include "core/ListenToAny.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/missions/EventMissionService.h"
#include "engine/reflect/Register.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(ScreenSpecialMissions);

void ScreenSpecialMissions::Enabled() {
  ListenToAny<EventMissionsReceived>(*this, &ScreenSpecialMissions::OnEventMissionsReceived);
}

void ScreenSpecialMissions::Open() {
  if (GetObject().IsActive()) return;
  GetObject().SetActive(true);
  _screen->Open();
  OnEventMissionsReceived();
}

void ScreenSpecialMissions::Close() {
  // The object is destroyed in the callback, so that the screen can finish closing first.
  _screen->Close([this] { GetObject().Destroy(); });
}

void ScreenSpecialMissions::OnEventMissionsReceived() {
  const auto* event = GetService<EventMissionService>();
  _subject->Set(StringDataElement(event->Texts().Title), "Title");
  _subject->Set(AssetKeyDataElement(event->Texts().BannerAssetKey), "BannerAssetKey");
  _subject->Set(AssetKeyDataElement(event->Texts().BannerBackgroundAssetKey),
                "BannerBackgroundAssetKey");
  // Open calls this right after it has started to open the screen, so the closing is put off until
  // that is done.
  if (event->EventMissions().empty()) {
    // Nothing counts as seen: the next event is to be marked as new.
    return _screen->OnceOpen([this] { Close(); });
  }
  SpawnEach(_rowTemplate, _missionsRoot, event->EventMissions(), &EventMission::GameDataId,
            &SpecialMissionWidget::ParseData);
  const DateTime end = event->GetExpiration();
  GetService<AppState>()->SetStateVariable(StateKeys::kLastEventMissionExpirationSeen,
                                           end.ToText());
  _subject->Set(TimeDataElement(end), "Expiration");
  // Sent after the state variable is set, so that a listener reading it finds the new expiration.
  DispatchEvent(EventMissionExpirationSeen{});
}
