#include "ui/ways/Play.h"

#include "data/decks/DeckDatabaseService.h"
#include "ui/widgets/BusyGroup.h"

namespace {
using When = TaskHandle (DeckDatabaseService::*)(Component& asker, std::function<void()> play);

TaskHandle Play(Component& asker, When when, std::function<void()> play) {
  const Ref<BusyGroup> button = asker.Find<BusyGroup>();
  const TaskHandle wait = (asker.GetService<DeckDatabaseService>()->*when)(asker, std::move(play));
  if (button && wait.Running()) button->While(wait);
  return wait;
}
}  // namespace

void PlayWhenReady(Component& asker, std::function<void()> play) {
  Play(asker, &DeckDatabaseService::WhenPlayable, std::move(play));
}

TaskHandle PlayWhenSaved(Component& asker, std::function<void()> play) {
  return Play(asker, &DeckDatabaseService::WhenSaved, std::move(play));
}
