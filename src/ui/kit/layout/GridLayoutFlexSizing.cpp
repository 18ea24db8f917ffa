/*
 * Sets the grid's cell size and spacing after every frame. It starts from the values read in
 * Created(), not from its own last result, so cells grow back when there is room again. Cells and
 * gaps shrink by the same factor.
 */
#include "ui/kit/layout/GridLayoutFlexSizing.h"

#include "engine/reflect/Register.h"
#include "engine/ui/LayoutGroup.h"

REGISTER_COMPONENT(GridLayoutFlexSizing);

namespace {
/// Columns and rows for this many cells of this shape, as close to the room's own shape as they go.
Vec2 ColumnsAndRows(int count, Vec2 room, Vec2 cell) {
  // Six square cells in a room of 300 by 200: the shape is 2/3, which gives √9 = 3 columns and √4
  // = 2 rows.
  const float shape = room.y / room.x * (cell.x / cell.y);
  const float columns = std::sqrt(float(count) / shape), rows = std::sqrt(shape * float(count));
  Vec2 whole{std::nearbyint(columns), std::nearbyint(rows)};
  const auto tooFew = [&] { return whole.x * whole.y < float(count); };
  // The one that lost more by rounding grows first.
  const bool columnsFirst = columns - std::floor(columns) > rows - std::floor(rows);
  // Five square cells in a square room: 2.24 each way rounds to 2 by 2, which is too few. On a tie
  // the rows grow, so it becomes 2 by 3.
  if (tooFew()) (columnsFirst ? whole.x : whole.y) = std::ceil(columnsFirst ? columns : rows);
  if (tooFew()) (columnsFirst ? whole.y : whole.x) = std::ceil(columnsFirst ? rows : columns);
  return whole;
}

Vec2 Floored(Vec2 v) {
  return {std::floor(v.x), std::floor(v.y)};
}
}  // namespace

void GridLayoutFlexSizing::Created() {
  _layout = Get<Grid>();
  if (!_layout) return;
  _desiredSize = _layout->CellSize();
  _desiredSpacing = _layout->Spacing();
  AfterFrame();
}

void GridLayoutFlexSizing::AfterFrame() {
  if (!_layout) return;
  const Padding& padding = _layout->GetPadding();
  const Vec2 room =
      GetRect().Size() - Vec2{padding.Along(Axis::Horizontal), padding.Along(Axis::Vertical)};
  int count = 0;
  for (const Object* child : GetObject().Children()) count += child->IsActive();

  float tooLarge = 1;
  if (count > 1 && room.x > 0 && room.y > 0) {
    // Counts a gap after the last cell too, so the estimate is rather too large than too small.
    const Vec2 needed =
        (_desiredSize + _desiredSpacing) * ColumnsAndRows(count, room, _desiredSize);
    tooLarge = std::max({1.f, needed.x / room.x, needed.y / room.y});
  }
  // An exact comparison works here: max() hands back the 1 itself when nothing is too large.
  const bool fits = tooLarge == 1;
  _layout->SetCellSize(fits ? _desiredSize : Floored(_desiredSize / tooLarge));
  _layout->SetSpacing(fits ? _desiredSpacing : Floored(_desiredSpacing / tooLarge));
}
