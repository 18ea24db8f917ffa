#pragma once

#include <string>
#include <vector>

#include "core/GameEventDispatcher.h"
#include "core/UpperServices.h"
#include "data/IDatabaseService.h"
#include "protocol/CommandConverter.h"

struct ConnectionStateChanged;
struct PlayerLogOut;
struct TransitionSceneEvent;

struct DatabaseInitializationRequest : ICommand {
  std::vector<ClientOriginatingHeader> RequestBatch;
};
struct DatabaseInitializationResponse : IImmediateCommand {
  std::vector<std::string> ResponseBatch;  ///< each a whole message
};

/// Fills all data services with one question and one answer, whenever a session has begun or the
/// player goes to the main menu, and empties them when he logs out. What came with the answer is
/// dispatched as if it had come alone: first the few that others need, then one a frame.
///
/// `DatabasesLoading` always ends: also when the server can't be reached, refuses or is silent. The
/// next session then begins anew.
class DatabaseLoader : public Component, public IContainerService, public IStartupData {
 public:
  void Initialize() override;

  /// Unless it is under way.
  void RequestDatabases() override;
  void UnloadDatabases();
  bool DatabasesLoading() const override { return _initializing; }

 private:
  void OnLogOut(const PlayerLogOut& event);
  void OnTransition(const TransitionSceneEvent& event);
  void OnConnection(const ConnectionStateChanged& event);
  void OnResponse(const DatabaseInitializationResponse& response);
  Task DispatchOneByOne(std::vector<AnyCommand> answers);
  void Dispatch(const AnyCommand& answer);
  /// Nothing will come any more.
  void GiveUp();

  std::vector<IDatabaseService*> _databaseServices;
  bool _initializing = false;
  TaskHandle _dispatching;
};
