/*
 * Drives and examines a match from the server's side, without touching the screen. Some verbs set
 * up a match from a written position, others wait for or print the facts that hold in it, and
 * others make moves. A move goes through two helpers: one waits until the server's match wants the
 * player's move, and the other turns that move into the command the match hears. The command
 * carries the current turn's number, so the wait has to come first. Only the verb that waits for
 * the turn to be shown also looks at the client's board.
 */
#include <fmt/ranges.h>

#include "protocol/match/PlayerActions.h"
#include "server/Matches.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"
#include "server/match/Slots.h"
#include "tests/harness/Board.h"
#include "tests/harness/Flow.h"

namespace harness {
namespace {
using namespace server::match;

// The position functions report by text: an empty one means success, and anything else fails the
// run with that text.
void Check(Flow& flow, const std::string& error) {
  if (!error.empty()) flow.GetGame().Fail(error);
}

std::string FactsText(Flow& flow) {
  return fmt::format("{}", fmt::join(server::MatchFacts(flow.GetPhone().OnServer()), "; "));
}

/// The match of the player in hand, when it waits for his move.
Match& AwaitTurn(Flow& flow, Seconds longest) {
  server::Player& player = flow.GetPhone().OnServer();
  // The match is looked up at each check, because there may be none yet; no match counts as not
  // his turn.
  const auto isHisTurn = [&] {
    const Match* match = player.GetHall().MatchOf(player);
    return match && match->WaitsFor(player);
  };
  flow.GetGame().WaitFor("the player's turn", isHisTurn, longest);
  // Dereferenced without a test, which holds only because the wait has just found a match here.
  return *player.GetHall().MatchOf(player);
}

// Call it only when the match waits for this player. The turn's number is read from the true state
// at that moment, so the command names the turn in progress.
void MakeMove(Match& match, server::Player& player, Move move) {
  const int turn = match.TrueState().turn;
  // A pass has neither card nor room, so it must leave here, before the slot is worked out from
  // the room.
  if (move.IsPass()) return match.Hear(player, PassTurnCommand{.TurnIndex = turn});
  match.Hear(player, MoveCardCommand{{.TurnIndex = turn}, move.cardId, SlotIdOf(move.room)});
}

const Verb matchFrom("match from", "POSITION", "goes to a practice match that stands like this",
                     [](Flow& flow, Step& step) {
                       Check(flow, BeginMatchFrom(flow.GetPhone().OnServer(), step.Rest()));
                       flow.GetGame().Frame();
                     });

const Verb nextMatchFrom("next match from", "POSITION",
                         "the match that the player asks for next stands like this",
                         [](Flow& flow, Step& step) {
                           // Only sets the position aside; the match itself begins when the player
                           // asks for one.
                           Check(flow, SetNextPosition(flow.GetPhone().OnServer(), step.Rest()));
                         });

const Verb matchHas("match has", "FACT [within SECONDS]", "waits until it is true on the server",
                    [](Flow& flow, Step& step) {
                      const std::string fact = step.Word();
                      // The facts are gathered anew at each check, and one must equal the given
                      // text as a whole; a part of it doesn't count.
                      const auto isTrue = [&] {
                        return std::ranges::count(MatchFacts(flow.GetPhone().OnServer()), fact) !=
                               0;
                      };
                      // This wait returns false when the time is up instead of failing by itself,
                      // so the message below can list what is true by then.
                      if (flow.GetGame().PlayUntil(isTrue, step.Within())) return;
                      flow.GetGame().Fail(fmt::format("no \"{}\" in: {}", fact, FactsText(flow)));
                    });

const Verb matchFacts("match facts", "", "prints all that is true on the server",
                      [](Flow& flow, Step&) { fmt::print("{}\n", FactsText(flow)); });

const Verb matchTurn("match turn", "[within SECONDS]", "waits until the player's turn is shown",
                     [](Flow& flow, Step& step) {
                       const Seconds longest = step.Accept("within") ? step.Number() : 60;
                       AwaitTurn(flow, longest);
                       Board board(flow.GetGame(), flow.GetPhone());
                       // The server may wait for the move before the client has shown the turn.
                       // Each of the two waits gets the full time, so "within 10" can take up to
                       // 20 seconds in all.
                       flow.GetGame().WaitFor(
                           "it to be shown", [&] { return board.IsUpToDate(); }, longest);
                     });

const Verb matchMoves("match moves", "CARD ROOM, pass, ...",
                      "the player's moves, each in its turn, without a finger",
                      [](Flow& flow, Step& step) {
                        server::Player& player = flow.GetPhone().OnServer();
                        std::string error;
                        // The word put in front makes the list read as the moves part of a written
                        // position, so the same reader serves both.
                        const auto script = ReadPosition(player.GetHall().GetCatalogue().book,
                                                         "moves " + step.Rest(), error);
                        // Has to come before the loop, which dereferences the script without a
                        // test.
                        Check(flow, error);
                        for (const ScriptedMove& each : script->moves[0]) {
                          // Fetched again for each move, so the 60 seconds count per move and not
                          // for the whole list.
                          Match& match = AwaitTurn(flow, 60);
                          const Move move = each.In(match.TrueState());
                          // A written pass has no card and is fine. A named card that comes out as
                          // a pass couldn't be turned into a move in this state, and passing
                          // silently would hide that.
                          if (each.card && move.IsPass()) {
                            flow.GetGame().Fail(each.card->record.name +
                                                " can't be played in: " + FactsText(flow));
                          }
                          MakeMove(match, player, move);
                        }
                      });

const Verb matchPlays("match plays", "MOVES",
                      "the computer makes so many moves for the player, or up to the results",
                      [](Flow& flow, Step& step) {
                        server::Player& player = flow.GetPhone().OnServer();
                        Match& match = AwaitTurn(flow, 60);
                        Dice dice;
                        // The number is an upper limit: with 5 written and the match over after 3
                        // moves, it stops at 3.
                        for (int left = step.Integer(); left > 0 && !match.IsOver(); --left) {
                          MakeMove(match, player,
                                   ChooseMove(match.TrueState(), Difficulty::Normal, dice));
                          // Waiting for the turn alone would run out of time after the match's
                          // last move, as no further turn follows it.
                          flow.GetGame().WaitFor(
                              "the player's turn, or the results",
                              [&] { return match.WaitsFor(player) || match.IsOver(); }, 120);
                        }
                      });
}  // namespace
}  // namespace harness
