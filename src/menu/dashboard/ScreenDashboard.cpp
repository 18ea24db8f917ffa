/*
 * Connects the home page with the services it shows and the screens it leads to. When created it
 * draws from what the services already hold, and it does so again as they report changes. A click
 * asks the ScreenManager for a screen and sets that screen up in a callback. The handlers that
 * need the server check the connection first and go no further without it. The deck's picture is a
 * component of its own, drawn from the selected deck and the record of its pro.
 */
#include "menu/dashboard/ScreenDashboard.h"

#include "collection/decks/ShowCardsScreen.h"
#include "core/ListenToAny.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/scenes/ScreenManager.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/decks/DeckEvents.h"
#include "data/game/GameModeDatabaseService.h"
#include "data/missions/EventMissionService.h"
#include "data/player/PlayerInfoService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "menu/navigation/MainMenuNavigation.h"
#include "menu/news/NewsFeedScreen.h"
#include "menu/settings/ScreenSettings.h"
#include "menu/social/ScreenContactsList.h"
#include "net/NetworkedConnection.h"
#include "progression/journey/JourneyMap.h"
#include "progression/missions/MissionHubScreen.h"
#include "progression/ranks/ScreenRankTiers.h"
#include "progression/ranks/WidgetRanking.h"
#include "ui/ways/TutorialEvents.h"

REGISTER_COMPONENT(ScreenDashboard);
REGISTER_COMPONENT(DashboardDeck);

void ScreenDashboard::Created() {
  // These three run before any event has come, so each of them has to cope with data that is not
  // there yet.
  CheckCarousel();
  ShowRank();
  ShowEventMissions();
  ListenToAny<LocalPlayerInfoUpdated>(*this, &ScreenDashboard::ShowRank);
  // A deck that fails validation takes the same path as a tap on the deck, so the player lands
  // where he can see what is in it.
  ListenToAny<DeckValidationFailed>(*this, &ScreenDashboard::OpenCurrentDeckBuilder);
  ListenToAny<CarouselInfoUpdated>(*this, &ScreenDashboard::CheckCarousel);
  ListenToAny<EventMissionsReceived>(*this, &ScreenDashboard::ShowEventMissions);
}

// News, contacts and missions ask this before they open anything; the rank tiers, the journey and
// the settings do not.
bool ScreenDashboard::IsOnline() const {
  return GetService<NetworkedConnection>()->IsNetworkAndServerReachable(true);
}

void ScreenDashboard::ClickContactList() {
  if (IsOnline())
    GetService<ScreenManager>()->Get<ScreenContactsList>(
        [](ScreenContactsList& contacts) { contacts.Open(); });
}

void ScreenDashboard::ClickNews() {
  if (IsOnline())
    GetService<ScreenManager>()->Get<NewsFeedScreen>([](NewsFeedScreen& news) { news.Open(); });
}

void ScreenDashboard::ClickMissions() {
  OpenMissions([](MissionHubScreen& hub) { hub.Open(); });
}

void ScreenDashboard::OpenNearingCompletionMissions() {
  OpenMissions([](MissionHubScreen& hub) {
    // The hub is opened first and then sent to its tab, so the tab asked for here has the last
    // word.
    hub.Open();
    hub.GoToTab(MissionHubScreen::Tab::NearingCompletion);
  });
}

// Both ways into the hub pass through here and differ only in what they do with it once they have
// it. The tutorial checkpoint is sent along with the request, not from the callback, and not at
// all when the player is offline.
void ScreenDashboard::OpenMissions(std::function<void(MissionHubScreen&)> open) {
  if (!IsOnline()) return;
  GetService<ScreenManager>()->Get<MissionHubScreen>(std::move(open));
  DispatchEvent(TutorialCheckpoint{"OpenFieldResearch"});
}

void ScreenDashboard::ClickRankBadge() {
  GetService<ScreenManager>()->Get<ScreenRankTiers>([](ScreenRankTiers& tiers) {
    tiers.GetObject().SetActive(true);
    tiers.Open();
  });
}

void ScreenDashboard::ClickJourney() {
  GetService<ScreenManager>()->Get<JourneyMap>(
      [](JourneyMap& map) { map.GetObject().SetActive(true); });
}

void ScreenDashboard::ClickSettings() {
  GetService<ScreenManager>()->Get<ScreenSettings>(
      [](ScreenSettings& settings) { settings.Initialize(); });
}

void ScreenDashboard::OpenCurrentDeckBuilder() {
  // A copy, which the callback below copies again: it shows the deck that was selected at the tap,
  // even if the selection changes before the screen is there.
  const DeckModel deck = GetService<DeckDatabaseService>()->SelectedDeck();
  auto* screens = GetService<ScreenManager>();
  if (deck.DeckType == DeckType::Default) {
    screens->Get<MainMenuNavigation>(
        [](MainMenuNavigation& menu) { menu.OpenCollectionDeckBuilder(CardDbRecord()); });
  } else if (deck.DeckType == DeckType::Pro) {
    // A ready-made deck has no editor. The menu is asked for the list of decks first, then the
    // screen with this deck's cards is asked for.
    screens->Get<MainMenuNavigation>(&MainMenuNavigation::OpenCollectionDecks);
    screens->Get<ShowCardsScreen>(
        [deck](ShowCardsScreen& cards) { cards.Initialize(deck, false); });
  }
  DispatchEvent(TutorialCheckpoint{"OpenCurrentDeckBuilder"});
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "tapped_current_deck");
}

// Only writes to the log and changes nothing on the page. Messages that are not known yet are no
// error, while a known but empty list is reported as lacking both modes. Three messages with one
// for Team Builder and none for Scenario give two lines: too many entries, and no Scenario.
void ScreenDashboard::CheckCarousel() {
  const auto& messages = GetService<GameModeDatabaseService>()->CarouselMessages();
  if (!messages) return;
  std::string titles;
  for (const CarouselMessage& each : *messages) titles += (titles.empty() ? "" : ", ") + each.Title;
  const auto lacks = [&](GameMode mode) {
    return std::ranges::none_of(
        *messages, [mode](const CarouselMessage& each) { return each.GameData.GameMode == mode; });
  };
  if (messages->size() > 2)
    LogError("WARNING: Found more carousel entries than buttons: {}", titles);
  if (lacks(GameMode::TeamBuilder))
    LogError("WARNING: No carousel entries for Team Builder game mode button: {}", titles);
  if (lacks(GameMode::Scenario))
    LogError("WARNING: No carousel entries for Scenario game mode button: {}", titles);
}

void ScreenDashboard::ShowRank() {
  const auto* player = GetService<PlayerInfoService>();
  // Until the player's info is there the badge is left alone; LocalPlayerInfoUpdated calls this
  // again.
  if (!player->HasLocalPlayerInfo()) return;
  _playerRank->ShowRating(player->LocalPlayerInfo().Details.Stats.Rating);
}

void ScreenDashboard::ShowEventMissions() {
  // The same test by which SpecialMissionsDashboardButton refuses to draw, so a button without an
  // event is not left on show.
  _specialMissions->SetActive(!GetService<EventMissionService>()->EventMissions().empty());
}

void DashboardDeck::Enabled() {
  // Both are followed because the picture needs both: the deck only names its pro by id, and the
  // record behind that id can change or arrive on its own.
  Follow<DeckDatabaseService, ProfessionalDatabaseService>(*this, &DashboardDeck::Refresh);
  Refresh();
}

// A deck with a known pro shows hero and class icon. A deck whose ProfessionalId is 0 shows the
// shadow instead. With no deck at all, where Id is 0, the shadow is off too.
void DashboardDeck::Refresh() {
  using namespace AssetLoaderExtensionMethods;
  const DeckModel deck = GetService<DeckDatabaseService>()->SelectedDeck();
  const ProfessionalDbRecord& pro =
      GetService<ProfessionalDatabaseService>()->GetRecord(deck.ProfessionalId);
  const auto show = [&](Image& image, const std::string& key) {
    if (pro.id == 0) return image.SetEnabled(false);
    // A hidden image is switched on only when its sprite has arrived, so no empty frame is seen
    // while it loads.
    SetSpriteWithAssetKey(image, key, {}, [&image](const Sprite&) { image.SetEnabled(true); });
  };
  show(*_hero, GetProfessionalAssetKey(pro.Name, false));
  show(*_deckClass, fmt::format("ClassIcons[{}]", pro.GetCanonicalClassName()));
  // Goes by the deck's ProfessionalId, not by the record: a pro that is chosen but has no record
  // yet hides the images without bringing the shadow.
  _nobody->SetActive(deck.Id != 0 && deck.ProfessionalId == 0);
}
