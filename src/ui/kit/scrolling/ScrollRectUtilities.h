#pragma once

#include <functional>

#include "engine/scene/Rect.h"

class ScrollView;

/// Brings something into view that lies in a scroll view's content: to the start of the view, or to
/// its middle.
namespace ScrollRectUtilities {
/// At once, along the axes that the view scrolls.
void SnapTo(ScrollView& scrollRect, const Rect& target, bool center = false);
/// Along one axis, whether the view scrolls it or not; the offset goes to the right and up.
void SnapToOnAxis(ScrollView& scrollRect, const Rect& target, Axis axis, bool center = false,
                  float offset = 0);
/// The same as a glide. It arrives after 2 s at the latest, or ends where a finger takes hold of
/// the list; then it calls back.
void ScrollToOnAxis(ScrollView& scrollRect, const Rect& target, Axis axis, bool center = false,
                    float offset = 0, std::function<void()> onScrollComplete = {});
/// Glides to a position of the content: `view.Run(LerpTo(view, place))`.
Task LerpTo(ScrollView& scrollRect, Vec2 target, std::function<void()> onScrollComplete = {});
}  // namespace ScrollRectUtilities
