#pragma once

#include "server/match/Afterwards.h"
#include "server/match/Teller.h"
#include "server/tutorial/Script.h"

namespace server::tutorial {

/// How far a player is on his way to the menu.
struct TutorialProgress : ICommand {
  /// Of the script: the one that waits for him.
  uint32_t Beat = 0;
  /// Once he has won, and has been given what comes of it.
  std::optional<GameOverCommandV2> Results;
  bool HasSeenResults = false;
};

/// Sends a player who isn't through with the tutorial to where he is in it. False: he is through.
bool Continue(Player& player);

/// The tutorial's match: it tells the script as far as the next beat that waits for the player.
/// Only the number of that beat is kept. Whoever comes back, even after a restart of the server,
/// gets the scene anew, as the script has left it, and that beat once more.
class FirstMatch {
 public:
  FirstMatch(Player& player, std::shared_ptr<const match::Catalogue> catalogue, match::Clock clock);
  FirstMatch(const FirstMatch&) = delete;

  Player& GetPlayer() const { return _player; }
  const match::State& TrueState() const { return _state; }

  /// A move, a question about a dragged card, or the word that a lesson is over.
  void Hear(const AnyCommand& command);
  /// He has seen his results, and asks for the menu.
  bool IsOver() const { return _isOver; }

 private:
  const Beat& Awaited() const { return Script()[_beat]; }
  void ShowScene();
  void GoOn();
  /// Does to the state what the beat does, with the player's move if it asks for one.
  void Enact(const Beat& beat);
  match::Move MoveOf(int card, std::string_view room) const;
  void Make(match::Move move);

  // What the player sees of a beat: before it is enacted.
  void Announce(const Beat& beat);
  void ShowTurn();
  void Trigger(std::string_view routine);
  void Ask(const Cue& cue);
  void ShowResults(const End& end);
  /// What has happened and isn't told yet, up to the first event of this kind.
  template <class Event>
  void TellUntil();
  void TellAll();

  Player& _player;
  const std::shared_ptr<const match::Catalogue> _catalogue;
  const match::Plan _plan;
  match::State _state;
  match::Audience _audience;
  match::Teller _teller;

  size_t _beat = 0;
  match::Events _untold;
  /// The latest of each column.
  std::map<int, match::ColumnLit> _rolls;
  std::array<match::Deeds, 2> _deeds;
  /// What comes earlier was said in the scene before, which the client has lost.
  DateTime _listensFrom;
  bool _isOver = false;
};

}  // namespace server::tutorial
