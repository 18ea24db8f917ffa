#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "engine/Random.h"
#include "engine/scene/Object.h"

// Small helpers for colours, rectangles, the tree and lists.

namespace Color_Extensions {
float GetLuminance(Color color);
/// Takes the colour out of every image below, and moves its brightness towards light grey by a
/// share.
void GrayOutChildrenImages(Object& parent, float lerpToLightGray);
}  // namespace Color_Extensions

namespace Rect_Extensions {
/// On the diagonal from the lower left to the upper right.
Vec2 RandomPoint(Box box);
}  // namespace Rect_Extensions

namespace LayoutRect_Extensions {
void AnchorStretchFit(Rect& rect);
// Distances of the edges, inwards.
void SetLeft(Rect& rect, float left);
void SetBottom(Rect& rect, float bottom);
void SetRight(Rect& rect, float right);
void SetTop(Rect& rect, float top);
/// The lower left corner in the parent's space: of the rectangle as it lies there, or before
/// turning and scaling.
Vec3 GetRectReferenceCorner(const Rect& rect, bool worldSpace);
/// A smart change of the pivot leaves the rectangle where it is.
void SetPivotSmart(Rect& rect, Vec2 pivot, bool smart, bool parentSpace);
}  // namespace LayoutRect_Extensions

namespace Hierarchy_Extensions {
/// The start itself counts. Fuzzy: the name holds the text.
Object* FindInChildren(Object* start, std::string_view name, bool inFuzzy = false,
                       bool inAllowInactive = false);
template <class T>
T* FindInChildren(Object* start, std::string_view name, bool inFuzzy = false,
                  bool inAllowInactive = false) {
  Object* found = FindInChildren(start, name, inFuzzy, inAllowInactive);
  return found ? found->Get<T>() : nullptr;
}
}  // namespace Hierarchy_Extensions

namespace List_Extensions {
template <class T>
T& Random(std::vector<T>& list) {
  if (list.empty()) throw std::out_of_range("List needs at least one entry to call Random()");
  return list.size() == 1 ? list[0] : list[size_t(::Random::Current().Int(0, int(list.size())))];
}
template <class T>
T RandomOrDefault(const std::vector<T>& list) {
  return list.empty() ? T() : Random(const_cast<std::vector<T>&>(list));
}
template <class T, class... Lists>
std::vector<T> Concat(std::vector<T> first, const Lists&... others) {
  (first.insert(first.end(), others.begin(), others.end()), ...);
  return first;
}
}  // namespace List_Extensions
