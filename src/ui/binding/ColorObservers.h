#pragma once

#include <optional>
#include <vector>

#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

class Graphic;
class Image;
class Text;

// Colours of views. Whoever changes a material's settings gives the picture a material of its own
// first, so that no other view changes with it.

/// Tints a graphic, at once or fading.
class ColorDataObserver : public DataObserver<ColorDataElement> {
  void UpdateState() override;

  Ref<Graphic> _colorImage = MayBeMissing;
  bool _doFade = false;
  Seconds _fadeDuration = 0.75;
  bool _isShown = false;

  BOOST_DESCRIBE_CLASS(ColorDataObserver, (DataObserver<ColorDataElement>), (), (),
                       (_dataTag, _colorImage, _doFade, _fadeDuration))
};

/// One colour for yes, another one for no.
class ColorSwapBoolDataObserver : public DataObserver<BoolDataElement> {
  void UpdateState() override;

  Ref<Graphic> _image = MayBeMissing;
  Color _trueColor{1, 1, 1, 1};
  Color _falseColor{0.5f, 0.5f, 0.5f, 1};

  BOOST_DESCRIBE_CLASS(ColorSwapBoolDataObserver, (DataObserver<BoolDataElement>), (), (),
                       (_dataTag, _image, _trueColor, _falseColor))
};

/// The outline of a text.
class TMPOutlineColorDataObserver : public DataObserver<ColorDataElement> {
  void UpdateState() override;

  Ref<Text> _text = MayBeMissing;

  BOOST_DESCRIBE_CLASS(TMPOutlineColorDataObserver, (DataObserver<ColorDataElement>), (), (),
                       (_dataTag, _text))
};

class FontMaterialDataObserver : public DataObserver<MaterialDataElement> {
  void UpdateState() override;

  Ref<Text> _text = MayBeMissing;

  BOOST_DESCRIBE_CLASS(FontMaterialDataObserver, (DataObserver<MaterialDataElement>), (), (),
                       (_dataTag, _text))
};

/// The ground behind a card, in two shades of its class's colour.
class CardMaterialColorObserver : public DataObserver<CardDataElement> {
  void UpdateState() override;

  Ref<Image> _materialOwner = MayBeMissing;
  bool _alternateColor = false;

  BOOST_DESCRIBE_CLASS(CardMaterialColorObserver, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _materialOwner, _alternateColor))
};

/// The ground behind an offer. With a single colour, the second one is made to go with it.
class ShopProductRarityMaterialColorObserver : public DataObserver<MaterialColorsDataElement> {
  void UpdateState() override;

  Ref<Image> _materialOwner = MayBeMissing;

  BOOST_DESCRIBE_CLASS(ShopProductRarityMaterialColorObserver,
                       (DataObserver<MaterialColorsDataElement>), (), (),
                       (_dataTag, _materialOwner))
};

/// All colours of a material: `_Color`, `_Color2`, `_Color3` and so on.
class MultiColorMaterialObserver : public DataObserver<MaterialColorsDataElement> {
  void UpdateState() override;

  Ref<Image> _image = MayBeMissing;

  BOOST_DESCRIBE_CLASS(MultiColorMaterialObserver, (DataObserver<MaterialColorsDataElement>), (),
                       (), (_dataTag, _image))
};

/// Greys a picture out while something isn't so; its material makes grey out of black.
class SetGrayscaleBooleanObserver : public DataObserver<BoolDataElement> {
  void UpdateState() override;

  Ref<Image> _image = MayBeMissing;
  std::optional<Color> _originalColor;

  BOOST_DESCRIBE_CLASS(SetGrayscaleBooleanObserver, (DataObserver<BoolDataElement>), (), (),
                       (_dataTag, _image))
};

/// The same for several, with the material that does it.
class SetGrayscaleNestedBooleanObserver : public DataObserver<BoolDataElement> {
  void UpdateState() override;

  struct Original {
    Color color;
    std::shared_ptr<Material> material;
  };

  std::vector<Ref<Image>> _images;
  std::shared_ptr<Material> _grayMaterial;
  std::vector<Original> _originals;

  BOOST_DESCRIBE_CLASS(SetGrayscaleNestedBooleanObserver, (DataObserver<BoolDataElement>), (), (),
                       (_dataTag, _images, _grayMaterial))
};
