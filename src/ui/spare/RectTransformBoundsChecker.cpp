/*
 * Reports for each tracked item whether it overlaps this rect in the world, on every call to
 * CheckBounds and not just on a change.
 */
#include "ui/spare/RectTransformBoundsChecker.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(RectTransformBoundsChecker);

void RectTransformBoundsChecker::AddTrackedItem(Component& inItem) {
  if (std::ranges::find(_trackedItems, Ref(inItem)) == _trackedItems.end()) {
    _trackedItems.emplace_back(inItem);
  }
}

void RectTransformBoundsChecker::RemoveTrackedItem(const Component& inItem) {
  std::erase_if(_trackedItems, [&](const Ref<Component>& item) { return item.Get() == &inItem; });
}

void RectTransformBoundsChecker::CheckBounds(
    const std::function<void(Component&, bool)>& inOnBoundsEntered) {
  std::erase_if(_trackedItems, [](const Ref<Component>& item) { return !item; });
  Vec2 low, high;
  const std::array<Vec3, 4> own = GetRect().WorldCorners();
  // All four corners count, as this rect may be turned.
  std::tie(low.x, high.x) = std::minmax({own[0].x, own[1].x, own[2].x, own[3].x});
  std::tie(low.y, high.y) = std::minmax({own[0].y, own[1].y, own[2].y, own[3].y});
  // A copy: whoever is called may stop tracking.
  const std::vector<Ref<Component>> items = _trackedItems;
  for (const Ref<Component>& item : items) {
    // An earlier callback may have destroyed it.
    if (!item) continue;
    const auto [lowerLeft, upperLeft, upperRight, lowerRight] = item->GetRect().WorldCorners();
    // Touching is enough: with own edges at 0 and 100, an item from 90 to 140 is inside along x,
    // one from 101 isn't.
    const bool inside = lowerLeft.y <= high.y && lowerLeft.x <= high.x && upperRight.x >= low.x &&
                        upperLeft.y >= low.y;
    inOnBoundsEntered(*item, inside);
  }
}
