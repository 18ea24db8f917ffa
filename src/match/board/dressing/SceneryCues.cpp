/*
 * Plays short effects on the scenery when match events arrive. GameEventCue turns the one event
 * chosen for it into a call to Fade, which its subclasses fill in; the other components listen for
 * their own events. Effects that can be set off again first stop or complete their earlier run
 * where two would disturb each other.
 */
#include "match/board/dressing/SceneryCues.h"

#include "core/GameEventDispatcher.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/BoardAnimations.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/ProfessionalMoments.h"

REGISTER_DESCRIBED_ENUM(GameEventCue::GameEvent);
REGISTER_DESCRIBED_ENUM(FadeOnGameEvent::FadeType);
REGISTER_COMPONENT(FadeOnGameEvent);
REGISTER_COMPONENT(ColorFadeOnGameEvent);
REGISTER_COMPONENT(SpawnOnEnergize);
REGISTER_COMPONENT(MoveUVsOnSuperPowers);
REGISTER_COMPONENT(rotateFadeOnKey);

void GameEventCue::Created() {
  Listen(&GameEventCue::OnGameOver);
  Listen(&GameEventCue::OnBoardAnimation);
}

void GameEventCue::OnGameOver(const GameOverCommandV2&) {
  if (_gameEvent == GameEvent::GameOver) Fade();
}

void GameEventCue::OnBoardAnimation(const ScheduledCommand<PlayBoardAnimationCommand>& command) {
  const AnimBoard animation = command->animation;
  if (_gameEvent == GameEvent::EnergizeBegin && animation == AnimBoardStartEnergizing) Fade();
  if (_gameEvent == GameEvent::EnergizeEnd && animation == AnimBoardStopEnergizing) Fade();
}

void FadeOnGameEvent::Fade() {
  // A night that is caught up with in a hurry must not outlast its morning.
  StopTweens(*_objectToFade);
  const bool in = _fadeType == FadeType::FadeIn;
  // Starts from the opposite end whatever the present opacity is, so a fade that was cut short
  // begins anew: in runs from 0 to 1, out from 1 to 0.
  FadeTo(*_objectToFade, in ? 1 : 0, _fadeInTime)
      .From(in ? 0 : 1)
      .Ease(in ? Ease::OutQuad : Ease::InQuad);
}

void ColorFadeOnGameEvent::Fade() {
  if (auto* picture = Get<Graphic>())
    TintTo(*picture, newColor, _fadeInTime).From(Color{0, 0, 0, 0});
}

void SpawnOnEnergize::Created() {
  Listen(&SpawnOnEnergize::OnEnergized);
}

void SpawnOnEnergize::OnEnergized(const CardSlotEnergized& event) {
  using enum CardSlotEnergized::EnergizingTarget;
  // Friends is wider than its own value: it accepts every target except EmptySlot.
  const bool meant = _energizingTarget == Any || _energizingTarget == event.energizingTarget ||
                     (_energizingTarget == Friends && event.energizingTarget != EmptySlot);
  // An event without a slot rectangle spawns nothing, as there is no place for it.
  if (meant && event.slotRect) Instantiate(_spawnObject, event.slotRect).SetActive(true);
}

void MoveUVsOnSuperPowers::Created() {
  Listen(&MoveUVsOnSuperPowers::OnMoment<ProfessionalEmoteCommand>);
  Listen(&MoveUVsOnSuperPowers::OnMoment<ProfessionalSplashMomentCommand>);
}

template <class Moment>
void MoveUVsOnSuperPowers::OnMoment(const ScheduledCommand<Moment>& command) {
  // Two scrolls at once would add up and move the pattern at double speed, or cancel out sideways.
  _scroll.Stop();
  // The player decides only the horizontal direction; the vertical one is the same for both.
  _scroll = Run(Scroll(command->player_id == PlayerId::P0 ? 1 : -1));
}

Task MoveUVsOnSuperPowers::Scroll(float direction) {
  const Ref<RawImage> pattern = Get<RawImage>();
  // The pattern is tested on each pass because it may be destroyed while the task waits for the
  // next frame.
  for (Seconds left = _uvMoveTime; left > 0 && pattern;) {
    const auto delta = float(GetWorld().Time().delta);
    Box part = pattern->TextureRect();
    // Scaling by the frame's time keeps the speed independent of the frame rate: at a speed of
    // 0.5, a frame of 0.02 s moves the texture by 0.01.
    part.x += _uvSpeed.x * direction * delta;
    part.y += _uvSpeed.y * delta;
    pattern->SetTextureRect(part);
    left -= delta;
    co_await NextFrame();
  }
}

void rotateFadeOnKey::Created() {
  Listen(&rotateFadeOnKey::OnSplash);
}

void rotateFadeOnKey::OnSplash(const ScheduledCommand<ProfessionalSplashMomentCommand>&) {
  // An unfinished run is brought to its end first, so that it cannot turn the object again after
  // the reset below.
  CompleteTweens(this);
  auto& group = GetObject().GetOrAdd<GroupFade>();
  GetRect().SetRotation({});
  // On the sequence's own clock, a moveTime of 2 fades in from 0 to 0.4, holds at 0.8 and fades
  // out from 1 to 2, while the spin lasts throughout.
  Sequence(this)
      .Append(SpinTo(*this, rotationAmount, moveTime))
      .Insert(0, FadeTo(group, 0.8f, moveTime / 5))
      .Insert(moveTime / 2, FadeTo(group, 0, moveTime / 2))
      .Ease(Ease::OutCubic);
}
