#pragma once

#include <functional>
#include <string_view>

#include "engine/scene/Rect.h"

class ScrollView;
class Text;
class UiRoot;

/// Small things that many views need. The tasks belong to what they move:
/// `Run(UI::TimerTickDownTask(*_counter, 10));`
namespace UI {
/// Puts a tooltip or a marker where it is wanted, or as near to that as all of it can be seen.
void ConstrainRectTransformToViewport(Rect& positionedRectTransform, Vec3 desiredPosition,
                                      const UiRoot* inCanvas, float inReferenceZ);
/// Null, with a line in the log, outside of any root.
UiRoot* GetTopmostCanvas(const Component& component);
inline constexpr bool IsTouchInterface = true;

/// Scrolls just as far as needed to show something in the list.
Task ScrollToTargetTask(ScrollView& inScroll, Ref<Rect> inTarget,
                        std::function<void()> onScrollComplete = {});
/// Counts whole seconds down to 0, whatever the game's time does.
Task TimerTickDownTask(Text& inText, float inSeconds);
}  // namespace UI

namespace ObjectUtilities {
void DestroyComponent(Component* inComponent, const Object* inContext = nullptr);
}

namespace Math {
/// Both ends of the tolerance count.
inline bool Approximately(float a, float b, float epsilon) {
  return b - epsilon <= a && a <= b + epsilon;
}
}  // namespace Math
