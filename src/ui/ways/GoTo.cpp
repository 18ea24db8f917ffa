/*
 * Each way hands `ScreenManager` a call for the `IMainMenu`, so that code in a lower layer can
 * turn its pages without knowing the screen.
 */
#include "ui/ways/GoTo.h"

#include "core/scenes/ScreenManager.h"
#include "protocol/collection/DeckModel.h"

void GoTo(const Component& asker, MenuPage page) {
  asker.GetService<ScreenManager>()->Get<IMainMenu>(
      [page](IMainMenu& menu) { menu.OpenPage(page); });
}

void GoToDeckBuilder(const Component& asker, const DeckModel& deck) {
  asker.GetService<ScreenManager>()->Get<IMainMenu>(
      [deck](IMainMenu& menu) { menu.OpenCollectionDeckBuilder(deck); });
}

void GoToSkins(const Component& asker) {
  asker.GetService<ScreenManager>()->Get<IMainMenu>(&IMainMenu::OpenCollectionSkins);
}

void GoToCardsOfClass(const Component& asker, std::string_view shortClassName) {
  // A `string_view` doesn't own its characters, so the lambda takes a string of its own and
  // doesn't depend on how long the caller's lives.
  asker.GetService<ScreenManager>()->Get<IMainMenu>(
      [name = std::string(shortClassName)](IMainMenu& menu) {
        menu.OpenCollectionCardsWithClassSort(name);
      });
}
