#pragma once

#include "protocol/Command.h"
#include "protocol/match/PlayerId.h"
#include "server/match/Plan.h"

namespace server::match {

constexpr PlayerId IdOf(Side side) {
  return PlayerId(side);
}

/// Those who see a match, and how far their screens have got: a client shows each command for as
/// long as it is told to, one after the other.
class Audience {
 public:
  struct Viewer {
    Player* player;
    PlayerId id;
  };

  explicit Audience(Clock clock) : _clock(std::move(clock)) {}

  void Add(Player& player, PlayerId id) { _viewers.push_back({&player, id}); }
  /// A spectator who gets all that the spectators have got so far, quickly. Gives how many
  /// milliseconds it is shown for.
  int AddLatecomer(Player& player);
  /// Those who come from now on are shown the match as it is, and nothing need be kept for them.
  void ExpectNoLatecomers() { _forLatecomers.reset(); }
  void Remove(const Player& player);
  const std::vector<Viewer>& Viewers() const { return _viewers; }
  /// None: he doesn't see it.
  std::optional<PlayerId> Find(const Player& player) const;

  // Each for this many milliseconds.
  void ToAll(const AnyCommand& command, int length = 0);
  /// One side's player, or the spectators.
  void To(PlayerId id, const AnyCommand& command, int length = 0);
  void ToAllBut(PlayerId id, const AnyCommand& command, int length = 0);
  /// What isn't part of the match's story, and is of no use to somebody who comes back.
  void Say(const AnyCommand& command) const;

  /// For a match that has been played on unseen.
  void ForgetTime() { _shownUntil.clear(); }
  DateTime Now() const { return _clock(); }
  /// When everybody has seen all that was sent. Seats without a viewer count: a match takes its
  /// time, whoever is looking.
  DateTime ShownUntil() const;

 private:
  struct Shown {
    AnyCommand command;
    int length;
  };

  Clock _clock;
  std::optional<std::vector<Shown>> _forLatecomers{std::in_place};
  std::vector<Viewer> _viewers;
  std::map<PlayerId, DateTime> _shownUntil;
};

inline constexpr std::array kViews = {PlayerId::P0, PlayerId::P1, PlayerId::Spectator};

}  // namespace server::match
