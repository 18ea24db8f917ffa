/*
 * Derives the image's pixels-per-unit multiplier from the sprite's size over that of the reference
 * rectangle, along one axis, and hands it on to the dependent images.
 */
#include "ui/kit/layout/SlicedSpritePPUFitter.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"

REGISTER_DESCRIBED_ENUM(SlicedSpritePPUFitter::AspectMode);
REGISTER_COMPONENT(SlicedSpritePPUFitter);

void SlicedSpritePPUFitter::Fit() {
  auto* slicedSprite = Get<Image>();
  if (!slicedSprite) return;
  const Vec2 own = GetRect().Size();
  // The lesser side is that of its own rectangle, not of the reference; a square goes by height.
  const bool byHeight = _aspectMode == AspectMode::UseHeight ||
                        (_aspectMode == AspectMode::UseLesser && own.y <= own.x);
  if (_aspectMode != AspectMode::None && _referenceRect && slicedSprite->GetSprite()) {
    const Vec2 sprite = slicedSprite->GetSprite().size, reference = _referenceRect->Size();
    const float drawn = byHeight ? sprite.y : sprite.x;
    const float shown = byHeight ? reference.y : reference.x;
    // 100 pixels over 50 units give 2 with a scaler of 1. A reference without size leaves the
    // multiplier as it was.
    if (shown > 0) slicedSprite->SetPixelsPerUnitMultiplier(drawn * _scaler / shown);
  }
  // Runs in mode None too: the others then get whatever multiplier the image has.
  for (const Ref<Image>& image : _PPUDependents) {
    if (image) image->SetPixelsPerUnitMultiplier(slicedSprite->PixelsPerUnitMultiplier());
  }
}
