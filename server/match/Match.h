#pragma once

#include "protocol/lobby/MatchInfo.h"
#include "protocol/match/MatchPlayers.h"
#include "server/match/Afterwards.h"
#include "server/match/Preparation.h"

namespace server::match {

/// One match, from the first offer to the results: it hears the people in its seats, moves for the
/// computer after a human moment, keeps the time, and shows it all to whoever comes, or comes back.
class Match {
 public:
  /// It begins at once. The people in the seats are in no other match.
  Match(std::string id, Plan plan, std::shared_ptr<const Catalogue> catalogue, uint64_t seed,
        Clock clock);
  Match(const Match&) = delete;

  const std::string& Id() const { return _id; }
  const Plan& GetPlan() const { return _plan; }
  /// With all that is hidden from the players.
  const State& TrueState() const { return _state; }
  /// For the lobby.
  MatchInfo Info() const;
  /// None: he neither plays nor watches.
  std::optional<PlayerId> Find(const Player& player) const { return _audience.Find(player); }
  /// It is his turn, and on his screen by now.
  bool WaitsFor(const Player& player) const;
  bool IsOver() const { return _results.has_value(); }
  /// Nobody is left who could ask about it.
  bool IsForgotten() const { return IsOver() && _audience.Viewers().empty(); }
  /// He has had the time to read them.
  bool HasReadResults(const Player& player) const;

  /// A move, a choice, or a question about a dragged card. What the player may not do changes
  /// nothing, and the card goes back to his hand.
  void Hear(Player& player, const AnyCommand& command);
  /// An emote, for everybody. The computer returns a person's first hello.
  void Say(const AnyCommand& emote);
  /// Does what is due.
  void Tick();
  /// A developer's cheat. It decides the match when the next night is over.
  void SetScore(Side side, int score);
  /// Between computers: plays on unseen until somebody has this score.
  void SkipTo(int score);

  void Watch(Player& player);
  /// After a new session. The client gets what it has missed since this command; when it has seen
  /// nothing of the match, or has missed much, it gets the match as it is now.
  void Rejoin(Player& player, int lastSyncId);
  /// He loses, and sees the results.
  void Resign(Player& player);
  /// He resigns if he plays, and is told no more.
  void Leave(Player& player);

 private:
  /// What the turn's timer waits for.
  struct Turn {
    DateTime begins;  // on the screens
    DateTime ends;    // the computer moves, or a person's time is up
    bool isTimerShown = false;
    bool followsOwnCard = false;  // the other side is done for the day
  };

  void BeginWhenPrepared();
  void HearMove(Side side, int turn, Move move);
  void Make(Move move);
  void BeginTurn();
  void TickTurn();
  Move ComputersMove();
  /// He has no card left, which everybody can see.
  bool PassesByItself(Side side) const;
  void ShowTimer();
  void React(const Events& events);
  void ComputerSays(Side side, uint32_t emoteId, int percent);
  void NoticeWhoIsGone();
  void NoticeWhoWatches();
  void ClearResults();
  void Finish(Side winner, TerminationType reason);
  void ShowAll(Audience& to) const;
  void ShowAllTo(Player& player) const;
  void ShowResults(Audience& to, const GameOverCommandV2& results) const;
  InGameSpectatorUpdateCommand Spectators() const;

  const std::string _id;
  const std::shared_ptr<const Catalogue> _catalogue;
  Plan _plan;
  State _state;
  Dice _whims;  // the computer's, apart from the match's own dice
  Clock _clock;
  Audience _audience;
  Teller _teller;
  std::optional<Preparation> _preparation;

  const DateTime _began;
  Turn _turn;
  std::array<TimeSpan, 2> _timeBanks;
  std::array<std::optional<DateTime>, 2> _goneSince;
  std::vector<const Player*> _watchers;         // as everybody was told
  std::multimap<DateTime, AnyCommand> _emotes;  // of the computer, by when they are due
  std::array<bool, 2> _hasGreeted = {};         // so the computer does, too
  std::array<Deeds, 2> _deeds;
  std::optional<GameOverCommandV2> _results;
  DateTime _ended;
  struct Look {
    DateTime began, last;
    TimeSpan longest;
  };
  std::map<const Player*, Look> _looks;  // at the results
};

}  // namespace server::match
