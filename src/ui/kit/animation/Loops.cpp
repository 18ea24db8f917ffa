/*
 * Moves, fades, scales and scrolls things in endless loops. The oscillators, the scale pulse and
 * the drift compute their state from the world's clock, so the frame rate doesn't alter their
 * course. `RawImageLoopUV` instead adds each frame's step to what the image holds, and
 * `RawImageTileUV` acts only at the start and when its rectangle changes.
 */
#include "ui/kit/animation/Loops.h"

#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"

REGISTER_COMPONENT(RectTransformOscillate);
REGISTER_COMPONENT(GraphicAlphaOscillate);
REGISTER_COMPONENT(AnimateRectScaleGlobalTime);
REGISTER_COMPONENT(LoopAnchoredPosition);
REGISTER_COMPONENT(RawImageLoopUV);
REGISTER_DESCRIBED_ENUM(RawImageTileUV::TileType);
REGISTER_COMPONENT(RawImageTileUV);

namespace {
Seconds Now(const Component& component, bool unscaled) {
  const FrameTime& time = component.GetWorld().Time();
  return unscaled ? time.realNow : time.now;
}
}  // namespace

void RectTransformOscillate::EachFrame() {
  if (!rect) {
    LogWarning("{}: no rectangle to sway was set, its own is taken", GetObject().Name());
    rect = GetRect();
    // Only this fallback reads the place; a rectangle set in the template sways about the
    // template's `initialPos`. As `rect` is now set, the warning isn't repeated every frame.
    initialPos = rect->AnchoredPosition();
  }
  // The offset is added in seconds, before the speed multiplies it, so it shifts a fast axis by a
  // larger angle. Speeds are radians a second: 2 makes a round in about 3.14 seconds.
  const double time = Now(*this, useUnscaledTime) + sinOffset;
  const Vec2 swing{float(std::sin(time * speed.x)), float(std::sin(time * speed.y))};
  rect->SetAnchoredPosition(initialPos + range * swing);
}

void GraphicAlphaOscillate::Started() {
  _graphic = Get<Graphic>();
}

void GraphicAlphaOscillate::EachFrame() {
  if (!_graphic) return;
  const float middle = (alphaMin + alphaMax) / 2;
  const double time = Now(*this, useUnscaledTime) + sinOffset;
  // With limits 0.2 and 1 the middle is 0.6 and the swing 0.4, so the sine's -1 and 1 land exactly
  // on the limits.
  _graphic->SetAlpha(middle + (alphaMax - middle) * float(std::sin(speed * time)));
}

void AnimateRectScaleGlobalTime::EachFrame() {
  if (animationTime <= 0) return;
  // At 7.5 seconds with a round of 2, the remainder 1.5 gives a share of 0.75. The clamp below
  // keeps a curve that overshoots within the two sizes.
  const double share = std::fmod(GetWorld().Time().now, animationTime) / animationTime;
  GetRect().SetScale(Lerp(minScale, maxScale, std::clamp(curve.At(float(share)), 0.f, 1.f)));
}

void LoopAnchoredPosition::Created() {
  // Kept because `EachFrame` overwrites x, while the phase needs the template's own place.
  startXPos = GetRect().AnchoredPosition().x;
}

void LoopAnchoredPosition::EachFrame() {
  const double way = xPosToResetAt - xPosToResetTo;
  double phase = way != 0 ? std::clamp((startXPos - xPosToResetTo) / way, 0., 1.) : 0;
  if (way != 0 && speed != 0) {
    // Only the size of the speed counts; the direction is always from `xPosToResetTo` to
    // `xPosToResetAt`. From 0 to 100 at speed 10, a start at 25 is at 0.25 + 0.4 = 0.65 after 4
    // seconds, so x is 65.
    const double period = std::abs(way / speed);
    phase += std::fmod(Now(*this, useUnscaledTime), period) / period;
    // Both parts are at most 1, so one subtraction is enough.
    if (phase > 1) phase -= 1;
  }
  // y is read afresh, which leaves it free for others to move.
  GetRect().SetAnchoredPosition(
      {float(xPosToResetTo + way * phase), GetRect().AnchoredPosition().y});
}

void RawImageLoopUV::EachFrame() {
  RawImage* image = Get<RawImage>();
  if (!image) return;
  const FrameTime& time = GetWorld().Time();
  const float delta = float(useUnscaledTime ? time.unscaledDelta : time.delta);
  Box part = image->TextureRect();
  // It looks the same a whole texture further on, and small numbers stay exact.
  part.x = std::fmod(part.x + speed.x * delta, 1.f);
  part.y = std::fmod(part.y + speed.y * delta, 1.f);
  image->SetTextureRect(part);
}

void RawImageTileUV::Tile() {
  RawImage* image = Get<RawImage>();
  const Vec2 size = GetRect().Size();
  // A rectangle without a size yet would divide by zero; `RectChanged` tries again later.
  if (!image || size.x <= 0 || size.y <= 0) return;
  Box part = image->TextureRect();
  if (_tileType == TileType::PreserveYTiling) {
    // A height of 2 on a rectangle of 200 by 100 gives a width of 4.
    part.width = part.height * size.x / size.y;
  } else {
    part.height = part.width * size.y / size.x;
  }
  image->SetTextureRect(part);
}
