#pragma once

#include <vector>

#include "engine/scene/Component.h"

class PageScrollView;
class Text;
class Toggle;
class UiRoot;
struct LocalPlayerInfoUpdated;

/// The main menu: five pages side by side, and the bar at the foot that leads to them. The player
/// swipes or taps; home is where he begins.
class MainMenuNavigation : public Component {
 public:
  enum class Page { Shop, Collection, Home, Events, LeaderboardAndTV };
  struct TabChangedEvent {
    Page newPage;
  };

  void OpenPage(Page page);
  void OpenSettings();

  void Started() override;

 private:
  void OnSelectionPageChangeStart();
  void OnSelectionPageChanged(int page);
  void OnSelectionPageChangeEnd(int page);
  void ShowPlayerCard();
  void OnLocalPlayerInfoUpdated(const LocalPlayerInfoUpdated& event);

  // Set in the template, the tabs in the order of the pages.
  Ref<PageScrollView> _scrollSnap;
  std::vector<Ref<UiRoot>> _pages;
  std::vector<Ref<Toggle>> _tabs;
  Ref<Text> _playerName;

  int _lastPageValue = -1;

  BOOST_DESCRIBE_CLASS(MainMenuNavigation, (Component), (OpenSettings), (),
                       (_scrollSnap, _pages, _tabs, _playerName))
};
