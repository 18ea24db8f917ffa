/*
 * Checks a list that shows thousands of entries with a few cells, which are moved and filled again
 * as it scrolls. Show() sets the number of entries, makes missing cells through a callback and
 * places headers; later frames move cells to what has come into view and hand them to
 * RepositionAction. The stage counts cells made and fillings, and ExpectNoGap() compares the cells
 * with the grid's own answer for where entries belong. Most tests change the position, the data or
 * the size, let a frame pass and then look for gaps.
 */
#include "engine/scene/Template.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Scrollbar.h"
#include "tests/engine/ui/Seen.h"
#include "tests/engine/ui/Stage.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/scrolling/SmartRenderer.h"
#include "ui/kit/scrolling/SmartScrollRect.h"
#include "ui/spare/SmartScrollRectElement.h"

namespace {
/// A cell that knows which entry it shows.
class NumberedCell : public Component {
 public:
  int number = -1;
  // How often the cell was given an entry, which shows needless work.
  int filled = 0;
};

/// A list that fills the screen, with cells of 240 x 300 in four columns.
struct GridStage : Stage {
  SmartScrollRect* grid = nullptr;
  int made = 0;
  SmartScrollRect::Headers headers;

  explicit GridStage(std::string settings = R"("minSpacing": [20, 20], "cellSize": [240, 300])") {
    grid = &Instantiate(TemplateFrom<SmartScrollRect>(R"({ "name": "Grid", "rect": "fill",
      "SmartScrollRect": { )" + settings + R"( },
      "children": [ { "name": "Content", "rect": "fill" } ] })"),
                        root);
    grid->GetObject().Add<Plate>();
    // Called whenever a cell gets an entry. The cell is the same object as before, so whatever it
    // shows must be set anew.
    grid->RepositionAction = [](int index, Rect& cell) {
      auto& numbered = *cell.Get<NumberedCell>();
      numbered.number = index;
      ++numbered.filled;
    };
  }
  void Show(int count) {
    // The callback runs just for cells that are missing, so made stays put while cells are reused.
    grid->Show(
        count,
        [this](Rect& content) -> Component& {
          ++made;
          return Object::Create("Cell", &content.GetObject()).Add<NumberedCell>();
        },
        headers);
  }
  Object& Header(float height) {
    Object& header = Object::Create("Header", &grid->Content()->GetObject());
    header.GetRect().SetSizeDelta({100, height});
    return header;
  }
  std::vector<NumberedCell*> Cells() {
    return grid->Content()->GetObject().FindAll<NumberedCell>();
  }

  /// Every entry that is on the screen has a cell there that can be seen.
  void ExpectNoGap(int count) {
    std::map<int, NumberedCell*> shown;
    for (NumberedCell* cell : Cells()) {
      // Cells that aren't needed are parked far away and may still carry an old number, so they
      // are left out.
      if (cell->GetRect().WorldPosition().Length() < 5000) shown[cell->number] = cell;
    }
    Rect& content = *grid->Content();
    const Vec2 corner{content.LocalBox().x, content.LocalBox().Top()};
    for (int i = 0; i < count; ++i) {
      const Vec2 place = content.ToWorld(Vec3(corner + grid->GetGridPos(i))).Flat();
      // The place is the entry's upper left corner on a screen of 1080 x 2160 around the origin.
      // Entries that lie wholly outside need no cell.
      if (place.y <= -1080 || place.y - grid->CellSize().y >= 1080) continue;
      if (place.x >= 540 || place.x + grid->CellSize().x <= -540) continue;
      // This leaves just this method, so a caller with a long loop has to ask for fatal failures
      // itself.
      ASSERT_TRUE(shown.contains(i))
          << "nothing shows " << i << ", the first cell is " << grid->FirstIndex();
      const Rect& rect = shown[i]->GetRect();
      const Vec3 drawn = rect.ToWorld(Vec3(rect.LocalBox().x, rect.LocalBox().Top()));
      EXPECT_NEAR((drawn.Flat() - place).Length(), 0, 0.1) << i;
      EXPECT_EQ(GroupFade::AlphaOf(shown[i]->GetObject()), 1) << i;
    }
  }
};

TEST(SmartScrollRectTest, HasNoGapHoweverFastItIsFlung) {
  GridStage stage;
  stage.Show(2000);
  // Four columns, since 4 * 240 + 3 * 20 = 1020 fits 1080. Six rows fit the height, and two more
  // are needed because a row can be cut at both edges.
  EXPECT_EQ(stage.made, 4 * (6 + 2));
  stage.Frame();
  stage.ExpectNoGap(2000);
  // At 5e6 a hundredth of a second covers 50000, more than twenty screens, so no cell can keep its
  // entry and the list can't advance row by row.
  for (float speed : {500.f, 20000.f, 3.f, -700.f, 300000.f, -90000.f, 5e6f, -5e6f}) {
    SCOPED_TRACE(speed);
    stage.grid->SetVelocity({0, speed});
    for (int frame = 0; frame < 40 && !testing::Test::HasFatalFailure(); ++frame) {
      stage.Frame();
      stage.ExpectNoGap(2000);
    }
  }
  // By hand, and to where a button leads.
  stage.finger.Fling("Grid", {0, 900});
  stage.ExpectNoGap(2000);
  for (float place : {0.f, 1.f, 0.5f, 0.49f}) {
    stage.grid->SetNormalizedPosition({0, place});
    stage.Frame();
    stage.ExpectNoGap(2000);
  }
  // However far it went, the first 32 cells were enough.
  EXPECT_EQ(stage.made, 32);
}

TEST(SmartScrollRectTest, StaysWhereItWasWhenItIsFilledAnew) {
  GridStage stage;
  const auto showInPlace = [&](int count) {
    // InPlace fills the list and then restores where it stood and how fast it moved.
    stage.grid->InPlace([&] { stage.Show(count); });
    return stage.grid->Content()->AnchoredPosition().y;
  };
  stage.Show(2000);
  stage.grid->JumpTo({0, 9000});
  stage.Frame();
  stage.grid->SetVelocity({0, 600});
  const int first = stage.Cells().front()->number;
  EXPECT_EQ(showInPlace(2001), 9000);
  EXPECT_EQ(stage.grid->Velocity().y, 600);
  EXPECT_EQ(stage.Cells().front()->number, first);
  stage.Frame();
  stage.ExpectNoGap(2001);

  // Of a list that is shorter now he sees the end, and a pulled one still springs back.
  const float end = 320 * 10 - 20 - 2160;
  EXPECT_EQ(showInPlace(40), end);
  stage.ExpectNoGap(40);
  stage.grid->JumpTo({0, end + 50});
  // Pulled 50 past the end, it keeps that place, which lies inside the longer list.
  EXPECT_EQ(showInPlace(80), end + 50);
  stage.grid->JumpTo({0, -50});
  // A list pulled beyond its start isn't clamped either, or the finger's pull would jump.
  EXPECT_EQ(showInPlace(40), -50);
}

TEST(SmartScrollRectTest, FillsOnlyWhatComesIn) {
  GridStage stage;
  stage.Show(2000);
  stage.Frame();
  const auto filled = [&] {
    int all = 0;
    // Reading also resets the counter, so each call tells what was filled since the last.
    for (NumberedCell* cell : stage.Cells()) all += std::exchange(cell->filled, 0);
    return all;
  };
  EXPECT_EQ(filled(), 32);
  const auto scrollTo = [&](float y) {
    stage.grid->Content()->SetAnchoredPosition({0, y});
    stage.Frame();
    return filled();
  };
  // From 100 to 2260 the same eight rows are in view: the first ends at 300, and the eighth begins
  // at 2240.
  EXPECT_EQ(scrollTo(100), 0);
  EXPECT_EQ(scrollTo(3200), 32);  // all new, once
  int trembling = 0;
  for (int i = 0; i < 10; ++i) trembling += scrollTo(i % 2 ? 3200 : 3195);
  // Around the edge of a row, 5 to and fro may fill one row of four once, but not again in every
  // frame.
  EXPECT_LE(trembling, 4);
}

TEST(SmartScrollRectTest, SectionsStandBelowTheirHeaders) {
  GridStage stage(R"("minSpacing": [20, 20], "cellSize": [240, 300], "headerSpacing": [0, 30],
                     "padding": { "left": 10, "right": 10, "top": 50, "bottom": 200 })");
  Object* headers[] = {&stage.Header(100), &stage.Header(80), &stage.Header(100)};
  // The keys count headers and entries together: 0 is a header, 1 to 5 are entries, 6 and 7 are
  // headers, and the other seven entries follow.
  stage.headers = {
      {0, headers[0]->GetRect()}, {6, headers[1]->GetRect()}, {7, headers[2]->GetRect()}};
  stage.Show(12);  // 5, none and 7
  EXPECT_EQ(stage.grid->CellCountX(), 4);
  // 1080 less the padding leaves 1060; four cells take 960, and the remaining 100 are shared by
  // three gaps.
  EXPECT_FLOAT_EQ(stage.grid->Spacing().x, 100 / 3.f);
  const auto top = [](const Object* header) {
    // The distance from the content's upper edge down to the header's. The local position is that
    // of the pivot, so the header's own box is taken into account.
    return header->Parent()->GetRect().LocalBox().Top() -
           const_cast<Object*>(header)->GetRect().LocalPosition().y -
           const_cast<Object*>(header)->GetRect().LocalBox().Top();
  };
  EXPECT_FLOAT_EQ(top(headers[0]), 50);
  // Padding 50, header 100 and header spacing 30.
  EXPECT_EQ(stage.grid->GetGridPos(0), Vec2(10, -180));
  EXPECT_EQ(stage.grid->GetGridPos(4), Vec2(10, -500));
  EXPECT_FLOAT_EQ(top(headers[1]), 830);
  // A section without entries still has the spacing below its header and above the next one. The
  // next entry then stands at 970 + 100 + 30 = 1100.
  EXPECT_FLOAT_EQ(top(headers[2]), 830 + 80 + 30 + 30);
  EXPECT_EQ(stage.grid->GetGridPos(5), Vec2(10, -1100));
  EXPECT_FLOAT_EQ(headers[0]->GetRect().Width(), 1070);
  // The last row can be scrolled to, with the padding below it.
  EXPECT_FLOAT_EQ(stage.grid->Content()->Height(), 1100 + 620 + 200);
  stage.Frame();
  stage.ExpectNoGap(12);

  // From here on a header follows after every three entries, so rows are often not full and their
  // heights can't be computed by a plain division.
  for (int i = 1; i < 300; ++i) stage.headers[7 + i * 4] = stage.Header(100).GetRect();
  stage.Show(1000);
  for (int frame = 0; frame < 60; ++frame) {
    // Set again in each frame, so that the list doesn't slow down.
    stage.grid->SetVelocity({0, 40000});
    stage.Frame();
    stage.ExpectNoGap(1000);
  }
}

TEST(SmartScrollRectTest, CountsColumnsAndCells) {
  struct Case {
    const char* what;
    float width;
    int count;
    int columns;
    float spacing;
    int capacity;
  };
  // Cells of 100 x 300 with gaps of 10 and 40; six rows fit the screen.
  const Case cases[] = {{"columns spread", 450, 2000, 4, 10 + 20 / 3.f, 32},
                        {"exactly", 430, 2000, 4, 10, 32},
                        {"narrower than a cell", 60, 2000, 1, 10, 8},
                        {"few entries", 340, 5, 3, 20, 5},
                        {"none", 340, 0, 3, 20, 0}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    GridStage stage(R"("minSpacing": [10, 40], "cellSize": [100, 300])");
    // Centred across and stretched from top to bottom, so the width comes from the case and the
    // height from the screen.
    stage.grid->GetRect().SetAnchors({0.5, 0}, {0.5, 1});
    stage.grid->GetRect().SetSizeDelta({each.width, 0});
    stage.Show(each.count);
    EXPECT_EQ(stage.grid->CellCountX(), each.columns);
    EXPECT_FLOAT_EQ(stage.grid->Spacing().x, each.spacing);
    EXPECT_EQ(stage.grid->Capacity(), each.capacity);
    EXPECT_EQ(stage.made, each.capacity);
  }
}

TEST(SmartScrollRectTest, AnswersWhereEntriesAre) {
  GridStage stage(R"("minSpacing": [0, 20], "cellSize": [270, 300])");
  stage.Show(10);
  EXPECT_EQ(stage.grid->GetGridPos(5), Vec2(270, -320));
  // Indices outside the list give the origin, as the one below does.
  EXPECT_EQ(stage.grid->GetGridPos(10), Vec2());
  EXPECT_EQ(stage.grid->GetGridPos(-1), Vec2());
  EXPECT_EQ(stage.grid->GetEndOfRowGridPos(5), Vec2(810, -320));
  // 330 down is the second row, entries 4 to 7, and the answer is the row's last. A place above
  // the list gives 0.
  EXPECT_EQ(stage.grid->GetGridIndex({0, -330}, Axis::Vertical), 7);
  EXPECT_EQ(stage.grid->GetGridIndex({0, 50}, Axis::Vertical), 0);

  GridStage row(
      R"("horizontal": true, "vertical": false, "minSpacing": [20, 0], "cellSize": [200, 300])");
  row.Show(50);
  // Five cells fit the width, plus two for the edges, and seven fit the height. The entries
  // themselves stand in one line, as the next check shows.
  EXPECT_EQ(row.grid->Capacity(), (5 + 2) * 7);
  EXPECT_EQ(row.grid->GetGridPos(49), Vec2(49 * 220, 0));
  EXPECT_EQ(row.grid->Content()->Width(), 50 * 220 - 20);
  EXPECT_EQ(row.grid->GetGridIndex({450, 0}, Axis::Horizontal), 2);
  for (float speed : {-2000.f, -90000.f, 9000.f}) {
    row.grid->SetVelocity({speed, 0});
    for (int frame = 0; frame < 20; ++frame) {
      row.Frame();
      row.ExpectNoGap(50);
    }
  }
}

TEST(SmartScrollRectTest, NewDataAndNewSizes) {
  GridStage stage;
  stage.Show(2000);
  stage.Frame();
  stage.grid->SetNormalizedPosition({0, 0.5});
  stage.Frame();

  // Fewer entries than cells: the others wait where nobody sees them, and aren't filled.
  stage.Show(3);
  stage.Frame();
  stage.ExpectNoGap(3);
  int seen = 0;
  for (NumberedCell* cell : stage.Cells()) {
    // Parked cells are switched off by their renderer, so the sum counts those that are seen.
    seen += cell->Get<SmartRenderer>()->RenderOn();
    EXPECT_LT(cell->filled, 100);
  }
  EXPECT_EQ(seen, 3);
  stage.Show(500);
  stage.Frame();
  stage.ExpectNoGap(500);

  // Its owner threw the cells away: new ones are made.
  for (NumberedCell* cell : stage.Cells()) cell->GetObject().Destroy();
  stage.Show(500);
  stage.Frame();
  stage.grid->SetNormalizedPosition({0, 0.5});
  stage.Frame();
  stage.ExpectNoGap(500);

  // What was on top stays there when the screen turns.
  const int top =
      stage.grid->GetGridIndex({0, -stage.grid->Content()->AnchoredPosition().y}, Axis::Vertical);
  Screen::Of(stage.world).Resize(stage.world, {2000, 2160});
  stage.Frame();
  stage.Frame();
  // 7 * 240 + 6 * 20 = 1800 fits 2000, and an eighth column would need 2060.
  EXPECT_EQ(stage.grid->CellCountX(), 7);
  // GetGridIndex answers with a row's end, and the rows have new ends now, so the entry may differ
  // by up to one row of seven.
  EXPECT_NEAR(
      stage.grid->GetGridIndex({0, -stage.grid->Content()->AnchoredPosition().y}, Axis::Vertical),
      top, 7);
  stage.ExpectNoGap(500);

  // Arranged anew in the size that it has been seen in, it isn't empty, and no cell gets another
  // entry.
  std::map<NumberedCell*, int> entries;
  for (NumberedCell* cell : stage.Cells()) entries[cell] = cell->number;
  stage.grid->Rearrange();
  stage.Frame();
  stage.ExpectNoGap(500);
  for (const auto& [cell, entry] : entries) EXPECT_EQ(cell->number, entry);
}

TEST(SmartScrollRectTest, MayBeFilledBeforeItsScreenIsOpened) {
  GridStage stage;
  Object& shelf = Object::Create("Shelf");
  shelf.SetActive(false);
  // Under an inactive parent outside the screen the list must not settle on a size; it is arranged
  // when it is back.
  stage.grid->GetObject().SetParent(&shelf);
  stage.Show(2000);
  stage.grid->GetObject().SetParent(&stage.root);
  stage.Frame();
  EXPECT_EQ(stage.grid->CellCountX(), 4);
  EXPECT_EQ(stage.made, 32);
  stage.ExpectNoGap(2000);
}

TEST(SmartScrollRectTest, TakesCellsThatStandInIt) {
  GridStage stage;
  // The capacity has to be known first, since it says how many cells to make by hand. The cells
  // must stand in the content before they are all placed.
  stage.grid->CalculateCapacity(20);
  stage.grid->CalculateGrid(20, 0);
  for (int i = 0; i < stage.grid->Capacity(); ++i) {
    Object& cell = Object::Create("Cell", &stage.grid->Content()->GetObject());
    cell.Add<NumberedCell>();
    cell.Add<SmartScrollRectElement>();
  }
  stage.grid->ForceRepositionAll(0);
  stage.Frame();
  stage.ExpectNoGap(20);
}

TEST(SmartRendererTest, ShowsWhatIsOnTheScreen) {
  Stage stage;
  Object& thing = Stage::Box("Thing", stage.root, {100, 100});
  std::string story;
  auto& renderer = thing.Add<SmartRenderer>();
  renderer.onFirstRenderActions.Add(&renderer, [&] { story += "first "; });
  renderer.RegisterRenderAction(&renderer, [&] { story += "on "; });
  renderer.onSmartDisable.Add(&renderer, [&] { story += "off "; });
  stage.Frame();
  EXPECT_EQ(story, "first on ");
  const auto moveTo = [&](Vec2 place) {
    thing.GetRect().SetAnchoredPosition(place);
    stage.Frame();
    EXPECT_TRUE(thing.IsActiveInHierarchy());
    return thing.Get<GroupFade>()->Alpha();
  };
  // The left edge is then at 615, exactly the screen's half width of 540 and the padding of 75.
  // One further and it is hidden, by its alpha and not by deactivating it.
  EXPECT_EQ(moveTo({540 + 75 + 50, 0}), 1);  // touches the padded edge
  EXPECT_EQ(moveTo({540 + 75 + 51, 0}), 0);
  EXPECT_EQ(story, "first on off ");
  // A larger window sees more.
  Screen::Of(stage.world).Resize(stage.world, {1200, 2160});
  stage.Frame();
  // Half of 1200 and the padding reach to 675, so the thing at 616 is seen again without having
  // moved.
  EXPECT_EQ(story, "first on off on ");
  thing.SetActive(false);
  EXPECT_TRUE(renderer.RenderOn());
  thing.Destroy();
  // The frame runs after the destruction, to see that the renderer is no longer looked after.
  stage.Frame();
}

TEST(SmartScrollRect, RecycledCellsShowTheirEntryInTheSameFrame) {
  GridStage stage;
  stage.grid->RepositionAction = [](int index, Rect& cell) {
    cell.Get<NumberedCell>()->number = index;
    cell.Get<DataSubject>()->Set(StringDataElement(std::to_string(index)), "Number");
  };
  const auto source = TemplateFrom(
      R"({ "DataSubject": {}, "children": [ { "Text": "", "StringDataObserver": "Number" } ] })");
  stage.grid->Show(400,
                   [&](Rect& content) -> Component& {
                     return Instantiate(source, content.GetObject()).Add<NumberedCell>();
                   },
                   {});
  // One step per scroll: the cell is moved, its subject set and the text written by the observer
  // within it. A text that came a frame late would show the old entry's number.
  stage.world.Step(0.01);
  for (float scrolled : {900.f, 9000.f, 8000.f}) {
    stage.grid->Content()->SetAnchoredPosition({0, scrolled});
    stage.world.Step(0.01);
    for (NumberedCell* cell : stage.Cells()) {
      EXPECT_EQ(ReadText(&cell->Find<Text>()->GetObject()), std::to_string(cell->number))
          << scrolled;
    }
  }
}
}  // namespace
