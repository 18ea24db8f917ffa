#include "server/match/Match.h"

#include "protocol/match/PlayerActions.h"
#include "protocol/match/ProfessionalMoments.h"
#include "protocol/match/Scores.h"
#include "protocol/match/Turns.h"
#include "protocol/modes/CentralCircuit.h"
#include "protocol/shop/EmoteCommands.h"
#include "server/Player.h"
#include "server/Profile.h"
#include "server/match/DragHelp.h"
#include "server/match/Slots.h"

namespace server::match {
namespace {
// The timer, in milliseconds. A turn is free for the grace time; after it the bank runs out.
constexpr int kGrace = 5'000;
constexpr int kFullBank = 45'000;
constexpr int kBankRefill = 15'000;
/// A move that set out at the last moment still counts.
constexpr int kLatency = 1'000;

/// Whoever is away for longer has lost, unless only the computer waits for him.
constexpr TimeSpan kLongestAbsence = Milliseconds(60'000);
/// The same without a timer while the other one is away, too.
constexpr TimeSpan kLongestPause = Milliseconds(600'000);
/// Whoever has missed more than this doesn't want to sit through it.
constexpr int kLongestReplay = 12'000;
/// Of a match that is over: enough to see how it has ended.
constexpr int kLastMoments = 4'000;
constexpr TimeSpan kReadingResults = Milliseconds(6'000);
/// The new flag comes after all else.
constexpr TimeSpan kReadingNewRank = Milliseconds(12'000);
/// Before the results he is told who has left or was away for too long, unless he has given up
/// himself, and nobody knows when he closes that. A phone that he has put down sleeps by then.
constexpr TimeSpan kReadingWhoLeft = Milliseconds(30'000);
constexpr int kAutoPassAfter = 900;
constexpr int kShortVersus = 1100;

// Of `data/emotes.json`.
constexpr uint32_t kHelloEmote = 1;
constexpr uint32_t kGoodGameEmote = 2;
constexpr uint32_t kWowEmote = 5;
constexpr uint32_t kOuchEmote = 6;
constexpr uint32_t kLuckyEmote = 14;
/// This many Tavos at once are worth a face.
constexpr int kGreatHaul = 6;

int32_t InMilliseconds(TimeSpan span) {
  return int32_t(span.ticks / Milliseconds(1).ticks);
}

void SetPresence(Player& player, const PlayerPresenceMatchInfo& match) {
  PlayerInfoAndStats profile = Profile(player);
  profile.Presence.CurrentMatch = match;
  SetProfile(player, profile);
}
}  // namespace

Match::Match(std::string id, Plan plan, std::shared_ptr<const Catalogue> catalogue, uint64_t seed,
             Clock clock)
    : _id(std::move(id)),
      _catalogue(std::move(catalogue)),
      _plan(std::move(plan)),
      _state(_plan.position ? _plan.position->state : NewState(_catalogue->book, seed)),
      _whims(_plan.position ? 0 : ~seed),
      _clock(std::move(clock)),
      _audience(_clock),
      _teller(*_catalogue, _plan, _state, _audience),
      _began(_clock()) {
  _timeBanks.fill(Milliseconds(kFullBank));
  for (Side side : kSides) {
    Player* player = _plan.seats[side].player;
    if (!player) continue;
    _audience.Add(*player, IdOf(side));
    SetPresence(*player, {.Id = _id, .GameType = _plan.type});
  }
  if (_plan.position) {
    _audience.ExpectNoLatecomers();
    _teller.TakeAsTold();
    ShowAll(_audience);
    BeginTurn();
    return;
  }
  _teller.ShowMatch(_audience, _id);
  _preparation.emplace(Table{*_catalogue, _plan, _state, _audience, _teller});
  BeginWhenPrepared();
}

MatchInfo Match::Info() const {
  MatchInfo info{.id = _id,
                 .spectator_count = int32_t(Spectators().spectator_names.size()),
                 .map_name = _plan.map ? _plan.map->name : "",
                 .GameType = _plan.type,
                 .GameMode = _plan.mode,
                 .Ranked = _plan.IsRanked()};
  for (Side side : kSides) {
    info.names.push_back(_plan.seats[side].info.NameAndHash.GetDisplayName());
    info.ProIds.push_back(_plan.seats[side].deck.ProfessionalId);
    info.scores.push_back(_state.sides[side].score);
  }
  return info;
}

bool Match::WaitsFor(const Player& player) const {
  return !_preparation && !_state.winner && Find(player) == IdOf(_state.current) &&
         _clock() >= _turn.begins;
}

void Match::BeginWhenPrepared() {
  if (!_preparation->IsOver()) return;
  _preparation.reset();
  _audience.ExpectNoLatecomers();
  for (Side side : kSides) ComputerSays(side, kHelloEmote, 60);
  _teller.ShowPacks(_audience);
  for (Side side : kSides) {
    if (_plan.IsNewcomer(side)) PutOpeningOnTop(_state, side);
  }
  Events events;
  Begin(_state, &events);
  _teller.Tell(events);
  _teller.TellHint();
  _teller.TellTurn();
  BeginTurn();
}

// Moves.

void Match::Hear(Player& player, const AnyCommand& command) {
  const std::optional<PlayerId> id = Find(player);
  if (!id || id == PlayerId::Spectator || IsOver()) return;
  const Side side = Side(*id);
  if (_preparation) {
    _preparation->Hear(side, command);
    BeginWhenPrepared();
  } else if (const auto* move = command.As<MoveCardCommand>()) {
    // The id 0 would be a pass.
    HearMove(side, move->TurnIndex,
             {move->card_id ? move->card_id : -1, RoomOfSlot(move->slot_id)});
  } else if (const auto* pass = command.As<PassTurnCommand>()) {
    HearMove(side, pass->TurnIndex, {});
  } else {
    AnswerDrag(player, _state, side, command);
  }
}

void Match::HearMove(Side side, int turn, Move move) {
  // While his last card is still at work on the screen, a player can already end his day.
  const bool isEarlyPass = move.IsPass() && _turn.followsOwnCard && turn == _state.turn - 1;
  const bool isInTime = turn == _state.turn || isEarlyPass;
  if (side == _state.current && isInTime && IsLegal(_state, move)) return Make(move);
  if (!move.IsPass()) _teller.TellRefused(side, move.cardId);
}

void Match::Make(Move move) {
  const Side side = _state.current;
  const TimeSpan overGrace = _clock() - _turn.begins - Milliseconds(kGrace);
  _timeBanks[side] = std::max(_timeBanks[side] - std::max(overGrace, TimeSpan()), TimeSpan());
  if (std::exchange(_turn.isTimerShown, false)) {
    _plan.seats[side].player->Send(SetPlayerTurnTimerCommand{.IsPaused = true});
  }
  Events events;
  Apply(_state, move, &events);
  CountDeeds(events, _deeds);
  _teller.Tell(events);
  React(events);
  _teller.TellTurn();
  BeginTurn();
  _turn.followsOwnCard = !move.IsPass() && side == _state.current;
}

void Match::BeginTurn() {
  _turn = {.begins = _audience.ShownUntil()};
  _turn.ends = _turn.begins;
  if (_state.winner) return;
  const Side side = _state.current;
  _timeBanks[side] =
      std::min(_timeBanks[side] + Milliseconds(kBankRefill), Milliseconds(kFullBank));
  int time = kGrace + InMilliseconds(_timeBanks[side]) + kLatency;
  if (PassesByItself(side)) {
    _audience.ToAll(SetPlayerIsExpectedToAutoPassTheirTurnCommand{{}, IdOf(side), true});
    time = kAutoPassAfter;
  } else if (!_plan.seats[side].player) {
    const bool hasChoice = LegalMoves(_state).size() > 1;
    time = hasChoice ? _whims.Between(700, 2200) : _whims.Between(400, 900);
    if (time > 2000) {
      _audience.ToAll(ProfessionalEmoteCommand{.emote = ProfessionalEmoteType::Thinking,
                                               .player_id = IdOf(side)},
                      time);
    }
  }
  _turn.ends = _turn.begins + Milliseconds(time);
}

/// In a given position the hand is as its author wanted it, and so is the tap that ends the day.
bool Match::PassesByItself(Side side) const {
  return _state.sides[side].hand.empty() && !_plan.position;
}

void Match::Tick() {
  const DateTime now = _clock();
  while (!_emotes.empty() && _emotes.begin()->first <= now) {
    Say(_emotes.extract(_emotes.begin()).mapped());
  }
  if (IsOver()) return ClearResults();
  if (_preparation) {
    _preparation->Tick();
    BeginWhenPrepared();
  } else {
    TickTurn();
  }
  if (IsOver()) return;
  NoticeWhoWatches();
  NoticeWhoIsGone();
}

void Match::TickTurn() {
  const DateTime now = _clock();
  if (now < _turn.begins) return;
  if (_state.winner) return Finish(*_state.winner, TerminationNormal);
  const bool isComputer = !_plan.seats[_state.current].player;
  if (isComputer || PassesByItself(_state.current)) {
    if (now >= _turn.ends) Make(isComputer ? ComputersMove() : Move());
  } else if (_plan.timed) {
    if (now >= _turn.ends) return Make({});
    if (!_turn.isTimerShown) ShowTimer();
  }
}

Move Match::ComputersMove() {
  const Side side = _state.current;
  if (!_plan.position || _plan.position->moves[side].empty()) {
    const Seat& seat = _plan.seats[side];
    const bool overlooks = seat.oversights > 0 && _whims.Percent(seat.oversights);
    return ChooseMove(_state, overlooks ? Difficulty::Easy : seat.difficulty, _whims);
  }
  std::deque<ScriptedMove>& script = _plan.position->moves[side];
  const Move move = script.front().In(_state);
  script.pop_front();
  return move;
}

/// Its time runs from its arrival, so it is sent when the turn is on the screen, and always after
/// the phase "Turn", which stops the clock of the turn before.
void Match::ShowTimer() {
  const int bank = InMilliseconds(_timeBanks[_state.current]);
  const int left = std::max(InMilliseconds(_turn.ends - _clock()) - kLatency, 0);
  _plan.seats[_state.current].player->Send(
      SetPlayerTurnTimerCommand{.TimeGrace = std::max(left - bank, 0),
                                .TimeBank = std::min(left, bank),
                                .TimeMaxBank = kFullBank});
  _turn.isTimerShown = true;
}

void Match::SetScore(Side side, int score) {
  if (_preparation || IsOver()) return;
  _state.SetScore(side, score);
  _audience.ToAll(SetPlayerScoreCommand{.player_id = IdOf(side), .value = score});
}

void Match::SkipTo(int score) {
  if (_preparation) {
    _preparation->Skip();
    BeginWhenPrepared();
  }
  while (std::max(_state.sides[0].score, _state.sides[1].score) < score) {
    State next = _state;
    Events events;
    Apply(next, ChooseMove(_state, Difficulty::Normal, _whims), &events);
    if (next.winner) break;
    _state = next;
    for (const AnyEvent& event : events) {
      if (const auto* played = std::get_if<CardPlayed>(&event)) _teller.NotePlayed(*played);
    }
  }
  _teller.TakeAsTold();
  _audience.ForgetTime();
  _emotes.clear();
  BeginTurn();
}

// The computer's feelings.

void Match::Say(const AnyCommand& emote) {
  _audience.Say(emote);
  const auto* said = emote.As<PlayEmoteCommandV2>();
  if (!said || said->EmoteId != kHelloEmote || said->PlayerId == PlayerId::Spectator) return;
  const Side side = Side(said->PlayerId);
  if (!_plan.seats[side].player || std::exchange(_hasGreeted[side], true)) return;
  ComputerSays(Opponent(side), kHelloEmote, 100);
}

void Match::React(const Events& events) {
  std::array<int, 2> hauls = {};
  for (const AnyEvent& event : events) {
    if (const auto* lit = std::get_if<Energized>(&event)) hauls[lit->card.owner] += lit->tavos;
    const auto* left = std::get_if<FriendLeft>(&event);
    if (left && left->how == FriendLeft::How::Destroyed) {
      ComputerSays(left->card.owner, kOuchEmote, 15);
    }
  }
  for (Side side : kSides) {
    if (_state.winner || hauls[side] - hauls[Opponent(side)] < kGreatHaul) continue;
    ComputerSays(side, kLuckyEmote, 25);
    ComputerSays(Opponent(side), kWowEmote, 30);
  }
}

void Match::ComputerSays(Side side, uint32_t emoteId, int percent) {
  if (_plan.seats[side].player || _plan.position || !_whims.Percent(percent)) return;
  _emotes.emplace(_audience.ShownUntil() + Milliseconds(_whims.Between(200, 1200)),
                  PlayEmoteCommandV2{.PlayerId = IdOf(side), .EmoteId = emoteId});
}

// The end.

void Match::NoticeWhoIsGone() {
  for (Side side : kSides) {
    const Player* player = _plan.seats[side].player;
    const bool isPaused = !_plan.timed && _goneSince[0] && _goneSince[1];
    // Without a timer nothing else ends the turn of somebody who is in another app.
    if (!player || (_plan.timed ? player->IsConnected() : player->IsLooking())) {
      // Nobody has waited for the other one meanwhile.
      if (isPaused) {
        DateTime& other = *_goneSince[Opponent(side)];
        other = other + (_clock() - std::max(other, *_goneSince[side]));
      }
      _goneSince[side].reset();
    } else if (!_goneSince[side]) {
      _goneSince[side] = _clock();
    } else if (_clock() - *_goneSince[side] >= (isPaused ? kLongestPause : kLongestAbsence) &&
               !_state.winner && (_plan.timed || _plan.seats[Opponent(side)].player)) {
      return Finish(Opponent(side), TerminationPlayerLostConnection);
    }
  }
}

/// Whoever has closed the game doesn't watch, though the match waits for him.
void Match::NoticeWhoWatches() {
  std::vector<const Player*> watchers;
  for (const auto& [player, id] : _audience.Viewers()) {
    if (id == PlayerId::Spectator && player->IsLooking()) watchers.push_back(player);
  }
  if (watchers == _watchers) return;
  _watchers = std::move(watchers);
  _audience.ToAll(Spectators());
}

/// Whoever looks at them keeps them until he leaves. Whoever played also finds them when he comes
/// back, however late.
void Match::ClearResults() {
  const DateTime now = _clock();
  const int seconds = _state.book->Settings().PostGameCleanupDelaySeconds;
  for (const auto& [player, id] : std::vector(_audience.Viewers())) {
    Look& look = _looks.try_emplace(player, Look{.began = _ended, .last = _ended}).first->second;
    (player->IsLooking() ? look.last : look.began) = now;
    look.longest = std::max(look.longest, now - look.began);
    const bool isGone = now >= look.last + Milliseconds(seconds * 1000);
    if (isGone && id == PlayerId::Spectator) Leave(*player);
  }
}

bool Match::HasReadResults(const Player& player) const {
  const auto look = _looks.find(&player);
  if (look == _looks.end()) return false;
  const PlayerGameResult& lost = _results->LoserResult;
  const bool hasWon = Find(player) != lost.Id;
  const bool hasGivenUp = !hasWon && lost.TerminationReason == TerminationPlayerQuit;
  if (lost.TerminationReason != TerminationNormal && !hasGivenUp) {
    return look->second.longest >= kReadingWhoLeft;
  }
  const bool hasNewRank = ChangesRank(player, hasWon ? _results->WinnerResult : lost);
  return look->second.longest >= (hasNewRank ? kReadingNewRank : kReadingResults);
}

void Match::Resign(Player& player) {
  const std::optional<PlayerId> id = Find(player);
  if (!id || id == PlayerId::Spectator || IsOver()) return;
  // The last night may still be on the screens.
  if (_state.winner) return Finish(*_state.winner, TerminationNormal);
  Finish(Opponent(Side(*id)), TerminationPlayerQuit);
}

void Match::Finish(Side winner, TerminationType reason) {
  _ended = _clock();
  _state.winner = winner;
  for (const Audience::Viewer& viewer : _audience.Viewers()) {
    viewer.player->Send(SetPlayerTurnTimerCommand{.IsPaused = true});
    SetPresence(*viewer.player, {});
  }
  const GameOverCommandV2 results =
      Settle(_plan, _state, {winner, reason, int((_ended - _began).TotalSeconds()), _deeds});
  ShowResults(_audience, results);
  for (Side side : kSides) ComputerSays(side, kGoodGameEmote, 50);
  _results = results;
}

void Match::ShowResults(Audience& to, const GameOverCommandV2& results) const {
  // When these fail, nothing has been said yet, and the next try can say it all.
  std::vector<GameOverCommandV2> told;
  for (const auto& [viewer, id] : to.Viewers()) told.push_back(AsToldTo(*viewer, id, results));
  _teller.ShowTurn(to);
  to.ToAll(SetMatchPhaseCommand{.Phase = "End", .CurrentPlayerId = PlayerId::Null});
  const Player* runner = _plan.seats[0].player;
  if (runner && _plan.type == GameType::CentralCircuit) {
    const bool won = _state.winner == 0;
    to.To(PlayerId::P0, CentralCircuitShowButtonCommand{.Won = won, .Lost = !won});
  }
  for (size_t i = 0; i < told.size(); ++i) to.Viewers()[i].player->Play(told[i]);
}

// Coming and going.

void Match::Watch(Player& player) {
  if (_preparation) {
    const int length = _audience.AddLatecomer(player);
    _preparation->TellTimeLeft(PlayerId::Spectator, Milliseconds(length));
  } else {
    _audience.Add(player, PlayerId::Spectator);
    ShowAllTo(player);
  }
  NoticeWhoWatches();
  SetPresence(player, {.Id = _id, .GameType = _plan.type, .Spectating = true});
}

void Match::Rejoin(Player& player, int lastSyncId) {
  const std::optional<int> missed = player.MissedSince(lastSyncId);
  const bool goesOn = missed && (*missed <= kLongestReplay || _preparation);
  player.ChangeScene("GameSceneContainer", goesOn
                                               ? ChangeSceneReason::RejoinMatch
                                               : ChangeSceneReason::RejoinMatchReloadForSyncBatch);
  // What others have already seen needs no time, except how a match has ended.
  const int newToAll = InMilliseconds(_audience.ShownUntil() - _clock());
  if (_preparation) {
    // Offers and drafts are short enough to be told again from the start. A choice already made
    // isn't shown even for a moment, or it would be tapped again.
    const int length = player.Replay(goesOn ? lastSyncId : -1, newToAll);
    _preparation->TellTimeLeft(*Find(player), Milliseconds(length));
  } else if (goesOn && IsOver()) {
    player.TellAnew(AsToldTo(player, *Find(player), *_results));
    player.Replay(lastSyncId, std::max(newToAll, kLastMoments));
  } else if (goesOn) {
    player.Replay(lastSyncId);
  } else {
    ShowAllTo(player);
  }
  if (Find(player) == IdOf(_state.current)) _turn.isTimerShown = false;
}

void Match::Leave(Player& player) {
  Resign(player);
  _audience.Remove(player);
  player.EndMatch();
  if (!IsOver()) NoticeWhoWatches();
}

void Match::ShowAll(Audience& to) const {
  _teller.ShowMatch(to, _id);
  _teller.ShowMode(to, 0);
  _teller.ShowMap(to, 0);
  _teller.ShowBoard(to);
  _teller.ShowPros(to, kShortVersus);
  _teller.ShowDay(to);
  _teller.Reveal(to);
  if (IsOver()) return ShowResults(to, *_results);
  _teller.ShowTurn(to);
}

void Match::ShowAllTo(Player& player) const {
  player.EndMatch();
  Audience alone(_clock);
  alone.Add(player, *Find(player));
  ShowAll(alone);
  if (const InGameSpectatorUpdateCommand names = Spectators(); !names.spectator_names.empty()) {
    alone.ToAll(names);
  }
}

InGameSpectatorUpdateCommand Match::Spectators() const {
  InGameSpectatorUpdateCommand update{.spectator_names = _plan.crowd};
  for (const Player* watcher : _watchers) {
    update.spectator_names.push_back(Profile(*watcher).NameAndHash.GetDisplayName());
  }
  return update;
}

}  // namespace server::match
