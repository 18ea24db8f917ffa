/*
 * Sizes UI by a ratio of width to height, in three separate ways: a fitter takes the ratio from a
 * sprite, an element works out its own wish for layouts, and a component writes a preferred size
 * into the `LayoutElement` beside it. The last two start from the size that the rect has now, so
 * they follow a change of layout.
 */
#include "ui/spare/AspectFitters.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Image.h"

REGISTER_DESCRIBED_ENUM(LayoutElementWithAspect::Mode);
REGISTER_COMPONENT(AspectRatioFitterTexture);
REGISTER_COMPONENT(LayoutElementWithAspect);
REGISTER_COMPONENT(LayoutElementAspectRatioFitter);

const Sprite* AspectRatioFitterTexture::SpriteReference() const {
  if (_sprite) return &_sprite;
  const auto* image = Get<Image>();
  return image && image->GetSprite() ? &image->GetSprite() : nullptr;
}

float AspectRatioFitterTexture::Ratio() const {
  const Sprite* sprite = SpriteReference();
  return sprite && sprite->size.y > 0 ? sprite->size.x / sprite->size.y : 1;
}

// With HeightControlsWidth, an aspect of 1.5 and a height of 200 the width wished for is 300, and
// the height falls back to `_preferredHeight`.
SizeWish LayoutElementWithAspect::Wish(Axis axis) const {
  const bool byHeight = _mode == Mode::HeightControlsWidth;
  if (axis == Axis::Horizontal) {
    if (!byHeight) return {0, _preferredWidth, _flexibleWidth};
    const float width = _aspect * GetRect().Height();
    return {width, width, _flexibleWidth};
  }
  if (byHeight || _aspect <= 0) return {0, _preferredHeight, _flexibleHeight};
  const float height = GetRect().Width() / _aspect;
  return {height, height, _flexibleHeight};
}

void LayoutElementWithAspect::RectChanged() {
  // Heights come after widths: this one asks for another round.
  if (_mode == Mode::HeightControlsWidth) GetRect().LayoutChanged();
}

void LayoutElementAspectRatioFitter::RectChanged() {
  auto* element = Get<LayoutElement>();
  if (!element || _aspectRatio == 0) return;
  if (_aspectMode == AspectFitter::Mode::WidthControlsHeight) {
    element->SetPreferredHeight(GetRect().Width() / _aspectRatio);
  } else if (_aspectMode == AspectFitter::Mode::HeightControlsWidth) {
    element->SetPreferredWidth(GetRect().Height() / _aspectRatio);
  }
}
