#pragma once

#include <string_view>

#include "core/scenes/CoversMenu.h"

class Component;
struct CardDbRecord;
struct DeckModel;

/// The main menu's pages, in their order.
enum class MenuPage { Shop, Collection, Home, Events, LeaderboardAndTV };

/// The menu has turned to another page.
struct TabChangedEvent {
  MenuPage newPage;
};

/// The main menu's navigation, for code in a layer below it: `ScreenManager` gets it by this.
class IMainMenu : public IMenuPages {
 public:
  static constexpr std::string_view kScreen = "MainMenuNavigation";
  virtual void OpenPage(MenuPage page) = 0;
  bool IsOn(MenuPage page) const { return CurrentPage() == int(page); }
  bool IsHome() const override { return IsOn(MenuPage::Home); }
  // The collection, on one of its tabs.
  virtual void OpenCollectionDeckBuilder(const DeckModel& deck) = 0;
  virtual void OpenCollectionDeckBuilder(const CardDbRecord& card) = 0;
  virtual void OpenCollectionSkins() = 0;
  virtual void OpenCollectionCardsWithClassSort(std::string_view shortClassName) = 0;
};

/// Turns the menu to a page, and closes what lies over it.
void GoTo(const Component& asker, MenuPage page);
void GoToDeckBuilder(const Component& asker, const DeckModel& deck);
void GoToSkins(const Component& asker);
/// Only the cards of one class: "Duvo".
void GoToCardsOfClass(const Component& asker, std::string_view shortClassName);
