#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/GameEventDispatcher.h"
#include "data/IDatabaseService.h"
#include "net/StartupData.h"
#include "protocol/CommandConverter.h"
#include "protocol/session/StartupBatch.h"

enum class Ending;
struct ConnectionStateChanged;
struct PlayerLogOut;
struct TransitionSceneEvent;

/// Fills all data services with one question and one answer, whenever a session has begun or the
/// player goes to the main menu, and empties them when he logs out. What came with the answer is
/// dispatched as if it had come alone: first the few that others need, then one a frame.
///
/// Whether the server can't be reached, refuses or is silent, `DatabasesLoading` lasts until the
/// data have come after all, or the player logs out. A refusal and silence count as failed attempts
/// to connect. Each new session asks again.
class DatabaseLoader : public Component, public IContainerService, public IStartupData {
 public:
  void Initialize() override;

  /// Unless that is under way.
  void RequestDatabases() override;
  void UnloadDatabases();
  bool DatabasesLoading() const override { return _initializing || IsTelling(); }
  bool HaveCome() const override { return _haveCome; }
  bool IsTelling() const override { return _dispatching.Running(); }

 private:
  void OnLogOut(const PlayerLogOut& event);
  void OnTransition(const TransitionSceneEvent& event);
  void OnConnection(const ConnectionStateChanged& event);
  void ReadWhatMatchChanges();
  void OnResponse(const DatabaseInitializationResponse& response);
  /// `told`: how often each answer is among them, by its name.
  Task DispatchOneByOne(std::vector<AnyCommand> answers, std::map<std::string, int> told);
  void Dispatch(const AnyCommand& answer);
  /// The server may have had trouble with some of it: each time it gets longer to recover.
  Task AskForWhatIsMissing();
  void OnFailure(Ending how);

  std::vector<IDatabaseService*> _databaseServices;
  bool _initializing = false;
  bool _haveCome = false;
  bool _areOfThisSession = false;
  TaskHandle _dispatching;
  TaskHandle _asking;
};
