#pragma once

#include <optional>

#include "ui/screens/WidgetOwner.h"

/// How something is highlighted. Whoever shows a highlight chooses its parent and sorting by the
/// first two; the ripples' values are the highlighter's own where they are 0 or less.
struct HighlightParams {
  /// The target is raised above its surroundings.
  bool OverrideSort = true;
  /// The highlighter goes under the target instead of beside its template.
  bool ParentIsTarget = false;
  Vec2 Margins;
  Vec3 Offset;
  Seconds RippleTweenTime = 0;
  Seconds RippleFrequency = 0;  ///< from one ripple to the next
  float RippleScale = 0;
};

/// Points the player to something: a frame zooms in on it, follows it, and sends out ripples.
///
///     _highlighter->Initialize(_playButton->GetRect());
///     _highlighter->Initialize(nullptr);  // that's enough
///
/// A ripple is a copy of the frame, which is a `RectangleShape` or an `Image`.
class HighlighterRectangle : public WidgetOwner {
 public:
  void Initialize(Ref<Rect> target);
  /// What the params leave to the highlighter is filled in.
  void Initialize(Ref<Rect> target, HighlightParams& inParams);
  /// A point of the world; the highlighter keeps its size.
  void Initialize(Vec3 target);
  void Initialize(Vec3 target, HighlightParams& inParams);

  void Created() override;
  void AfterFrame() override { Place(); }

 private:
  void Start(HighlightParams& params);
  void Place();
  Task Highlight();
  void Ripple();

  Ref<Rect> _template;
  // Seen with the frame.
  Ref<Object> _vfx = MayBeMissing;
  Seconds _rippleTweenTime = 1;
  Seconds _rippleFrequency = 0.5;
  float _rippleScale = 2;

  Ref<Rect> _targetTransform;
  std::optional<Vec3> _targetPosition;
  HighlightParams _activeParams;
  TaskHandle _highlightTask;

  BOOST_DESCRIBE_CLASS(HighlighterRectangle, (WidgetOwner), ((void(Ref<Rect>))Initialize), (),
                       (_template, _vfx, _rippleTweenTime, _rippleFrequency, _rippleScale))
};
