/*
 * Small trees of boxes are laid out by columns, rows, grids and fitters, and the sizes and places
 * that result are compared with numbers worked out by hand. Words stands in for a text whose
 * height depends on its width, and Echo for a component that answers one size with another. Many
 * checks read a size straight after a change, without a frame, because the reading itself has to
 * settle the layout. The last test compares such piecemeal layouts with one done afresh, over
 * random trees.
 */
#include <random>

#include "engine/ui/Layout.h"
#include "engine/ui/LayoutGroup.h"
#include "tests/engine/ui/Stage.h"

namespace {
/// The lower left corner in the parent, from its upper left.
Vec2 Inset(const Rect& rect) {
  // Local y grows upwards, while the result counts down from the parent's top. The corner is the
  // lower one, so the height is taken off as well: a child 10 high at the very top has its corner
  // 10 below the parent's top, and 10 - 10 gives 0.
  const Rect& parent = rect.GetObject().Parent()->GetRect();
  const Vec2 corner = rect.LocalPosition().Flat() + rect.LocalBox().Position();
  return {corner.x - parent.LocalBox().x, parent.LocalBox().Top() - corner.y - rect.Height()};
}

/// Like a text: `length` units of it, broken at its width, in lines of 10.
class Words : public Component, public LayoutItem {
 public:
  void SetLength(float length) {
    _length = length;
    // Without this the layout would keep the answers it had for the old length.
    GetRect().LayoutChanged();
  }
  // The height follows from the width the rect has at this moment, so the width must be settled
  // before the vertical wish is asked for. 100 units in a width of 50 are two lines, hence 20. The
  // lower bound of 1 keeps a rect without width from dividing by zero.
  SizeWish Wish(Axis axis) const override {
    ++asked;
    if (axis == Axis::Horizontal) return {-1, _length, -1};
    return {-1, 10 * std::ceil(_length / std::max(GetRect().Width(), 1.f)), -1};
  }
  // Counts the questions, which shows whether a layout has gone past this object; mutable because
  // Wish is const.
  mutable int asked = 0;

 private:
  float _length = 0;
};

// No frame runs in this test: each reading has to bring the layout up to date by itself.
TEST(LayoutTest, AnswersAreSettledWhenTheyAreAsked) {
  Stage stage;
  Object& list = Stage::Box("List", stage.root, {300, 0});
  list.GetRect().SetPivot({0.5, 1});
  auto& column = list.Add<Column>();
  column.SetSpacing(5);
  // 10 on either side leave 280 of the 300 units, with 20 above and 20 below.
  column.SetPadding({10, 10, 20, 20});
  column.SetFitWidth(true);
  column.SetFitHeight(true);
  column.SetStretchWidth(true);
  list.Add<ContentFitter>().SetVertical(ContentFitter::Fit::Preferred);
  Object& first = Stage::Box("First", list, {});
  Object& second = Stage::Box("Second", list, {});
  first.Add<Words>().SetLength(600);
  second.Add<Words>().SetLength(100);

  // 600 units of text in a width of 280 are three lines.
  EXPECT_EQ(second.GetRect().Size(), Vec2(280, 10));
  EXPECT_EQ(Inset(second.GetRect()), Vec2(10, 20 + 30 + 5));
  EXPECT_EQ(list.GetRect().Height(), 20 + 30 + 5 + 10 + 20);

  first.Get<Words>()->SetLength(10);
  EXPECT_EQ(Inset(second.GetRect()), Vec2(10, 20 + 10 + 5));
  // Less the padding 50 units are left, so the 100 of the second text break into two lines.
  list.GetRect().SetSize(Axis::Horizontal, 70);
  EXPECT_EQ(second.GetRect().Size(), Vec2(50, 20));
  // A child that is off gives up its spacing along with its height: 20 + 20 + 20 make 60.
  first.SetActive(false);
  EXPECT_EQ(Inset(second.GetRect()), Vec2(10, 20));
  EXPECT_EQ(list.GetRect().Height(), 60);
  // The element's height goes before the 20 that Words asks for: 20 + 35 + 20 make 75.
  second.Add<LayoutElement>().SetPreferredHeight(35);
  EXPECT_EQ(list.GetRect().Height(), 75);
}

TEST(LayoutTest, OnlyWhatIsDueIsLaidOut) {
  Stage stage;
  Object& page = Stage::Box("Page", stage.root, {500, 500});
  auto& column = page.Add<Column>();
  column.SetFitHeight(true);
  std::vector<Words*> words;
  for (int i = 0; i < 3; ++i) {
    Object& row = Stage::Box("Row", page, {500, 0});
    row.Add<Row>().SetFitHeight(true);
    words.push_back(&Stage::Box("Words", row, {100, 0}).Add<Words>());
    words.back()->SetLength(100);
  }
  stage.Frame();
  // The first frame has settled everything, so from here on the counters show just what the later
  // changes cause.
  for (Words* each : words) each->asked = 0;
  stage.Frame();
  // Moving the page changes no size, so nobody needs to be asked again.
  page.GetRect().SetAnchoredPosition({7, 7});
  stage.Frame();
  // 300 units in a width of 100 are three lines, so the third row starts at 10 + 30. The first
  // text shares the column but isn't asked: its own row has not changed.
  words[1]->SetLength(300);
  stage.Frame();
  EXPECT_EQ(words[0]->asked, 0);
  EXPECT_GT(words[1]->asked, 0);
  EXPECT_EQ(Inset(words[2]->GetObject().Parent()->GetRect()).y, 40);
}

TEST(LayoutTest, RowsShareOutTheirRoom) {
  struct Case {
    const char* what;
    float room;
    SizeWish first, second;
    bool stretch;
    Alignment alignment;
    float widths[2];
    float start;
  };
  using enum Alignment;
  // The spacing of 10 comes off the room first. With 105 units, 95 are left for a minimum of 40
  // and a preferred 150, so both children go half the way between the two: 20 + 15 and 20 + 40.
  // With 30 units the minimums win and the row overflows. Of 300 units, 100 preferred leave 200 to
  // the only flexible child, flexible shares of 1 and 2 give 100 and 200, and stretching adds half
  // the spare 100 to each.
  const Case cases[] = {
      {"preferred, in the middle",
       300,
       {20, 50, 0},
       {20, 100, 0},
       false,
       UpperCenter,
       {50, 100},
       70},
      {"preferred, at the right",
       300,
       {20, 50, 0},
       {20, 100, 0},
       false,
       LowerRight,
       {50, 100},
       140},
      {"all give way alike", 105, {20, 50, 0}, {20, 100, 0}, false, UpperLeft, {35, 60}, 0},
      {"never below the minimum", 30, {20, 50, 0}, {40, 100, 0}, false, UpperLeft, {20, 40}, 0},
      {"the flexible one grows", 310, {0, 50, 0}, {0, 50, 1}, false, UpperLeft, {50, 250}, 0},
      {"shares are weighed", 310, {0, 0, 1}, {0, 0, 2}, false, UpperLeft, {100, 200}, 0},
      {"stretched, all grow", 310, {0, 50, 0}, {0, 150, 0}, true, UpperLeft, {100, 200}, 0},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    Stage stage;
    Object& object = Stage::Box("Row", stage.root, {each.room, 50});
    auto& row = object.Add<Row>();
    row.SetFitWidth(true);
    row.SetSpacing(10);
    row.SetStretchWidth(each.stretch);
    row.SetAlignment(each.alignment);
    Rect* children[2];
    for (int i = 0; i < 2; ++i) {
      const SizeWish wish = i == 0 ? each.first : each.second;
      children[i] = &Stage::Box("Child", object, {10, 10}).GetRect();
      auto& element = children[i]->GetObject().Add<LayoutElement>();
      element.SetMinWidth(wish.minimum);
      element.SetPreferredWidth(wish.preferred);
      element.SetFlexibleWidth(wish.flexible);
    }
    for (int i = 0; i < 2; ++i) EXPECT_FLOAT_EQ(children[i]->Width(), each.widths[i]);
    EXPECT_FLOAT_EQ(Inset(*children[0]).x, each.start);
    EXPECT_FLOAT_EQ(Inset(*children[1]).x, each.start + each.widths[0] + 10);
  }
}

TEST(LayoutTest, GridsFillLineAfterLine) {
  struct Case {
    const char* what;
    Grid::Corner corner;
    Axis axis;
    Grid::Constraint constraint;
    int count;
    Alignment alignment;
    Vec2 first, last;  // of five cells, from the upper left
  };
  using Corner = Grid::Corner;
  using enum Grid::Constraint;
  // Three cells and two gaps take 320 of the 330 units, so the fifth cell is the second of the
  // second line. From the lower right the block of cells stays at the upper left, and only the
  // order in it is turned round. With two rows filled column by column, the fifth cell begins the
  // third column. Two columns and three rows measure 210 by 170, which centred leaves 60 at the
  // side and 20 above.
  const Case cases[] = {
      {"as many as fit",
       Corner::UpperLeft,
       Axis::Horizontal,
       Flexible,
       1,
       Alignment::UpperLeft,
       {0, 0},
       {110, 60}},
      {"from the lower right",
       Corner::LowerRight,
       Axis::Horizontal,
       Flexible,
       1,
       Alignment::UpperLeft,
       {220, 60},
       {110, 0}},
      {"columns first",
       Corner::UpperLeft,
       Axis::Vertical,
       FixedRowCount,
       2,
       Alignment::UpperLeft,
       {0, 0},
       {220, 0}},
      {"two columns in the middle",
       Corner::UpperLeft,
       Axis::Horizontal,
       FixedColumnCount,
       2,
       Alignment::MiddleCenter,
       {60, 20},
       {60, 140}},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    Stage stage;
    Object& object = Stage::Box("Grid", stage.root, {330, 210});
    auto& grid = object.Add<Grid>();
    grid.SetCellSize({100, 50});
    grid.SetSpacing({10, 10});
    grid.SetStartCorner(each.corner);
    grid.SetStartAxis(each.axis);
    grid.SetConstraint(each.constraint);
    grid.SetConstraintCount(each.count);
    grid.SetAlignment(each.alignment);
    std::vector<Rect*> cells;
    // Their own size of 1 by 1 has to give way to the cell size.
    for (int i = 0; i < 5; ++i) cells.push_back(&Stage::Box("Cell", object, {1, 1}).GetRect());
    EXPECT_EQ(Inset(*cells.front()), each.first);
    EXPECT_EQ(Inset(*cells.back()), each.last);
    EXPECT_EQ(cells[2]->Size(), Vec2(100, 50));
  }
}

TEST(LayoutTest, AspectsAndIgnoredChildren) {
  Stage stage;
  Object& frame = Stage::Box("Frame", stage.root, {400, 400});
  Object& picture = Stage::Box("Picture", frame, {10, 10});
  auto& aspect = picture.Add<AspectFitter>();
  aspect.SetRatio(2);
  aspect.SetMode(AspectFitter::Mode::FitInParent);
  EXPECT_EQ(picture.GetRect().Size(), Vec2(400, 200));
  // The size delta is counted against the parent's 400, so a height of 200 shows as -200.
  EXPECT_EQ(picture.GetRect().SizeDelta().y, -200);
  aspect.SetMode(AspectFitter::Mode::EnvelopeParent);
  EXPECT_EQ(picture.GetRect().Size(), Vec2(800, 400));
  // The picture follows its parent: 500 high at a ratio of 2 it is 1000 wide, which covers the 100
  // as well.
  frame.GetRect().SetSize({100, 500});
  EXPECT_EQ(picture.GetRect().Size(), Vec2(1000, 500));

  Object& row = Stage::Box("Row", stage.root, {400, 100});
  row.Add<Row>();
  Object& free = Stage::Box("Free", row, {50, 50}, {33, 0});
  Object& bound = Stage::Box("Bound", row, {50, 50}, {33, 0});
  free.Add<LayoutElement>().SetIgnoreLayout(true);
  EXPECT_EQ(free.GetRect().AnchoredPosition(), Vec2(33, 0));
  EXPECT_EQ(Inset(bound.GetRect()).x, 0);
  // An ignored child keeps its place and stays free to be moved. The other loses only its position
  // to the row, as no fitting of sizes is switched on.
  EXPECT_EQ(free.GetRect().DrivenParts(), Driven::None);
  EXPECT_EQ(bound.GetRect().DrivenParts(), Driven::Position);
}

/// Makes itself half as high as the object before it is wide, as soon as it hears of that.
class Echo : public Component {
 public:
  void RectChanged() override {
    ++heard;
    // Changes another rect while the news of this one is still going round, which the layout has
    // to follow up.
    if (next) next->GetRect().SetSizeDelta({GetRect().Width() / 2, 10});
  }
  Ref<Echo> next;
  int heard = 0;
};

TEST(LayoutTest, SizesThatAnswerSizesSettleWithinTheFrame) {
  Stage stage;
  auto& first = Stage::Box("First", stage.root, {100, 10}).Add<Echo>();
  auto& second = Stage::Box("Second", stage.root, {10, 10}).Add<Echo>();
  first.next = second;
  stage.Frame();
  EXPECT_EQ(second.GetRect().Width(), 50);
  first.heard = second.heard = 0;
  first.GetRect().SetSizeDelta({300, 10});
  stage.Frame();
  EXPECT_EQ(second.GetRect().Width(), 150);
  // However many passes the frame took, the second one hears of its new size once.
  EXPECT_EQ(second.heard, 1);
  first.GetRect().SetAnchoredPosition({5, 5});
  stage.Frame();
  // A move alone is no news: the count still stands at the 1 from the new size.
  EXPECT_EQ(first.heard, 1);
  first.GetRect().SetSizeDelta({200, 10});
  // Asking the second rect has to deliver the first one's news beforehand, as its width depends on
  // that: 200 / 2.
  second.GetRect().LayoutNow();
  EXPECT_EQ(second.GetRect().Width(), 100);
}

/// Whatever is changed, in whatever order, and whoever asks in between: what stands there in the
/// end is what a layout from scratch gives.
TEST(LayoutTest, NothingIsForgotten) {
  // The fixed seed gives the same runs each time, so a failure that names its run can be repeated.
  // The remainder is used since the standard distributions may differ between libraries.
  std::mt19937 random(7);
  const auto upTo = [&](int limit) { return int(random() % unsigned(limit)); };
  for (int run = 0; run < 100; ++run) {
    Stage stage;
    std::vector<Object*> all{&Stage::Box("Page", stage.root, {600, 800})};
    for (int i = 0; i < 25; ++i) {
      // The parent is picked from what exists so far, which gives trees of any shape and depth.
      Object& object = Stage::Box("Object", *all[size_t(upTo(int(all.size())))], {40, 30});
      all.push_back(&object);
      const int kind = upTo(6);
      if (kind == 0) object.Add<Words>().SetLength(float(upTo(200)));
      if (kind == 1) object.Add<Grid>().SetCellSize({30, 20});
      if (kind == 2 || kind == 3) {
        Line& line = kind == 2 ? static_cast<Line&>(object.Add<Row>()) : object.Add<Column>();
        line.SetFitWidth(true);
        line.SetFitHeight(true);
        line.SetStretchWidth(upTo(2) == 0);
      }
      if (kind == 3 && upTo(2) == 0) {
        object.Add<ContentFitter>().SetVertical(ContentFitter::Fit::Preferred);
      }
    }
    for (int i = 0; i < 30; ++i) {
      // Index 0, the page, is left out, so it stays active; its size is changed in case 4 alone.
      Object& object = *all[1 + size_t(upTo(int(all.size()) - 1))];
      switch (upTo(7)) {
        case 0:
          object.SetActive(!object.IsActive());
          break;
        case 1:
          object.SetSiblingIndex(0);
          break;
        case 2:
          if (auto* words = object.Get<Words>()) words->SetLength(float(upTo(200)));
          break;
        case 3:
          if (auto* group = object.Get<Line>()) group->SetSpacing(float(upTo(9)));
          break;
        case 4:
          all[0]->GetRect().SetSize({float(300 + upTo(600)), 800});
          break;
        case 5:
          // The answer isn't used. Asking settles the layout in the midst of the changes, after
          // which the next ones must still be noticed.
          object.GetRect().WorldCorners();
          break;
        case 6:
          stage.Frame();
          break;
      }
    }
    std::vector<Box> boxes;
    // Returns a copy, so the second look leaves the first one as it was. Nothing is switched on or
    // off between the two, which is why the same index means the same object in both.
    const auto look = [&] {
      boxes.clear();
      for (Object* object : all) {
        if (!object->IsActiveInHierarchy()) continue;
        const Rect& rect = object->GetRect();
        boxes.push_back(
            {rect.WorldPosition().x, rect.WorldPosition().y, rect.Width(), rect.Height()});
      }
      return boxes;
    };
    const std::vector<Box> before = look();
    // Marks everything as changed, so that the second look can't lean on remembered answers.
    for (Object* object : all) object->GetRect().LayoutChanged();
    const std::vector<Box> after = look();
    for (size_t i = 0; i < before.size(); ++i) {
      // The object's number in the message counts active objects only, so it isn't an index into
      // all.
      ASSERT_NEAR(before[i].x, after[i].x, 0.01) << "run " << run << ", object " << i;
      ASSERT_NEAR(before[i].y, after[i].y, 0.01) << "run " << run << ", object " << i;
      ASSERT_NEAR(before[i].width, after[i].width, 0.01) << "run " << run << ", object " << i;
      ASSERT_NEAR(before[i].height, after[i].height, 0.01) << "run " << run << ", object " << i;
    }
  }
}
}  // namespace
