/*
 * Fills a three-tab list of missions and redraws it when the tab, the missions or the decks
 * change. Opening, a tap on a tab and new data all end in ShowMissions, which sets the marks on
 * the tabs, gathers the missions for _currentTab and passes them through ShowTimed or ShowList to
 * ShowRows. _shownTab remembers what was drawn last, so that an update of the same tab can reuse
 * its rows. NearestMission stands apart: it puts the first mission of the list sorted by
 * completion into a single widget.
 */
#include "progression/missions/MissionHubScreen.h"

#include "cards/missions/MissionWidgets.h"
#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/StateKeys.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/missions/MissionsService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Toggle.h"
#include "progression/missions/MissionHubSubheader.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(MissionHubScreen);
REGISTER_COMPONENT(NearestMission);

namespace {
constexpr Seconds kBetweenSections = 0.3;
}

void MissionHubScreen::Enabled() {
  // New missions go through UpdateContent and are heard as a page swap, while a change in the
  // decks redraws silently.
  Follow<MissionsService>(*this, &MissionHubScreen::UpdateContent);
  Follow<DeckDatabaseService>(*this, &MissionHubScreen::ShowMissions);
  Listen(&MissionHubScreen::OnClickShield);
}

void MissionHubScreen::Open() {
  GetObject().SetActive(true);
  GoToTab(Tab::Timed);
  // _currentTab starts as Timed, and ChooseTab turns down the tab that is already current, so the
  // first list has to be filled here.
  UpdateContent();
  GetService<AudioManagerService>()->PlaySfxUI("Field Research/Field Research Screen Open");
  Explain(*this, StateKeys::kFtueOpenMissions);
  Run(Intro());
}

Task MissionHubScreen::Intro() {
  const auto found = GetWidgets<MissionHubSubheader>();
  // Held as Refs because a section can go during the pauses, for instance when the tab changes.
  // One that has gone is passed over, though its pause is still waited out.
  const std::vector<Ref<MissionHubSubheader>> sections(found.begin(), found.end());
  for (const Ref<MissionHubSubheader>& section : sections) {
    co_await Pause(kBetweenSections);
    if (section) section->PlayIntro();
  }
}

void MissionHubScreen::Close() {
  // A second call does nothing. The flag stays set and ChooseTab heeds it too, so a tap on a tab
  // changes nothing while the screen closes.
  if (std::exchange(_isClosing, true)) return;
  _animator->Trigger("Close");
  GetService<AudioManagerService>()->PlaySfxUI("Field Research/Field Research Screen Close");
}

void MissionHubScreen::ViewInfo() {
  Explain(*this, StateKeys::kFtueOpenMissions, true);
}

void MissionHubScreen::OnClickShield(const ToggleClickShield& event) {
  _clickShield->SetActive(event.Active);
}

void MissionHubScreen::GoToTab(Tab tab) {
  // The toggles must stand in the order of the Tab enum, since its value is the index:
  // NearingCompletion is 2 and needs a third toggle.
  if (size_t(tab) < _tabToggles.size()) _tabToggles[size_t(tab)]->SetOn(true);
}

void MissionHubScreen::ChooseTab(Tab tab, bool on) {
  // A toggle that goes off also reports here, with on false; the one that comes on does the work.
  if (!on || tab == _currentTab || _isClosing) return;
  _currentTab = tab;
  UpdateContent();
}

void MissionHubScreen::UpdateContent() {
  GetService<AudioManagerService>()->PlaySfxUI("Field Research/Field Research Page Swap");
  ShowMissions();
}

void MissionHubScreen::ShowMissions() {
  const auto* service = GetService<MissionsService>();
  const MissionsService::Notifications waiting = service->CheckNotifications();
  // The open tab gets no mark. With rewards waiting in Timed and Deck while Deck is open, just the
  // mark on Timed shows.
  _notificationTimed->SetActive(waiting.Timed && _currentTab != Tab::Timed);
  _notificationDeck->SetActive(waiting.Deck && _currentTab != Tab::Deck);
  _notificationNearingCompletion->SetActive(waiting.Other && _currentTab != Tab::NearingCompletion);

  _noMissions->SetActive(false);
  // When the same tab gets new data its rows stay, otherwise the whole list would blink.
  if (std::exchange(_shownTab, _currentTab) != _currentTab) {
    // _shownTab is empty at first, so the first call comes through here as well. An update of the
    // same tab doesn't, and leaves the player where he had scrolled to.
    RecycleAllWidgets();
    _scrollRect->SetNormalizedPosition({0, 1});
  }
  if (_currentTab == Tab::Timed) {
    ShowTimed();
  } else if (_currentTab == Tab::Deck) {
    ShowList(DeckMissions(), "No missions active for cards in your deck.");
  } else {
    std::vector<Mission> nearest = service->GetMissionsSortedByCompletion();
    // The minimum keeps resize from padding a short list with blank missions: 14 are cut to 10, 4
    // stay 4.
    nearest.resize(std::min(nearest.size(), NearingCompletionLimit));
    ShowList(nearest, "No missions in progress.");
  }
  for (MissionHubSubheader* section : GetWidgets<MissionHubSubheader>()) section->Appear();
}

void MissionHubScreen::ShowTimed() {
  const auto* service = GetService<MissionsService>();
  bool hasAny = false;
  const std::vector<std::string> groups{"Daily", "Weekly"};
  const auto show = [&](MissionHubSubheader& section, const std::string& group) {
    section.Init(group + " Research", service->GetExpiration(group), group);
    ShowRows(service->MissionsOf(group), section, false);
    // Collected over both groups, so the message below needs Daily and Weekly to be empty
    // together.
    hasAny |= !service->MissionsOf(group).empty();
  };
  SpawnEach(_sectionTemplate, _layoutRoot, groups, std::identity(), show);
  if (!hasAny) ShowList({}, "No missions available today. Try again tomorrow.");
}

void MissionHubScreen::ShowList(const std::vector<Mission>& missions, std::string_view whenEmpty) {
  if (missions.empty()) {
    // The same tab may have had missions a moment ago; without this their rows would stay beside
    // the message.
    RecycleWidgets(_headerlessSectionTemplate);
    _noMissionsText->SetText(whenEmpty);
    return _noMissions->SetActive(true);
  }
  // The section is reused if it is there, which is what lets ShowRows find the old rows.
  const auto shown = GetWidgets(_headerlessSectionTemplate);
  ShowRows(missions,
           shown.empty() ? Spawn(_headerlessSectionTemplate, _layoutRoot) : *shown.front(), true);
}

// Matches rows to missions by position, not by identity. With 5 rows and 3 missions the last two
// rows go and the first three are filled anew; after both loops the counts are equal, so one index
// serves both.
void MissionHubScreen::ShowRows(const std::vector<Mission>& missions, MissionHubSubheader& section,
                                bool showGroup) {
  auto rows = section.Content().GetObject().FindAll<MissionWidget>(Search::All);
  while (rows.size() > missions.size()) {
    rows.back()->GetObject().Discard();
    rows.pop_back();
  }
  while (rows.size() < missions.size()) {
    rows.push_back(&Instantiate(_rowTemplate, section.Content()));
  }
  for (size_t i = 0; i < rows.size(); ++i) rows[i]->ParseData(missions[i], showGroup);
}

std::vector<Mission> MissionHubScreen::DeckMissions() const {
  std::map<int32_t, Mission> latest;
  for (const Mission& mission : GetService<MissionsService>()->MissionsOf("Card")) {
    // A later unclaimed mission replaces an earlier one of the same card, so one is left per card.
    if (!mission.Claimed) latest[mission.GetCardId()] = mission;
  }
  std::vector<Mission> missions;
  for (int32_t cardId : GetService<DeckDatabaseService>()->SelectedDeck().CardIds) {
    // Extracting takes the entry out of the map: a card without a mission yields nothing, and a
    // card id that came twice would still give one row. The sort below is stable, so ties keep the
    // deck's order.
    if (auto found = latest.extract(cardId)) missions.push_back(std::move(found.mapped()));
  }
  std::ranges::stable_sort(missions,
                           [](const Mission& a, const Mission& b) { return a.CompareTo(b) < 0; });
  return missions;
}

void NearestMission::Enabled() {
  ListenToAny<MissionsReceived>(*this, &NearestMission::Refresh);
  // The missions may have arrived before this was enabled, and then there is no event to wait for.
  if (GetService<MissionsService>()->IsLoaded()) Refresh();
}

void NearestMission::Refresh() {
  // Ends a ShowNearest that is still in its pause, so that two never run side by side.
  StopTasks();
  Run(ShowNearest());
}

Task NearestMission::ShowNearest() {
  const std::vector<Mission> missions =
      GetService<MissionsService>()->GetMissionsSortedByCompletion();
  if (!missions.empty()) _missionWidget->ParseData(missions.front(), true);
  _missionWidget->GetObject().SetActive(!missions.empty());
  _noMissionText->SetActive(missions.empty());
  co_await Pause(1);
  _content->SetActive(true);
}
