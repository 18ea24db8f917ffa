#pragma once

#include <functional>

#include "core/GameEventDispatcher.h"
#include "protocol/match/Turns.h"

/// Tells a view whenever a player is done with the round, whether by a tap or because there is
/// nothing left to play, and when that is over. It lasts as long as a `Listen` at the same place
/// would.
template <class View>
void ListenToPasses(View& view, void (View::*onPass)(PlayerId, bool isDone)) {
  auto* bus = view.template GetService<GameEventDispatcher>();
  if (!bus) return;
  bus->template AddListener<SetPlayerHasPassedTheirTurnCommand>(
      [&view, onPass](const SetPlayerHasPassedTheirTurnCommand& command) {
        (view.*onPass)(command.player_id, command.value);
      },
      &view);
  bus->template AddListener<SetPlayerIsExpectedToAutoPassTheirTurnCommand>(
      [&view, onPass](const SetPlayerIsExpectedToAutoPassTheirTurnCommand& command) {
        if (command.ExpectedToAutoPass) (view.*onPass)(command.PlayerId, true);
      },
      &view);
}

/// The phase is a turn of one of the two who play.
inline bool IsPlayersTurn(const SetMatchPhaseCommand& command) {
  return command.Phase == "Turn" &&
         (command.CurrentPlayerId == PlayerId::P0 || command.CurrentPlayerId == PlayerId::P1);
}
