#include "protocol/lobby/LiveMatches.h"

#include "engine/device/Crypto.h"
#include "engine/reflect/Register.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Service.h"

namespace server {

/// The people of the data have lives of their own: they play, rest, play again, and go for lunch.
struct LifeOfOthers : ICommand {
  DateTime NextMove;
  int32_t Moves = 0;
  std::vector<MatchInfo> Resting;  ///< matches that are over; the same two will play again
};
BOOST_DESCRIBE_STRUCT(LifeOfOthers, (ICommand), (NextMove, Moves, Resting))
REGISTER_RECORD(LifeOfOthers);

namespace {
/// Who has just come finds everything as it is in the data.
constexpr TimeSpan kQuiet = TimeSpan::FromMinutes(1);
constexpr TimeSpan kPause = {15 * TimeSpan::kTicksPerSecond};

/// A match ends, or one that was over begins anew. In the others the scores rise.
void MoveMatches(LobbyUpdateResponse& lobby, LifeOfOthers& life, ContactMap& people) {
  const auto put = [&](const MatchInfo& match, const PlayerPresenceMatchInfo& presence) {
    for (const auto& [id, name] : lobby.IdsToNames) {
      const auto player = people.find(uint32_t(id));
      if (player == people.end() || std::ranges::count(match.names, name) == 0) continue;
      player->second.Presence.VisibilityId = PlayerVisibility::PlayerOnline;
      player->second.Presence.CurrentMatch = presence;
    }
  };
  std::vector<MatchInfo>& matches = lobby.match_info_list;
  for (MatchInfo& match : matches) {
    match.scores.at(life.Moves % match.scores.size()) += 2;
    ++match.spectator_count;
  }
  if (life.Resting.empty() && !matches.empty()) {
    put(matches.front(), {});
    life.Resting.push_back(matches.front());
    matches.erase(matches.begin());
  } else if (!life.Resting.empty()) {
    MatchInfo next = life.Resting.front();
    life.Resting.clear();
    next.id = NewGuid();
    next.scores.assign(next.names.size(), 0);
    next.spectator_count = 0;
    put(next, {.Id = next.id, .GameType = next.GameType});
    matches.push_back(next);
  }
}

/// One friend at a time is away: he comes back, and the next one leaves.
void MoveFriends(const Circle& circle, ContactMap& people) {
  std::vector<PlayerContactPresence*> idle;
  for (auto& [id, player] : people) {
    if (Has(circle.Friends, id) && player.Presence.CurrentMatch.Id.empty()) {
      idle.push_back(&player.Presence);
    }
  }
  if (idle.empty()) return;
  size_t next = 0;
  for (size_t i = 0; i < idle.size(); ++i) {
    if (idle[i]->VisibilityId == PlayerVisibility::PlayerOnline) continue;
    idle[i]->VisibilityId = PlayerVisibility::PlayerOnline;
    next = i + 1;
  }
  if (next < idle.size()) idle[next]->VisibilityId = PlayerVisibility::PlayerOffline;
}

void GoOn(Player& player) {
  auto life = player.Get<LifeOfOthers>();
  const DateTime now = DateTime::UtcNow();
  const bool isFirst = life.NextMove == DateTime();
  if (!isFirst && now < life.NextMove) return;
  life.NextMove = now + (isFirst ? kQuiet : kPause);
  if (!isFirst) {
    const auto circle = player.Get<Circle>();
    auto others = player.Get<OtherPlayers>();
    auto lobby = player.Get<LobbyUpdateResponse>();
    const ContactMap before = others.People;
    MoveMatches(lobby, life, others.People);
    MoveFriends(circle, others.People);
    ++life.Moves;
    player.Set(others);
    player.Set(lobby);
    for (const auto& [id, other] : others.People) {
      if (!Has(circle.Friends, id) || other.Presence == before.at(id).Presence) continue;
      TellAbout(player, other, ContactUpdateState::Updated);
    }
  }
  player.Set(life);
}

const Service liveMatches{GoOn};
}  // namespace
}  // namespace server
