/*
 * Checks which parts of a layer are still drawn once something solid lies in front. A test records
 * a backdrop and what covers it into a canvas, the batch turns that into graphics, and the strokes
 * plan how to draw them; nothing is rendered. TimesDrawn then reads the finished plan and counts
 * how often one pixel is reached. Graphics are numbered from back to front, and masks get no
 * number.
 */
#include "engine/draw/Material.h"
#include "engine/draw/Strokes.h"
#include "engine/draw/Texture.h"

namespace {
/// Something lies over a backdrop that fills a screen of 540 x 1080.
struct StrokesTest : testing::Test {
  static constexpr Box Screen{0, 0, 540, 1080}, Middle{70, 140, 400, 800};

  static std::shared_ptr<Mesh> Shape(Box box) {
    auto mesh = std::make_shared<Mesh>();
    const Vec2 corners[] = {
        box.Position(), {box.x, box.Top()}, {box.Right(), box.Top()}, {box.Right(), box.y}};
    mesh->AddShape(corners, {});
    return mesh;
  }
  /// 400 x 800 pixels, solid except for `hole`, which counts from the top.
  static std::shared_ptr<Mesh> Picture(Box box, Box hole = {}, uint8_t alphaInHole = 0) {
    Pixels pixels(400, 800);
    std::ranges::fill(pixels.bytes, 255);
    for (int y = int(hole.y); y < int(hole.Top()); ++y)
      for (int x = int(hole.x); x < int(hole.Right()); ++x) pixels.At(x, y)[3] = alphaInHole;
    auto mesh = std::make_shared<Mesh>();
    mesh->AddPicture(Texture::Create(std::move(pixels), "test"), box, {0, 0, 1, 1});
    return mesh;
  }

  // May run several times in one test on the same members, so each run has to replace the former
  // plan: strokes left over would raise the counts of TimesDrawn.
  void Plan(const std::function<void(Canvas&)>& addInFront) {
    canvas.Begin();
    canvas.Add(Picture(Screen), {});
    addInFront(canvas);
    canvas.End();
    batch.Update(canvas, Screen);
    strokes.BeginFrame(Screen.Size());
    strokes.PlanBehind(batch, {}, plan);
  }
  /// The backdrop is graphic 0.
  int TimesDrawn(size_t graphic, Vec2 pixel) const {
    // A stroke may span the indices of several graphics, so it is found by whether its range holds
    // this graphic's first index. A stroke without windows counts once for any pixel; otherwise
    // each window around the pixel's centre counts, so overlapping windows give 2.
    const uint32_t index = batch.Graphics()[graphic].firstIndex;
    int times = 0;
    for (const Stroke& stroke : plan.strokes) {
      if (index < stroke.firstIndex || index >= stroke.firstIndex + stroke.indexCount) continue;
      times += stroke.windowCount == 0;
      for (const Box& window : strokes.Windows(stroke))
        times += window.Contains(pixel + Vec2{0.5f, 0.5f});
    }
    return times;
  }

  Canvas canvas;
  Batch batch;
  Strokes strokes{{.pixelsPerCall = 5000, .fullSizeBelow = 1.42f}};
  Strokes::Plan plan;
};
}  // namespace

TEST_F(StrokesTest, OnlyWhatIsSolidHidesTheBackdrop) {
  const auto glow = std::make_shared<Material>("Glow"),
             stripes = std::make_shared<Material>("Stripes");
  const struct {
    const char* what;
    bool hides;
    std::function<void(Canvas&)> add;
  } cases[] = {
      {"a shape", true, [](Canvas& c) { c.Add(Shape(Middle), {}); }},
      {"a picture", true, [](Canvas& c) { c.Add(Picture(Middle), {}); }},
      {"a picture with a hole elsewhere", true,
       [](Canvas& c) {
         c.Add(Picture(Middle, {0, 0, 50, 50}), {});
       }},
      {"a pinhole", false,
       [](Canvas& c) {
         c.Add(Picture(Middle, {200, 400, 1, 1}, 240), {});
       }},
      {"a fading shape", false,
       [](Canvas& c) {
         c.Add(Shape(Middle), {}, {1, 1, 1, 0.99f});
       }},
      {"a fading picture", false,
       [](Canvas& c) {
         c.Add(Picture(Middle), {}, {1, 1, 1, 0.99f});
       }},
      {"a glow", false, [&](Canvas& c) { c.Add(Picture(Middle), {}, {}, glow); }},
      {"a program of its own", false, [&](Canvas& c) { c.Add(Shape(Middle), {}, {}, stripes); }},
      {"a clipped shape", false,
       [](Canvas& c) {
         c.PushClip({0, 0, 540, 539});
         c.Add(Shape(Middle), {});
         c.PopClip();
       }},
      {"a masked shape", false,
       [](Canvas& c) {
         c.PushMask(Picture(Middle, {100, 300, 200, 200}), {});
         c.Add(Shape(Middle), {});
         c.PopClip();
       }},
  };
  for (const auto& [what, hides, add] : cases) {
    Plan(add);
    // The pixel's centre (270.5, 539.5) lies 200.5 from the left of Middle and 400.5 below its top
    // at 940, which is column 200, row 400: just the pinhole. It is also half a unit above the
    // clip's edge at 539 and inside the mask's hole.
    EXPECT_EQ(TimesDrawn(0, {270, 539}), hides ? 0 : 1) << what;
  }
}

TEST_F(StrokesTest, BehindAMaskTheSolidHidesOnlyWhatIsSeenThroughItToo) {
  Plan([](Canvas& c) {
    c.PushMask(Picture(Middle), {});
    c.Add(Picture(Screen), {});
    c.PushMask(Picture(Middle, {100, 300, 200, 200}), {});
    c.Add(Picture(Middle), {});
    c.PopClip();
    c.Add(Shape(Middle), {});
    c.PopClip();
    c.PushMask(Picture(Middle), {});
    c.Add(Shape(Middle), {});
    c.PopClip();
  });
  // Graphic 3 hides 1 and 2, since what is seen through both masks is also seen through the outer
  // one. Graphic 4 stands behind a mask of its own and hides nothing below it, even though that
  // mask has the same picture.
  const int expected[] = {1, 0, 0, 1, 1};
  for (size_t i = 0; i < std::size(expected); ++i)
    EXPECT_EQ(TimesDrawn(i, {270, 539}), expected[i]) << i;
}

TEST_F(StrokesTest, TheBackdropIsDrawnOnceWhereverItShows) {
  for (const float turn : {0.f, 0.3f, 2.f}) {
    for (const bool isPicture : {false, true}) {
      const Box box{-200, -300, 400, 600};
      const Affine place = Affine::Move({273.3f, 520.6f}) * Affine::Turn(turn);
      Plan([&](Canvas& c) { c.Add(isPicture ? Picture(box) : Shape(box), place); });
      int wrong = 0;
      for (float y = 0; y < Screen.height; y += 2) {
        for (float x = 0; x < Screen.width; x += 2) {
          // Back in the box's own coordinates its edges are straight, at 200 and 300 from the
          // middle, however it is turned. The backdrop must already be there 0.4 inside them, so
          // no gap opens along a slanted edge.
          const Vec2 in = place.Inverse() * Vec2{x + 0.5f, y + 0.5f};
          const bool shows = std::abs(in.x) > 199.6f || std::abs(in.y) > 299.6f;
          wrong += shows && TimesDrawn(0, {x, y}) != 1;
        }
      }
      EXPECT_EQ(wrong, 0) << turn << isPicture;
      // Without this, a plan that never hides anything would pass too.
      EXPECT_EQ(TimesDrawn(0, {273, 520}), 0) << turn << isPicture;
    }
  }
}

TEST_F(StrokesTest, WhatIsWhollyHiddenOrClearIsLeftOut) {
  Plan([](Canvas& c) {
    c.Add(Shape({10, 10, 20, 20}), {});
    c.Add(Shape(Screen), {});
    c.Add(Picture(Middle, {0, 0, 400, 500}), {});
  });
  // The screen-wide shape hides graphics 0 and 1, which leaves itself and the picture. The
  // picture's 500 clear rows reach from its top at 940 down to 440, so y = 800 is left out and y =
  // 439 is the first solid row.
  EXPECT_EQ(plan.strokes.size(), 2u);
  EXPECT_EQ(TimesDrawn(3, {270, 800}), 0);
  EXPECT_EQ(TimesDrawn(3, {270, 439}), 1);
}
