/*
 * Plays the first match from a script of beats, with _beat as the place reached. Hear checks what
 * the player does, and GoOn then runs beats until one waits for him again. Enact changes only the
 * state and collects the events in _untold; TellUntil and TellAll pass them on in pieces, so that
 * remarks fall between the right ones. After a lost connection the constructor enacts the beats up
 * to the saved one in silence and shows the scene from there. Continue chooses between this match
 * and the menu's part of the tutorial.
 */
#include "server/tutorial/FirstMatch.h"

#include "engine/reflect/Register.h"
#include "protocol/board/BoardAnimations.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"
#include "protocol/match/Turns.h"
#include "protocol/tutorial/TutorialCommands.h"
#include "protocol/tutorial/TutorialState.h"
#include "server/Player.h"
#include "server/match/DragHelp.h"
#include "server/match/Hall.h"
#include "server/match/Slots.h"

namespace server::tutorial {
// Beat is the index of the beat being waited for, not of the last one done. Results stay empty
// until the match is settled.
BOOST_DESCRIBE_STRUCT(TutorialProgress, (ICommand), (Beat, Results, HasSeenResults))
REGISTER_RECORD(TutorialProgress);

using namespace match;

namespace {
// In milliseconds.
constexpr int kFirstVersus = 2400;
constexpr int kVersusAgain = 800;
constexpr int kTurnBanner = 1600;
constexpr int kThinking = 800;

void SendTo(Player& player, const char* scene, const char* payload, ChangeSceneReason reason) {
  player.Send(ChangeSceneCommand{.Scene = {.Scene = scene, .Payload = payload}, .Reason = reason});
}

// These beats need something from the player. The others run by themselves, so GoOn and the
// constructor stop only at these or at the script's end.
bool Waits(const Beat& beat) {
  return std::holds_alternative<Lesson>(beat) || std::holds_alternative<Cue>(beat) ||
         std::holds_alternative<End>(beat);
}

/// What the client says at night stays until the next lesson: whoever comes back to that may not
/// have read it.
std::string_view RemarkBefore(size_t beat) {
  // The index goes down before each look. With a Lesson at 4, a Night at 5, a Morning at 6 and a
  // Cue at 7, a call with 7 looks at 6 and then gives the remark of 5. A call with 5 meets the
  // Lesson first and gives none.
  while (beat > 0 && !Waits(Script()[--beat])) {
    if (const auto* night = std::get_if<Night>(&Script()[beat])) return night->remark;
  }
  return {};
}
}  // namespace

bool Continue(Player& player) {
  // False means that the tutorial is completed and nothing was done here; true means that the
  // player has been sent somewhere.
  if (player.Get<GetPlayerTutorialStateResponseV4>().Completed) return false;
  player.GetHall().Leave(player);
  if (player.Get<TutorialProgress>().HasSeenResults) {
    // Not as a lesson to begin: whoever is in the middle of it goes on there after a lost line.
    SendTo(player, "MainMenuMapScene", "Tutorial/TutorialDashboard",
           ChangeSceneReason::DefaultToMenu);
  } else {
    player.GetHall().BeginFirstMatch(player);
  }
  return true;
}

// Members are made in the order of their declaration, not of this list. _state needs _catalogue
// and _plan, and _teller needs all of them and _audience, so they have to be declared in that
// order.
FirstMatch::FirstMatch(Player& player, std::shared_ptr<const Catalogue> catalogue, Clock clock)
    : _player(player),
      _catalogue(std::move(catalogue)),
      _plan(PlanOfScript(player)),
      _state(FirstState(_catalogue->book, _plan)),
      _audience(std::move(clock)),
      _teller(*_catalogue, _plan, _state, _audience) {
  const size_t reached = player.Get<TutorialProgress>().Beat;
  // Goes on past the saved beat until one waits: saved at 5, with a Cue first at 7, it enacts 5
  // and 6 too. The last beat is never enacted, so Awaited has one to give.
  while (_beat + 1 < Script().size() && (_beat < reached || !Waits(Awaited()))) {
    Enact(Script()[_beat++]);
  }
  // What was replayed is old news. ShowScene shows the state it led to, and telling the events as
  // well would play them a second time.
  _untold.clear();
  _teller.TakeAsTold();
  _audience.ExpectNoLatecomers();
  _audience.Add(player, PlayerId::P0);
  ShowScene();

  if (const auto remark = RemarkBefore(_beat); !remark.empty()) Trigger(remark);
  Announce(Awaited());
}

void FirstMatch::ShowScene() {
  SendTo(_player, "GameSceneContainer", "Tutorial/TutorialMatch", ChangeSceneReason::Tutorial);
  _teller.ShowMatch(_audience, "tutorial");
  _teller.ShowMode(_audience, 0);
  _teller.ShowMap(_audience, 0);
  _teller.ShowPros(_audience, _beat == 0 ? kFirstVersus : kVersusAgain);
  _teller.ShowBoard(_audience);
  if (_state.day > 0) _teller.ShowDay(_audience);
  // The client finds the rooms for its cues by the last rolls, so it hears them again, unseen.
  for (const auto& [column, lit] : _rolls) {
    // The client gets the chance, not the roll: a roll of 30 is sent as 70.
    _audience.ToAll(PlayProbabilityAnimationCommandV2{
        .track_id = column,
        .probability = 100 - lit.roll,
        .is_anim_skipped = true,
        .ActivationTrackLevel = LevelOf(FloorOf(lit.lit.back()))});
  }
  if (!_rolls.empty()) {
    _audience.ToAll(PlayBoardAnimationCommand{.animation = AnimBoardStopEnergizing});
  }
  _teller.Reveal(_audience);
  // What the player sends before the scene has been shown to its end doesn't move the script.
  _listensFrom = _audience.ShownUntil();
  if (_state.day > 0) ShowTurn();
}

// The player's part.

void FirstMatch::Hear(const AnyCommand& command) {
  // Dragging is answered first, at any beat and even while the scene is still being shown.
  if (AnswerDrag(_player, _state, 0, command)) return;
  const bool listens = _audience.Now() >= _listensFrom;
  if (const auto* move = command.As<MoveCardCommand>()) {
    const auto* cue = std::get_if<Cue>(&Awaited());
    // Only the card and room of the cue count, and only in the current turn. The checks before
    // MoveOf matter, as cue is null at any other beat.
    if (!listens || !cue || move->TurnIndex != _state.turn ||
        MoveOf(cue->card, cue->room) != Move{move->card_id, RoomOfSlot(move->slot_id)}) {
      return _teller.TellRefused(0, move->card_id);
    }
    GoOn();
  } else if (command.As<UserCompletedProgressionCommand>()) {
    if (listens && std::holds_alternative<Lesson>(Awaited())) GoOn();
  } else if (command.As<ProgressTutorialRequest>() && std::holds_alternative<End>(Awaited())) {
    // Continue reads this mark and from then on opens the menu's part instead of the match.
    auto progress = _player.Get<TutorialProgress>();
    progress.HasSeenResults = true;
    _player.Set(progress);
    _isOver = true;
  }
}

void FirstMatch::GoOn() {
  do {
    // _beat moves on first, so Awaited means the next beat from here on, while beat is still the
    // one being enacted.
    const Beat& beat = Script()[_beat++];
    Enact(beat);
    if (const auto* night = std::get_if<Night>(&beat)) {
      if (!night->remark.empty()) {
        // The remark comes just before the Energized event, and the rest of the night follows it.
        TellUntil<Energized>();
        Trigger(night->remark);
      }
      TellUntil<NightEnded>();
    } else if (std::holds_alternative<Daybreak>(beat)) {
      TellUntil<MorningCame>();
    } else if (!std::holds_alternative<Lesson>(beat)) {
      TellAll();
    }
    Announce(Awaited());
  } while (!Waits(Awaited()));

  // Saved only at a beat that waits, so whoever drops out in between comes back to the last such
  // place.
  auto progress = _player.Get<TutorialProgress>();
  progress.Beat = uint32_t(_beat);
  _player.Set(progress);
}

// The rules' part.

Move FirstMatch::MoveOf(int card, std::string_view room) const {
  // Found from the state as it is now, so a result mustn't be kept once another move has been
  // made.
  return ScriptedMove{_catalogue->book.Find(card), RoomNamed(room)}.In(_state);
}

// Sends nothing to the client, which is what lets the constructor use it for a silent replay.
void FirstMatch::Enact(const Beat& beat) {
  if (const auto* cue = std::get_if<Cue>(&beat)) {
    Make(MoveOf(cue->card, cue->room));
  } else if (const auto* play = std::get_if<OpponentPlays>(&beat)) {
    Make(MoveOf(play->card, play->room));
  } else if (std::holds_alternative<Pass>(beat)) {
    Make({});
  } else if (const auto* night = std::get_if<Night>(&beat)) {
    // The scripted rolls are queued before the pass that brings the night, from the first column
    // on, and only for columns whose light is Rolled.
    for (int column = 0; column < kColumns; ++column) {
      if (_state.lights[column].kind != Light::Kind::Rolled) continue;
      _state.rolls.push_back(uint8_t(night->rolls[column]));
    }
    Make({});
  } else if (std::holds_alternative<Morning>(beat) && _state.day == 0) {
    // Every later one comes with its night.
    Begin(_state, &_untold);
  }
}

void FirstMatch::Make(Move move) {
  Events events;
  Apply(_state, move, &events);
  // Counted in a replay too, so the results cover the whole match and not just the part since the
  // player came back.
  CountDeeds(events, _deeds);
  for (const AnyEvent& event : events) {
    // Keeps the latest roll of each column for ShowScene; a light without a roll, 0, doesn't
    // replace it.
    const auto* lit = std::get_if<ColumnLit>(&event);
    if (lit && lit->roll != 0) _rolls[lit->column] = *lit;
  }
  _untold.insert(_untold.end(), events.begin(), events.end());
}

// Telling.

template <class Event>
void FirstMatch::TellUntil() {
  // The event itself stays in _untold as the first of the next piece. If there is none of its
  // kind, everything is told.
  const auto end = std::ranges::find_if(
      _untold, [](const AnyEvent& event) { return std::holds_alternative<Event>(event); });
  _teller.Tell(Events(_untold.begin(), end));
  _untold.erase(_untold.begin(), end);
}

void FirstMatch::TellAll() {
  // _untold is emptied before the telling, so nothing in it can be told twice.
  if (!_untold.empty()) _teller.Tell(std::exchange(_untold, {}));
}

void FirstMatch::Announce(const Beat& beat) {
  if (const auto* lesson = std::get_if<Lesson>(&beat)) {
    Trigger(lesson->routine);
  } else if (const auto* cue = std::get_if<Cue>(&beat)) {
    Ask(*cue);
  } else if (const auto* end = std::get_if<End>(&beat)) {
    ShowResults(*end);
  } else if (std::holds_alternative<Turn>(beat)) {
    ShowTurn();
  } else if (_state.current == 1 && _untold.empty() &&
             (std::holds_alternative<OpponentPlays>(beat) || std::holds_alternative<Pass>(beat))) {
    // With events still untold the opponent's turn isn't shown yet, as it would come ahead of what
    // led to it.
    ShowTurn();
  }
}

/// The hand stays locked until a cue asks for one of its cards.
void FirstMatch::ShowTurn() {
  _teller.ShowTurn(_audience);
  // Once somebody has won there is no card left to play, so nothing needs locking.
  if (_state.winner) return;
  SetCardIsDraggableCommand locked{.value = false};
  SetCardsPlayableCommand dark;
  for (const Card& card : _state.sides[0].hand) {
    locked.card_ids.push_back(card.id);
    dark.cards.push_back({card.id, false});
  }
  _audience.ToAll(dark);
  // The wait is 1600 ms on the player's own turn and 800 ms on the opponent's.
  _audience.ToAll(locked, _state.current == 0 ? kTurnBanner : kThinking);
}

void FirstMatch::Trigger(std::string_view routine) {
  _audience.ToAll(TriggerRoutineCommand{.RoutineName = std::string(routine)});
}

void FirstMatch::Ask(const Cue& cue) {
  Trigger(cue.routine);
  // Only this card is released; the rest of the hand stays as ShowTurn locked it.
  const int cardId = MoveOf(cue.card, cue.room).cardId;
  _audience.ToAll(SetCardIsDraggableCommand{.card_ids = {cardId}, .value = true});
  _audience.ToAll(SetCardsPlayableCommand{.cards = {{cardId, true}}});
}

void FirstMatch::ShowResults(const End& end) {
  auto progress = _player.Get<TutorialProgress>();
  // Settled once and stored, so whoever comes back to the end sees the same results. The script
  // must have brought a winner by now, since value() throws without one.
  if (!progress.Results) {
    progress.Results = Settle(_plan, _state, {.winner = _state.winner.value(), .deeds = _deeds});
    _player.Set(progress);
  }
  _teller.ShowTurn(_audience);
  _audience.ToAll(SetMatchPhaseCommand{.Phase = "End", .CurrentPlayerId = PlayerId::Null});
  _audience.ToAll(*progress.Results);
  Trigger(end.routine);
}

}  // namespace server::tutorial
