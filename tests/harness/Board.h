#pragma once

#include <string>
#include <vector>

#include "server/match/rules/Rules.h"
#include "tests/harness/Game.h"

namespace server::match {
class Match;
}

namespace harness {

/// A match as it is on one phone, a player's or a spectator's: cards are played with the finger,
/// and what the screen shows is compared with what the server knows.
///
///     Board board(game, game.Begin());
///     board.From("hand Spike; coins 1");
///     board.Play("Spike", "L2");
///     board.ExpectTruth();
class Board {
 public:
  using Move = server::match::Move;

  Board(Game& game, Phone& phone) : _game(game), _phone(phone) {}

  /// Goes to a practice match that stands like this, as far as the player's turn.
  void From(const std::string& position);
  server::match::Match& OnServer();
  const server::match::State& TrueState();
  /// The phone has heard and shown all that the server has said.
  bool IsUpToDate();
  /// False: the match is over instead.
  bool AwaitTurn();
  /// Until the queue is empty, and what it has begun is over.
  void PlayOut();

  /// By the card's name and the room's.
  Move MoveOf(std::string_view card, std::string_view room);
  /// Drags the card over the room, and holds it there.
  void Hold(Move move);
  /// In the player's next turn; it returns when the server has the move.
  void Play(Move move);
  void Play(std::string_view card, std::string_view room);
  /// The computer's choice, for the player.
  Move GoodMove();

  /// Where the screen differs from the server's state, or shows what is over.
  std::vector<std::string> Lies();
  /// Fails unless there are none, once what still moves has come to rest.
  void ExpectTruth();

 private:
  struct Comparison;
  server::match::Side NearSide();
  void CompareRoom(Comparison& facts, server::match::Room room);
  void CompareHand(Comparison& facts, server::match::Side side);
  void CompareNumbers(Comparison& facts, server::match::Side side);
  /// Below the match's scene, seen or not.
  Object& Node(std::initializer_list<std::string_view> path);
  Vec2 MiddleOf(const Object& object);

  Game& _game;
  Phone& _phone;
  server::match::Dice _dice;
};

}  // namespace harness
