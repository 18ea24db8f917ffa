#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Object.h"

/// Says which of several things touch its rectangle.
class RectTransformBoundsChecker : public Component {
 public:
  /// Once is enough.
  void AddTrackedItem(Component& inItem);
  void RemoveTrackedItem(const Component& inItem);
  /// Calls it for every item, in the order in which they were added.
  void CheckBounds(const std::function<void(Component& item, bool inside)>& inOnBoundsEntered);

 private:
  std::vector<Ref<Component>> _trackedItems;

  BOOST_DESCRIBE_CLASS(RectTransformBoundsChecker, (Component), (), (), (_trackedItems))
};
