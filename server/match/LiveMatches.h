#pragma once

#include "protocol/lobby/MatchInfo.h"
#include "server/match/Plan.h"

namespace server::match {
class Hall;

/// The lobby's matches between the data's people: real ones, which the computer plays for both
/// sides. When one is over, the two rest for a moment and play again.
class LiveMatches {
 public:
  /// They begin in the middle, as the player's lobby lists them.
  LiveMatches(Hall& hall, const Player& player);

  /// It is played once; the others begin again after a rest.
  void Add(Plan plan);

  void Tick(DateTime now);
  /// Those that are being played.
  std::vector<MatchInfo> List() const;
  /// What the people who play them are in now, by their ids.
  std::map<uint32_t, PlayerPresenceMatchInfo> Presences() const;

 private:
  struct Pairing {
    MatchInfo listed;
    Plan plan;
    std::optional<DateTime> restsUntil;
    bool isOnce = false;
  };

  Hall& _hall;
  std::vector<Pairing> _pairings;
};

}  // namespace server::match
