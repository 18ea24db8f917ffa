/*
 * Both ways wait until the decks are saved; `PlayWhenReady` also has the deck checked, after the
 * wait and not at the tap.
 */
#include "ui/ways/Play.h"

#include "data/decks/DeckDatabaseService.h"
#include "ui/widgets/BusyGroup.h"

TaskHandle PlayWhenReady(Component& asker, std::function<void()> play) {
  auto* decks = asker.GetService<DeckDatabaseService>();
  return PlayWhenSaved(asker, [decks, play = std::move(play)] {
    if (decks->PreMatchDeckValidation()) play();
  });
}

TaskHandle PlayWhenSaved(Component& asker, std::function<void()> play) {
  const Ref<BusyGroup> button = asker.Find<BusyGroup>();
  const TaskHandle wait =
      asker.GetService<DeckDatabaseService>()->WhenSaved(asker, std::move(play));
  // A wait that is over already leaves the button as it is.
  if (button && wait.Running()) button->While(wait);
  return wait;
}
