/*
 * Drives a scrolling list and a pager with touches, wheel notches and timed frames, then checks
 * where the content ends up and what listeners were told. ListStage and PageStage wire up a view,
 * record its events and reduce its position to one number: units scrolled for the list, page
 * widths from the middle for the pager. A test that pushes an event itself has to run a frame
 * before it looks, while positions set by code and EndChange show at once.
 */
#include "engine/motion/Tween.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/PageScrollView.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Scrollbar.h"
#include "tests/engine/ui/Stage.h"

namespace {
/// A list of 2000 units in a window of 500.
struct ListStage : Stage {
  // The order of these members matters: the content needs the window as its parent, and the view
  // is added to that window.
  Object& object = Plated("List", root, {400, 500});
  Object& content = Box("Content", object, {400, 2000});
  ScrollView& view = object.Add<ScrollView>();
  std::vector<float> told;

  ListStage() {
    // Held at its top, the content has an anchored y of 0 at the start of the list, which grows to
    // 2000 - 500 = 1500 at the end. The normalized position runs the other way, from 1 at the top
    // down to 0.
    content.GetRect().SetAnchors({0.5, 1}, {0.5, 1});
    content.GetRect().SetPivot({0.5, 1});
    view.SetContent(content.GetRect());
    view.changed.Add(&view, [this](Vec2 position) { told.push_back(position.y); });
    Frame();
    // Whatever the first layout reports is dropped, so that told holds only what a test causes.
    told.clear();
  }
  float Scrolled() { return content.GetRect().AnchoredPosition().y; }
};

TEST(ScrollViewTest, FollowsRollsAndSpringsBack) {
  ListStage stage;
  stage.world.SetTimeScale(0);  // the game stands still, lists don't
  EXPECT_EQ(stage.view.NormalizedPosition().y, 1);
  stage.finger.Drag("List", Vec2{70, 300});
  stage.Run(0.5);
  EXPECT_NEAR(stage.Scrolled(), 250, 6);  // the first step made it a drag
  EXPECT_EQ(stage.content.GetRect().AnchoredPosition().x, 0);

  stage.finger.Fling("List", {0, 200});
  const float letGo = stage.Scrolled();
  stage.Run(0.2);
  EXPECT_GT(stage.Scrolled(), letGo + 50);
  stage.Run(10);
  // The roll has to reach exactly zero rather than fade for ever, as the count below relies on a
  // list that is truly at rest.
  EXPECT_EQ(stage.view.Velocity(), Vec2());
  const size_t told = stage.told.size();
  stage.Run(0.2);
  stage.object.GetRect().SetAnchoredPosition({10, 10});
  stage.Frame();
  EXPECT_EQ(stage.told.size(), told);  // at rest, and moved as a whole

  stage.view.SetNormalizedPosition({0, 1});
  stage.finger.Press("List");
  for (int i = 0; i < 10; ++i) stage.finger.MoveBy({0, -30});
  // The finger has gone 300 beyond the top, and the content follows only a part of that.
  EXPECT_LT(stage.Scrolled(), -50);  // resists
  EXPECT_GT(stage.Scrolled(), -200);
  // The speed has to be gone even though the content is still out of bounds: it springs back only
  // once the finger lets go.
  for (int i = 0; i < 3; ++i) stage.Frame(0.1);  // held still: no speed is left
  EXPECT_EQ(stage.view.Velocity(), Vec2());
  stage.finger.Release();
  stage.Run(1);
  EXPECT_NEAR(stage.Scrolled(), 0, 0.01);
  EXPECT_NEAR(stage.told.back(), 1, 0.001);
}

TEST(ScrollViewTest, ThumbsThatScrollInTurnsPassItOn) {
  ListStage stage;
  Finger other(stage.world, 7);
  const Vec2 middle = stage.finger.Pixel("List");
  stage.finger.Press(middle - Vec2{0, 100});
  for (int i = 0; i < 10; ++i) stage.finger.MoveBy({0, 20});
  const float first = stage.Scrolled();
  EXPECT_GT(first, 100);

  // The second begins before the first has left the screen.
  other.Press(middle - Vec2{0, 200});
  for (int i = 0; i < 5; ++i) {
    other.MoveBy({0, 20});
    stage.finger.MoveBy({0, 2});
    // The two fingers are 300 apart here, so a list that jumped from one to the other would leave
    // this range. Their moves add up to no more than 5 * 20 + 5 * 2 = 110.
    EXPECT_NEAR(stage.Scrolled(), first, 130);
  }
  stage.finger.Release();
  const float second = stage.Scrolled();
  for (int i = 0; i < 5; ++i) other.MoveBy({0, 20});
  // With one finger left, its 100 count in full, starting from where the list was at the release.
  EXPECT_NEAR(stage.Scrolled(), second + 100, 5);
  // Or it goes first, and leaves the list to the other one.
  stage.finger.Press(middle);
  for (int i = 0; i < 5; ++i) stage.finger.MoveBy({0, -20});
  stage.finger.Release();
  const float third = stage.Scrolled();
  for (int i = 0; i < 5; ++i) other.MoveBy({0, 20});
  EXPECT_NEAR(stage.Scrolled(), third + 100, 5);

  // A tab that the free thumb taps takes the list elsewhere: it stays there.
  stage.content.GetRect().SetAnchoredPosition({0, 1200});
  other.MoveBy({0, 20});
  // The move is added to the place that was set from outside. A drag that still measured from its
  // own beginning would pull the list back.
  EXPECT_NEAR(stage.Scrolled(), 1200, 25);
  other.Release();
  EXPECT_FALSE(stage.view.IsDragging());
}

TEST(ScrollViewTest, AFlickAddsNoSpeedToAGlide) {
  ListStage stage;
  // As a tab leads to its section, where a quick thumb is already at work.
  stage.view.SetVertical(false);
  // Vertical scrolling is off until the tween ends, and the flick begins at 0.15 of its 0.5
  // seconds. Speed kept from that flick would carry the list past 1000 as soon as scrolling is on
  // again.
  MoveTo(stage.content.GetRect(), {0, 1000}, 0.5).OnEnd(&stage.view, [&] {
    stage.view.SetVertical(true);
  });
  stage.Run(0.15);
  stage.finger.Fling("List", {0, 100});
  stage.Run(2);
  EXPECT_NEAR(stage.Scrolled(), 1000, 30);
}

TEST(ScrollViewTest, AFlickThatFallsIntoOneLongFrameRollsOn) {
  ListStage stage;
  const Vec2 from = stage.finger.Pixel("List");
  const auto touch = [&](Touch::Phase phase, float by, Seconds age) {
    Screen::Of(stage.world).Push(Touch{7, phase, from + Vec2{0, by}, age});
  };
  // The age tells how long ago a touch happened, so it shrinks from 0.3 to 0.19 as the events get
  // later. The moves make 40 in 0.02 seconds, which is 2000 a second; measured over the whole
  // frame they would seem to make only 200 / 0.4 = 500.
  touch(Touch::Phase::Began, 0, 0.3);
  for (int i = 1; i <= 5; ++i) touch(Touch::Phase::Moved, 40.f * float(i), 0.3 - 0.02 * i);
  touch(Touch::Phase::Ended, 200, 0.19);
  stage.Frame(0.4);
  const float letGo = stage.Scrolled();
  stage.Run(0.2);
  EXPECT_GT(stage.Scrolled(), letGo + 50);
}

TEST(ScrollViewTest, AFingerHoldsWhatRolls) {
  for (const bool isFast : {true, false}) {
    ListStage stage;
    // The button is as large as the content, so a press on the list lands on it wherever the list
    // has rolled to.
    auto& row = Stage::Plated("Row", stage.content, {400, 2000}).Add<Button>();
    int tapped = 0;
    row.clicked.Add(&row, [&] { ++tapped; });
    stage.view.SetVelocity({0, isFast ? 3000.f : 100.f});
    stage.Run(0.1);
    stage.finger.Press("List");
    const float held = stage.Scrolled();
    stage.finger.Hold(0.2);
    EXPECT_EQ(stage.Scrolled(), held);
    stage.finger.Release();
    EXPECT_EQ(stage.Scrolled(), held);
    // A press on a fast list only stops it, while at 100 a second the same press is a click as
    // well. After that the list stands still, so the next tap counts in both cases.
    EXPECT_EQ(tapped, isFast ? 0 : 1);  // nobody can aim at what flies by
    stage.finger.Tap("List");
    EXPECT_EQ(tapped, isFast ? 1 : 2);
  }
}

TEST(ScrollViewTest, PositionsVelocitiesAndTheWheel) {
  ListStage stage;
  stage.view.SetNormalizedPosition({0, 0.5});
  // Half of the 1500 that can be scrolled.
  EXPECT_EQ(stage.Scrolled(), 750);
  EXPECT_EQ(stage.view.NormalizedPosition().y, 0.5f);
  stage.Frame();
  EXPECT_EQ(stage.told, std::vector<float>{0.5f});

  stage.view.SetVelocity({0, 600});
  stage.Run(0.1);
  // At 600 a second, 0.1 seconds bring at most 60; asking for 30 leaves room for slowing down.
  EXPECT_GT(stage.Scrolled(), 780);
  stage.view.StopMovement();
  stage.view.SetNormalizedPosition({0, 1});
  Screen::Of(stage.world).Push(Wheel{stage.finger.Pixel("List"), {0, -2}});
  stage.Frame();
  // Two notches down make 500, so each is worth 250, and it is all there after one frame.
  EXPECT_FLOAT_EQ(stage.Scrolled(), 500);

  // What fits doesn't scroll away, and what got shorter is followed.
  stage.content.GetRect().SetSize(Axis::Vertical, 300);
  stage.Run(1);
  EXPECT_NEAR(stage.Scrolled(), 0, 0.01);

  stage.view.SetEnabled(false);
  stage.finger.Drag("List", Vec2{0, 300});
  EXPECT_NEAR(stage.Scrolled(), 0, 0.01);
}

TEST(ScrollViewTest, ListsGrowFromTheirStart) {
  Stage stage;
  auto& list = Instantiate(TemplateFrom<ScrollView>(R"({ "name": "List", "rect": [0, 0, 400, 500],
    "ScrollView": {}, "children": [ { "name": "Content", "rect": "fill",
      "Column": {}, "ContentFitter": { "vertical": "Preferred" } } ] })"),
                           stage.root);
  // The rows come after the list was made and stretch the content to 20 * 100 = 2000. It has to
  // grow away from its start, or the position would not stay at 1.
  for (int i = 0; i < 20; ++i) Stage::Box("Row", list.Content()->GetObject(), {400, 100});
  stage.Frame();
  EXPECT_EQ(list.Content()->Height(), 2000);
  EXPECT_EQ(list.NormalizedPosition().y, 1);
}

TEST(ScrollViewTest, ABarShowsAndMovesTheContent) {
  Stage stage;
  Object& object = Stage::Plated("List", stage.root, {400, 500});
  Object& content = Stage::Box("Content", object, {400, 1000});
  Object& bar = Stage::Plated("Bar", stage.root, {20, 500}, {300, 0});
  Object& handle = Stage::Box("Handle", bar, {0, 0});
  bar.Add<Scrollbar>().SetHandle(handle.GetRect());
  // The view is wired while inactive, so that it has its content and its bar by the time it
  // starts.
  object.SetActive(false);
  auto& view = object.Add<ScrollView>();
  view.SetContent(content.GetRect());
  view.SetVerticalBar(*bar.Get<Scrollbar>());
  object.SetActive(true);
  view.SetNormalizedPosition({0, 1});
  stage.Frame();
  // A window of 500 shows half of 1000, so the handle takes half of the bar; at the top it reaches
  // from 0.5 to 1.
  EXPECT_EQ(handle.GetRect().AnchorMin().y, 0.5f);
  stage.finger.Press("Handle");
  stage.finger.MoveBy({0, -125});
  // The handle is 250 long and has 250 left to travel, so 125 is half the way. Its lower anchor
  // then becomes 0.5 * (1 - 0.5) = 0.25.
  EXPECT_FLOAT_EQ(view.NormalizedPosition().y, 0.5f);
  stage.Frame();
  EXPECT_FLOAT_EQ(handle.GetRect().AnchorMin().y, 0.25f);
}

/// Three pages in a window 400 wide.
struct PageStage : Stage {
  Object& object = Plated("Pager", root, {400, 500});
  Object& content = Box("Content", object, {});
  PageScrollView* view = nullptr;
  std::vector<std::string> story;

  PageStage() {
    // Pages and listeners are in place before the pager becomes active, so what it tells while
    // starting lands in the story too.
    object.SetActive(false);
    view = &object.Add<PageScrollView>();
    view->SetContent(content.GetRect());
    for (const char* name : {"A", "B", "C"}) Box(name, content, {});
    const auto note = [this](const char* what) {
      // Only the pointer to the text is kept, so what is passed to note has to outlive the view,
      // as string literals do.
      return [this, what](int page) { story.push_back(what + std::to_string(page)); };
    };
    view->changeStarted.Add(view, [this] { story.push_back("start"); });
    view->pageChanged.Add(view, note("page "));
    view->changeEnded.Add(view, note("end "));
    object.SetActive(true);
    Frame();
  }
  using Story = std::vector<std::string>;
  // Hands the story over and leaves it empty, so the next check sees only what has come since.
  Story Told() { return std::exchange(story, {}); }
  /// Where a page is seen, from the middle of the window, in pages.
  float Seen(const char* name) {
    const Rect& page = world.FindByName(name)->GetRect();
    // The centre of the box is used, so the pivot of a page doesn't matter: 0 is the middle of the
    // window and 1 is 400 units to its right.
    const Vec3 middle = page.ToWorld(Vec3(page.LocalBox().Center()));
    return object.GetRect().ToLocal(middle).x / 400;
  }
};

TEST(PageScrollViewTest, TellsOfEachChangeOnce) {
  PageStage stage;
  EXPECT_EQ(stage.view->PageCount(), 3);
  stage.view->GoToPage(0);
  stage.Run(0.4);
  // The story has not been emptied since the pager started, so its start and the call for page 0
  // tell of one change between them.
  EXPECT_EQ(stage.Told(), (PageStage::Story{"start", "page 0", "end 0"}));
  stage.view->GoToPage(0);
  stage.view->PreviousPage();
  stage.Run(0.4);
  // Page 0 is shown already, and without wrapping there is none before it.
  EXPECT_EQ(stage.Told(), PageStage::Story());

  stage.view->GoToPage(2);
  stage.Run(0.1);
  EXPECT_GT(stage.Seen("C"), 0);
  // The new page is told when the change begins, its end only on arrival. EndChange makes it
  // arrive at once, without a frame.
  EXPECT_EQ(stage.Told(), (PageStage::Story{"start", "page 2"}));
  stage.view->EndChange();
  EXPECT_EQ(stage.Seen("C"), 0);
  EXPECT_EQ(stage.Told(), (PageStage::Story{"end 2"}));
}

TEST(PageScrollViewTest, AWayOfSeveralPagesShowsNoneOfThoseBetween) {
  PageStage stage;
  stage.view->GoToPage(2);
  for (int frame = 0; frame < 15; ++frame) {
    stage.Frame();
    EXPECT_NEAR(stage.Seen("C") - stage.Seen("A"), 1, 0.01f) << "side by side";
    // B has to stay at least a page away from the middle, outside the window, while A and C pass.
    // On arrival it is back in its own place, at -1.
    EXPECT_GE(std::abs(stage.Seen("B")), 1);
  }
  stage.Run(0.2);
  EXPECT_EQ(stage.Seen("C"), 0);
  EXPECT_EQ(stage.Seen("B"), -1);
}

TEST(PageScrollViewTest, WhoeverTurnsElsewhereOnTheWaySeesNoPageReplaced) {
  PageStage stage;
  Stage::Box("D", stage.root, {});
  stage.view->AddPage(*stage.world.FindByName("D"));
  stage.view->GoToPage(2);
  stage.Run(0.07);
  const auto seen = [&] {
    return std::array{stage.Seen("A"), stage.Seen("B"), stage.Seen("C"), stage.Seen("D")};
  };
  // By a tab, and by a finger, the page that is seen most stays where it is.
  const float before = stage.Seen("C");
  // The checks below need C to be the page that is seen most, which it is while less than half a
  // page from the middle.
  ASSERT_LT(std::abs(before), 0.5f);
  stage.view->GoToPage(3);
  stage.Frame();
  EXPECT_NEAR(seen()[3] - seen()[2], 1, 0.01f) << "the next one comes beside it";
  EXPECT_NEAR(seen()[2] - seen()[0], 1, 0.01f) << "and the last one stays there";
  EXPECT_GE(std::abs(seen()[1]), 1);
  stage.view->GoToPage(0);
  stage.Run(0.07);
  stage.finger.Press("Pager");
  const float at = stage.Seen("A");
  stage.finger.MoveBy({20, 0});
  EXPECT_NEAR(stage.Seen("A"), at, 0.3f);
  // Under a finger, A has B beside it again, where a swipe would lead, and no longer a page that
  // was put there for the slide.
  EXPECT_NEAR(stage.Seen("B") - stage.Seen("A"), 1, 0.01f) << "with its own neighbours";
  stage.finger.Release();
  stage.Run(0.4);
  EXPECT_EQ(stage.Seen("A"), 0);
}

TEST(PageScrollViewTest, SwipesSnap) {
  struct Case {
    const char* what;
    Vec2 by;
    bool fling;
    int page;
  };
  // In pages of 400, a swipe of 90 is only 0.225 but turns because it is flung. Let go slowly, 150
  // is 0.375 and falls back, while 280 is 0.7 and goes on.
  const Case cases[] = {{"a short swipe goes on", {-90, 0}, true, 2},
                        {"back", {90, 0}, true, 0},
                        {"slowly and not far: stays", {-150, 0}, false, 1},
                        {"slowly past the middle", {-280, 0}, false, 2},
                        {"never two pages", {-900, 0}, true, 2}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    PageStage stage;
    stage.view->GoToPage(1);
    // Page 1 has to rest in the middle first, as the distances are measured from there.
    stage.view->EndChange();
    if (each.fling) {
      stage.finger.Fling("Pager", each.by);
    } else {
      stage.finger.Drag("Pager", each.by);
      // It goes on from where the finger has left it.
      EXPECT_NEAR(stage.Seen("B"), each.by.x / 400, 0.15f);
    }
    stage.Run(0.5);
    EXPECT_EQ(stage.view->CurrentPage(), each.page);
    EXPECT_EQ(stage.story.back(), "end " + std::to_string(each.page));
    // Three pages lie at 0, 0.5 and 1.
    EXPECT_FLOAT_EQ(stage.view->NormalizedPosition().x, float(each.page) / 2);
  }
}

TEST(PageScrollViewTest, ATabThatTheOtherThumbTapsEndsTheSwipe) {
  PageStage stage;
  stage.finger.Press("Pager");
  for (int i = 0; i < 5; ++i) stage.finger.MoveBy({20, 0});
  // Going to a page takes the drag away from the finger: neither its next 100 to the right nor its
  // release may pull the pager off its way.
  stage.view->GoToPage(2);
  for (int i = 0; i < 5; ++i) stage.finger.MoveBy({20, 0});
  stage.finger.Release();
  stage.Run(0.5);
  EXPECT_EQ(stage.view->CurrentPage(), 2);
  EXPECT_EQ(stage.Seen("C"), 0);
}

TEST(PageScrollViewTest, AFlickCountsHoweverFewFramesItLasts) {
  PageStage stage;
  const Vec2 from = stage.finger.Pixel("Pager");
  const auto touch = [&](Touch::Phase phase, float by) {
    Screen::Of(stage.world).Push(Touch{7, phase, from + Vec2{by, 0}});
  };
  touch(Touch::Phase::Began, 0);
  stage.Frame(0.05);
  // All the moves and the lift fall into one frame. 130 of 400 is less than half a page, so it
  // takes the speed to turn it, and the new page is current before it has slid in.
  for (const float by : {-30.f, -80.f, -130.f}) touch(Touch::Phase::Moved, by);
  touch(Touch::Phase::Ended, -130);
  stage.Frame(0.05);
  EXPECT_EQ(stage.view->CurrentPage(), 1);
}

TEST(PageScrollViewTest, ANotchOfTheWheelIsAPage) {
  PageStage stage;
  const auto turn = [&](Vec2 steps) {
    Screen::Of(stage.world).Push(Wheel{stage.finger.Pixel("Pager"), steps});
    stage.Frame();
  };
  turn({0, -1});
  // This notch is swallowed by the slide of the first, so the pager ends at B and not at C.
  turn({0, -1});  // while it slides
  stage.Run(0.5);
  EXPECT_EQ(stage.Seen("B"), 0);
  // Sideways, positive steps lead forward, and halves add up even across a pause: the first leaves
  // B in place, the second completes the turn.
  turn({0.5, 0});
  stage.Run(0.5);
  EXPECT_EQ(stage.Seen("B"), 0);
  turn({0.5, 0});
  stage.Run(0.5);
  EXPECT_EQ(stage.Seen("C"), 0);
  turn({0, 1});
  stage.Run(0.5);
  EXPECT_EQ(stage.Seen("B"), 0);
}

TEST(PageScrollViewTest, PagesComeAndGo) {
  PageStage stage;
  stage.view->GoToPage(2);
  stage.view->EndChange();
  stage.view->AddPage(Stage::Box("D", stage.root, {}));
  EXPECT_EQ(stage.Seen("D"), 1);
  // The removed page is handed back, and destroying it is up to the caller. C moves from index 2
  // to 1 and stays in view.
  stage.view->RemovePage(0).Destroy();
  EXPECT_EQ(stage.view->CurrentPage(), 1);
  EXPECT_EQ(stage.Seen("C"), 0);
  stage.object.GetRect().SetSizeDelta({800, 500});
  stage.Frame();
  EXPECT_EQ(stage.Seen("C"), 0);
  // The pages are 800 wide now while Seen still divides by 400, so the next one is at 2.
  EXPECT_EQ(stage.Seen("D"), 2);
  // What is seen stays in view; where it has gone, the next takes its place.
  Object &b = *stage.world.FindByName("B"), &c = *stage.world.FindByName("C");
  Object& d = *stage.world.FindByName("D");
  stage.view->SetPages({&d, &c, &b});
  EXPECT_EQ(stage.view->CurrentPage(), 1);
  EXPECT_EQ(stage.Seen("C"), 0);
  // C was at index 1 and is missing from the new list, so B, now at that index, comes into view.
  stage.view->SetPages({&d, &b});
  EXPECT_EQ(stage.Seen("B"), 0);
  stage.view->DestroyPages();
  EXPECT_EQ(stage.view->PageCount(), 0);
  // Without pages there is nowhere to go; these calls only have to return without failing.
  stage.view->NextPage();
  stage.finger.Fling("Pager", {300, 0});
  stage.Run(0.5);
}

TEST(PageScrollViewTest, WrapsAround) {
  PageStage stage;
  stage.view->SetWrapsAround(true);
  std::string moved;
  stage.view->pageMoved.Add(stage.view, [&](Object* page) { moved += page->Name(); });
  // After C comes A again, so four turns from page 0 lead to 1, 2, 0 and 1.
  for (int i = 0; i < 4; ++i) {
    stage.view->NextPage();
    stage.Run(0.4);
  }
  EXPECT_EQ(stage.view->CurrentPage(), 1);
  EXPECT_EQ(stage.Seen("B"), 0);
  EXPECT_EQ(stage.Seen("A"), -1);
  EXPECT_EQ(stage.Seen("C"), 1);
  // To have a neighbour on either side, three pages need one carried round for each turn: C on the
  // way to B, A on the way to C, then B, then C again.
  EXPECT_EQ(moved, "CABC");
  stage.view->GoToPage(0);
  stage.Run(0.4);
  // Swiping back from the first page leads to the last.
  stage.finger.Fling("Pager", {200, 0});
  stage.Run(0.4);
  EXPECT_EQ(stage.view->CurrentPage(), 2);
  EXPECT_EQ(stage.Seen("C"), 0);
}
}  // namespace
