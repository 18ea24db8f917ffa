/*
 * Builds small layouts from JSON templates and checks where a grid puts its cells, how large it
 * makes them and how much room it asks for. MakeGrid turns two short strings into a grid with
 * children, and Places turns the outcome back into one string, so that a case is a row of text and
 * numbers. The other tests cover a component that shrinks the cells of a plain grid, and one that
 * gives up the room of a close button left on its own. A new Stage is built for each case, so no
 * layout is carried over to the next.
 */
#include "engine/scene/Template.h"
#include "tests/engine/ui/Stage.h"
#include "ui/kit/layout/GridLayoutFlexSizing.h"
#include "ui/kit/layout/SpanGridLayoutGroup.h"
#include "ui/spare/LayoutWithCloseButton.h"

namespace {
/// Where its children are: "x,y" of the upper left corners, from the grid's own.
std::string Places(Object& grid) {
  std::string places;
  for (Object* child : grid.Children()) {
    const Rect& rect = child->GetRect();
    // World space is the common ground of the two rects: the corner goes out of the child's own
    // space and from there into the grid's.
    const Vec3 corner = rect.ToWorld(Vec3(rect.LocalBox().x, rect.LocalBox().Top()));
    const Vec2 from = grid.GetRect().ToLocal(corner).Flat();
    // Heights grow upwards in a rect but are counted downwards here, hence the subtraction from
    // the top edge. The last entry ends with a space too, and the expected strings have to match
    // that.
    places += fmt::format("{:g},{:g} ", from.x - grid.GetRect().LocalBox().x,
                          grid.GetRect().LocalBox().Top() - from.y);
  }
  return places;
}

/// A grid of 400 x 400 with cells of 100. Children are given as "1" for plain ones, "2x1" for spans
/// and "4x1:250" with a height of their own.
Object& MakeGrid(Stage& stage, const std::string& settings, const std::string& children) {
  Object& grid = Instantiate(
      TemplateFrom(R"({ "rect": [0, 0, 400, 400], "SpanGridLayoutGroup": {)" + settings + "} }"),
      stage.root);
  size_t from = 0;
  while (from < children.size()) {
    // For the last entry find gives npos, which min turns into the end of the string; from then
    // lies behind the end and the loop stops.
    const size_t to = std::min(children.find(' ', from), children.size());
    const std::string child = children.substr(from, to - from);
    from = to + 1;
    int x = 1, y = 1, height = 100;
    // "1" yields one number and becomes a child without a span element, "2x1" yields two and keeps
    // the height of 100, "4x1:250" yields all three.
    if (sscanf(child.c_str(), "%dx%d:%d", &x, &y, &height) < 2) {
      Object::Create("Cell", &grid);
      continue;
    }
    Instantiate(
        TemplateFrom(fmt::format(
            R"({{ "rect": [0, 0, 100, {}], "SpanGridLayoutElement": {{ "cellSpanX": {}, "cellSpanY": {} }} }})",
            height, x, y)),
        grid);
  }
  return grid;
}

TEST(SpanGridTest, PlacesItsChildren) {
  struct Case {
    const char* what;
    const char* settings;
    const char* children;
    const char* places;
    // What the grid asks for, which needn't be what its cells cover: "down the columns" puts cells
    // at y = 100 and still wishes for 100 only.
    float height;
  };
  const char* const middle = R"("alignment": "UpperCenter")";
  const char* const columns = R"("constraint": "FixedColumnCount", "constraintCount": 4)";
  // Five cells in lines of four would leave one alone, so they are split 3 and 2, and the centred
  // lines start at (400 - 300) / 2 = 50 and (400 - 200) / 2 = 100. With allowWidow they stay 4 and
  // 1. A span that doesn't fit into the rest of a line opens the next one. The 2x2 uses up four
  // cells of its line, so what follows starts at y = 100. With gaps of 33 only three columns fit,
  // as 3 x 100 + 2 x 33 = 366 and a fourth would need 499.
  const Case cases[] = {
      {"no widow", middle, "1 1 1 1 1", "50,0 150,0 250,0 100,100 200,100 ", 200},
      {"a widow", R"("alignment": "UpperCenter", "allowWidow": true)", "1 1 1 1 1",
       "0,0 100,0 200,0 300,0 0,100 ", 200},
      {"two are left", middle, "1 1 1 1 1 1", "0,0 100,0 200,0 300,0 100,100 200,100 ", 200},
      {"one alone", middle, "1", "150,0 ", 100},
      {"three in one line", middle, "1 1 1", "50,0 150,0 250,0 ", 100},
      {"a span that doesn't fit", R"("allowWidow": true)", "1 1 1 2x1 1",
       "0,0 100,0 200,0 0,100 200,100 ", 200},
      {"wider than the grid", R"("allowWidow": true)", "9x1 1", "0,0 0,100 ", 200},
      {"a high one pushes the others down", R"("allowWidow": true)", "1 4x1:250 1 1",
       "0,0 0,100 0,350 100,350 ", 450},
      {"an area takes its cells", columns, "2x2 1 1", "0,0 0,100 100,100 ", 200},
      {"with gaps", R"("spacing": [33, 10], "allowWidow": true)", "1 2x1 1", "0,0 133,0 0,110 ",
       210},
      {"from the right", R"("startCorner": "UpperRight", "allowWidow": true)", "1 2x1 1 1",
       "300,0 100,0 0,0 300,100 ", 200},
      {"from below", R"("startCorner": "LowerLeft", "allowWidow": true)", "1 1 1 1 1",
       "0,100 100,100 200,100 300,100 0,0 ", 200},
      {"down the columns", R"("startAxis": "Vertical", "allowWidow": true)", "1 1x3 1 1",
       "0,0 0,100 100,0 100,100 ", 100},
      {"columns, four of them", R"("startAxis": "Vertical", "allowWidow": true,
        "constraint": "FixedColumnCount", "constraintCount": 2)",
       "1 1 1", "0,0 0,100 100,0 ", 200},
      {"rows, two of them", R"("startAxis": "Vertical", "allowWidow": true,
        "constraint": "FixedRowCount", "constraintCount": 2)",
       "1 1x2 1 1", "0,0 100,0 200,0 200,100 ", 200},
      {"a wide one is aligned whole", middle, "2x1 1", "50,0 250,0 ", 100},
      {"a full line gives nothing away", middle, "4x1 1 1 1 1 1",
       "0,0 0,100 100,100 200,100 300,100 150,200 ", 300},
      {"nothing in it", middle, "", "", 0},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    Stage stage;
    Object& grid = MakeGrid(stage, each.settings, each.children);
    EXPECT_EQ(Places(grid), each.places);
    EXPECT_EQ(WishOf(grid, Axis::Vertical).preferred, each.height);
  }
}

TEST(SpanGridTest, CountsAndSizes) {
  Stage stage;
  // Columns of 90 with gaps of 10 need 390 for four, which fits into 400, and 190 for two, which
  // fits into the 200 set further down.
  Object& object =
      MakeGrid(stage, R"("spacing": [10, 10], "cellSize": [90, 100])", "3x1:150 1 1 1");
  EXPECT_EQ(object.Child(0)->GetRect().Size(), Vec2(270, 150));  // the gaps aren't spanned
  EXPECT_EQ(object.Child(1)->GetRect().Size(), Vec2(90, 100));
  const auto& grid = *object.Get<SpanGridLayoutGroup>();
  // Spans count by their cells, not as children: 3 + 1 + 1 + 1.
  EXPECT_EQ(grid.TotalChildCellCount(), 6);
  EXPECT_EQ(grid.CellCountX(), 4);
  // Narrower: two columns, and the wide one fills a line.
  object.GetRect().SetSizeDelta({200, 1000});
  // The span of three is cut to the two columns there are, 2 x 90 = 180. The next lines start at
  // 150 + 10 = 160 and 160 + 100 + 10 = 270.
  EXPECT_EQ(object.Child(0)->GetRect().Size(), Vec2(180, 150));
  EXPECT_EQ(Places(object), "0,0 0,160 100,160 0,270 ");
}

TEST(FlexSizingTest, ShrinksCellsUntilAllFit) {
  struct Case {
    int count;
    Vec2 size;
    Vec2 cell;
    Vec2 spacing;
  };
  // At full size ten cells in a width of 300 make two columns and five rows, 540 high. At 68 with
  // gaps of 6 there are four columns (290) and three rows (216). Four cells fit as they are, 210
  // each way. A single cell keeps its size even in a box that is smaller, and so do cells in a box
  // without any size.
  const Case cases[] = {{10, {300, 300}, {68, 68}, {6, 6}},
                        {1, {50, 50}, {100, 100}, {10, 10}},
                        {4, {300, 300}, {100, 100}, {10, 10}},
                        {12, {0, 0}, {100, 100}, {10, 10}}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.count);
    Stage stage;
    Object& grid = Stage::Box("Grid", stage.root, each.size);
    for (int i = 0; i < each.count; ++i) Object::Create("Cell", &grid);
    // Inactive children mustn't count: a fifth cell in the case of four would need a third row, 3
    // x 100 + 2 x 10 = 320, which is more than 300.
    Object::Create("Off", &grid).SetActive(false);
    grid.Add<Grid>().SetSpacing({10, 10});
    grid.Add<GridLayoutFlexSizing>();
    EXPECT_EQ(grid.Get<Grid>()->CellSize(), each.cell);
    EXPECT_EQ(grid.Get<Grid>()->Spacing(), each.spacing);
    // Only the first child stays active, so the cells must grow back to 100: the shrinking starts
    // from the original size and not from the last result. The change is picked up with the next
    // frame.
    for (Object* child : grid.Children()) child->SetActive(child->SiblingIndex() == 0);
    stage.Frame();
    EXPECT_EQ(grid.Get<Grid>()->CellSize(), Vec2(100, 100));
  }
}

TEST(LayoutWithCloseButtonTest, ALoneButtonTakesNoRoom) {
  Stage stage;
  Object& row =
      Instantiate(TemplateFrom(R"({ "Row": {}, "LayoutWithCloseButton": "@Close", "children": [
    { "name": "Tab", "rect": [0, 0, 100, 50] },
    { "name": "Close", "rect": [0, 0, 60, 50], "LayoutElement": {} } ] })"),
                  stage.root);
  stage.Frame();
  EXPECT_EQ(WishOf(row, Axis::Horizontal).preferred, 160);
  // The button itself is left active. Its 60 must go all the same, since there is nothing left
  // beside it.
  row.Child(0)->SetActive(false);
  stage.Frame();
  EXPECT_EQ(WishOf(row, Axis::Horizontal).preferred, 0);
}
}  // namespace
