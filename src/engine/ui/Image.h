#pragma once

#include "engine/draw/Sprite.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutItem.h"

/// A picture in the rectangle of its object: stretched, or as a nine-slice that keeps its edges
/// when the sprite has some; whole, or filled up to an amount like a bar or a clock.
class Image : public Graphic, public LayoutItem {
 public:
  enum class FillMethod { None, Horizontal, Vertical, Radial90, Radial180, Radial360 };
  BOOST_DESCRIBE_NESTED_ENUM(FillMethod, None, Horizontal, Vertical, Radial90, Radial180, Radial360)
  /// Where filling starts: Horizontal: left, right. Vertical: bottom, top. Radial90: the corners
  /// from the lower left clockwise. Radial180, Radial360: bottom, left, top, right.
  using FillOrigin = int;

  const Sprite& GetSprite() const { return _sprite; }
  void SetSprite(const Sprite& sprite);
  /// Larger edges have more pixels to the unit: 2 halves the edges of a nine-slice.
  void SetPixelsPerUnitMultiplier(float multiplier);
  float PixelsPerUnitMultiplier() const { return _pixelsPerUnitMultiplier; }
  /// Fits the picture in as it is, in the middle.
  void SetKeepAspect(bool keep);
  /// Shows the whole sprite stretched, whatever edges it has.
  void SetSliced(bool sliced);

  float FillAmount() const { return _fillAmount; }
  void SetFillAmount(float amount);
  FillMethod GetFillMethod() const { return _fillMethod; }
  void SetFillMethod(FillMethod method);
  void SetFillOrigin(FillOrigin origin);
  void SetFillClockwise(bool clockwise);

  /// As large as the picture was drawn.
  void SetNativeSize();

  SizeWish Wish(Axis axis) const override;

 protected:
  void BuildMesh(Mesh& mesh) override;

 private:
  bool IsSliced() const;

  Sprite _sprite;
  float _pixelsPerUnitMultiplier = 1;
  bool _keepAspect = false;
  bool _sliced = true;
  FillMethod _fillMethod = FillMethod::None;
  FillOrigin _fillOrigin = 0;
  bool _fillClockwise = true;
  float _fillAmount = 1;

  BOOST_DESCRIBE_CLASS(Image, (Graphic),
                       (SetSprite, SetPixelsPerUnitMultiplier, SetKeepAspect, SetSliced,
                        SetFillMethod, SetFillOrigin, SetFillClockwise, SetFillAmount,
                        SetNativeSize),
                       (),
                       (_sprite, _pixelsPerUnitMultiplier, _keepAspect, _sliced, _fillMethod,
                        _fillOrigin, _fillClockwise, _fillAmount))
};

/// A texture, or any part of it. Beyond 0 to 1 it repeats, so a pattern can run over the screen.
class RawImage : public Graphic {
 public:
  const Sprite& GetTexture() const { return _texture; }
  void SetTexture(const Sprite& texture);
  /// The part that fills the rectangle: from the lower left, 1 is the whole.
  Box TextureRect() const { return _textureRect; }
  void SetTextureRect(Box part);

 protected:
  void BuildMesh(Mesh& mesh) override;

 private:
  Sprite _texture;
  Box _textureRect{0, 0, 1, 1};

  BOOST_DESCRIBE_CLASS(RawImage, (Graphic), (SetTexture, SetTextureRect), (),
                       (_texture, _textureRect))
};
