#include "ui/ways/Play.h"

#include "data/decks/DeckDatabaseService.h"
#include "ui/widgets/BusyGroup.h"

namespace {
using When = TaskHandle (DeckDatabaseService::*)(Component& asker, std::function<void()> play);

void Play(Component& asker, When when, std::function<void()> play) {
  const Ref<BusyGroup> button = asker.Find<BusyGroup>();
  const TaskHandle wait = (asker.GetService<DeckDatabaseService>()->*when)(asker, std::move(play));
  if (button) button->While(wait);
}
}  // namespace

void PlayWhenReady(Component& asker, std::function<void()> play) {
  Play(asker, &DeckDatabaseService::WhenPlayable, std::move(play));
}

void PlayWhenSaved(Component& asker, std::function<void()> play) {
  Play(asker, &DeckDatabaseService::WhenSaved, std::move(play));
}
