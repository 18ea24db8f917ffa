/*
 * Runs a highlight as one task: the frame is spawned, zooms in, and then ripples start at a steady
 * pace until the next `Initialize`. All forms of `Initialize` store one kind of target, clear the
 * other and meet in `Start`, which takes down the old highlight first. Apart from the task,
 * `Place` runs after each frame and keeps the highlighter on its target.
 */
#include "ui/kit/effects/HighlighterRectangle.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Shapes.h"

BOOST_DESCRIBE_STRUCT(HighlightParams, (),
                      (OverrideSort, ParentIsTarget, Margins, Offset, RippleTweenTime,
                       RippleFrequency, RippleScale))
REGISTER_RECORD(HighlightParams);
REGISTER_COMPONENT(HighlighterRectangle);

void HighlighterRectangle::Created() {
  if (_template) _template->GetObject().SetActive(false);
  if (_vfx) _vfx->SetActive(false);
}

void HighlighterRectangle::Initialize(Ref<Rect> target) {
  HighlightParams params;
  Initialize(target, params);
}

void HighlighterRectangle::Initialize(Ref<Rect> target, HighlightParams& inParams) {
  _targetTransform = target;
  _targetPosition.reset();
  Start(inParams);
}

void HighlighterRectangle::Initialize(Vec3 target) {
  HighlightParams params;
  Initialize(target, params);
}

void HighlighterRectangle::Initialize(Vec3 target, HighlightParams& inParams) {
  _targetTransform = nullptr;
  _targetPosition = target;
  Start(inParams);
}

void HighlighterRectangle::Start(HighlightParams& params) {
  // The loop stops before the widgets are recycled, so that it can't send out another ripple from
  // the old highlight.
  _highlightTask.Stop();
  StopTweens(GetRect());
  RecycleAllWidgets();

  if (params.RippleTweenTime <= 0) params.RippleTweenTime = _rippleTweenTime;
  // With the defaults, a ripple lasts 1 second and the next comes after 0.5, so two overlap.
  if (params.RippleFrequency <= 0) params.RippleFrequency = _rippleFrequency;
  if (params.RippleScale <= 0) params.RippleScale = _rippleScale;
  _activeParams = params;

  // A null target ends here, with the old frame and ripples already gone.
  if (!_targetTransform && !_targetPosition) return;
  _highlightTask = Run(Highlight());
  if (_vfx) _vfx->SetActive(true);
}

void HighlighterRectangle::Place() {
  Rect& rect = GetRect();
  if (_targetTransform) {
    const auto corners = _targetTransform->WorldCorners();
    // The mean of the corners is the centre wherever the pivot lies; only the depth comes from the
    // target's own position.
    const Vec3 middle = (corners[0] + corners[1] + corners[2] + corners[3]) / 4;
    rect.SetWorldPosition(Vec3(middle.x, middle.y, _targetTransform->WorldPosition().z) +
                          _activeParams.Offset);
    // On a short screen the target may stand in something that has been made smaller.
    const float around = GetObject().Parent()->GetRect().WorldScale().x;
    // A target 100 wide at world scale 0.8, under a parent at scale 1, gives 80; the margins are
    // added afterwards, unscaled.
    const float scale = around > 0 ? _targetTransform->WorldScale().x / around : 1;
    rect.SetSize(_targetTransform->Size() * scale + _activeParams.Margins);
  } else if (_targetPosition) {
    rect.SetWorldPosition(*_targetPosition + _activeParams.Offset);
  }
}

Task HighlighterRectangle::Highlight() {
  // Placed before the frame is spawned, so that it doesn't first appear at the previous target.
  Place();
  Spawn(*_template, *this);  // the frame
  co_await ScaleTo(*this, 1, 0.3).From(3.f).Ease(Ease::InQuad).Unscaled();
  while (true) {
    Ripple();
    co_await Pause(_activeParams.RippleFrequency, Pause::Clock::Real);
  }
}

void HighlighterRectangle::Ripple() {
  Rect& ripple = Spawn(*_template, *this);
  const Seconds time = _activeParams.RippleTweenTime;
  // This tween also ends the ripple's life: the fade takes the same time, so the copy is recycled
  // once it can't be seen.
  ScaleTo(ripple, _activeParams.RippleScale, time)
      .From(1.f)
      .Unscaled()
      .OnEnd(this, [this, ripple = Ref(ripple)] { RecycleWidget(ripple.Get()); });
  auto* shape = ripple.Get<RectangleShape>();
  auto* image = ripple.Get<Image>();
  if (shape && shape->IsEnabled()) {
    FadeTo(*shape, 0, time).Unscaled();
    Animate(shape, &RectangleShape::Thickness, &RectangleShape::SetThickness, 0, time).Unscaled();
  } else if (image && image->IsEnabled()) {
    FadeTo(*image, 0, time).Unscaled();
    // The edges of a nine-slice get thinner.
    Animate(image, &Image::PixelsPerUnitMultiplier, &Image::SetPixelsPerUnitMultiplier, 6, time)
        .Unscaled();
  }
}
