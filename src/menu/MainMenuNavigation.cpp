#include "menu/MainMenuNavigation.h"

#include "core/GameEventDispatcher.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/player/PlayerInfoService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/PageScrollView.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiRoot.h"
#include "menu/ScreenSettings.h"
#include "net/NetworkedConnection.h"
#include "progression/journey/DivudaMap.h"

REGISTER_COMPONENT(MainMenuNavigation);

namespace {
constexpr const char* kAnalyticsEvents[] = {"screen_shop", "screen_collection", "screen_home",
                                            "screen_events", "screen_spectate"};
}

void MainMenuNavigation::Started() {
  for (size_t page = 0; page < _tabs.size(); ++page) {
    _tabs[page]->changed.Add(this, [this, page](bool isOn) {
      if (!isOn) return;
      GetService<AudioManagerService>()->PlaySfxUI("Menu Swipe");
      _scrollSnap->GoToPage(int(page));
    });
  }
  _scrollSnap->changeStarted.Add(this, &MainMenuNavigation::OnSelectionPageChangeStart);
  _scrollSnap->pageChanged.Add(this, &MainMenuNavigation::OnSelectionPageChanged);
  _scrollSnap->changeEnded.Add(this, &MainMenuNavigation::OnSelectionPageChangeEnd);
  GetService<ScreenManager>()->Get<DivudaMap>(
      [](DivudaMap& map) { map.GetObject().SetActive(true); });
  ShowPlayerCard();
  Listen(&MainMenuNavigation::OnLocalPlayerInfoUpdated);

  _tabs[size_t(Page::Home)]->SetOnSilently(true);
  _scrollSnap->GoToPage(int(Page::Home));
  _scrollSnap->EndChange();
}

void MainMenuNavigation::OpenPage(Page page) {
  _tabs[size_t(page)]->SetOn(true);
}

void MainMenuNavigation::OnSelectionPageChangeStart() {
  for (const Ref<UiRoot>& page : _pages) page->SetEnabled(true);
}

void MainMenuNavigation::OnSelectionPageChangeEnd(int page) {
  // The others' pictures needn't even be on the graphics card.
  for (size_t i = 0; i < _pages.size(); ++i) _pages[i]->SetEnabled(int(i) == page);
}

void MainMenuNavigation::OnSelectionPageChanged(int page) {
  if (std::exchange(_lastPageValue, page) == page) return;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, kAnalyticsEvents[page]);
  _tabs[size_t(page)]->SetOn(true);
  DispatchEvent(TabChangedEvent{Page(page)});
}

void MainMenuNavigation::OpenSettings() {
  GetService<ScreenManager>()->Get<ScreenSettings>(
      [](ScreenSettings& settings) { settings.Initialize(); });
}

void MainMenuNavigation::OnLocalPlayerInfoUpdated(const LocalPlayerInfoUpdated&) {
  ShowPlayerCard();
}

void MainMenuNavigation::ShowPlayerCard() {
  const std::string name = GetService<NetworkedConnection>()->ClientUserName();
  _playerName->SetText(name.empty() ? "Guest" : name);
}
