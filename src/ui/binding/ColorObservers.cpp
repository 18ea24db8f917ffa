/*
 * Paints images, texts and materials from the data that the observers are bound to. UpdateState
 * reads the current value through TypedData and writes it to the target. Most of them simply
 * overwrite what was there; the two grayscale observers first remember the original look, since
 * they have to bring it back. Colours that the data doesn't give, such as a missing second one,
 * are derived here.
 */
#include "ui/binding/ColorObservers.h"

#include "engine/draw/Hsv.h"
#include "engine/draw/Material.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/binding/ClassColors.h"

REGISTER_COMPONENT(ColorDataObserver);
REGISTER_COMPONENT(ColorSwapBoolDataObserver);
REGISTER_COMPONENT(TMPOutlineColorDataObserver);
REGISTER_COMPONENT(FontMaterialDataObserver);
REGISTER_COMPONENT(CardMaterialColorObserver);
REGISTER_COMPONENT(ShopProductRarityMaterialColorObserver);
REGISTER_COMPONENT(MultiColorMaterialObserver);
REGISTER_COMPONENT(SetGrayscaleBooleanObserver);
REGISTER_COMPONENT(SetGrayscaleNestedBooleanObserver);

namespace {
// Opaque black, the tint that both grayscale observers use for false.
constexpr Color kGreyedOut{0, 0, 0, 1};

/// Another hue beside it, paler and lighter.
Color Companion(Color color) {
  Hsv hsv = Hsv::From(color);
  // Hues between yellow and violet turn one way, the rest the other.
  const bool cold = hsv.hue > 1 / 6.f && hsv.hue < 0.76666665f;
  hsv.hue += cold ? -0.0416f : 0.0416f;
  // Wraps the hue back into its circle: 0.98 turns to 1.0216 and comes out as 0.0216.
  hsv.hue -= std::floor(hsv.hue);
  hsv.saturation /= 2;
  hsv.value = hsv.value < 0.15f ? 0.5f : 1;
  return hsv.ToColor();
}
}  // namespace

void ColorDataObserver::UpdateState() {
  Graphic& image = Target(_colorImage);
  const Color color = TypedData()->Color();
  // Has to come before either way of painting: an older tint would otherwise run on over the new
  // colour.
  StopTweens(*this);
  // It comes into view in its colour.
  if (!std::exchange(_isShown, true) || !_doFade) return image.SetColor(color);
  // The id is what StopTweens finds this tint by at the next update.
  TintTo(image, color, _fadeDuration).Id(*this);
}

void ColorSwapBoolDataObserver::UpdateState() {
  Target(_image).SetColor(TypedData()->Value() ? _trueColor : _falseColor);
}

void TMPOutlineColorDataObserver::UpdateState() {
  const auto channel = [](float share) {
    // Rounds to the steps of an 8-bit channel: 0.3 is 76.5 of 255 and ends on a whole step.
    return std::nearbyint(std::clamp(share, 0.f, 1.f) * 255) / 255;
  };
  const Color color = TypedData()->Color();
  Target(_text).SetOutlineColor(
      {channel(color.r), channel(color.g), channel(color.b), channel(color.a)});
}

void FontMaterialDataObserver::UpdateState() {
  const auto& material = TypedData()->Material();
  // Without a text or a material, the look stays as it is.
  if (HasTarget(_text) && material) _text->SetMaterial(material);
}

void CardMaterialColorObserver::UpdateState() {
  Image& image = Target(_materialOwner);
  const Color color = ClassColor(TypedData()->CardClass(), _alternateColor);
  Material& material = image.OwnMaterial();
  material.SetColor("_Color2", color);
  material.SetColor("_Color", Darker(color));
  // Six times from bottom to top, and as often across as keeps the dots round.
  const Vec2 size = image.GetRect().Size();
  // An image of 300 by 100 gets 18 across and 6 up. One without height, perhaps not laid out yet,
  // gets 6 by 6 instead of a division by zero.
  material.SetTextureScale("_HalftonePattern", {size.y > 0 ? 6 * size.x / size.y : 6, 6});
}

void ShopProductRarityMaterialColorObserver::UpdateState() {
  const std::vector<Color>& colors = TypedData()->Colors();
  if (colors.empty()) return;
  Material& material = Target(_materialOwner).OwnMaterial();
  // A single colour is enough: its companion then stands in for the second.
  material.SetColor("_Color2", colors.size() > 1 ? colors[1] : Companion(colors[0]));
  material.SetColor("_Color", colors[0]);
}

void MultiColorMaterialObserver::UpdateState() {
  Material& material = Target(_image).OwnMaterial();
  int number = 0;
  for (Color color : TypedData()->Colors()) {
    ++number;
    // The first colour goes to "_Color", the second to "_Color2". Properties beyond the end of the
    // list keep their earlier values.
    material.SetColor(number == 1 ? "_Color" : fmt::format("_Color{}", number), color);
  }
}

void SetGrayscaleBooleanObserver::UpdateState() {
  Image& image = Target(_image);
  // Read once, before the first painting. Read later, it could be the black set below, and the
  // true colour would be lost.
  if (!_originalColor) _originalColor = image.GetColor();
  image.SetColor(TypedData()->Value() ? *_originalColor : kGreyedOut);
}

void SetGrayscaleNestedBooleanObserver::UpdateState() {
  if (_originals.empty()) {
    // Filled at the first update, when the images must all be there. Originals and images are
    // matched by index from then on, so the list of images has to keep its order and length.
    for (const Ref<Image>& image : _images) {
      _originals.push_back({image->GetColor(), image->GetMaterial()});
    }
  }
  for (size_t i = 0; i < _originals.size(); ++i) {
    // An image that has gone since is skipped, and its place in the list stays so that the others
    // still match.
    if (!_images[i]) continue;
    const bool colored = TypedData()->Value();
    _images[i]->SetColor(colored ? _originals[i].color : kGreyedOut);
    _images[i]->SetMaterial(colored ? _originals[i].material : _grayMaterial);
  }
}
