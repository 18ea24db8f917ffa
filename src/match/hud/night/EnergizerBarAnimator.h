#pragma once

#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/sound/Sound.h"

class Image;
class Particles;
struct CardSlotData;
struct GameOverCommandV2;
struct PlayBoardAnimationCommand;
struct PlayCardSlotAnimationCommand;
struct PopulateOrInstantiateCardSlotCommand;
struct RevealBoardCommand;
template <class T>
struct ScheduledCommand;

/// The beam across the Business line. At nightfall the arrowheads at its ends tremble and it
/// springs open with a hum; over each column bubbles rise and splinters sink, the more the likelier
/// the light goes that way. Each room that is lit has a note, higher from one to the next.
class EnergizerBarAnimator : public Component {
 public:
  void Created() override;
  void Enabled() override;
  void Destroyed() override { _riftLoopEvent.FadeOut(); }

 private:
  struct BeamSegmentFX {
    int trackId = 0;
    Ref<Particles> bubbles;    ///< towards the Lobby
    Ref<Particles> triangles;  ///< towards the Basement
  };

  void OnSlot(const PopulateOrInstantiateCardSlotCommand& command);
  void OnReveal(const RevealBoardCommand& command);
  void OnBoardAnimation(const ScheduledCommand<PlayBoardAnimationCommand>& command);
  void OnSlotAnimation(const ScheduledCommand<PlayCardSlotAnimationCommand>& command);
  void OnGameOver(const GameOverCommandV2& command);

  BeamSegmentFX* FindSegment(int trackId);
  BeamSegmentFX* MakeSegment(int trackId);
  void UpdateSegmentWidths();
  void AnimateEnergizeStart(Seconds length);
  void AnimateEnergizeEnd(Seconds length);
  void StopAnimation();
  void ShowTriangles(const Sprite& sprite);
  void SetSegmentsEmitting(bool emitting);
  SoundInstance PlayEnergizing(const std::string& name);

  Ref<Image> _barImage;
  Ref<Rect> _leftTriangleParent, _rightTriangleParent;
  Ref<Image> _leftTriangleImage, _rightTriangleImage;
  Sprite _triangleEnergizedSprite;
  Ref<Particles> _leftTriangleParticles, _rightTriangleParticles;
  /// Holds "Bubbles" and "Triangles", as they are for a room that is sure to be lit.
  Ref<Object> _columnBeamParticleTemplate;

  std::vector<BeamSegmentFX> _beamSegmentsFX;
  Sprite _triangleNormalSprite;
  Vec2 _leftRest, _rightRest;
  Sequence _animation;
  SoundInstance _riftLoopEvent;
  // Of this night.
  int _friendEnergizeCount = 0;
  int _slotEnergizeCount = 0;

  BOOST_DESCRIBE_CLASS(EnergizerBarAnimator, (Component), (), (),
                       (_barImage, _leftTriangleParent, _rightTriangleParent, _leftTriangleImage,
                        _rightTriangleImage, _triangleEnergizedSprite, _leftTriangleParticles,
                        _rightTriangleParticles, _columnBeamParticleTemplate))
};
