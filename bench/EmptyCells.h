/*
 * Looks, for each entry whose place overlaps the viewport, for a cell near that place which the
 * caller's isFilled accepts, and counts the entries that have none.
 */
#pragma once

#include <algorithm>

#include "ui/kit/scrolling/SmartScrollRect.h"

/// How many of a grid's entries are in its window without a cell that shows them.
template <class Cell, class IsFilled>
int EmptyCells(const SmartScrollRect& grid, int entries, IsFilled isFilled) {
  const auto cells = grid.GetObject().FindAll<Cell>();
  // Rows go down into negative y. With the content at 500 and a viewport 2000 high, the window
  // reaches from -500 to -2500.
  const float top = -grid.Content()->AnchoredPosition().y, bottom = top - grid.Viewport().Height();
  const Vec2 size = grid.CellSize();
  int empty = 0;
  for (int index = 0; index < entries; ++index) {
    const Vec2 corner = grid.GetGridPos(index);
    if (corner.y - size.y >= top || corner.y <= bottom) continue;
    const Vec2 middle = corner + Vec2{size.x / 2, -size.y / 2};
    empty += std::ranges::none_of(cells, [&](Cell* cell) {
      const Vec2 away = cell->GetRect().AnchoredPosition() - middle;
      const bool isThere = std::abs(away.x) <= size.x / 2 + 1 && std::abs(away.y) <= size.y / 2 + 1;
      return isThere && isFilled(*cell, index);
    });
  }
  return empty;
}
