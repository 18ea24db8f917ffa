/*
 * Checks how scroll views are moved by code and by a finger: snapping and gliding to a row,
 * handing drags to another view, a height limited by the content, and a watcher that waits until
 * something is in view. ListStage offers a list whose row can be asked for its place in the
 * window. The rest build what they need on a plain stage and let frames pass, since gliding,
 * resizing and watching go on from frame to frame.
 */
#include <gmock/gmock.h>

#include "core/GameContainer.h"
#include "engine/Log.h"
#include "engine/scene/Template.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Layout.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Scrollbar.h"
#include "tests/engine/ui/Stage.h"
#include "ui/kit/scrolling/DragRouting.h"
#include "ui/kit/scrolling/ScrollRectUtilities.h"
#include "ui/spare/NestedScrollViewResizer.h"
#include "ui/spare/OnVisibleInViewport.h"

namespace {
/// A list of ten rows of 200 in a window of 600, and one row of it.
struct ListStage : Stage {
  // Content and window are equally wide. With unrestricted movement the list can still be shifted
  // sideways, which the snap along the horizontal axis needs.
  ScrollView& list = Instantiate(TemplateFrom<ScrollView>(R"({ "name": "List",
    "rect": { "size": [400, 600] }, "ScrollView": { "movement": "Unrestricted" },
    "children": [ { "name": "Content", "rect": [0, 0, 400, 2000],
      "children": [ { "name": "Row", "rect": [50, 1000, 200, 200] } ] } ] })"),
                                 root);
  // Find begins with the object itself, so this is the content's own rectangle and its first child
  // is the row.
  Rect& row = list.Content()->GetObject().Find<Rect>()->GetObject().Child(0)->GetRect();

  ListStage() { list.GetObject().Add<Plate>(); }
  /// The row's middle from the window's upper left corner, y down.
  Vec2 Seen() {
    // ToLocal gives the place from the window's middle with y up; half of 400 and half of 600 move
    // it to the corner.
    const Vec2 place = list.GetRect().ToLocal(row.WorldPosition()).Flat();
    return {place.x + 200, 300 - place.y};
  }
};

TEST(ScrollRectUtilitiesTest, BringsARowIntoView) {
  using namespace ScrollRectUtilities;
  ListStage stage;
  SnapTo(stage.list, stage.row);
  // Without centring, the row's middle lands on the window's upper edge.
  EXPECT_EQ(stage.Seen(), Vec2(150, 0));  // across the list nothing moves
  SnapTo(stage.list, stage.row, true);
  EXPECT_EQ(stage.Seen(), Vec2(150, 300));
  SnapToOnAxis(stage.list, stage.row, Axis::Vertical, true, 50);
  // The offset takes the row 50 up from the middle: 300 - 50.
  EXPECT_EQ(stage.Seen(), Vec2(150, 250));
  SnapToOnAxis(stage.list, stage.row, Axis::Horizontal, true);
  // Each axis is set by itself: x goes to the middle of 400, and y keeps the 250 from before.
  EXPECT_EQ(stage.Seen(), Vec2(200, 250));
}

TEST(ScrollRectUtilitiesTest, GlidesAndAlwaysArrives) {
  ListStage stage;
  int arrived = 0;
  const auto glide = [&] {
    ScrollRectUtilities::ScrollToOnAxis(stage.list, stage.row, Axis::Vertical, true, 0,
                                        [&] { ++arrived; });
  };
  glide();
  stage.Run(0.2);
  // The row starts at 1100 and is on its way to 300.
  EXPECT_GT(stage.Seen().y, 350);
  EXPECT_EQ(arrived, 0);
  stage.Run(1);
  EXPECT_FLOAT_EQ(stage.Seen().y, 300);
  EXPECT_EQ(arrived, 1);
  glide();  // there already
  // With no way to go the callback runs inside the call, before any frame, so callers must be
  // ready for that.
  EXPECT_EQ(arrived, 2);

  // A finger on the list goes where it likes.
  stage.list.Content()->SetAnchoredPosition({});
  glide();
  stage.Run(0.1);
  stage.finger.Press("List");
  // The press ends the glide and counts as arriving, so that whoever waits for the callback isn't
  // left waiting.
  EXPECT_EQ(arrived, 3);
  const float held = stage.Seen().y;
  stage.finger.Hold(0.5);
  EXPECT_EQ(stage.Seen().y, held);
  stage.finger.Release();

  // Somebody holds the list back all the time.
  stage.list.Content()->SetAnchoredPosition({});
  glide();
  // The glide never gets anywhere here and ends by its time limit, which these frames don't quite
  // reach.
  for (int i = 0; i < 118; ++i) {
    stage.Frame();
    stage.list.Content()->SetAnchoredPosition({});
  }
  EXPECT_EQ(arrived, 3);
  stage.Run(0.1);
  EXPECT_EQ(arrived, 4);
  // 0.1 s is too short to glide from 1100, so at the limit the row was put in its place at once.
  EXPECT_FLOAT_EQ(stage.Seen().y, 300);

  // Without the list nobody waits for the end.
  stage.list.Content()->SetAnchoredPosition({});
  glide();
  stage.list.GetObject().Destroy();
  stage.Run(3);
  EXPECT_EQ(arrived, 4);
}

TEST(DragRoutingTest, DragsGoToTheViewThatScrollsTheirWay) {
  struct Case {
    Vec2 by;
    bool routed;
    Vec2 first{};  // less than a drag; the step that makes it one may point elsewhere
  };
  // The whole way since the press decides, not the last step: after -9.5 across, a step of (-1,
  // -2) makes (-10.5, -2), which is still mostly horizontal. A tie such as (60, 60) stays with the
  // inner list.
  for (const Case& each : {Case{{-60, 12}, true},
                           {{12, 60}, false},
                           {{60, 60}, false},
                           {{-1, -2}, true, {-9.5f, 0}},
                           {{2, 1}, false, {0, 9.5f}}}) {
    // Both components hear the same pointer events, so the order in which they were added must not
    // change who gets the drag.
    for (bool before : {false, true}) {
      SCOPED_TRACE(testing::Message()
                   << each.by.x << "," << each.by.y << (before ? " before" : " after"));
      Stage stage;
      Object& pager = Stage::Plated("Pager", stage.root, {1080, 2160});
      auto& pages = pager.Add<ScrollView>();
      pages.SetHorizontal(true);
      pages.SetVertical(false);
      pages.SetContent(Stage::Box("Pages", pager, {3000, 2160}).GetRect());
      Object& inner = Stage::Plated("Inner", pages.Content()->GetObject(), {1000, 1000});
      if (before) inner.Add<PassOnPointerHorizontalDrag>().Initialize(pager);
      auto& list = inner.Add<ScrollView>();
      if (!before) inner.Add<PassOnPointerHorizontalDrag>().Initialize(pager);
      list.SetContent(Stage::Box("Rows", inner, {1000, 5000}).GetRect());
      const Vec2 rows = list.Content()->AnchoredPosition(),
                 place = pages.Content()->AnchoredPosition();
      stage.finger.Press(stage.finger.Pixel("Inner"));
      stage.finger.MoveBy(each.first);
      for (int i = 0; i < 5; ++i) stage.finger.MoveBy(each.by);
      EXPECT_EQ(pages.IsDragging(), each.routed);
      EXPECT_EQ(list.IsDragging(), !each.routed);
      // Exactly one of the two views moves; the other must not even twitch before the drag is
      // assigned.
      EXPECT_EQ(list.Content()->AnchoredPosition() == rows, each.routed);
      EXPECT_EQ(pages.Content()->AnchoredPosition() == place, !each.routed);
      stage.finger.Release();
      EXPECT_FALSE(pages.IsDragging());
    }
  }
}

TEST(DragRoutingTest, AnElementPassesItsDragsOn) {
  ListStage stage;
  Object& card = Stage::Plated("Card", stage.root, {100, 100}, {0, 800});
  auto& forward = card.Add<ForwardDragsToScrollRect>();
  const auto& button = card.Add<Button>();
  stage.finger.Drag("Card", Vec2{0, 200});
  // The card isn't a child of the list, so without a target its drags don't reach the list.
  EXPECT_EQ(stage.list.Content()->AnchoredPosition().y, 0);
  forward.SetScrollRect(stage.list);
  stage.finger.Press(stage.finger.Pixel("Card"));
  EXPECT_EQ(button.GetState(), Control::State::Pressed);
  stage.finger.MoveBy({0, 100});
  EXPECT_EQ(button.GetState(), Control::State::Normal) << "it scrolls, and isn't pressed any more";
  stage.finger.MoveBy({0, 100});
  stage.finger.Release();
  EXPECT_GT(stage.list.Content()->AnchoredPosition().y, 100);
  EXPECT_FALSE(stage.list.IsDragging());
}

TEST(NestedScrollViewResizerTest, IsNeverHigherThanItsContent) {
  for (float height : {300.f, 900.f}) {
    Stage stage;
    auto& element =
        Instantiate(TemplateFrom<LayoutElement>(R"({ "LayoutElement": { "preferredHeight": 500 },
      "NestedScrollViewResizer": "@Content", "children": [ { "name": "Content" } ] })"),
                    stage.root);
    // The screen fills it a frame later.
    stage.Frame();
    element.GetObject().Child(0)->GetRect().SetSizeDelta({100, height});
    stage.Frame();
    stage.Frame();
    // The template's 500 remains the upper limit although the resizer sets the height: content of
    // 300 gives 300, and content of 900 gives 500.
    EXPECT_EQ(element.PreferredHeight(), std::min(height, 500.f));
  }
}

TEST(OnVisibleInViewportTest, TellsOnceWhenItsObjectIsThere) {
  Stage stage;
  Object& thing = Stage::Box("Thing", stage.root, {100, 100}, {0, -1500});
  auto& watch = thing.Add<OnVisibleInViewport>();
  int told = 0;
  // Just the middle half of the screen's height counts, from 0.25 to 0.75. On a screen 2160 high
  // that is from -540 to 540, so the thing at -700 is visible but outside it.
  const auto start = [&] { watch.Run(watch.RunTask({0, 0.25f, 1, 0.5f}, [&] { ++told; })); };
  std::string logged;
  SetLogSink([&](LogLevel, std::string_view line) { logged += line; });
  start();
  stage.root.Add<GameContainer>();
  start();
  // The sink holds a reference to a local string, so it is taken out before the string ends.
  SetLogSink({});
  // The first start lacked the container and the second the camera. Both say so in the log and
  // don't wait.
  EXPECT_THAT(logged, testing::ContainsRegex("find GameContainer.*find Camera"));
  stage.root.Add<Camera>();
  start();
  stage.Run(1);
  thing.GetRect().SetAnchoredPosition({0, -700});  // on the screen, below the part that counts
  stage.Run(1);
  EXPECT_EQ(told, 0);
  thing.GetRect().SetAnchoredPosition({0, 0});
  stage.Run(1);
  EXPECT_EQ(told, 1);
  // Having told once, it switches itself off.
  EXPECT_FALSE(watch.IsEnabled());
  start();
  // Switched off right after a new start, it doesn't tell, although the thing stands in the
  // middle.
  watch.SetEnabled(false);
  stage.Run(1);
  EXPECT_EQ(told, 1);
}
}  // namespace
