#include "protocol/lobby/LiveMatches.h"

#include "engine/reflect/Register.h"
#include "protocol/lobby/MatchRequests.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/LiveMatches.h"
#include "server/match/Match.h"

namespace server {

/// The people of the data have lives of their own: they play, rest, play again, and go for lunch.
struct LifeOfOthers : ICommand {
  DateTime NextMove;
  /// Who plays with the player himself; 0: nobody.
  uint32_t Opponent = 0;
};
BOOST_DESCRIBE_STRUCT(LifeOfOthers, (ICommand), (NextMove, Opponent))
REGISTER_RECORD(LifeOfOthers);

namespace {
/// Who has just come finds everything as it is in the data.
constexpr TimeSpan kQuiet = TimeSpan::FromMinutes(1);
constexpr TimeSpan kPause = {15 * TimeSpan::kTicksPerSecond};

LobbyUpdateResponse GetLobby(Player& player, const LobbyUpdateRequest&) {
  auto lobby = player.Get<LobbyUpdateResponse>();
  lobby.match_info_list = player.GetHall().Live(player).List();
  return lobby;
}

/// A live match, or that of somebody who plays on this server.
void Watch(Player& player, const MatchJoinRequest& request) {
  match::Hall& hall = player.GetHall();
  hall.Live(player);
  match::Match* match = hall.Find(request.matchId);
  if (!match || match->IsOver()) {
    player.Send(MatchJoinResponse{.ErrorMsg = "This match is over."});
    // He has gone ahead to the match's scene, and would wait there.
    if (!player.InMatch()) player.ChangeScene("MainMenuMapScene", ChangeSceneReason::DefaultToMenu);
    return;
  }
  if (match->Find(player).value_or(PlayerId::Spectator) != PlayerId::Spectator) {
    return player.Send(MatchJoinResponse{.ErrorMsg = "You play in this match."});
  }
  hall.Leave(player);
  player.Send(MatchJoinResponse{});
  match->Watch(player);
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

/// What they do from now on, of which his friends' part is told.
void ChangeOthers(Player& player, const std::function<void(ContactMap&)>& change) {
  const auto circle = player.Get<Circle>();
  auto others = player.Get<OtherPlayers>();
  const ContactMap before = others.People;
  change(others.People);
  player.Set(others);
  for (const auto& [id, other] : others.People) {
    if (!Has(circle.Friends, id) || other.Presence == before.at(id).Presence) continue;
    TellAbout(player, other, ContactUpdateState::Updated);
  }
}

/// The match that he plays himself, not watches.
const match::Match* OwnMatch(const Player& player) {
  const match::Match* match = player.GetHall().MatchOf(player);
  const bool plays = match && !match->IsOver() &&
                     match->Find(player).value_or(PlayerId::Spectator) != PlayerId::Spectator;
  return plays ? match : nullptr;
}

uint32_t OpponentIn(const match::Match* match) {
  if (!match) return 0;
  for (const match::Seat& seat : match->GetPlan().seats) {
    if (!seat.player) return seat.info.PlayerId;
  }
  return 0;
}

/// Whoever plays with him is there, and in that match, until it is over.
void SeatOpponent(Player& player, uint32_t before) {
  const match::Match* match = OwnMatch(player);
  ChangeOthers(player, [&](ContactMap& people) {
    if (const auto left = people.find(before); left != people.end())
      left->second.Presence.CurrentMatch = {};
    const auto here = people.find(OpponentIn(match));
    if (here == people.end()) return;
    here->second.Presence.VisibilityId = PlayerVisibility::PlayerOnline;
    here->second.Presence.CurrentMatch = {.Id = match->Id(), .GameType = match->GetPlan().type};
  });
}

void GoOn(Player& player) {
  auto life = player.Get<LifeOfOthers>();
  const uint32_t opponent = OpponentIn(OwnMatch(player));
  if (opponent != life.Opponent) {
    SeatOpponent(player, std::exchange(life.Opponent, opponent));
    player.Set(life);
  }

  const DateTime now = DateTime::UtcNow();
  const bool isFirst = life.NextMove == DateTime();
  if (!isFirst && now < life.NextMove) return;
  life.NextMove = now + (isFirst ? kQuiet : kPause);
  player.Set(life);
  if (isFirst) return;
  ChangeOthers(player, [&](ContactMap& people) {
    for (const auto& [id, match] : player.GetHall().Live(player).Presences()) {
      if (id == opponent) continue;
      PlayerContactPresence& presence = people[id].Presence;
      presence.CurrentMatch = match;
      if (!match.Id.empty()) presence.VisibilityId = PlayerVisibility::PlayerOnline;
    }
    MoveFriends(player.Get<Circle>(), people);
  });
}

const Service liveMatches{GetLobby, Watch, GoOn};
}  // namespace
}  // namespace server
