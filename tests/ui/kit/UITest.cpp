/*
 * Checks the UI helpers on a small stage: a countdown, keeping a rect on the screen, scrolling to
 * a row, finding the outermost canvas and comparing with a tolerance. The countdown and the
 * scrolling are tasks that a component runs, so frames have to pass before their outcome can be
 * read.
 */
#include "engine/ui/Camera.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "tests/ui/kit/KitStage.h"
#include "ui/kit/UI.h"

namespace {
TEST(UITest, ACountdownShowsTheCeilingFirstAndThenTheNearestSecond) {
  KitStage stage;
  // The countdown must go on while the game's time stands still.
  stage.world.SetTimeScale(0);
  Text& text = stage.Make<Text>(R"({ "Text": {} })");
  const TaskHandle countdown = text.Run(UI::TimerTickDownTask(text, 2.5f));
  std::string shown = text.GetText();
  // Ten frames of 0.25 use up the 2.5 seconds. The limit on the length ends the loop if the task
  // never does.
  while (countdown.Running() && shown.size() < 20) {
    stage.Frame(0.25);
    shown += text.GetText();
  }
  EXPECT_EQ(shown, "32222111000");  // 2.5, 1.5 and 0.5 go to the even number
}

TEST(UITest, WhatWouldLeaveTheScreenIsMovedBack) {
  KitStage stage;
  auto& camera = Object::Create("Camera").Add<Camera>();
  auto& canvas = *stage.root.Get<UiRoot>();
  canvas.SetCamera(camera);
  Rect& tip = Stage::Box("Tip", stage.root, {200, 100}).GetRect();
  const auto place = [&](Vec3 wanted) {
    UI::ConstrainRectTransformToViewport(tip, wanted, &canvas, 7);
    return tip.WorldPosition();
  };
  const Vec3 middle = canvas.GetRect().WorldPosition();
  // What already fits comes back unchanged, z included.
  EXPECT_EQ(place(middle), middle);
  const float right = canvas.GetRect().WorldCorners()[2].x,
              top = canvas.GetRect().WorldCorners()[2].y;
  // The tip is 200 x 100 and its middle is wanted in the corner, so it moves back by half its
  // size, 100 and 50. Here the last argument becomes its z.
  const Vec3 inside = place({right, top, middle.z});
  EXPECT_NEAR(inside.x, right - 100, 0.1);
  EXPECT_NEAR(inside.y, top - 50, 0.1);
  EXPECT_EQ(inside.z, 7);
  // Without a canvas there are no bounds, and the position is taken as it is.
  UI::ConstrainRectTransformToViewport(tip, {5000, 0}, nullptr, 7);
  EXPECT_EQ(tip.WorldPosition(), Vec3(5000, 0));
}

TEST(UITest, ScrollsJustFarEnough) {
  KitStage stage;
  ScrollView& list = stage.Make<ScrollView>(R"({ "rect": { "size": [400, 500] },
    "ScrollView": { "content": "@Rows" }, "children": [
      { "name": "Rows", "rect": { "at": "top", "size": [400, 2000] }, "children": [
        { "name": "Near", "rect": [0, 0, 400, 100] },
        { "name": "Far", "rect": [0, 900, 400, 100] } ] } ] })");
  stage.Frame();
  int arrived = 0;
  // Going to "Far" lines up the lower edges, going back to "Near" the upper ones. The second "Far"
  // has no way to go, but its callback has to come as well.
  for (const char* row : {"Far", "Far", "Near"}) {
    list.Run(UI::ScrollToTargetTask(list, stage.Place(row), [&] { ++arrived; }));
    stage.Run(0.5);
    const bool isLow = row == std::string("Far");
    const size_t corner = isLow ? 0 : 1;
    EXPECT_NEAR(stage.Place(row).WorldCorners()[corner].y, list.GetRect().WorldCorners()[corner].y,
                0.1);
  }
  EXPECT_EQ(arrived, 3);
}

TEST(UITest, TheTopmostCanvasIsTheOutermost) {
  KitStage stage;
  Object& page = Stage::Box("Page", stage.root, {});
  page.Add<UiRoot>();
  EXPECT_EQ(UI::GetTopmostCanvas(Stage::Box("Label", page, {}).GetRect()),
            stage.root.Get<UiRoot>());
  EXPECT_EQ(UI::GetTopmostCanvas(Object::Create("Service").GetRect()), nullptr);
  // The tolerance is inclusive: a difference of exactly 0.5 still counts as equal.
  EXPECT_TRUE(Math::Approximately(1.5f, 1, 0.5f));
  EXPECT_FALSE(Math::Approximately(1.6f, 1, 0.5f));
}
}  // namespace
