#pragma once

#include "engine/draw/Sprite.h"
#include "engine/ui/Layout.h"

/// Keeps the shape of a picture: that of the image beside it, or another one's. A new sprite needs
/// no call.
class AspectRatioFitterTexture : public AspectFitter {
 public:
  /// The picture's; 1 without one.
  float Ratio() const override;

 private:
  const Sprite* SpriteReference() const;

  Sprite _sprite;

  BOOST_DESCRIBE_CLASS(AspectRatioFitterTexture, (AspectFitter), (), (), (_sprite))
};

/// Asks layouts for room by one of its sizes: for a width that goes with the height it has, or the
/// other way round. `aspect` is width divided by height.
class LayoutElementWithAspect : public Component, public LayoutItem {
 public:
  enum class Mode { HeightControlsWidth = 0, WidthControlsHeight = 1 };

  SizeWish Wish(Axis axis) const override;
  int LayoutPriority() const override { return 1; }
  void RectChanged() override;

 private:
  Mode _mode = Mode::HeightControlsWidth;
  float _aspect = 0;
  float _preferredWidth = 0, _flexibleWidth = 0;
  float _preferredHeight = 0, _flexibleHeight = 0;

  BOOST_DESCRIBE_NESTED_ENUM(Mode, HeightControlsWidth, WidthControlsHeight)
  BOOST_DESCRIBE_CLASS(LayoutElementWithAspect, (Component), (), (),
                       (_mode, _aspect, _preferredWidth, _flexibleWidth, _preferredHeight,
                        _flexibleHeight))
};

/// Sets the preferred size of the `LayoutElement` beside it by the size that it got along the other
/// axis, divided by the ratio either way.
class LayoutElementAspectRatioFitter : public Component {
 public:
  void RectChanged() override;

 private:
  AspectFitter::Mode _aspectMode = AspectFitter::Mode::None;
  float _aspectRatio = 1;

  BOOST_DESCRIBE_CLASS(LayoutElementAspectRatioFitter, (Component), (), (),
                       (_aspectMode, _aspectRatio))
};
