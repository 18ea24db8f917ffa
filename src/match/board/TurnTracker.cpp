/*
 * Keeps the latest turn number that a SetPlayerTurnCommand brought, for others to read from
 * TurnIndex, and answers the end of a match by dispatching the phase "End" with the null player as
 * the current one.
 */
#include "match/board/TurnTracker.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/Turns.h"

REGISTER_COMPONENT(TurnTracker);

void TurnTracker::Created() {
  Listen(&TurnTracker::OnSetPlayerTurnCommand);
  Listen(&TurnTracker::OnGameOver);
}

void TurnTracker::Disabled() {
  if (auto* bus = GetService<GameEventDispatcher>()) bus->RemoveListenersWithContext(*this);
  if (auto* locator = ServiceLocator::I()) locator->RemoveService(*this);
}

void TurnTracker::OnSetPlayerTurnCommand(const SetPlayerTurnCommand& command) {
  // A negative index is passed over, so the last known turn stays.
  if (command.TurnIndex >= 0) TurnIndex = command.TurnIndex;
}

void TurnTracker::OnGameOver(const GameOverCommandV2&) {
  DispatchEvent(SetMatchPhaseCommand{.Phase = "End", .CurrentPlayerId = PlayerId::Null});
}
