#include "ui/ways/Play.h"

#include "data/decks/DeckDatabaseService.h"
#include "ui/widgets/BusyGroup.h"

void PlayWhenReady(Component& asker, std::function<void()> play) {
  PlayWhenSaved(asker, [decks = asker.GetService<DeckDatabaseService>(), play = std::move(play)] {
    if (decks->PreMatchDeckValidation()) play();
  });
}

TaskHandle PlayWhenSaved(Component& asker, std::function<void()> play) {
  const Ref<BusyGroup> button = asker.Find<BusyGroup>();
  const TaskHandle wait =
      asker.GetService<DeckDatabaseService>()->WhenSaved(asker, std::move(play));
  if (button && wait.Running()) button->While(wait);
  return wait;
}
