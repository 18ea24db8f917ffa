#pragma once

#include "engine/motion/Ease.h"
#include "engine/scene/Component.h"

class Graphic;

// Movements without beginning or end, for templates. They follow the clock, so that what is alike
// moves alike, and they stay where they are when they are switched off.

/// Sways a rectangle about its place.
class RectTransformOscillate : public Component {
 public:
  void SetSpeed(float x, float y) { speed = {x, y}; }
  void EachFrame() override;

 private:
  Vec2 range;
  Vec2 speed;
  float sinOffset = 0;
  bool useUnscaledTime = false;
  Vec2 initialPos;
  // Without one, its own sways, about the place that it has.
  Ref<Rect> rect = MayBeMissing;

  BOOST_DESCRIBE_CLASS(RectTransformOscillate, (Component), (), (),
                       (range, speed, sinOffset, useUnscaledTime, initialPos, rect))
};

/// Makes the picture or text beside it more and less transparent.
class GraphicAlphaOscillate : public Component {
 public:
  void Started() override;
  void EachFrame() override;

 private:
  float alphaMin = 0;
  float alphaMax = 1;
  float speed = 1;
  float sinOffset = 0;
  bool useUnscaledTime = false;

  Ref<Graphic> _graphic;

  BOOST_DESCRIBE_CLASS(GraphicAlphaOscillate, (Component), (), (),
                       (alphaMin, alphaMax, speed, sinOffset, useUnscaledTime))
};

/// Pulses between two sizes, all of a kind in step.
class AnimateRectScaleGlobalTime : public Component {
 public:
  void EachFrame() override;

 private:
  Vec3 minScale{1, 1, 1};
  Vec3 maxScale{1, 1, 1};
  // Over one round: where it is between the two.
  Curve curve;
  Seconds animationTime = 1;

  BOOST_DESCRIBE_CLASS(AnimateRectScaleGlobalTime, (Component), (), (),
                       (minScale, maxScale, curve, animationTime))
};

/// Drifts from one x to another and begins anew there: clouds, tickers.
class LoopAnchoredPosition : public Component {
 public:
  void Created() override;
  void EachFrame() override;

 private:
  float speed = 0;  // units a second
  float xPosToResetAt = 0;
  float xPosToResetTo = 0;
  bool useUnscaledTime = false;

  float startXPos = 0;

  BOOST_DESCRIBE_CLASS(LoopAnchoredPosition, (Component), (), (),
                       (speed, xPosToResetAt, xPosToResetTo, useUnscaledTime))
};

/// Makes the pattern of the `RawImage` beside it run on and on.
class RawImageLoopUV : public Component {
 public:
  void SetHorizontalSpeed(float x) { speed.x = x; }

  void EachFrame() override;

 private:
  Vec2 speed;  // textures a second
  bool useUnscaledTime = false;

  BOOST_DESCRIBE_CLASS(RawImageLoopUV, (Component), (), (), (speed, useUnscaledTime))
};

/// Repeats the texture of the `RawImage` beside it as often as fits, so that it is never stretched.
class RawImageTileUV : public Component {
 public:
  /// Which of the two numbers of tiles is the template's.
  enum class TileType { PreserveXTiling = 0, PreserveYTiling = 1 };

  void Started() override { Tile(); }
  void RectChanged() override { Tile(); }

 private:
  void Tile();

  TileType _tileType = TileType::PreserveXTiling;

  BOOST_DESCRIBE_NESTED_ENUM(TileType, PreserveXTiling, PreserveYTiling)
  BOOST_DESCRIBE_CLASS(RawImageTileUV, (Component), (), (), (_tileType))
};
