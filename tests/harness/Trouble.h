#pragma once

namespace harness {
class Game;

/// Lets the log have the errors that come of a server that refuses, fails, is late or is cut off;
/// all others still fail the game.
void AllowErrorsOfTrouble(Game& game);

}  // namespace harness
