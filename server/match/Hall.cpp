/*
 * Brings players together and keeps the matches that come of it. A player waits as a seeker or as
 * an inviter, and Begin takes him out of whatever he was in before it seats him. Leave is the
 * common way out of all of these, and most entrances call it first so that nobody is in two
 * places. Tick, which has to be called regularly, drops what has expired, starts matches for those
 * who have waited long enough, moves the matches on and removes the forgotten ones. The catalogue
 * is built when first needed and shared with the matches.
 */
#include "server/match/Hall.h"

#include "protocol/lobby/MatchInvitation.h"
#include "protocol/lobby/PreMatchInfo.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Profile.h"
#include "server/match/LiveMatches.h"
#include "server/match/Match.h"
#include "server/tutorial/FirstMatch.h"

namespace server::match {

struct Hall::Seeker {
  Plan plan;
  DateTime since;

  Player* GetPlayer() const { return plan.seats[0].player; }
};

struct Hall::Inviter {
  const Player* player;
  MatchInvitation invitation;
  DateTime until;
  DateTime asked;
};

namespace {
// Changes a copy, so the invitation that the hall keeps stays as it was.
void CallOff(Player& guest, const MatchInvitation& invitation) {
  MatchInvitationUserMessage message{{}, invitation};
  message.State = InvitationState::Canceled;
  guest.Send(message);
}
}  // namespace

// The clock also seeds the dice, so _clock has to be initialized before _dice.
Hall::Hall(GameData& data, std::function<DateTime()> clock)
    : _data(data), _clock(std::move(clock)), _dice(uint64_t(_clock().ticks)) {}
Hall::~Hall() = default;

const Catalogue& Hall::GetCatalogue() {
  if (!_catalogue) _catalogue = std::make_shared<Catalogue>(_data);
  return *_catalogue;
}

GameData& Hall::EditData() {
  // The next GetCatalogue builds a new one from the edited data. Whoever shares the old one keeps
  // it alive, but a plain reference from GetCatalogue may dangle after this.
  _catalogue = nullptr;
  return _data;
}

void Hall::BeginLive(const Player& player, Plan plan) {
  Live(player);
  _live->Add(std::move(plan));
}

Match& Hall::Begin(Plan plan, std::string id) {
  // TakePosition and the match use _catalogue directly, and it is null before its first use and
  // after EditData.
  GetCatalogue();
  for (const Seat& seat : plan.seats) {
    if (seat.player) Leave(*seat.player);
  }
  TakePosition(plan);
  // Sixteen hex digits with leading zeros: 255 would give 00000000000000ff.
  if (id.empty()) id = fmt::format("{:016x}", _dice.Next());
  return *_matches.emplace_back(
      std::make_unique<Match>(std::move(id), std::move(plan), _catalogue, _dice.Next(), _clock));
}

void Hall::Seek(Plan plan) {
  // Comes before the search, or he could be paired with his own earlier entry.
  Leave(*plan.seats[0].player);
  const auto other = std::ranges::find_if(_seekers, [&](const Seeker& seeker) {
    return seeker.plan.type == plan.type && seeker.plan.challengeId == plan.challengeId;
  });
  if (other == _seekers.end()) return _seekers.push_back({std::move(plan), _clock()});
  // The plan of the one who waited is played, and he keeps seat 0; of the newcomer's plan only his
  // seat is used.
  other->plan.seats[1] = std::move(plan.seats[0]);
  // Begin gets a copy of the plan. It has to, since it makes the seeker leave, which erases the
  // entry that `other` points to.
  Begin(other->plan);
}

void Hall::Invite(Player& inviter, const MatchInvitation& invitation) {
  constexpr TimeSpan kClientsPatience = Milliseconds(65'000);
  // An earlier invitation of his moves to the former ones here. If it is the same one, it is taken
  // out again below, or the guest would be told that an open invitation is off.
  Leave(inviter);
  // His client may say it twice.
  std::erase_if(_formerInviters,
                [&](const Inviter& former) { return former.invitation.Uuid == invitation.Uuid; });
  _inviters.push_back({&inviter, invitation, _clock() + kClientsPatience, _clock()});
}

// True at most once in two seconds, counted from the invitation or the last time it was true.
// Invited at 0, he gets false at 1.5 s, true at 2.1 s and false again at 3 s.
bool Hall::AsksAgain(const Player& inviter) {
  constexpr TimeSpan kPause = Milliseconds(2'000);
  const auto found = std::ranges::find(_inviters, &inviter, &Inviter::player);
  if (found == _inviters.end() || _clock() < found->asked + kPause) return false;
  found->asked = _clock();
  return true;
}

const MatchInvitation* Hall::InvitationOf(const Player& inviter) const {
  const auto found = std::ranges::find(_inviters, &inviter, &Inviter::player);
  return found == _inviters.end() ? nullptr : &found->invitation;
}

const MatchInvitation* Hall::InvitationTo(int32_t playerId) const {
  const auto found = std::ranges::find_if(_inviters, [&](const Inviter& inviter) {
    return inviter.invitation.TargetPlayerId == playerId;
  });
  return found == _inviters.end() ? nullptr : &found->invitation;
}

void Hall::Welcome(Player& player) {
  // Whoever has an open invitation returns to it and must not go through Leave, which would
  // withdraw it.
  if (const MatchInvitation* invitation = InvitationOf(player)) {
    player.ChangeScene("GameSceneContainer", ChangeSceneReason::RejoinInvitation);
    player.Send(RestoreInvitationCommand{.Invitation = *invitation});
  } else if (!tutorial::Continue(player)) {
    Leave(player);
    player.ChangeScene("MainMenuMapScene", ChangeSceneReason::DefaultToMenu);
    // Invitations called off are told first, so that one still open is the last he hears of.
    TellWhoWaitsNoMore(player);
    // Whoever has challenged him is still waiting; his client may have been started anew.
    const MatchInvitation* open = InvitationTo(int32_t(Profile(player).PlayerId));
    if (open) player.Send(MatchInvitationUserMessage{{}, *open});
  }
}

void Hall::TellWhoWaitsNoMore(Player& player) const {
  for (const Inviter& former : _formerInviters) {
    if (former.invitation.TargetPlayerId == int32_t(Profile(player).PlayerId)) {
      CallOff(player, former.invitation);
    }
  }
}

std::string Hall::SetNextPosition(Player& player, const std::string& position) {
  std::string error;
  // Read here only to check it: a text with an error leaves an earlier position in place. The text
  // itself is kept and read again when the match begins, with the catalogue of that time.
  if (ReadPosition(GetCatalogue().book, position, error)) _nextPositions[&player] = position;
  return error;
}

void Hall::TakePosition(Plan& plan) {
  // Only the player in seat 0 brings a position, and taking it out makes it serve for one match.
  const auto next = _nextPositions.extract(plan.seats[0].player);
  if (!next) return;
  std::string error;
  plan.position = ReadPosition(_catalogue->book, next.mapped(), error);
  Position& position = plan.position.value();
  if (plan.mode == GameMode::None) plan.mode = GameMode::Constructed;
  plan.timed = position.timed;
  plan.background = kFirstBackground;
  plan.map = _catalogue->Map(position.map);
  SetMap(position.state, *plan.map);
  for (Side side : kSides) {
    DeckModel& deck = plan.seats[side].deck;
    // A 0 leaves the seat the professional it has.
    if (position.pros[side] != 0) deck.ProfessionalId = _catalogue->Pro(position.pros[side]).id;
    if (position.state.sides[side].pack.empty()) {
      // A position without a pack gets the seat's own deck. Its superpowers are set aside
      // meanwhile, because SetDeck is given none.
      const auto superpowers = position.state.sides[side].superpowers;
      SetDeck(position.state, side, deck.CardIds, {});
      position.state.sides[side].superpowers = superpowers;
    }
  }
}

void Hall::BeginFirstMatch(Player& player) {
  GetCatalogue();
  _firstMatches[&player] = std::make_unique<tutorial::FirstMatch>(player, _catalogue, _clock);
}

tutorial::FirstMatch* Hall::FirstMatchOf(const Player& player) const {
  const auto found = _firstMatches.find(&player);
  return found == _firstMatches.end() ? nullptr : found->second.get();
}

Match* Hall::MatchOf(const Player& player) const {
  const auto found = std::ranges::find_if(
      _matches, [&](const auto& match) { return match->Find(player).has_value(); });
  return found == _matches.end() ? nullptr : found->get();
}

Match* Hall::Find(std::string_view id) const {
  const auto found = std::ranges::find(_matches, id, [](const auto& match) { return match->Id(); });
  return found == _matches.end() ? nullptr : found->get();
}

void Hall::Leave(Player& player) {
  std::erase_if(_seekers, [&](const Seeker& seeker) { return seeker.GetPlayer() == &player; });
  // The withdrawn invitation is kept among the former ones until its time is up, so that a guest
  // who comes back can still be told that it is off.
  std::erase_if(_inviters, [&](const Inviter& inviter) {
    if (inviter.player == &player) _formerInviters.push_back(inviter);
    return inviter.player == &player;
  });
  if (Match* match = MatchOf(player)) match->Leave(player);
  _firstMatches.erase(&player);
  player.EndMatch();
}

const LiveMatches& Hall::Live(const Player& player) {
  // Made on first use with the player who happens to ask; for later calls the argument makes no
  // difference.
  if (!_live) _live = std::make_unique<LiveMatches>(*this, player);
  return *_live;
}

void Hall::Tick(const std::function<void(const std::function<void()>& part)>& run) {
  // Comes before the waiting time is looked at, so that no match begins for somebody who has gone.
  std::erase_if(_seekers, [](const Seeker& seeker) { return !seeker.GetPlayer()->IsConnected(); });
  const auto isOver = [this](const Inviter& inviter) { return _clock() > inviter.until; };
  for (const Inviter& inviter : _inviters) {
    // Somebody who has heard of it late would still see it.
    const auto guestId = uint32_t(inviter.invitation.TargetPlayerId);
    Player* guest = isOver(inviter) ? FindAccount(*inviter.player, guestId) : nullptr;
    if (guest) CallOff(*guest, inviter.invitation);
  }
  // Only after the guests have been told, as the loop above needs the entries.
  std::erase_if(_inviters, isOver);
  std::erase_if(_formerInviters, isOver);
  // New seekers join at the end, so the front one has waited longest. Begin makes him leave, which
  // removes him from the front and lets the loop end.
  while (!_seekers.empty() && _clock() - _seekers.front().since >= patience) {
    Begin(_seekers.front().plan);
  }
  for (const auto& match : _matches) run([&] { match->Tick(); });
  // One per tick: Welcome can erase the entry through Leave, which would break a loop over the
  // map. Others that are over wait for the next tick.
  const auto over =
      std::ranges::find_if(_firstMatches, [](const auto& each) { return each.second->IsOver(); });
  if (over != _firstMatches.end()) Welcome(over->second->GetPlayer());
  if (_live) _live->Tick(_clock());
  // Last, so that no match is removed while the matches are being gone through.
  std::erase_if(_matches, [](const auto& match) { return match->IsForgotten(); });
}

}  // namespace server::match
