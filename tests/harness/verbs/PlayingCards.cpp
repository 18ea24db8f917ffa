/*
 * Plays a match by the screen, as a player's finger would. Each verb makes its own Board over the
 * game and the phone in hand, waits there for the player's turn, and only then drags, taps or
 * compares. Nothing is kept in a Board from one step to the next.
 */
#include "tests/harness/Board.h"
#include "tests/harness/Flow.h"

namespace harness {
namespace {

Board BoardOf(Flow& flow) {
  return Board(flow.GetGame(), flow.GetPhone());
}

// Reads the card, then waits for the turn, and only then looks up the move, so that it is worked
// out on the board as it stands in that turn.
Board::Move NextMove(Board& board, Step& step) {
  const std::string card = step.Word();
  step.Expect("to");
  board.AwaitTurn();
  return board.MoveOf(card, step.Word());
}

const Verb playCard("play", "CARD to ROOM", "drags it there in the player's next turn",
                    [](Flow& flow, Step& step) {
                      Board board = BoardOf(flow);
                      board.Play(NextMove(board, step));
                    });

const Verb carryCard("carry", "CARD to ROOM", "the same, but the finger stays until `release`",
                     [](Flow& flow, Step& step) {
                       Board board = BoardOf(flow);
                       board.Hold(NextMove(board, step));
                     });

const Verb passTurn("pass", "", "taps the turn's button in the player's next turn",
                    [](Flow& flow, Step&) {
                      Board board = BoardOf(flow);
                      board.AwaitTurn();
                      // An empty move stands for passing.
                      board.Play({});
                    });

const Verb playOn("play on", "[MOVES]", "good moves with the finger: so many, or up to the results",
                  [](Flow& flow, Step& step) {
                    Board board = BoardOf(flow);
                    // Without a number the limit is INT_MAX, so the loop ends when no further turn
                    // comes. With 3 it stops after the third move without waiting for a fourth
                    // turn, as the count is tested first.
                    for (int left = step.AtEnd() ? INT_MAX : step.Integer();
                         left > 0 && board.AwaitTurn(); --left) {
                      board.Play(board.GoodMove());
                    }
                  });

const Verb boardIsTrue("board is true", "",
                       "in the player's next turn the screen shows all as the server has it",
                       [](Flow& flow, Step&) {
                         Board board = BoardOf(flow);
                         board.AwaitTurn();
                         board.ExpectTruth();
                       });

}  // namespace
}  // namespace harness
