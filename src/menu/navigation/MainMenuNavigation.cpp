/*
 * Keeps the tabs, the scrolling pages and all that depends on the current page in step. A tab that
 * is switched on scrolls to its page, and the scroll view reporting a new page switches on its
 * tab, so taps, swipes and the Open methods meet in OnSelectionPageChanged. From there follow
 * analytics, music, currency counters, hints and the player card. The tabs, the pages, the scroll
 * view and the analytics names share one index, so their order must agree. The Open methods close
 * whatever covers the menu before they turn the page.
 */
#include "menu/navigation/MainMenuNavigation.h"

#include "collection/decks/DeckList.h"
#include "collection/grid/CardsCollectionScreen.h"
#include "core/GameEventDispatcher.h"
#include "core/ListenToAny.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/CoversMenu.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardUtilities.h"
#include "data/game/FeatureService.h"
#include "data/player/PlayerInfoService.h"
#include "data/social/LeaderboardService.h"
#include "engine/assets/Assets.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/PageScrollView.h"
#include "engine/ui/controls/Toggle.h"
#include "menu/dashboard/ScreenDashboard.h"
#include "menu/navigation/NavigationBars.h"
#include "menu/people/ScreenPlayerStatsInspector.h"
#include "menu/people/WidgetPlayerStats.h"
#include "progression/journey/DivudaMap.h"
#include "protocol/shop/CurrencyWidgets.h"
#include "shop/currency/BalanceCounter.h"
#include "ui/kit/effects/Iris.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/ways/Explain.h"
#include "ui/ways/TutorialEvents.h"

REGISTER_COMPONENT(MainMenuNavigation);

namespace {
using Audio = AudioManagerService;
using Tab = CollectionsWrapper::Tab;

// Indexed by page number, so a new page needs its name at the same position.
constexpr const char* kAnalyticsEvents[] = {"screen_shop", "screen_collection", "screen_home",
                                            "screen_events", "screen_spectate"};
}  // namespace

void MainMenuNavigation::Started() {
  // Comes first, because entering a page fetches screens from the ScreenManager.
  RegisterPages();
  // Silent, because the call at the end of this method opens the first page without the swipe
  // sound.
  _tabs[size_t(Page::Home)]->SetOnSilently(true);
  for (size_t page = 0; page < _tabs.size(); ++page) {
    _tabs[page]->changed.Add(
        this, [this, page](bool isOn) { OnNavigationToggleChanged(Page(page), isOn, true); });
  }
  _scrollSnap->changeStarted.Add(this, &MainMenuNavigation::OnSelectionPageChangeStart);
  _scrollSnap->pageChanged.Add(this, &MainMenuNavigation::OnSelectionPageChanged);
  _scrollSnap->changeEnded.Add(this, &MainMenuNavigation::OnSelectionPageChangeEnd);
  _scrollSnap->changed.Add(this, &MainMenuNavigation::FillWhatIsDraggedIntoView);
  _shopScrollView->changed.Add(this, [this](Vec2) {
    // Elsewhere MixMusic holds this parameter at 0, and a shop that is still gliding must not
    // change it.
    if (!IsOn(Page::Shop)) return;
    GetService<Audio>()->SetMusicParameter(Audio::MusicMainMenuLoop, Audio::MusicParamShopScroll,
                                           ShopDepth());
  });
  _topBar->SetBlocksTouches(true);
  _topBar->SetInteractable(true);
  GetService<ScreenManager>()->Get<DivudaMap>(
      [](DivudaMap& map) { map.GetObject().SetActive(true); });
  InitPlayerCard();
  Listen(&MainMenuNavigation::OnLocalPlayerInfoUpdated);
  // The card shares its room with the counters, so it is weighed again when they change.
  ListenToAny<CurrencyWidgetsChanged>(*this, &MainMenuNavigation::FadePlayerCard);

  OnNavigationToggleChanged(Page::Home, true, false);
  // Finishes the scroll at once: the menu appears on its home page instead of travelling there.
  _scrollSnap->EndChange();
  Assets::EndTrials();
}

void MainMenuNavigation::RegisterPages() {
  auto* screens = GetService<ScreenManager>();
  screens->Register(*_dashboard);
  screens->Register(*Find<CollectionsWrapper>());
  screens->Register(*Find<DeckList>());
}

bool MainMenuNavigation::Uncover() {
  Object& screens = GetObject().Root();
  // A player who edits his deck after a match is led there behind the loading screen.
  const bool wasCovered =
      LoadingScreen::IsActive() || std::ranges::any_of(screens.FindAll<Iris>(), &Iris::IsWhole);
  // Closed only after the question above is settled, since closing them could change its answer.
  for (ICoversMenu* cover : screens.FindAll<ICoversMenu>()) cover->Close();
  return wasCovered;
}

void MainMenuNavigation::TurnTo(Page page, bool wasCovered) {
  // Switching the tab on starts the scroll that EndChange then cuts short, so the order matters.
  // The flag must be Uncover's answer from before the covers closed.
  _tabs[size_t(page)]->SetOn(true);
  // A closing screen uncovers the page, not the way there.
  if (wasCovered) _scrollSnap->EndChange();
}

void MainMenuNavigation::OpenPage(Page page) {
  TurnTo(page, Uncover());
}

void MainMenuNavigation::OpenCollectionDeckBuilder(const DeckModel& deck) {
  OpenCollection(Tab::DeckBuilder, deck, {});
}

void MainMenuNavigation::OpenCollectionDeckBuilder(const CardDbRecord& card) {
  OpenCollection(Tab::DeckBuilder, {}, card);
}

void MainMenuNavigation::OpenCollectionSkins() {
  OpenCollection(Tab::Skins, {}, {});
}

void MainMenuNavigation::OpenCollectionDecks() {
  OpenCollection(Tab::Decks, {}, {});
}

void MainMenuNavigation::OpenCollectionCardsWithClassSort(std::string_view shortClassName) {
  // Turns to the card tab first; the sort and the filter are then set on the card screen itself.
  OpenCollection(Tab::Cards, {}, {});
  const CardClass cardClass = CardUtilities::GetCardClassFromShortClassName(shortClassName);
  GetService<ScreenManager>()->Get<CardsCollectionScreen>(
      [cardClass](CardsCollectionScreen& cards) {
        cards.Initialize();
        cards.SetSort(CardsSorts::Class);
        cards.SetFilter(FilterType::Class, FilterValue(cardClass));
      });
}

void MainMenuNavigation::OpenCollection(Tab tab, const DeckModel& deck, const CardDbRecord& card) {
  // The callback may run later. So the covers are closed and their state noted now, and the menu
  // is held by a reference that is tested before use.
  GetService<ScreenManager>()->Get<CollectionsWrapper>(
      [self = Ref(*this), wasCovered = Uncover(),
       link = CollectionsWrapper::DeepLink{tab, deck, card}](CollectionsWrapper& collection) {
        if (!self) return;
        collection.NavigateTo(link);
        // If the collection is already open, no page change will be reported, so OnOpen is called
        // here. Otherwise Enter calls it on arrival. Either way NavigateTo has set the goal
        // before.
        if (self->IsOn(Page::Collection)) {
          collection.OnOpen();
        } else {
          self->TurnTo(Page::Collection, wasCovered);  // which opens it
        }
      });
}

void MainMenuNavigation::OnNavigationToggleChanged(Page page, bool isOn, bool withSound) {
  _tabs[size_t(page)]->Get<MainMenuNavButton>()->ToggleState(isOn);
  // A tab going off only changes its look; the one going on moves the pages.
  if (!isOn) return;
  if (withSound) GetService<Audio>()->PlaySfxUI("Menu Swipe");
  _scrollSnap->GoToPage(int(page));
}

void MainMenuNavigation::OnSelectionPageChangeStart() {
  // A scroll may pass over several pages on its way, so all of them are drawn until it ends.
  for (const Ref<UiRoot>& page : _pages) page->SetEnabled(true);
}

void MainMenuNavigation::OnSelectionPageChangeEnd(int page) {
  // The others' pictures needn't even be on the graphics card.
  for (size_t i = 0; i < _pages.size(); ++i) _pages[i]->SetEnabled(int(i) == page);
}

void MainMenuNavigation::FillWhatIsDraggedIntoView(Vec2 position) {
  // A scroll started by a tab may cross pages that nobody stops at, and these needn't be filled.
  if (!_scrollSnap->IsDragging()) return;
  // Turns the position into page numbers. With five pages, 0.3 becomes 1.2: pages 1 and 2 are in
  // view, page 0 is not. The limit lies just under 1, so the neighbours of a page at rest don't
  // count.
  const float inView = position.x * float(_pages.size() - 1);
  const auto isSeen = [inView](Page page) { return std::abs(inView - float(page)) < 0.99f; };
  if (isSeen(Page::Collection)) {
    GetService<ScreenManager>()->TryGet<CollectionsWrapper>(&CollectionsWrapper::Fill);
  }
  // Sent at every scroll step while the page is in view, so listeners must bear repeats.
  if (isSeen(Page::LeaderboardAndTV)) DispatchEvent(LeaderBoardVisible{});
}

void MainMenuNavigation::OnSelectionPageChanged(int page) {
  // Stores the new page and compares the old one in a single step. Switching on the tab below can
  // lead through GoToPage back to here, and this ends the circle.
  if (std::exchange(_lastPageValue, page) == page) return;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, kAnalyticsEvents[page]);
  MixMusic();
  Enter(Page(page));
  _tabs[size_t(page)]->SetOn(true);
  DispatchEvent(TabChangedEvent{Page(page)});
  // Comes after Enter, whose choice of counters decides whether the card has room.
  FadePlayerCard();
}

void MainMenuNavigation::Enter(Page page) {
  const auto hint = [this](std::string_view key) { Explain(*this, key); };
  switch (page) {
    case Page::Shop:
      // Its counters depend on the stall that is looked at: the shop chooses them.
      hint(StateKeys::kFtueShopPopup);
      break;
    case Page::Collection:
      GetService<ScreenManager>()->Get<CollectionsWrapper>(&CollectionsWrapper::OnOpen);
      ShowCounters({Currency::Tavo, Currency::WildByte});
      break;
    case Page::Home:
      DispatchEvent(TutorialCheckpoint{"ClickedHomeTab"});
      ShowCounters({Currency::Premium, Currency::Token});
      break;
    case Page::Events:
      ShowCounters({Currency::Tavo, Currency::Premium});
      hint(StateKeys::kFtueEventsScreen);
      // The second hint speaks only to players who have the daily challenge unlocked; the first is
      // for everyone who comes here.
      if (GetService<PlayerInfoService>()
              ->IsGameTypeUnlocked(GameType::DailyChallenge)
              .IsUnlocked) {
        hint(StateKeys::kFtueEventsScreenUnlocked);
      }
      break;
    case Page::LeaderboardAndTV:
      // A tap on the tab brings the player here without a drag, so the event is sent on arrival
      // too.
      DispatchEvent(LeaderBoardVisible{});
      ShowCounters({Currency::Premium});
      hint(StateKeys::kFtueSpectateScreen);
      break;
  }
}

void MainMenuNavigation::MixMusic() {
  // All three parameters are set at each change, so nothing lingers from the page before: leaving
  // a shop that is scrolled halfway puts its depth back to 0.
  const auto set = [audio = GetService<Audio>()](const char* parameter, float value) {
    audio->SetMusicParameter(Audio::MusicMainMenuLoop, parameter, value);
  };
  set(Audio::MusicParamMatchmaking, 0);
  set(Audio::MusicParamShopScroll, IsOn(Page::Shop) ? ShopDepth() : 0);
  set(Audio::MusicParamShop, IsOn(Page::Shop) || IsOn(Page::Collection) ? 1 : 0);
}

float MainMenuNavigation::ShopDepth() const {
  // Position 1 gives depth 0, and 0.75 gives 0.25. Clamped, because a pull beyond the end can
  // leave the range: 1.1 still gives 0.
  return 1 - std::clamp(_shopScrollView->NormalizedPosition().y, 0.f, 1.f);
}

void MainMenuNavigation::ShowCounters(std::initializer_list<Currency> currencies) {
  // Everything is hidden first, so a page names only what it wants and needn't know what the last
  // one showed.
  DispatchEvent(HideAllCurrencyWidgets{});
  DispatchEvent(ToggleResearchRoadTopNavWidget{.IsVisible = true, .Context = *this});
  for (const Currency currency : currencies) {
    DispatchEvent(
        ToggleCurrencyWidget{.IsVisible = true, .CurrencyType = currency, .Context = *this});
  }
}

void MainMenuNavigation::InitPlayerCard() {
  const PlayerInfoAndStats& player = GetService<PlayerInfoService>()->LocalPlayerInfo();
  // Without a valid, named player the card is not switched on here.
  if (!player.IsValid() || player.Anonymous) return;
  _widgetPlayerStats->GetObject().SetActive(true);
  _widgetPlayerStats->Initialize(player, false);
  if (!HasRoomForPlayerCard()) _widgetPlayerStats->Hide(true);
}

bool MainMenuNavigation::HasRoomForPlayerCard() const {
  // The shop never leaves room. On other pages two visible counters still do, and a third pushes
  // the card out.
  return !IsOn(Page::Shop) &&
         std::ranges::count_if(GetObject().FindAll<BalanceCounter>(), &BalanceCounter::IsSeen) <= 2;
}

void MainMenuNavigation::FadePlayerCard() {
  if (HasRoomForPlayerCard()) {
    _widgetPlayerStats->Show(false);
  } else {
    _widgetPlayerStats->Hide(false);
  }
}

void MainMenuNavigation::OpenProfile() {
  // A copy, so what is opened doesn't hang on the service's own record.
  const PlayerInfoAndStats player = GetService<PlayerInfoService>()->LocalPlayerInfo();
  if (GetService<FeatureService>()->FeatureEnabled(FeatureLevers::FullDetailProfile)) {
    return OpenFullProfile(*this, player);
  }
  InspectPlayer(*this, player, ContactActions::Shown);
}
