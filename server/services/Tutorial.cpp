#include "engine/reflect/EnumName.h"
#include "protocol/tutorial/TutorialState.h"
#include "server/Service.h"
#include "server/tutorial/FirstMatch.h"

namespace server {
namespace {

/// The menu's last step ends it; a match alone doesn't. Whoever comes back after the match has seen
/// how it ended.
CompleteTutorialResponseV4 CompleteStep(Player& player, const CompleteTutorialRequestV4& request) {
  auto state = player.Get<GetPlayerTutorialStateResponseV4>();
  TutorialSteps step;
  if (!EnumFromName(request.TutorialStep, step)) {
    return {.Result = {OperationResultType::OperationResultGenericError, "No such step."},
            .Completed = state.Completed};
  }
  if (step == TutorialSteps::Tutorial3) {
    auto progress = player.Get<tutorial::TutorialProgress>();
    progress.HasSeenResults = progress.Results.has_value();
    player.Set(progress);
  }
  if (step == TutorialSteps::Dashboard2 && !std::exchange(state.Completed, true)) player.Set(state);
  return {.Completed = state.Completed};
}

SkipTutorialResponseV4 SkipTutorial(Player& player, const SkipTutorialRequestV4&) {
  player.Set(GetPlayerTutorialStateResponseV4{.Completed = true});
  return {.Completed = true};
}

const Service tutorial{CompleteStep, SkipTutorial};
}  // namespace
}  // namespace server
