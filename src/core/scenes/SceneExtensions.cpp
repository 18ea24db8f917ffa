/*
 * Stateless helpers for colours, boxes, layout rectangles and the object tree. Those for
 * rectangles change the one they are given, and the edge setters pass the other three edges
 * through as they were.
 */
#include "core/scenes/SceneExtensions.h"

#include "engine/ui/Image.h"

float Color_Extensions::GetLuminance(Color color) {
  return 0.2126f * color.r + 0.7152f * color.g + 0.0722f * color.b;
}

void Color_Extensions::GrayOutChildrenImages(Object& parent, float lerpToLightGray) {
  constexpr float kLightGray = 0.75f;
  for (Image* image : parent.FindAll<Image>(Search::All)) {
    const Color color = image->GetColor();
    // The brightest channel is drawn towards light gray: (0.2, 0.4, 0.1) at 0.5 becomes 0.4 + 0.35
    // * 0.5 = 0.575. Alpha becomes 1 whatever it was.
    const float value = Lerp(std::max({color.r, color.g, color.b}), kLightGray,
                             std::clamp(lerpToLightGray, 0.f, 1.f));
    image->SetColor({value, value, value, 1});
  }
}

Vec2 Rect_Extensions::RandomPoint(Box box) {
  return box.Position() + box.Size() * Random::Current().Float();
}

void LayoutRect_Extensions::AnchorStretchFit(Rect& rect) {
  rect.FillParent();
}
void LayoutRect_Extensions::SetLeft(Rect& rect, float left) {
  rect.SetOffsets({left, rect.OffsetMin().y}, rect.OffsetMax());
}
void LayoutRect_Extensions::SetBottom(Rect& rect, float bottom) {
  rect.SetOffsets({rect.OffsetMin().x, bottom}, rect.OffsetMax());
}
void LayoutRect_Extensions::SetRight(Rect& rect, float right) {
  // The argument is an inset, so it is negated: 10 puts the edge 10 units inside its anchor.
  rect.SetOffsets(rect.OffsetMin(), {-right, rect.OffsetMax().y});
}
void LayoutRect_Extensions::SetTop(Rect& rect, float top) {
  rect.SetOffsets(rect.OffsetMin(), {rect.OffsetMax().x, -top});
}

Vec3 LayoutRect_Extensions::GetRectReferenceCorner(const Rect& rect, bool worldSpace) {
  if (!worldSpace) {
    const Vec3 place = rect.LocalPosition();
    // Leaves out the rectangle's rotation and scale, which the world corners below include.
    return {rect.LocalBox().Position() + place.Flat(), place.z};
  }
  const Vec3 corner = rect.WorldCorners()[0];
  const Object* parent = rect.GetObject().Parent();
  return parent ? parent->Get<Rect>()->ToLocal(corner) : corner;
}

void LayoutRect_Extensions::SetPivotSmart(Rect& rect, Vec2 pivot, bool smart, bool parentSpace) {
  if (!smart) return rect.SetPivot(pivot);
  const Vec3 before = GetRectReferenceCorner(rect, !parentSpace);
  rect.SetPivot(pivot);
  // If the corner moved by -50, the position goes up by 50 and the rectangle looks unmoved.
  const Vec3 moved = GetRectReferenceCorner(rect, !parentSpace) - before;
  rect.SetAnchoredPosition(rect.AnchoredPosition() - moved.Flat());
  // The anchored position has no depth, so that part is undone in world space.
  if (moved.z != 0) rect.SetWorldPosition(rect.WorldPosition() - Vec3{0, 0, moved.z});
}

Object* Hierarchy_Extensions::FindInChildren(Object* start, std::string_view name, bool inFuzzy,
                                             bool inAllowInactive) {
  if (!start || (!start->IsActive() && !inAllowInactive)) return nullptr;
  const std::string& own = start->Name();
  if (inFuzzy ? own.find(name) != std::string::npos : own == name) return start;
  // Depth first: a match deep below the first child wins over the second child itself.
  for (Object* child : start->Children()) {
    if (Object* found = FindInChildren(child, name, inFuzzy, inAllowInactive)) return found;
  }
  return nullptr;
}
