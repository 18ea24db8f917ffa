#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/scene/Component.h"

namespace Lensing {

/// A yes or no of a view that others may want to force: the tutorial makes a card glow, the turn
/// keeps it from being dragged. Each adds a lens and removes only its own; the strongest one is
/// seen. With none, the view goes by its own state.
///
///     bool IsDraggable() const { return _draggableOverride.Value().value_or(_isDraggable); }
class LensedBool {
 public:
  struct Lens {
    Ref<Component> Context;  ///< who wants it
    bool State = false;
    int Priority = 0;
  };

  LensedBool() = default;
  LensedBool(const LensedBool&) = delete;
  LensedBool& operator=(const LensedBool&) = delete;

  /// Of several with the same priority, the first one counts.
  std::optional<bool> Value() const;
  void Add(Lens lens);
  void RemoveWithContext(const Component& context);

  /// After each addition and removal, whether or not that changed the value.
  std::function<void()> OnChanged;

 private:
  std::vector<Lens> _lenses;
};

}  // namespace Lensing
