/*
 * Places a UI root in front of its camera and finds what it is sorted by. Setters that affect its
 * place or size end in Fit, which asks an enabled scaler on the same object for the factor, then
 * sizes, scales and moves the rectangle. Only the outermost root is fitted; roots further in look
 * upwards through Outer for the factor and, unless they have their own, for the camera and the
 * sorting.
 */
#include "engine/ui/UiRoot.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/HiddenPage.h"
#include "engine/ui/Screen.h"

REGISTER_DESCRIBED_ENUM(UiRootScaler::ScreenMatch);
REGISTER_COMPONENT(UiRoot);
REGISTER_COMPONENT(UiRootScaler);

// Goes all the way up instead of stopping at the nearest root: one that is off hides the object
// even if a nearer one is on.
bool IsOnHiddenPage(const Object& object) {
  for (const Object* above = &object; above; above = above->Parent()) {
    if (const auto* root = above->Get<UiRoot>(); root && !root->IsEnabled()) return true;
  }
  return false;
}

UiRoot* UiRoot::Of(const Object& object) {
  return object.FindAbove<UiRoot>();
}

// Starts above its own object; if it found this root again, the loop in Outermost would never end.
UiRoot* UiRoot::Outer() const {
  return GetObject().FindInAncestors<UiRoot>();
}

UiRoot& UiRoot::Outermost() const {
  UiRoot* root = const_cast<UiRoot*>(this);
  while (UiRoot* outer = root->Outer()) root = outer;
  return *root;
}

Camera* UiRoot::GetCamera() const {
  if (_camera) return _camera.Get();
  const UiRoot* outer = Outer();
  return outer ? outer->GetCamera() : Camera::Main(GetWorld());
}

void UiRoot::SetCamera(Ref<Camera> camera) {
  if (camera == _camera) return;
  _camera = camera;
  GetWorld().OrderChanged();
  Fit();
}

void UiRoot::SetPlaneDistance(float distance) {
  if (distance == _planeDistance) return;
  _planeDistance = distance;
  Fit();
}

const UiRoot& UiRoot::Sorting() const {
  const UiRoot* root = this;
  while (!root->_overrideSorting) {
    const UiRoot* outer = root->Outer();
    if (!outer) break;
    root = outer;
  }
  return *root;
}

void UiRoot::SetLayer(std::string_view name) {
  if (name == _layer) return;
  _layer = name;
  GetWorld().OrderChanged();
}

void UiRoot::SetOrder(int order) {
  if (order == _order) return;
  _order = order;
  GetWorld().OrderChanged();
}

void UiRoot::SetOverrideSorting(bool overrides) {
  if (overrides == _overrideSorting) return;
  _overrideSorting = overrides;
  GetWorld().OrderChanged();
}

float UiRoot::ScaleFactor() const {
  const UiRoot* outer = Outer();
  return outer ? outer->ScaleFactor() : _scaleFactor;
}

void UiRoot::SetScaleFactor(float factor) {
  // Fit divides by the factor, so zero and less are refused.
  if (factor == _scaleFactor || factor <= 0) return;
  _scaleFactor = factor;
  Fit();
}

void UiRoot::Fit() {
  if (!IsActiveAndEnabled() || !IsOutermost()) return;
  const View view = ViewOf(GetRect());
  const Vec2 pixels = view.pixels.Size();
  if (pixels.x <= 0 || pixels.y <= 0) return;  // minimised
  if (const auto* scaler = Get<UiRootScaler>(); scaler && scaler->IsEnabled()) {
    const float factor = scaler->FactorFor(pixels);
    // A factor of 0 from the scaler leaves the last one in force.
    if (factor > 0) _scaleFactor = factor;
  }
  Rect& rect = GetRect();
  rect.Drive(*this, Driven::All);
  // With both anchors on one point, the size delta is the whole size: 1440 by 2960 pixels at a
  // factor of 4/3 give 1080 by 2220 units.
  rect.SetAnchors({0.5, 0.5}, {0.5, 0.5});
  rect.SetPivot({0.5, 0.5});
  rect.SetSizeDelta(pixels / _scaleFactor);
  // Reads the size set just above: in a view 10 high, 2220 units get a scale of 10 / 2220.
  rect.SetScale(2 * view.halfHeight / rect.SizeDelta().y);
  rect.SetWorldPosition(view.place.Point({0, 0, _planeDistance}));
  if (const Camera* camera = GetCamera()) _cameraRevision = camera->GetRect().Revision();
}

void UiRoot::AfterFrame() {
  const Camera* camera = _camera.Get();
  if (camera && camera->GetRect().Revision() != _cameraRevision) Fit();
}

void UiRootScaler::SetReferenceSize(Vec2 size) {
  _referenceSize = size;
  Apply();
}
void UiRootScaler::SetScreenMatch(ScreenMatch match) {
  _screenMatch = match;
  Apply();
}
void UiRootScaler::SetMatch(float share) {
  _match = share;
  Apply();
}

void UiRootScaler::Apply() {
  if (auto* root = Get<UiRoot>()) root->Fit();
}

float UiRootScaler::FactorFor(Vec2 pixels) const {
  const float byWidth = pixels.x / _referenceSize.x, byHeight = pixels.y / _referenceSize.y;
  // For a design of 1080 by 2160 on 1080 by 1920 pixels the two factors are 1 and 0.89. Expand
  // takes 0.89, which makes the root 1215 by 2160 units; Shrink takes 1, which makes it 1080 by
  // 1920.
  switch (_screenMatch) {
    case ScreenMatch::Expand:
      return std::min(byWidth, byHeight);
    case ScreenMatch::Shrink:
      return std::max(byWidth, byHeight);
    case ScreenMatch::WidthOrHeight:
      // The mean of the logarithms: twice as wide and half as high cancel out.
      return std::exp2(Lerp(std::log2(byWidth), std::log2(byHeight), std::clamp(_match, 0.f, 1.f)));
  }
  return 0;
}
