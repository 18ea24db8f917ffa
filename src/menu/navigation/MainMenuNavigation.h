#pragma once

#include <initializer_list>
#include <string_view>
#include <vector>

#include "collection/CollectionsWrapper.h"
#include "engine/scene/Component.h"
#include "protocol/shop/Currency.h"
#include "ui/ways/GoTo.h"

class GroupFade;
class PageScrollView;
class ScreenDashboard;
class ScrollView;
class Toggle;
class UiRoot;
class WidgetPlayerStats;
struct LocalPlayerInfoUpdated;

/// The main menu: five pages side by side, the player's card above them, and the bar at the foot
/// that leads to them. The player swipes or taps; home is where it begins. Each page has its own
/// mix of the music, its own counters and its own hints.
class MainMenuNavigation : public Component, public IMainMenu {
 public:
  using Page = MenuPage;
  using TabChangedEvent = ::TabChangedEvent;

  void OpenPage(Page page) override;
  int CurrentPage() const override { return _lastPageValue; }

  // The collection, on one of its tabs.
  void OpenCollectionDeckBuilder(const DeckModel& deck) override;
  void OpenCollectionDeckBuilder(const CardDbRecord& card) override;
  void OpenCollectionSkins() override;
  void OpenCollectionDecks();
  /// Only the cards of one class: "Duvo".
  void OpenCollectionCardsWithClassSort(std::string_view shortClassName) override;
  void OpenCollection(CollectionsWrapper::Tab tab, const DeckModel& deck, const CardDbRecord& card);

  PageScrollView* ScrollSnap() const { return _scrollSnap.Get(); }
  /// As the page wants it. Whoever begins the menu's music anew asks for it.
  void MixMusic();

  void Started() override;

 private:
  /// Closes all that lies over the pages. True: none of them was seen.
  bool Uncover();
  void TurnTo(Page page, bool wasCovered);
  void RegisterPages();
  void OnNavigationToggleChanged(Page page, bool isOn, bool withSound);
  void OnSelectionPageChangeStart();
  /// The finger may hold a page there for long before the player turns to it.
  void FillWhatIsDraggedIntoView(Vec2 position);
  void OnSelectionPageChanged(int page);
  void OnSelectionPageChangeEnd(int page);
  void Enter(Page page);
  float ShopDepth() const;
  void ShowCounters(std::initializer_list<Currency> currencies);
  void InitPlayerCard();
  /// The shop's keeper and more than two counters need its room.
  bool HasRoomForPlayerCard() const;
  void FadePlayerCard();
  void OnLocalPlayerInfoUpdated(const LocalPlayerInfoUpdated&) { InitPlayerCard(); }
  void OpenProfile();

  // Set in the template, the tabs in the order of the pages.
  Ref<PageScrollView> _scrollSnap;
  std::vector<Ref<UiRoot>> _pages;
  std::vector<Ref<Toggle>> _tabs;
  Ref<ScreenDashboard> _dashboard;
  Ref<GroupFade> _topBar;
  Ref<ScrollView> _shopScrollView;
  Ref<WidgetPlayerStats> _widgetPlayerStats;

  int _lastPageValue = -1;

  BOOST_DESCRIBE_CLASS(MainMenuNavigation, (Component), (), (),
                       (_scrollSnap, _pages, _tabs, _dashboard, _topBar, _shopScrollView,
                        _widgetPlayerStats, OpenProfile))
};
