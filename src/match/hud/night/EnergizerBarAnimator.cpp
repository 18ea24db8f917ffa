/*
 * Turns match commands into the tweens, particles and sounds of the beam. Slot commands make a
 * segment for each track when it is first needed and scale its two effects to the slot's
 * probability, and the reveal gives those effects their width. The start of energizing builds one
 * timed sequence that opens the bar, starts the hum and lets the segments emit. Each lit slot then
 * plays its sounds and quiets one effect, until the stop command closes the bar. Start and end
 * share _animation and _riftLoopEvent, so both call StopAnimation before they build anything.
 */
#include "match/hud/night/EnergizerBarAnimator.h"

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "engine/Log.h"
#include "engine/motion/Particles.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "match/board/CardManager.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/BoardAnimations.h"
#include "protocol/board/BoardCards.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/MatchScene.h"

REGISTER_COMPONENT(EnergizerBarAnimator);

namespace {
// Past this the friend's sound stays the same: a twelfth room lit with a friend's cards still
// sends 10.
constexpr int kHighestFriendNote = 10;
/// How far the arrowheads lunge before the beam opens.
constexpr float kLunge = 35;

// Null stands both for a missing child and for a child without particles, so MakeSegment can check
// the template with one test.
Particles* EffectNamed(const Object& segment, std::string_view name) {
  Object* found = segment.FindByName(name);
  return found ? found->Get<Particles>() : nullptr;
}

/// From the model's values, so that a slot that is announced twice isn't weakened twice.
void TuneToChance(Particles& effect, const Particles& model, int percent, float fullBurst) {
  effect.GetObject().SetActive(percent > 0);
  // At 50 percent life, speed and rate are halved, but bursts go by the cube: 0.125 of 150 is
  // 18.75, rounded up to 19. Rounding up leaves at least one particle in a burst for any chance
  // above zero.
  const float chance = float(std::clamp(percent, 0, 100)) / 100;
  effect.life = model.life * chance;
  effect.speed = model.speed * chance;
  effect.rate = model.rate * chance;
  for (ParticleBurst& burst : effect.bursts) {
    burst.count = int(std::ceil(chance * chance * chance * fullBurst));
  }
}
}  // namespace

// The sprite and both places are read before any animation has touched them. StopAnimation, the
// lunge and the blinking go back to these values, so reading them later could save a half-moved
// arrowhead as its rest.
void EnergizerBarAnimator::Created() {
  _triangleNormalSprite = _leftTriangleImage->GetSprite();
  _leftRest = _leftTriangleParent->AnchoredPosition();
  _rightRest = _rightTriangleParent->AnchoredPosition();
  _columnBeamParticleTemplate->SetActive(false);
}

void EnergizerBarAnimator::Enabled() {
  Listen(&EnergizerBarAnimator::OnSlot);
  Listen(&EnergizerBarAnimator::OnReveal);
  Listen(&EnergizerBarAnimator::OnBoardAnimation);
  Listen(&EnergizerBarAnimator::OnSlotAnimation);
  Listen(&EnergizerBarAnimator::OnGameOver);
  _barImage->GetObject().SetActive(false);
}

void EnergizerBarAnimator::OnSlot(const PopulateOrInstantiateCardSlotCommand& command) {
  const CardSlotData& slot = command.card_slot_data;
  const bool isBelow = slot.location_index == TrackLevelBasement;
  // Rooms on other floors, and slots outside a track, have no effect of their own in the beam.
  if (slot.location_type != CardLocationType::InTrack) return;
  if (!isBelow && slot.location_index != TrackLevelLobby) return;
  BeamSegmentFX* segment = FindSegment(slot.track_id);
  // Lobby and basement of a track share one segment, so whichever is announced first makes it and
  // the other finds it.
  if (!segment) segment = MakeSegment(slot.track_id);
  if (!segment) return;
  // A segment exists only if MakeSegment found both names in the template, so this lookup may be
  // dereferenced.
  const Particles& model =
      *EffectNamed(*_columnBeamParticleTemplate, isBelow ? "Triangles" : "Bubbles");
  TuneToChance(isBelow ? *segment->triangles : *segment->bubbles, model, slot.probability,
               isBelow ? 150 : 20);
}

// The pointer leads into the vector and may dangle once MakeSegment adds another segment, so use
// it at once and don't keep it.
EnergizerBarAnimator::BeamSegmentFX* EnergizerBarAnimator::FindSegment(int trackId) {
  const auto found = std::ranges::find(_beamSegmentsFX, trackId, &BeamSegmentFX::trackId);
  return found == _beamSegmentsFX.end() ? nullptr : &*found;
}

EnergizerBarAnimator::BeamSegmentFX* EnergizerBarAnimator::MakeSegment(int trackId) {
  Object& model = *_columnBeamParticleTemplate;
  if (!EffectNamed(model, "Bubbles") || !EffectNamed(model, "Triangles")) {
    LogError("the beam's segment {} lacks \"Bubbles\" or \"Triangles\"", model.Name());
    return nullptr;
  }
  // The house may be announced in any order, and the segments stand from left to right.
  const auto before = std::ranges::count_if(
      _beamSegmentsFX, [trackId](const BeamSegmentFX& each) { return each.trackId < trackId; });
  Object& made = Instantiate(model);
  // With tracks 1 and 3 present, track 2 counts one before it and takes sibling index 1.
  made.SetSiblingIndex(int(before));
  made.SetActive(true);
  // The vector stays in order of arrival; only the siblings are sorted by track.
  _beamSegmentsFX.push_back(
      {trackId, EffectNamed(made, "Bubbles"), EffectNamed(made, "Triangles")});
  return &_beamSegmentsFX.back();
}

void EnergizerBarAnimator::OnReveal(const RevealBoardCommand&) {
  UpdateSegmentWidths();
}

// Both effects of a segment take the width of the bubbles' parent. This runs on a reveal alone, so
// a segment made afterwards keeps the area it was copied with until the next one.
void EnergizerBarAnimator::UpdateSegmentWidths() {
  for (const BeamSegmentFX& segment : _beamSegmentsFX) {
    const Vec2 area{segment.bubbles->GetObject().Parent()->GetRect().Width(), 0};
    segment.bubbles->area = segment.triangles->area = area;
  }
}

void EnergizerBarAnimator::OnBoardAnimation(
    const ScheduledCommand<PlayBoardAnimationCommand>& command) {
  if (command->animation == AnimBoardStartEnergizing) {
    // The counts drive the sound parameters, so each night starts again from the lowest note.
    _friendEnergizeCount = _slotEnergizeCount = 0;
    AnimateEnergizeStart(command.DurationS());
  } else if (command->animation == AnimBoardStopEnergizing) {
    AnimateEnergizeEnd(command.DurationS());
  }
}

void EnergizerBarAnimator::AnimateEnergizeStart(Seconds length) {
  StopAnimation();
  _barImage->GetObject().SetActive(true);
  PlayEnergizing("Tavo Rift On Anticipate");
  const Seconds opens = 0.35 * length;
  const Seconds trembles = 0.8 * opens;
  _animation = Sequence(this);
  // The image shakes while its parent moves, so the two tweens don't write to the same position.
  // The last quarter of the opening time brings the parent back to rest.
  const auto lunge = [&](Rect& parent, Image& image, Vec2 rest, float way) {
    _animation.Insert(0, ShakeMove(image, {0, 10, 0}, trembles, {.jolts = 500}))
        .Insert(0, MoveTo(parent, rest + Vec2{way, 0}, trembles))
        .Insert(trembles, MoveTo(parent, rest, 0.25 * opens));
  };
  lunge(*_leftTriangleParent, *_leftTriangleImage, _leftRest, kLunge);
  // The opposite sign makes the arrowheads lunge towards each other.
  lunge(*_rightTriangleParent, *_rightTriangleImage, _rightRest, -kLunge);
  // A blink takes a third of the trembling. If that lasts 3 s, the normal sprite comes at 0, 1, 2
  // and 3 s and the energized one half a second after each.
  for (int blink = 0; blink < 4; ++blink) {
    _animation.CallAt(trembles / 3 * blink, [this] { ShowTriangles(_triangleNormalSprite); })
        .CallAt(trembles / 3 * (blink + 0.5), [this] { ShowTriangles(_triangleEnergizedSprite); });
  }
  _animation
      .CallAt(trembles,
              [this] {
                ShowTriangles(_triangleEnergizedSprite);
                _leftTriangleParticles->Play();
                _rightTriangleParticles->Play();
              })
      .Insert(opens, ScaleTo(*_barImage, 1, 0.3 * length).From(Vec2{1, 0}).Ease(Ease::OutElastic))
      .CallAt(opens,
              [this] {
                PlayEnergizing("Tavo Rift On Activate");
                // The loop's handle is kept because it is the sound that has to be ended from
                // elsewhere: at once by StopAnimation, with a fade at game over or on destruction.
                _riftLoopEvent = PlayEnergizing("Tavo Rift On Loop");
              })
      .CallAt(opens + 0.015 * length, [this] { SetSegmentsEmitting(true); });
}

// For 1 s the bar shrinks from 0.3 s to the end, the segments stop emitting as it begins, and the
// arrowheads lose their light at 0.86 s. The bar is hidden at the very end, or the shrinking
// wouldn't be seen.
void EnergizerBarAnimator::AnimateEnergizeEnd(Seconds length) {
  StopAnimation();
  _leftTriangleParticles->StopEmitting();
  _rightTriangleParticles->StopEmitting();
  PlayEnergizing("Tavo Rift Power Down");
  _animation =
      Sequence(this)
          .Insert(0.3 * length, ScaleTo(*_barImage, Vec2{1, 0}, 0.7 * length).Ease(Ease::InQuad))
          .CallAt(0.3 * length, [this] { SetSegmentsEmitting(false); })
          .CallAt(0.86 * length, [this] { ShowTriangles(_triangleNormalSprite); })
          .OnEnd([this] { _barImage->GetObject().SetActive(false); });
}

void EnergizerBarAnimator::StopAnimation() {
  _animation.Stop();
  _riftLoopEvent.StopNow();
  // A lunge that is stopped halfway would leave the arrowheads off their place. The bar's scale is
  // left alone, so the end shrinks it from wherever it stands.
  _leftTriangleParent->SetAnchoredPosition(_leftRest);
  _rightTriangleParent->SetAnchoredPosition(_rightRest);
}

void EnergizerBarAnimator::OnSlotAnimation(
    const ScheduledCommand<PlayCardSlotAnimationCommand>& command) {
  if (command->animation != AnimCardSlotEnergizeOn) return;
  const CardSlotData& slot = command->card_slot;
  // This count rises only for slots that hold a friend's cards, while _slotEnergizeCount below
  // rises for every lit slot and has no cap.
  if (!GetService<CardManager>()->GetFriendCardsInSlotId(slot.id).empty()) {
    GetService<AudioManagerService>()
        ->PlaySfxFriend("FX_Energize")
        .SetParameter("Energize Up", float(std::min(++_friendEnergizeCount, kHighestFriendNote)));
  }
  const TrackLevelType level = slot.location_index;
  const char* floor = level == TrackLevelBasement    ? "Basement"
                      : level == TrackLevelMezzanine ? "Mezzanine"
                                                     : "Lobby";
  PlayEnergizing(std::string("Square Energized ") + floor)
      .SetParameter("Square Energized", float(++_slotEnergizeCount));
  // The effect towards the opposite floor stops, so the one towards the lit room goes on alone. A
  // mezzanine slot stops neither.
  if (const BeamSegmentFX* segment = FindSegment(slot.track_id)) {
    if (level == TrackLevelBasement) segment->bubbles->StopEmitting();
    if (level == TrackLevelLobby) segment->triangles->StopEmitting();
  }
}

void EnergizerBarAnimator::OnGameOver(const GameOverCommandV2&) {
  _animation.Complete();  // a beam that opened later would begin to hum after this
  // The fade follows the completion, so that a hum started by completing is caught too.
  _riftLoopEvent.FadeOut();
}

void EnergizerBarAnimator::ShowTriangles(const Sprite& sprite) {
  _leftTriangleImage->SetSprite(sprite);
  _rightTriangleImage->SetSprite(sprite);
}

void EnergizerBarAnimator::SetSegmentsEmitting(bool emitting) {
  for (const BeamSegmentFX& segment : _beamSegmentsFX) {
    for (Particles* effect : {segment.bubbles.Get(), segment.triangles.Get()}) {
      emitting ? effect->Play() : effect->StopEmitting();
    }
  }
}

// The handle is returned so that a caller can set a parameter or keep the sound to end it later;
// the others drop it.
SoundInstance EnergizerBarAnimator::PlayEnergizing(const std::string& name) {
  return GetService<AudioManagerService>()->PlayerSfxEnergizingSequence(name);
}
