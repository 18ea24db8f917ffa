/*
 * Samples the easing functions, Curve and SmoothDamp at chosen times and compares them with known
 * numbers. The eases below Flash must run from 0 to 1 without a jump and be found again by their
 * name. All of it is plain calculation, so no world has to be stepped.
 */
#include "engine/motion/Ease.h"

namespace {
TEST(EaseTest, AllFamiliesStartAndEndInPlaceWithoutAJump) {
  // The loop stops short of Flash, which need not end at 1: with a strength of 2 it ends at 0, as
  // the table below has it.
  for (int i = 0; i < int(Ease::Flash); ++i) {
    const Ease ease = Ease(i);
    SCOPED_TRACE(NameOf(ease));
    EXPECT_EQ(Eased(ease, 0), 0);
    EXPECT_EQ(Eased(ease, 1), 1);
    EXPECT_EQ(EaseNamed(NameOf(ease)), ease);
    float last = 0;
    for (int step = 1; step <= 1000; ++step) {
      const float now = Eased(ease, float(step) / 1000);
      EXPECT_NEAR(now, last, 0.06) << "at " << step;
      last = now;
    }
  }
  EXPECT_EQ(EaseNamed("in-out-sine"), Ease::InOutSine);
  EXPECT_EQ(EaseNamed("outback"), Ease::OutBack);
  EXPECT_EQ(EaseNamed("outbacks"), std::nullopt);
}

TEST(EaseTest, KnownPointsOfTheirShapes) {
  struct Case {
    Ease ease;
    float time, value;
    // A strength of 0 stands for the usual one: OutBack is then at 1.0877 at half time, while 1e-6
    // leaves the bare 1 - 0.5 * 0.5 * 0.5 = 0.875.
    float strength = 0, period = 0;
  };
  for (const Case& c :
       {Case{Ease::InQuad, 0.5f, 0.25f}, Case{Ease::OutQuad, 0.5f, 0.75f},
        Case{Ease::InOutCubic, 0.25f, 0.0625f}, Case{Ease::OutBounce, 1 / 2.75f, 1},
        Case{Ease::OutBounce, 2 / 2.75f, 1}, Case{Ease::OutBack, 0.5f, 1.0877f},
        Case{Ease::OutBack, 0.5f, 0.875f, 1e-6f}, Case{Ease::OutElastic, 0.5f, 0.96875f, 1, 0.5f},
        Case{Ease::Flash, 0.5f, 1, 2}, Case{Ease::Flash, 1, 0, 2}, Case{Ease::Flash, 1, 1, 3},
        Case{Ease::Flash, 0.5f, 0.5f, 3}, Case{Ease::Hold, 0.99f, 0}}) {
    EXPECT_NEAR(Eased(c.ease, c.time, c.strength, c.period), c.value, 2e-3)
        << NameOf(c.ease) << " at " << c.time;
  }
}

TEST(EaseTest, CurvesHoldTheirEndsAndJumpWhereTwoKeysMeet) {
  // An ease belongs to the key at which its stretch ends: Linear gives 2 at 0.3, and Hold keeps
  // the 5 until 1 is reached. Of the two keys at 0.4 the later one counts.
  const Curve curve{{{0.2f, 1}, {0.4f, 3, Ease::Linear}, {0.4f, 5}, {1, 0, Ease::Hold}}};
  const std::pair<float, float> expected[] = {{0, 1},    {0.3f, 2}, {0.4f, 5},
                                              {0.9f, 5}, {1, 0},    {2, 0}};
  for (const auto& [time, value] : expected) EXPECT_NEAR(curve.At(time), value, 1e-5) << time;
}

TEST(EaseTest, SmoothDampArrivesWithoutSwingingAtAnyFrameRate) {
  for (const Seconds delta : {0.005, 0.016, 0.1, 2.}) {
    float now = 0, velocity = 0, last = 0;
    for (Seconds time = 0; time < 3; time += delta) {
      now = SmoothDamp(now, 100, velocity, 0.3, delta);
      EXPECT_GE(now, last);
      EXPECT_LE(now, 100);
      last = now;
    }
    EXPECT_NEAR(now, 100, 0.01) << delta;
  }
  float velocity = 0;
  float now = 0;
  // At no more than 50 a second, a hundred steps of 0.01 s can cover 50; the lower bound leaves
  // room for getting up to speed.
  for (int i = 0; i < 100; ++i) now = SmoothDamp(now, 1000, velocity, 0.1, 0.01, 50);
  EXPECT_LE(now, 51);
  EXPECT_GT(now, 40);
}
}  // namespace
