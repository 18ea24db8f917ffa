/*
 * Registers the command that moves the player to a scene, together with its reasons, and turns it
 * into text.
 */
#include "protocol/session/ChangeScene.h"

#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(ChangeSceneReason, Unknown, DefaultToMenu, RejoinMatch, RejoinMatchReloadForSyncBatch,
              RejoinMatchmaking, RejoinInvitation, Tutorial, FailedToRejoin, FailedToCreateMatch,
              ChangeSceneReasonDailyChallengeScenarioMismatch);
BOOST_DESCRIBE_STRUCT(ChangeSceneCommand, (IImmediateCommand), (Scene, Reason))
REGISTER_RECORD(ChangeSceneCommand);

// The scene's own text comes first, so a payload stands before the reason: "scene: A, payload: B,
// reason: Tutorial".
std::string ChangeSceneCommand::ToString() const {
  return Scene.ToString() + ", reason: " + EnumName(Reason);
}
