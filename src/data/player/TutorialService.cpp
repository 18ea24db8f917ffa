/*
 * Keeps the server's word on whether the player is through with the tutorial, and tells the server
 * of steps that are done or skipped. The state is asked for at startup. Later answers go through
 * `UpdateCompleted`, which announces completion to the rest of the game. First-time hints depend
 * on this state together with variables in `AppState`.
 */
#include "data/player/TutorialService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "net/NetworkedConnection.h"
#include "protocol/session/PlayerAccount.h"

REGISTER_DATABASE_SERVICE(TutorialService);

namespace {
constexpr int kRetryMilliseconds = 500;

/// An error says nothing about how far the player is.
bool Accept(const OperationResult& result) {
  const bool accepted = result.Result == OperationResultType::OperationResultSuccess;
  if (!accepted) LogError("the tutorial's state stays as it is: {}", result.Error);
  return accepted;
}
}  // namespace

void TutorialService::Initialize() {
  Listen(&TutorialService::OnState);
  Listen(&TutorialService::OnStepCompleted);
  Listen(&TutorialService::OnSkipped);
}

std::vector<AnyCommand> TutorialService::GetStartupCommands() {
  return {GetPlayerTutorialStateRequestV4{}};
}

void TutorialService::Unload() {
  _tutorialsCompleted = false;
  _isLoaded = false;
  DatabaseService::Unload();
}

bool TutorialService::ShouldShowTutorial(std::string_view key) const {
  const auto* state = GetService<AppState>();
  // Both variables default to false: hints stay off until they are switched on, and a hint without
  // an entry counts as not seen.
  return _tutorialsCompleted && state->GetStateVariable(StateKeys::kTutorialsEnabled, false) &&
         !state->GetStateVariable(key, false);
}

void TutorialService::OnState(const GetPlayerTutorialStateResponseV4& response) {
  // `Accept` stands first so that an error is logged in any case. An error changes the state only
  // if it comes with completion.
  if (Accept(response.Result) || response.Completed) _tutorialsCompleted = response.Completed;
  // Set after an error too, so that loading doesn't wait for a better answer.
  _isLoaded = true;
  ExecuteLoad();
}

void TutorialService::OnStepCompleted(const CompleteTutorialResponseV4& response) {
  UpdateCompleted(response.Result, response.Completed);
}
void TutorialService::OnSkipped(const SkipTutorialResponseV4& response) {
  UpdateCompleted(response.Result, response.Completed);
}

void TutorialService::UpdateCompleted(const OperationResult& result, bool completed) {
  // A step that is told again may be answered with both: an error, and that all are completed.
  if (!Accept(result) && !completed) return;
  // The old value is kept to publish the analytics event only on the change from false to true.
  // `TutorialCompleted` goes out each time the server confirms it.
  const bool before = std::exchange(_tutorialsCompleted, completed);
  if (!completed) return;
  if (!before) {
    AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::TutorialComplete);
  }
  DispatchEvent(TutorialCompleted{});
}

Task TutorialService::CompleteTutorial(TutorialSteps tutorialStep) {
  // The step is sent by the name of its enumerator, so renaming one changes the message.
  return GetService<NetworkedConnection>()->SendCommandUntilSuccess(
      CompleteTutorialRequestV4{.TutorialStep = EnumName(tutorialStep)}, kRetryMilliseconds);
}

Future<void> TutorialService::DEV_CompleteTutorial() {
  Promise<void> done;
  // Must be taken before the promise is moved into the task.
  const Future<void> future = done.GetFuture();
  Run(Skip(std::move(done)));
  return future;
}

Task TutorialService::Skip(Promise<void> done) {
  const AnyCommand messages[] = {SkipTutorialRequestV4{}, PlayerConvertAnonymousRequest{}};
  // One after the other: if skipping can't be sent, the second message isn't tried, and the future
  // fails with that error.
  for (const AnyCommand& message : messages) {
    const Future<void> sent = co_await GetService<NetworkedConnection>()->SendCommandTask(message);
    if (sent.Succeeded()) continue;
    done.Fail(sent.Error());
    co_return;
  }
  done.Complete();
}
