#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/ui/Camera.h"

/// The named layers in which UI roots are sorted, from back to front:
/// `content/SortingLayers.jsonc`. It is read when first asked for, or earlier with `Load`.
namespace SortingLayers {
/// False, with a line in the log, when the file can't be used; what was loaded before then stays.
bool Load(const std::string& path);
/// The layer's place. An unknown name counts as the first, with a line in the log.
int Place(std::string_view name);
}  // namespace SortingLayers

/// A sheet that graphics are drawn on. The outermost root of a branch fills the view of its camera,
/// centred in front of it. Roots further in let a part of a screen be drawn above other things:
/// they can be added and removed at any time, sort by their own layer and order when told to, and
/// take touches only with a `TouchReceiver`. A root that is switched off hides its page, whose
/// components run on.
class UiRoot : public Component {
 public:
  /// The nearest root on the object or above, even when it is switched off; null without one.
  static UiRoot* Of(const Object& object);

  bool IsOutermost() const { return &Outermost() == this; }
  UiRoot& Outermost() const;

  /// Its own, that of the root around it, or the main one; null when there is none at all.
  Camera* GetCamera() const;
  void SetCamera(Ref<Camera> camera);
  float PlaneDistance() const { return _planeDistance; }
  void SetPlaneDistance(float distance);

  /// What sorts it among the other roots: a layer, then an order. A root further in has those of
  /// the root around it, unless it overrides them.
  const std::string& Layer() const { return Sorting()._layer; }
  int Order() const { return Sorting()._order; }
  bool OverridesSorting() const { return _overrideSorting; }
  void SetLayer(std::string_view name);
  void SetOrder(int order);
  void SetOverrideSorting(bool overrides);

  /// How many pixels a unit has. A `UiRootScaler` beside the root sets it.
  float ScaleFactor() const;
  void SetScaleFactor(float factor);

  /// Takes its place in front of the camera. Happens by itself whenever the screen, the camera or
  /// the factor has changed.
  void Fit();

  void Enabled() override { Fit(); }
  void ParentChanged() override { Fit(); }
  void AfterFrame() override;

 private:
  const UiRoot& Sorting() const;
  UiRoot* Outer() const;

  Ref<Camera> _camera = MayBeMissing;
  float _planeDistance = 100;
  std::string _layer = "Default";
  int _order = 0;
  bool _overrideSorting = false;
  float _scaleFactor = 1;
  uint32_t _cameraRevision = 0;

  BOOST_DESCRIBE_CLASS(UiRoot, (Component),
                       (SetCamera, SetPlaneDistance, SetLayer, SetOrder, SetOverrideSorting,
                        SetScaleFactor),
                       (),
                       (_camera, _planeDistance, _layer, _order, _overrideSorting, _scaleFactor))
};

/// Makes a root as many units large as its design, whatever the screen's pixels.
class UiRootScaler : public Component {
 public:
  /// How a screen of another shape than the design is met.
  enum class ScreenMatch {
    WidthOrHeight = 0,  ///< by the width, by the height, or by a mean of both
    Expand = 1,         ///< the design fits in, with more room along one axis
    Shrink = 2,         ///< the design covers the screen and is cut along one axis
  };

  void SetReferenceSize(Vec2 size);
  void SetScreenMatch(ScreenMatch match);
  /// 0 goes by the width, 1 by the height.
  void SetMatch(float share);

  /// Pixels in a unit, for a root with this many pixels.
  virtual float FactorFor(Vec2 pixels) const;

  void Enabled() override { Apply(); }

 private:
  void Apply();

  Vec2 _referenceSize{1080, 2160};
  ScreenMatch _screenMatch = ScreenMatch::WidthOrHeight;
  float _match = 0;

  BOOST_DESCRIBE_CLASS(UiRootScaler, (Component), (SetReferenceSize, SetScreenMatch, SetMatch), (),
                       (_referenceSize, _screenMatch, _match))
  BOOST_DESCRIBE_NESTED_ENUM(ScreenMatch, WidthOrHeight, Expand, Shrink)
};
