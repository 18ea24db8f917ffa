/*
 * Turns the matches that a player's lobby lists into real ones between computers and keeps them
 * going. The constructor builds a plan for each and begins it in the hall, which owns the matches;
 * a pairing holds only the id and the plan. Tick moves a pairing between play and rest, and
 * `restsUntil` is the state that List and Presences go by.
 */
#include "server/match/LiveMatches.h"

#include "protocol/lobby/LiveMatches.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"
#include "server/match/Plans.h"

namespace server::match {
namespace {
constexpr TimeSpan kRest = Milliseconds(20'000);

// None when either name isn't among the people. An unknown map only falls back to the catalogue's
// map 1.
std::optional<Plan> PlanOfListed(const MatchInfo& listed, const ContactMap& people, Hall& hall) {
  const Catalogue& catalogue = hall.GetCatalogue();
  const auto map = std::ranges::find(catalogue.maps, listed.map_name, &MapDbRecord::name);
  Plan plan{.type = listed.GameType,
            .mode = listed.GameMode,
            .map = map == catalogue.maps.end() ? catalogue.Map(1) : *map,
            .group = hall.GetDice().OneOf(catalogue.groups)};
  for (Side side : kSides) {
    const auto person = std::ranges::find_if(people, [&](const auto& each) {
      return each.second.NameAndHash.Name == listed.names.at(size_t(side));
    });
    if (person == people.end()) return {};
    plan.seats[side] = SeatOf(person->second, catalogue);
    plan.seats[side].deck = catalogue.DeckOf(listed.ProIds.at(size_t(side)));
  }
  return plan;
}
}  // namespace

LiveMatches::LiveMatches(Hall& hall, const Player& player) : _hall(hall) {
  const ContactMap people = player.Get<OtherPlayers>().People;
  std::vector<std::string> idle;
  for (const auto& [id, person] : people) {
    const PlayerContactPresence& now = person.Presence;
    const bool isOnline = now.VisibilityId != PlayerVisibility::PlayerOffline;
    if (isOnline && now.CurrentMatch.Id.empty())
      idle.push_back(person.NameAndHash.GetDisplayName());
  }
  for (const MatchInfo& listed : player.Get<LobbyUpdateResponse>().match_info_list) {
    std::optional<Plan> plan = PlanOfListed(listed, people, hall);
    if (!plan) continue;
    // A name given to one crowd is gone for the next: with three idle people and two matches of
    // two spectators, the second gets one.
    for (int i = 0; i < listed.spectator_count && !idle.empty(); ++i) {
      plan->crowd.push_back(idle.back());
      idle.pop_back();
    }
    // Half of the listed score leaves something to watch.
    hall.Begin(*plan, listed.id).SkipTo(std::ranges::max(listed.scores) / 2);
    _pairings.push_back({.listed = listed, .plan = *plan});
  }
}

void LiveMatches::Add(Plan plan) {
  _pairings.push_back({.listed = _hall.Begin(plan).Info(), .plan = plan, .isOnce = true});
}

void LiveMatches::Tick(DateTime now) {
  for (Pairing& each : _pairings) {
    if (!each.restsUntil) {
      const Match* match = _hall.Find(each.listed.id);
      // The rest counts from the tick that notices the end. Noticed at 100 s, the next match
      // begins with the first tick from 120 s on.
      if (!match || match->IsOver()) each.restsUntil = now + kRest;
    } else if (now >= *each.restsUntil) {
      each.listed.id = _hall.Begin(each.plan).Id();
      each.restsUntil.reset();
    }
  }
  // After the loop, since erasing inside it would invalidate its iterators. A single match goes in
  // the same tick that its rest is set, so it isn't begun again.
  std::erase_if(_pairings, [](const Pairing& each) { return each.isOnce && each.restsUntil; });
}

std::vector<MatchInfo> LiveMatches::List() const {
  std::vector<MatchInfo> list;
  for (const Pairing& each : _pairings) {
    if (each.restsUntil) continue;
    MatchInfo& info = list.emplace_back(_hall.Find(each.listed.id)->Info());
    // Match::Info leaves this name unset.
    info.DisplayName = each.listed.DisplayName;
  }
  return list;
}

std::map<uint32_t, PlayerPresenceMatchInfo> LiveMatches::Presences() const {
  std::map<uint32_t, PlayerPresenceMatchInfo> presences;
  for (const Pairing& each : _pairings) {
    for (const Seat& seat : each.plan.seats) {
      // The lookup alone makes an empty entry, so people at rest are reported as being in no
      // match.
      PlayerPresenceMatchInfo& presence = presences[seat.info.PlayerId];
      if (!each.restsUntil) presence = {.Id = each.listed.id, .GameType = each.plan.type};
    }
  }
  return presences;
}

}  // namespace server::match
