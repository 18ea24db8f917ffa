#pragma once

#include <vector>

#include "engine/scene/LayoutController.h"
#include "engine/ui/LayoutItem.h"

/// What an object wants of the layouts around it, said outright: it goes before what its picture or
/// text would like. Below 0: no opinion.
class LayoutElement : public Component, public LayoutItem {
 public:
  /// The object stays where it is; layouts pass it by.
  bool IgnoresLayout() const { return _ignoreLayout; }
  void SetIgnoreLayout(bool ignore);

  float MinHeight() const { return _minHeight; }
  float PreferredWidth() const { return _preferredWidth; }
  float PreferredHeight() const { return _preferredHeight; }
  float FlexibleWidth() const { return _flexibleWidth; }
  float FlexibleHeight() const { return _flexibleHeight; }
  void SetMinWidth(float width);
  void SetMinHeight(float height);
  void SetPreferredWidth(float width);
  void SetPreferredHeight(float height);
  void SetFlexibleWidth(float share);
  void SetFlexibleHeight(float share);
  void SetPriority(int priority);

  SizeWish Wish(Axis axis) const override;
  int LayoutPriority() const override { return _priority; }

 private:
  bool _ignoreLayout = false;
  float _minWidth = -1, _minHeight = -1;
  float _preferredWidth = -1, _preferredHeight = -1;
  float _flexibleWidth = -1, _flexibleHeight = -1;
  int _priority = 1;

  BOOST_DESCRIBE_CLASS(LayoutElement, (Component),
                       (SetIgnoreLayout, SetMinWidth, SetMinHeight, SetPreferredWidth,
                        SetPreferredHeight, SetFlexibleWidth, SetFlexibleHeight, SetPriority),
                       (),
                       (_ignoreLayout, _minWidth, _minHeight, _preferredWidth, _preferredHeight,
                        _flexibleWidth, _flexibleHeight, _priority))
};

/// Makes its object as large as its content wants.
class ContentFitter : public Component, public LayoutController {
 public:
  enum class Fit { None, Minimum, Preferred };
  void SetHorizontal(Fit fit);
  void SetVertical(Fit fit);
  Fit Along(Axis axis) const { return axis == Axis::Horizontal ? _horizontal : _vertical; }

  void HorizontalLayout() override { Apply(Axis::Horizontal, _horizontal); }
  void VerticalLayout() override { Apply(Axis::Vertical, _vertical); }
  bool SizesItself() const override { return true; }
  void Disabled() override;

 private:
  void Apply(Axis axis, Fit fit);

  Fit _horizontal = Fit::None;
  Fit _vertical = Fit::None;

  BOOST_DESCRIBE_NESTED_ENUM(Fit, None, Minimum, Preferred)
  BOOST_DESCRIBE_CLASS(ContentFitter, (Component), (SetHorizontal, SetVertical), (),
                       (_horizontal, _vertical))
};

/// Keeps its object's shape: width divided by height.
class AspectFitter : public Component, public LayoutController {
 public:
  enum class Mode {
    None = 0,
    WidthControlsHeight = 1,
    HeightControlsWidth = 2,
    FitInParent = 3,     ///< as large as fits into the parent
    EnvelopeParent = 4,  ///< as small as covers the parent
  };
  void SetMode(Mode mode);
  virtual float Ratio() const { return _ratio; }
  void SetRatio(float ratio);

  void HorizontalLayout() override { Apply(); }
  void VerticalLayout() override { Apply(); }
  bool SizesItself() const override { return true; }
  void Disabled() override;

 private:
  void Apply();

  Mode _mode = Mode::None;
  float _ratio = 1;

  BOOST_DESCRIBE_NESTED_ENUM(Mode, None, WidthControlsHeight, HeightControlsWidth, FitInParent,
                             EnvelopeParent)
  BOOST_DESCRIBE_CLASS(AspectFitter, (Component), (SetMode, SetRatio), (), (_mode, _ratio))
};
