/*
 * Plays the nightly roll of one column twice over, as a moving ball and as a published number. The
 * two components do not call each other: each listens for the same commands, picks out its own
 * track, and builds a sequence of timed steps. For the newer command they stay in step because
 * both use kSweep and RestingPercent. The ball's sequence also lights the rooms and plays the
 * sounds, and the end of energizing stops and clears both.
 */
#include "match/hud/night/EnergizeColumn.h"

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Graphic.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "net/playback/ScheduledCommand.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(EnergizeBarController);
REGISTER_COMPONENT(EnergizeRollController);

namespace {
/// From one end of a column to the other.
constexpr Seconds kSweep = 0.2;
// One leg of the ball's shot, out to the room or back to the beam.
constexpr Seconds kShot = 0.1;

// A roll of 30 rests at 70. Rolls outside the range are clamped first, so 120 rests at 0.
int RestingPercent(int probability) {
  return 100 - std::clamp(probability, 0, 100);
}

TrackLevelType LevelOf(const CardSlot* slot) {
  return slot->GetCardSlotData().location_index;
}
}  // namespace

void EnergizeBarController::Enabled() {
  Listen(&EnergizeBarController::OnBoardAnimation);
  Listen(&EnergizeBarController::OnOlderScan);
  Listen(&EnergizeBarController::OnScan);
}

void EnergizeBarController::OnBoardAnimation(
    const ScheduledCommand<PlayBoardAnimationCommand>& command) {
  if (command->animation != AnimBoardStopEnergizing) return;
  Reset();
  // When a whole night arrives at once, the scan has lit them after they were darkened.
  for (CardSlot* slot : Slots()) slot->AnimateEnergizeOff();
}

void EnergizeBarController::Reset() {
  _scan.Stop();
  _glowLine->SetEnabled(false);
  _energizeBall->GetObject().SetActive(false);
}

// Leaves `_scan` with nothing but its end handler, which silences the scan sound; the caller
// appends the moves. The former sequence is stopped before `_scanSound` is replaced, so that its
// own handler cannot cut off the new sound.
void EnergizeBarController::BeginScan() {
  _scan.Stop();
  _energizeBall->SetLocalPosition(_animLeftTransform->LocalPosition());
  _energizeBall->SetRotation(_animLeftTransform->Rotation());
  _energizeBall->GetObject().SetActive(true);
  _glowLine->SetEnabled(true);
  _scanSound = GetService<AudioManagerService>()->PlayerSfxEnergizingSequence("Energy Scan");
  _scan = Sequence(this).OnEnd([this] { _scanSound.StopNow(); });
}

ValueTween EnergizeBarController::RunTo(float share, Seconds length) {
  const Vec3 place =
      Lerp(_animLeftTransform->LocalPosition(), _animRightTransform->LocalPosition(), share);
  return MoveLocalTo(*_energizeBall, place, length);
}

void EnergizeBarController::OnOlderScan(
    const ScheduledCommand<PlayProbabilityAnimationCommand>& command) {
  if (command->track_id != _trackId) return;
  BeginScan();
  if (!command->is_anim_skipped) {
    _scan.Append(RunTo(1, 0.1).Ease(Ease::Linear)).Append(RunTo(0, 0.2).Ease(Ease::Linear));
  }
  const float rest = float(RestingPercent(command->probability)) / 100;
  // The two runs take 0.1 + 0.2 seconds, so this move starts just as they end; a skipped scan has
  // no runs but keeps the wait. A roll of 30 gives a rest of 0.7, reached in 0.105 seconds.
  _scan.Insert(0.3, RunTo(rest, 0.15 * rest).Ease(Ease::OutQuart))
      .Call([this, word = LevelWord(command->probability)] {
        GetService<AudioManagerService>()->PlayerSfxEnergizingSequence("Energize Confirm " + word);
      });
}

// Drops the slots without a chance, sorts the others from the highest level down, and takes the
// first whose chance is not above the roll. Chances of 80, 50 and 20 in that order and a roll of
// 60 give the second.
std::string EnergizeBarController::LevelWord(int roll) const {
  std::vector<CardSlot*> slots = Slots();
  std::erase_if(slots, [](CardSlot* slot) { return slot->GetCardSlotData().probability <= 0; });
  std::ranges::sort(slots, std::greater(), LevelOf);
  const auto chosen = std::ranges::find_if(
      slots, [roll](CardSlot* slot) { return slot->GetCardSlotData().probability <= roll; });
  // A friend card in any of the remaining slots is enough, not just in the chosen one. Without one
  // the word is "Empty", whatever the roll.
  const bool isLivedIn = std::ranges::any_of(slots, [this](CardSlot* slot) {
    return !GetService<CardManager>()->GetFriendCardsInSlotId(slot->GetCardSlotData().id).empty();
  });
  if (chosen == slots.end() || !isLivedIn) return "Empty";
  switch (LevelOf(*chosen)) {
    case TrackLevelBasement:
      return "Basement";
    case TrackLevelLobby:
      return "Lobby";
    case TrackLevelMezzanine:
      return "Lobby Mezzanine";
    default:
      return "Empty";
  }
}

void EnergizeBarController::OnScan(
    const ScheduledCommand<PlayProbabilityAnimationCommandV2>& command) {
  if (command->track_id != _trackId) return;
  // Stopped before the early returns, so that an earlier scan does not run on beneath a skipped
  // one.
  _scan.Stop();
  const std::vector<CardSlot*> slots = Slots();
  // The floor height below falls back on the first slot, so there has to be one.
  if (slots.empty()) return;
  const TrackLevelType level = command->ActivationTrackLevel;
  // On its way to the Mezzanine the ball crosses the Lobby, which is lit as well.
  const bool passesLobby = level == TrackLevelMezzanine;
  const auto lightLobby = [this] {
    if (CardSlot* lobby = SlotOn(TrackLevelLobby)) lobby->AnimateShowRoll(true);
  };
  if (command->is_anim_skipped) {
    if (passesLobby) lightLobby();
    return ShowRoll(level);
  }

  BeginScan();
  // A roll of 30 gives 0.7. The last run is shortened in proportion, to 0.14 seconds, and the
  // whole scan takes 0.2 + 0.2 + 0.14 = 0.54.
  const float rest = float(RestingPercent(command->probability)) / 100;
  _scan.Append(RunTo(1, kSweep))
      .Append(RunTo(0, kSweep).Ease(Ease::InOutCubic))
      .Append(RunTo(rest, kSweep * rest).Ease(Ease::InOutSine));

  // Read before the shot is appended, so it is the moment at which the shot begins.
  const Seconds shoots = _scan.Length();
  const bool goesUp = level >= TrackLevelLobby;
  const auto room = std::ranges::find_if(slots, &CardSlot::IsRoom);
  // Counted in floors, with the sign as direction: 2 for the Mezzanine, 1 for the Lobby, -1 for a
  // level below it. With rooms 100 high, the ball flies 200, 100 or -100.
  const float floors = (passesLobby ? 2.f : 1.f) * (goesUp ? 1.f : -1.f);
  const float height = (room != slots.end() ? *room : slots[0])->GetRect().Height() * floors;
  const Vec3 beam = _animLeftTransform->LocalPosition();
  // Only the vertical part of the target is used. The ball keeps the x at which the roll stopped
  // it, although `beam` is the left end's position.
  const auto shoot = [&](float by) {
    return MoveLocalTo(*_energizeBall, beam + Vec3(0, by), kShot).Along(Axis::Vertical);
  };
  // The order matters: the rooms learn the result when the ball arrives, not when it sets out. It
  // then drops back to the beam, runs the rest of the way to the right end and is hidden there.
  _scan
      .Call([this, goesUp] {
        GetService<AudioManagerService>()->PlayerSfxEnergizingSequence(
            goesUp ? "Energize Beam Shoot Up" : "Energize Beam Shoot Down");
      })
      .Append(shoot(height).Ease(Ease::InOutQuad))
      .Call([this, level] { ShowRoll(level); })
      .Append(shoot(0).Ease(Ease::InOutSine))
      .Append(RunTo(1, kSweep * (1 - rest)).Ease(Ease::InSine))
      .Call([this] { _energizeBall->GetObject().SetActive(false); });
  // Half of the first leg is one of the two floors, since the easing is symmetrical, so the Lobby
  // lights up as the ball passes it.
  if (passesLobby) _scan.CallAt(shoots + kShot / 2, lightLobby);
}

// Tells each slot of the column whether it was hit. For a Mezzanine hit the Lobby is left out,
// because it has been lit separately and a false here would contradict that.
void EnergizeBarController::ShowRoll(TrackLevelType level) {
  for (CardSlot* slot : Slots()) {
    const bool wasPassed = level == TrackLevelMezzanine && LevelOf(slot) == TrackLevelLobby;
    if (!wasPassed) slot->AnimateShowRoll(LevelOf(slot) == level);
  }
}

// Looked up anew on each call. The test for InTrack keeps out slots elsewhere that carry the same
// track number.
std::vector<CardSlot*> EnergizeBarController::Slots() const {
  return GetService<CardManager>()->GetSlotsWhere([this](const CardSlot& slot) {
    const CardSlotData& data = slot.GetCardSlotData();
    return data.location_type == CardLocationType::InTrack && data.track_id == _trackId;
  });
}

CardSlot* EnergizeBarController::SlotOn(TrackLevelType level) const {
  const std::vector<CardSlot*> slots = Slots();
  const auto found = std::ranges::find(slots, level, LevelOf);
  return found == slots.end() ? nullptr : *found;
}

void EnergizeRollController::Enabled() {
  Listen(&EnergizeRollController::OnBoardAnimation);
  Listen(&EnergizeRollController::OnOlderRoll);
  Listen(&EnergizeRollController::OnRoll);
}

void EnergizeRollController::OnBoardAnimation(
    const ScheduledCommand<PlayBoardAnimationCommand>& command) {
  if (command->animation != AnimBoardStopEnergizing) return;
  // The count is stopped first, or its next step would write over the cleared value.
  _rolling.Stop();
  SetRollValue(kNoRoll);
}

void EnergizeRollController::OnOlderRoll(
    const ScheduledCommand<PlayProbabilityAnimationCommand>& command) {
  if (command->track_id == _trackId) Roll(command->probability, command->is_anim_skipped, false);
}

void EnergizeRollController::OnRoll(
    const ScheduledCommand<PlayProbabilityAnimationCommandV2>& command) {
  if (command->track_id == _trackId) Roll(command->probability, command->is_anim_skipped, true);
}

void EnergizeRollController::Roll(int probability, bool isSkipped, bool staysShown) {
  // Lowered at once, so that GetRollCompleted is false while the new count runs.
  _rollFinished = false;
  _rolling.Stop();
  const int rest = RestingPercent(probability);
  if (isSkipped) return Finish(rest);
  SetRollValue(0);
  const auto countTo = [this](int roll, Seconds length) {
    // Each step goes through SetRollValue, so whoever is bound to the number sees it run.
    return Animate(this, &EnergizeRollController::RollValue, &EnergizeRollController::SetRollValue,
                   roll, length);
  };
  // The same three runs as the ball's in OnScan. For a rest of 70 the last takes 0.2 * 70 / 100 =
  // 0.14 seconds; kSweep stands first, so the division is not done in whole numbers.
  _rolling = Sequence(this)
                 .Append(countTo(100, kSweep))
                 .Append(countTo(0, kSweep).Ease(Ease::InOutCubic))
                 .Append(countTo(rest, kSweep * rest / 100).Ease(Ease::InOutSine))
                 .OnComplete([this, rest, staysShown] { Finish(staysShown ? rest : kNoRoll); });
}

// The flag is raised before the value is published and the event goes out last, so a listener to
// either finds the finished state.
void EnergizeRollController::Finish(int roll) {
  _rollFinished = true;
  SetRollValue(roll);
  DispatchEvent(ColumnRolled{});
}

// Changes to the roll after construction all pass through here, which keeps the field and the
// published value the same.
void EnergizeRollController::SetRollValue(int roll) {
  _roll = roll;
  _dataSubject->Set(IntDataElement(roll), "Roll");
}
