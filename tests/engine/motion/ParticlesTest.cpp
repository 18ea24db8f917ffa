/*
 * Drives particle effects and a trail through a World in steps of fixed length, then judges them
 * by their count, by the bounds of their mesh and by whether their object still lives. The fixture
 * gives each test one effect that emits nothing by itself, so a test adds just the bursts, rate or
 * forces that it is about. Bounds are in the effect's own space, which is why moving its rectangle
 * shows up in them.
 */
#include "engine/Random.h"
#include "engine/draw/Mesh.h"
#include "engine/motion/Particles.h"
#include "engine/motion/Trail.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

namespace {
class ParticlesTest : public testing::Test {
 protected:
  ParticlesTest() {
    // A fixed seed makes random values the same in each run.
    Random::Current().Seed(7);
    sparks.looping = false;
    sparks.rate = 0;
    sparks.life = 1;
    sparks.speed = 0;
    sparks.size = 10;
  }
  void Steps(int count, Seconds delta = 0.1) {
    while (count-- > 0) world.Step(delta);
  }

  World world;
  Object& effect = Object::Create("effect");
  Particles& sparks = effect.Add<Particles>();
};

TEST_F(ParticlesTest, BurstsAndRateAreTheSameAtAnyFrameRate) {
  sparks.bursts = {{0, 5}, {0.5, 3}};
  sparks.rate = 10;
  // A life of 10 outlasts even the single step of 5 s, so the count at the end is of all that were
  // born: 5 + 3 from the bursts and 10 from one second at the rate.
  sparks.life = 10;
  for (const Seconds delta : {0.01, 0.1, 0.4, 5.}) {
    sparks.Clear();
    sparks.Play();
    for (Seconds time = 0; time < 2; time += delta) world.Step(delta);
    EXPECT_NEAR(sparks.Count(), 18, 1) << "at steps of " << delta;
    EXPECT_FALSE(sparks.IsEmitting());
  }
}

TEST_F(ParticlesTest, ThoseThatFlyLiveOutAndThenTheObjectGoes) {
  Particles& glow = Object::Create("glow", &effect).Add<Particles>();
  glow.life = 0.3f;
  Steps(2);
  sparks.bursts = {{0, 4}};
  sparks.stopAction = Particles::StopAction::Destroy;
  sparks.Play();
  Steps(5);
  // Stopping the parent stops the glow below it too, as the check on glow shows.
  sparks.StopEmitting();
  EXPECT_EQ(sparks.Count(), 4);
  EXPECT_FALSE(glow.IsEmitting());
  const Ref<Object> alive = effect;
  // The four were born 0.5 s ago and live for 1 s. Four more steps make 0.9 s, three more 1.2 s,
  // and only with the last of them gone may the object be destroyed.
  Steps(4);
  EXPECT_TRUE(alive);
  Steps(3);
  EXPECT_FALSE(alive);
}

TEST_F(ParticlesTest, AtMostSoManyAndNoneWhileOff) {
  sparks.most = 20;
  sparks.looping = true;
  // Half a second at this rate would make 500, so the limit of 20 is what the count shows.
  sparks.rate = 1000;
  sparks.Play();
  Steps(5);
  EXPECT_EQ(sparks.Count(), 20);
  effect.SetActive(false);
  EXPECT_EQ(sparks.Count(), 0);
}

TEST_F(ParticlesTest, FlyInTheWorldOrMoveAlong) {
  Rect& rect = effect.GetRect();
  for (const bool along : {false, true}) {
    sparks.movesAlong = along;
    rect.SetWorldPosition({});
    sparks.StopAndClear();
    sparks.Emit(1);
    rect.SetWorldPosition({100, 0});
    const float middle = sparks.GetMesh()->Bounds().Center().x;
    // One that flies in the world stays at 0 while the effect goes to 100, so seen from the effect
    // it is at -100.
    EXPECT_NEAR(middle, along ? 0 : -100, 0.01);
  }
  // A fast one leaves an even line.
  sparks.StopAndClear();
  sparks.movesAlong = false;
  sparks.rate = 100;
  sparks.life = 5;
  rect.SetWorldPosition({});
  sparks.Play();
  // The move comes between Play and the step, so the ten born in that step are spread over the
  // way: 100 apart, which makes 900 between the outer centres and 10 for their size.
  rect.SetWorldPosition({1000, 0});
  Steps(1);
  EXPECT_EQ(sparks.Count(), 10);
  EXPECT_NEAR(sparks.GetMesh()->Bounds().width, 900 + 10, 1);
}

TEST_F(ParticlesTest, TheyGrowAndFallAsDrawn) {
  sparks.gravity = {0, -200};
  sparks.sizeOverLife = {{{0, 1, Ease::Linear}, {1, 3, Ease::Linear}}};
  sparks.Emit(1);
  // Half a life: the size is 10 * 2 halfway from 1 to 3, and the fall is 200 * 0.5 * 0.5 / 2 = 25.
  Steps(50, 0.01);
  const Box seen = sparks.GetMesh()->Bounds();
  EXPECT_NEAR(seen.width, 20, 0.1);
  EXPECT_NEAR(seen.Center().y, -25, 1);
}

TEST_F(ParticlesTest, AnEffectAsATemplateWritesIt) {
  Object& made = Instantiate(TemplateFrom(R"({ "Particles": {
      "looping": false, "duration": 0.5, "stopAction": "Destroy", "source": "Ring", "area": [80, 80],
      "rate": 0, "bursts": [[0, 12], [0.1, 3]], "life": [0.4, 0.6], "speed": 200,
      "sizeOverLife": [[0, 1], [1, 0, "InQuad"]], "colorOverLife": [[0, "#FFC93C"], [1, "#F9504A"]] } })"),
                             nullptr);
  const Ref<Particles> burst = made.Get<Particles>();
  // At 0.2 s both bursts are out and the shortest life of 0.4 s isn't over, hence 12 + 3. The last
  // can live until 0.1 + 0.6 = 0.7 s, so at 0.9 s the object is gone.
  Steps(2);
  EXPECT_EQ(burst->Count(), 15);
  EXPECT_EQ(burst->life.high, 0.6f);
  EXPECT_EQ(burst->colorOverLife[1].color, Color::Hex(0xF9504A));
  Steps(7);
  EXPECT_FALSE(burst);
}

TEST(TrailTest, FollowsAndFadesByItself) {
  World world;
  Trail& trail = Object::Create("comet").Add<Trail>();
  trail.time = 0.5;
  trail.startWidth = 10;
  const auto step = [&] {
    // 20 in each step of 0.1 s is 200 a second, so the half second that the trail keeps is 100
    // long.
    trail.GetRect().SetWorldPosition(trail.GetRect().WorldPosition() + Vec3(20, 0));
    world.Step(0.1);
  };
  for (int i = 0; i < 20; ++i) step();
  // Behind it lies the way that it went in half a second; the head is round, and the edge needs a
  // little room to be smooth.
  EXPECT_NEAR(trail.GetMesh()->Bounds().width, 100 + 5 + 1.5, 1);
  EXPECT_NEAR(trail.GetMesh()->Bounds().height, 10 + 3, 0.1);
  trail.emitting = false;
  // After 0.3 s without emitting, part of the last half second is still there; after 0.7 s nothing
  // of it is.
  for (int i = 0; i < 3; ++i) step();
  EXPECT_FALSE(trail.GetMesh()->Empty());
  for (int i = 0; i < 4; ++i) step();
  EXPECT_TRUE(trail.GetMesh()->Empty());
}
}  // namespace
