#pragma once

#include <string>

#include "protocol/Command.h"
#include "protocol/session/SceneInfo.h"

/// Why the server moves the player.
enum class ChangeSceneReason : int32_t {
  Unknown,
  DefaultToMenu,
  RejoinMatch,
  RejoinMatchReloadForSyncBatch,
  RejoinMatchmaking,
  RejoinInvitation,
  Tutorial,
  FailedToRejoin,
  FailedToCreateMatch,
  ChangeSceneReasonDailyChallengeScenarioMismatch,
};

/// The server says where the player is from now on.
struct ChangeSceneCommand : IImmediateCommand {
  SceneInfo Scene;
  ChangeSceneReason Reason = ChangeSceneReason::Unknown;

  /// "scene: MainMenuMapScene, reason: DefaultToMenu"
  std::string ToString() const;
};

/// The player sets out for another scene, which isn't loaded yet.
struct TransitionSceneEvent {
  std::string ToScene;
  std::string FromScene;
};

/// The scene stands and is seen.
struct TransitionSceneEnded {
  std::string Scene;
};

/// The session was dropped for good: the player starts over in this scene.
struct SessionResetToScene {
  std::string Scene;
};
