#include "ui/ways/Play.h"

#include "data/decks/DeckDatabaseService.h"
#include "ui/widgets/BusyGroup.h"

void PlayWhenReady(Component& asker, std::function<void()> play) {
  const Ref<BusyGroup> button = asker.Find<BusyGroup>();
  const TaskHandle wait =
      asker.GetService<DeckDatabaseService>()->WhenPlayable(asker, std::move(play));
  if (button) button->While(wait);
}
