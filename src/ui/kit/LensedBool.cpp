/*
 * Searches the lenses at each read, so adding and removing only edit the list and then report it.
 */
#include "ui/kit/LensedBool.h"

#include <algorithm>

using Lensing::LensedBool;

std::optional<bool> LensedBool::Value() const {
  // The first of equals wins: priorities 1, 5, 5 pick the second lens.
  const auto strongest =
      std::max_element(_lenses.begin(), _lenses.end(),
                       [](const Lens& a, const Lens& b) { return a.Priority < b.Priority; });
  return strongest == _lenses.end() ? std::nullopt : std::optional(strongest->State);
}

void LensedBool::Add(Lens lens) {
  _lenses.push_back(lens);
  // Called after the edit, so a listener reads the new value.
  if (OnChanged) OnChanged();
}

void LensedBool::RemoveWithContext(const Component& context) {
  std::erase_if(_lenses, [&](const Lens& lens) { return lens.Context.Get() == &context; });
  if (OnChanged) OnChanged();
}
