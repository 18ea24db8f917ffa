/*
 * Runs tweens and sequences on a small tree of objects, a screen with a badge below it, and checks
 * values, callbacks and lifetimes after steps of known length. Tweens start by themselves when
 * built, so most tests only build them, step the world and read the badge or the diary of Shop.
 * One long step must give the same as many short ones, with the calls in the same order and at the
 * same values. The later tests cover sequences, tasks that wait for a tween, paths, and punches
 * and shakes.
 */
#include "engine/Log.h"
#include "engine/motion/Tween.h"
#include "engine/scene/World.h"

namespace {
/// A screen with a badge that moves and a diary of what it was told.
class Shop : public Component {
 public:
  std::string diary;
  int coins = 0;
  float fill = 0;

  void Ding() { diary += "ding "; }
  void Close() { diary += "closed "; }
  std::function<void()> Note(std::string text) {
    return [this, text] { diary += text + " "; };
  }
  std::string Read() { return std::exchange(diary, ""); }

  Task FadeAway(Tween tween) {
    // Waiting ends however the tween does, even if its target is destroyed; only the callbacks are
    // left out then.
    co_await tween;
    diary += "went on ";
  }
};

class TweenTest : public testing::Test {
 protected:
  void Steps(int count, Seconds delta = 0.1) {
    while (count-- > 0) world.Step(delta);
  }
  float X() const { return badge.AnchoredPosition().x; }

  // The world has to come first, as the members below create their objects in it while the fixture
  // is being built.
  World world;
  Object& screen = Object::Create("shop");
  Shop& shop = screen.Add<Shop>();
  Object& badgeObject = Object::Create("badge", &screen);
  Rect& badge = badgeObject.GetRect();
};

TEST_F(TweenTest, StartsByItselfAndReadsItsStartWhenItBegins) {
  badge.SetAnchoredPosition({5, 0});
  MoveTo(badge, {20, 8}, 1).Ease(Ease::Linear).Delay(0.5);
  // Moved during the delay, so this is the start that counts: halfway from 10 to 20 is 15, and
  // from 0 to 8 is 4.
  badge.SetAnchoredPosition({10, 0});
  Steps(5);
  badge.SetAnchoredPosition({0, 0});  // in the very step in which the delay is over it has begun
  Steps(5);
  EXPECT_NEAR(X(), 15, 1e-3);
  EXPECT_NEAR(badge.AnchoredPosition().y, 4, 1e-3);
  Steps(5);
  EXPECT_EQ(badge.AnchoredPosition(), (Vec2{20, 8}));
  badge.SetAnchoredPosition({1, 1});
  Steps(2);
  EXPECT_EQ(X(), 1) << "it still holds the value after its end";
}

TEST_F(TweenTest, FromAppliesWhenBuiltAndRelativeCountsFromTheStart) {
  badge.SetAnchoredPosition({10, 3});
  // Only x is written, to 10 + 5 = 15. That y can be set to 7 meanwhile and stay there shows that
  // the other axis is left alone.
  MoveTo(badge, {5, 0}, 1).Relative().Along(Axis::Horizontal).Ease(Ease::Linear);
  // From sets the scale right away, so nothing is seen at full size during the delay. Half a
  // second after it, the scale is 0.2 + 0.8 / 2 = 0.6.
  const Tween grow = ScaleTo(badge, 1, 1).From(0.2f).Ease(Ease::Linear).Delay(1);
  EXPECT_FLOAT_EQ(badge.Scale().y, 0.2f);
  badge.SetAnchoredPosition({10, 7});
  Steps(10);
  EXPECT_EQ(badge.AnchoredPosition(), (Vec2{15, 7}));
  EXPECT_FLOAT_EQ(badge.Scale().x, 0.2f);
  Steps(5);
  EXPECT_NEAR(badge.Scale().x, 0.6f, 1e-3);
  EXPECT_TRUE(grow.Running());

  Rect& bar = screen.GetRect();
  // Only the height starts from 0; the width keeps its 1.
  ScaleTo(bar, 1, 1).From(0.f).Along(Axis::Vertical).Ease(Ease::Linear);
  EXPECT_EQ(bar.Scale(), Vec3(1, 0, 1));
  Steps(5);
  EXPECT_NEAR(bar.Scale().y, 0.5, 1e-3);
  EXPECT_EQ(bar.Scale().x, 1);
}

TEST_F(TweenTest, RotationGoesTheShortWayOrAllTheTurns) {
  badge.SetRotation({0, 0, 350});
  // From 350 to 10 the short way is 20 degrees forwards, through 360, and not 340 back.
  RotateTo(badge, 10, 1).Ease(Ease::Linear);
  Steps(5);
  EXPECT_NEAR(badge.Rotation().z, 360, 1e-2);
  Steps(5);
  badge.SetRotation({});
  // SpinTo doesn't shorten the way: -1080 is three full turns, so half the time makes -540.
  SpinTo(badge, -1080, 1).Ease(Ease::Linear);
  Steps(5);
  EXPECT_NEAR(badge.Rotation().z, -540, 1e-2);
}

TEST_F(TweenTest, LoopsRestartOrTurnBackAndNothingIsLostInALongFrame) {
  struct Case {
    int loops;
    Loop kind;
    Seconds time;
    float x;
    bool running;
  };
  // A yoyo of two rounds ends where it began, one of three at the target. After 1001.5 s the
  // endless yoyo is in a round that goes back, and halfway through it.
  for (const Case& c :
       {Case{2, Loop::Yoyo, 1.25, 7.5, true}, Case{2, Loop::Yoyo, 2, 0, false},
        Case{3, Loop::Yoyo, 9, 10, false}, Case{3, Loop::Restart, 2.5, 5, true},
        Case{3, Loop::Restart, 3, 10, false}, Case{Forever, Loop::Yoyo, 1001.5, 5, true},
        Case{Forever, Loop::Restart, 700.25, 2.5, true}}) {
    badge.SetAnchoredPosition({});
    const Tween tween = MoveTo(badge, {10, 0}, 1).Ease(Ease::Linear).Loops(c.loops, c.kind);
    // The whole time goes by in a single step, so rounds that fit into it must all be counted.
    world.Step(c.time);
    EXPECT_NEAR(X(), c.x, 1e-3) << c.loops << " loops after " << c.time;
    EXPECT_EQ(tween.Running(), c.running) << c.loops << " loops after " << c.time;
    // Endless ones would otherwise go on writing the badge's position during the next case.
    StopTweens(badge);
  }
}

TEST_F(TweenTest, AnyValueByMembersLambdasOrField) {
  // This is 2 to the power of 24; a float can't hold the next odd numbers. Halfway to the target
  // is 16'777'217.5, which is rounded to the even 16'777'218.
  shop.coins = 16'777'216;  // past what a float can count
  Animate(&shop, &Shop::coins, 16'777'219, 1).Ease(Ease::Linear);
  Animate(
      &shop, [&] { return shop.fill; }, [&](float v) { shop.fill = v; }, 2, 1)
      .Ease(Ease::Linear);
  Steps(5);
  EXPECT_EQ(shop.coins, 16'777'218) << "one and a half: halves go to the even number";
  EXPECT_NEAR(shop.fill, 1, 1e-4);
  Steps(5);
  EXPECT_EQ(shop.coins, 16'777'219);
}

TEST_F(TweenTest, CallbacksTellStepsCompletionAndTheEndEitherWay) {
  // Two steps long. The order at the end is step, then completion, then end; stopping leaves out
  // completion, and a second Stop does nothing.
  const auto move = [&] {
    return MoveTo(badge, {1, 0}, 0.2)
        .OnStep(&shop, shop.Note("step"))
        .OnComplete(&shop, &Shop::Ding)
        .OnEnd(&shop, &Shop::Close);
  };
  move();
  Steps(3);
  EXPECT_EQ(shop.Read(), "step step ding closed ");
  const Tween stopped = move();
  Steps(1);
  stopped.Stop();
  stopped.Stop();
  EXPECT_EQ(shop.Read(), "step closed ");
  // Complete does all of it within the call, without the world being stepped.
  move().Complete();
  EXPECT_EQ(shop.Read(), "step ding closed ");
  EXPECT_EQ(X(), 1);
}

TEST_F(TweenTest, EndsUncalledWithItsTargetOrItsOwner) {
  Object& guest = Object::Create("guest");
  Shop& other = guest.Add<Shop>();
  const Tween byTarget = MoveTo(badge, {1, 0}, 1).OnEnd(&shop, &Shop::Close);
  // The target of this one lives on; it ends because its owner, set with By, is destroyed.
  const Tween byOwner = ScaleTo(screen.GetRect(), 2, 1).By(&other).OnEnd(&shop, &Shop::Close);
  shop.Run(shop.FadeAway(byTarget));
  badgeObject.Destroy();
  guest.Destroy();
  Steps(3);
  EXPECT_FALSE(byTarget.Running());
  EXPECT_FALSE(byOwner.Running());
  // Shop is still there, yet its end callbacks aren't called. Only the task that waited goes on.
  EXPECT_EQ(shop.Read(), "went on ");
}

TEST_F(TweenTest, CallsNobodyInTheLastFrameOfAScreenThatHasEnded) {
  int calls = 0;
  // Shorter than one step, so it would finish in the step below if its listener weren't going away
  // with the screen.
  MoveTo(badge, {1, 0}, 0.05).OnEnd(&badgeObject.Add<Shop>(), [&] { ++calls; });
  screen.SetActive(false);
  screen.Destroy();
  Steps(1);
  EXPECT_EQ(calls, 0);
}

TEST_F(TweenTest, RunsOnWhileInactiveAndUnscaledWhileTheGameStandsStill) {
  screen.SetActive(false);
  // Game time stands still: only the tween marked as unscaled moves, and does so although the
  // screen is inactive.
  world.SetTimeScale(0);
  MoveTo(badge, {10, 0}, 1).Unscaled().Ease(Ease::Linear);
  ScaleTo(badge, 3, 1).Ease(Ease::Linear);
  Steps(5);
  EXPECT_NEAR(X(), 5, 1e-3);
  EXPECT_EQ(badge.Scale().x, 1);
  world.SetTimeScale(2);
  // 0.2 s at double speed is 0.4 s of game time, so the scale is 1 + 2 * 0.4 = 1.8.
  Steps(2);
  EXPECT_NEAR(badge.Scale().x, 1.8, 1e-3);
}

TEST_F(TweenTest, AFailingSetterEndsThatTweenAloneWithOneLine) {
  std::string logged;
  SetLogSink([&](LogLevel, std::string_view line) { logged += std::string(line) + "\n"; });
  // Refers to nothing, so the setter below fails at its first call. The sequence has to go on to
  // the move and the call after it.
  Ref<Rect> gone;
  Sequence(&shop)
      .Append(Animate(
          &shop, [] { return 0.f; }, [=](float) { gone->SetScale(1); }, 1, 0.5))
      .Append(MoveTo(badge, {4, 0}, 0.1))
      .Call(&Shop::Ding);
  Steps(7);
  // The sink writes into a local string, so it has to be taken out before that goes.
  SetLogSink({});
  EXPECT_EQ(std::count(logged.begin(), logged.end(), '\n'), 1) << logged;
  EXPECT_EQ(shop.Read(), "ding ");
  EXPECT_EQ(X(), 4);
}

class SequenceTest : public TweenTest {};

TEST_F(SequenceTest, PartsFollowEachOtherAndCallsFindThingsAsTheyAreThen) {
  // Notes where the badge is at the moment of the call, not at the end of the frame.
  const auto where = [&] { shop.diary += fmt::format("{:.1f} ", X()); };
  // The move takes the first second, the joined scale runs beside it, and the interval ends at 1.5
  // s. There the first call finds 10, and the relative move goes on to 15 at 2.5 s. Calls come by
  // their time and not in the order in which they were added, so the one at 0 is first in the
  // diary.
  Sequence(&shop)
      .Append(MoveTo(badge, {10, 0}, 1).Ease(Ease::Linear))
      .Join(ScaleTo(badge, 2, 0.5))
      .Interval(0.5)
      .Call(where)
      .Append(MoveTo(badge, {5, 0}, 1).Relative().Ease(Ease::Linear))
      .CallAt(0.25, where)
      .Call(where)
      .CallAt(0, where);
  const std::string expected = "0.0 2.5 10.0 15.0 ";
  // The call at 0.25 s falls between two steps and still finds exactly 2.5: the parts are brought
  // to the time of a call before it is made.
  Steps(30);
  EXPECT_EQ(shop.Read(), expected);
  badge.SetAnchoredPosition({});

  // The same in one long frame.
  Sequence(&shop)
      .CallAt(0, where)
      .Append(MoveTo(badge, {10, 0}, 1).Ease(Ease::Linear))
      .CallAt(0.25, where)
      .Interval(0.5)
      .Call(where)
      .Append(MoveTo(badge, {5, 0}, 1).Relative().Ease(Ease::Linear))
      .Call(where);
  // All is over within one step, but each call must find the same value as before.
  world.Step(60);
  EXPECT_EQ(shop.Read(), expected);
}

TEST_F(SequenceTest, WhatACallMovesIsWhereTheNextPartStarts) {
  Sequence(&shop)
      .Interval(0.1)
      .Call([&] {
        // This happens at 0.1 s. The move after it reads its start only then, so in the 0.5 s left
        // of the step it gets from 100 to 50.
        badge.SetAnchoredPosition({100, 0});
      })
      .Append(MoveTo(badge, {0, 0}, 1).Ease(Ease::Linear));
  world.Step(0.6);
  EXPECT_NEAR(X(), 50, 1e-3);
}

TEST_F(SequenceTest, ReturnedFromAFunctionItCanStillGrow) {
  const auto moveToSlot = [&] { return Sequence(&shop).Append(MoveTo(badge, {3, 0}, 0.2)); };
  const Sequence all = moveToSlot().Call(&Shop::Ding);
  // Once it is a part of another sequence, the inner one waits for its turn. It starts at 0.3 s,
  // where the badge is still at 0, and is done at 0.5 s.
  Sequence(&shop).Interval(0.3).Append(all).Call(&Shop::Close);
  Steps(3);
  EXPECT_EQ(X(), 0) << "it still runs by itself";
  Steps(2);
  EXPECT_EQ(shop.Read(), "ding closed ");
}

TEST_F(SequenceTest, LoopsRunAllOfItAgain) {
  badge.SetAnchoredPosition({1, 0});
  const Sequence restart = Sequence(&shop)
                               .Append(MoveTo(badge, {2, 0}, 0.5).Ease(Ease::Linear))
                               .Call(&Shop::Ding)
                               .Interval(0.5)
                               .Loops(3);
  // A quarter of a second into the second round: the move starts from 1 again, not from the 2 it
  // had reached, and is halfway.
  world.Step(1.25);
  EXPECT_NEAR(X(), 1.5, 1e-4);
  world.Step(5);
  EXPECT_EQ(shop.Read(), "ding ding ding ");
  EXPECT_FALSE(restart.Running());

  badge.SetAnchoredPosition({});
  Sequence(&shop)
      .CallAt(0, shop.Note("a"))
      .Append(MoveTo(badge, {10, 0}, 1).Ease(Ease::Linear))
      .CallAt(0.5, shop.Note("b"))
      .CallAt(1, shop.Note("c"))
      .Loops(2, Loop::Yoyo);
  // On the way back the calls come in reverse. The one at the turning point is made once, hence "a
  // b c b a".
  Steps(15);
  EXPECT_NEAR(X(), 5, 1e-3);
  Steps(5);
  EXPECT_EQ(X(), 0);
  EXPECT_EQ(shop.Read(), "a b c b a ");
}

TEST_F(SequenceTest, EndlessOnesInsideEndlessOnes) {
  // From gives each round its own start, so after 7.5 s the badge is halfway through a round.
  const Sequence lap = Sequence(&shop)
                           .Append(MoveTo(badge, {10, 0}, 1).From(Vec2{0, 0}).Ease(Ease::Linear))
                           .Loops(Forever);
  const Sequence all = Sequence(&shop).Insert(0, lap).Loops(Forever);
  world.Step(7.5);
  EXPECT_NEAR(X(), 5, 1e-3);
  // What never ends has no end to jump to, so Complete leaves it running and it has to be stopped.
  all.Complete();
  EXPECT_TRUE(all.Running());
  StopTweens(&shop);
  EXPECT_FALSE(all.Running());
}

TEST_F(SequenceTest, EaseOfTheWhole) {
  Sequence(&shop)
      .Append(MoveTo(badge, {10, 0}, 0.5).Ease(Ease::Linear))
      .Append(MoveTo(badge, {20, 0}, 0.5).Ease(Ease::Linear))
      .Ease(Ease::InQuad);
  // The ease bends the time of the whole: at half time InQuad gives a quarter, 0.25 s, which is
  // the middle of the first part.
  Steps(5);
  EXPECT_NEAR(X(), 5, 1e-3);
  Steps(5);
  EXPECT_EQ(X(), 20);
}

TEST_F(SequenceTest, StoppedTellsAllWhoWaitForAnEndCompletedRunsEveryCall) {
  const auto build = [&] {
    return Sequence(&shop)
        .Append(MoveTo(badge, {1, 0}, 0.1).OnEnd(&shop, shop.Note("moved")))
        .Call(&Shop::Ding)
        .Append(ScaleTo(badge, 2, 0.1).OnEnd(&shop, shop.Note("scaled")))
        .OnComplete(shop.Note("complete"))
        .OnEnd(&Shop::Close);
  };
  build();
  Steps(1);
  EXPECT_EQ(shop.Read(), "moved ding ");
  // The scale hasn't finished and is told of its end, as is the whole. Completion isn't told,
  // since it wasn't reached.
  StopTweens(&shop);
  EXPECT_EQ(shop.Read(), "scaled closed ");
  build();
  // Runs through all parts at once, with their calls in order, and tells completion before the
  // end.
  CompleteTweens(&shop);
  EXPECT_EQ(shop.Read(), "moved ding scaled complete closed ");
  EXPECT_EQ(badge.Scale().x, 2);
}

TEST_F(SequenceTest, CallsMayStopRestartOrAddToTheirOwnSequence) {
  Sequence sequence = Sequence(&shop).Interval(0.1).Call([&] {
    shop.Ding();
    StopTweens(&shop);
  });
  sequence.Append(MoveTo(badge, {9, 0}, 0.1)).Call(shop.Note("too far")).OnEnd(&Shop::Close);
  // The step would cover all of it, but the call stops its own sequence at 0.1 s. What comes later
  // must not run, and the end is still told.
  world.Step(1);
  EXPECT_EQ(shop.Read(), "ding closed ");
  EXPECT_EQ(X(), 0);

  int rounds = 0;
  // The lambda takes the variable by reference, because the sequence that it restarts is assigned
  // to it only after the lambda has been made.
  sequence = Sequence(&shop).Interval(0.1).Call([&] {
    if (++rounds < 3) sequence.Restart();
    // In the third round the sequence grows from inside its last call, so it must not count as
    // finished before the new parts have run.
    if (rounds == 3) sequence.Interval(0.1).Call(&Shop::Ding);
  });
  Steps(10);
  EXPECT_EQ(rounds, 3);
  EXPECT_EQ(shop.Read(), "ding ");
  EXPECT_FALSE(sequence.Running());
}

TEST_F(SequenceTest, FoundByIdOwnerTargetOrBranch) {
  Object& label = Object::Create("label", &badgeObject);
  const auto running = [](const Tween& a, const Tween& b, const Tween& c) {
    return fmt::format("{}{}{}", int(a.Running()), int(b.Running()), int(c.Running()));
  };
  // Builds the three anew, lets act search, and notes who still runs as one digit each: moved,
  // owned, named. Stopping by the screen then reaches all three, so nothing is left for the next
  // search.
  const auto each = [&](auto&& act) {
    const Tween moved = MoveTo(badgeObject.GetOrAdd<Shop>(), {1, 0}, 1).Loops(Forever);
    const Tween owned = Sequence(&shop).Interval(1);
    const Tween named = Sequence(&shop).Interval(1).Id(label.GetRect());
    act();
    const std::string result = running(moved, owned, named);
    StopTweens(screen);
    EXPECT_EQ(running(moved, owned, named), "000");
    return result;
  };
  EXPECT_EQ(each([&] { StopTweens(badge); }), "011");
  EXPECT_EQ(each([&] { StopTweens(badgeObject.GetOrAdd<Shop>()); }), "011")
      << "named by its picture";
  // The third belongs to this shop too, but goes on: with an id of its own it is no longer found
  // by its owner.
  EXPECT_EQ(each([&] { StopTweens(&shop); }), "101");
  EXPECT_EQ(each([&] { StopTweens(label.GetRect()); }), "110");
  // The label is below the badge, but it is only the id of the third tween. The owner of that one
  // sits on the screen, outside this branch.
  EXPECT_EQ(each([&] { StopTweens(badgeObject); }), "011");
  EXPECT_EQ(each([&] { CompleteTweens(screen); }), "100") << "endless ones just go on";
}

TEST_F(SequenceTest, ATaskThatWaitsLosesNoFrameBetweenTwoMoves) {
  struct Walk : Component {
    Task Go(Ref<Rect> what) {
      co_await MoveTo(*what, {10, 0}, 0.2).Ease(Ease::Linear);
      co_await MoveTo(*what, {20, 0}, 0.2).Ease(Ease::Linear);
    }
  };
  Walk& walk = screen.Add<Walk>();
  walk.Run(walk.Go(badge));
  Steps(2);
  EXPECT_EQ(X(), 10);
  // One step after the first move has ended, the second is already halfway. If the task went on a
  // frame late, it would still be at 10.
  Steps(1);
  EXPECT_NEAR(X(), 15, 1e-3);
}

TEST_F(TweenTest, PathsRunAtAnEvenPaceThroughTheirPoints) {
  const Vec3 corner{300, 400};
  // The path starts where the badge is and is 300 + 400 = 700 long. Half of it is 350: all of the
  // first stretch and 50 of the second.
  MoveAlong(badge, Path::Straight({{300, 0}, corner}), 1).Ease(Ease::Linear);
  Steps(5);
  EXPECT_NEAR(badge.WorldPosition().x, 300, 0.1);
  EXPECT_NEAR(badge.WorldPosition().y, 50, 0.1);
  Steps(5);
  EXPECT_EQ(badge.WorldPosition(), corner);

  // The arrow of a played card: bent to the right by half the distance.
  badge.SetWorldPosition({});
  // The end comes first, then the two points that bend the curve. Its middle is at y = -25 * 3 / 4
  // = -18.75, and it arrives along the line from (75, -25) to (100, 0), at 45 degrees.
  MoveAlong(badge, Path::Bezier({{100, 0}, {25, -25}, {75, -25}}), 1)
      .Ease(Ease::Linear)
      .LookAhead();
  Steps(5);
  EXPECT_NEAR(badge.WorldPosition().x, 50, 0.1);
  EXPECT_NEAR(badge.WorldPosition().y, -18.75, 0.1);
  Steps(4);
  EXPECT_NEAR(badge.Rotation().z, 45, 8) << "it arrives upwards";
  Steps(1);
  EXPECT_EQ(badge.WorldPosition(), Vec3(100, 0));

  badge.SetWorldPosition({1, 1});
  // The first point is where the badge already is, so a stretch without length must do no harm.
  MoveAlong(badge, Path::Smooth({{1, 1}, {50, 40}, {100, 1}}), 1).Ease(Ease::Linear);
  Steps(5);
  EXPECT_NEAR((badge.WorldPosition() - Vec3(50, 40)).Length(), 0, 0.5);
}

TEST_F(TweenTest, WhatLooksBackwardsIsTurnedOverNotUpsideDown) {
  badge.SetWorldPosition({});
  // The badge looks along its -x while the path leads to +x. Half a turn within the plane would
  // put it on its head, so y has to keep pointing up.
  MoveAlong(badge, Path::Straight({{100, 0}}), 1).LookAhead(0.1f, {-1, 0, 0});
  Steps(1);
  EXPECT_NEAR(badge.ToWorld().x.x, -1, 1e-4);
  EXPECT_NEAR(badge.ToWorld().y.y, 1, 1e-4);
}

TEST_F(TweenTest, PunchesAndShakesComeToRestWhereTheyBegan) {
  badge.SetAnchoredPosition({7, 7});
  PunchScale(badge, {0.4f, 0.4f}, 0.5);
  // Only y is given a strength, so x must not move at all, not even by rounding.
  ShakeMove(badge, {0, 10, 0}, 0.5, {.jolts = 30});
  float highest = 0, widest = 0, shaken = 0;
  for (int i = 0; i < 50; ++i) {
    world.Step(0.01);
    highest = std::max(highest, badge.Scale().x);
    widest = std::max(widest, std::abs(X() - 7));
    shaken = std::max(shaken, std::abs(badge.AnchoredPosition().y - 7));
  }
  EXPECT_GT(highest, 1.25f);
  EXPECT_LE(highest, 1.4f);
  EXPECT_EQ(widest, 0);
  EXPECT_GT(shaken, 4);
  EXPECT_LE(shaken, 10.01f);  // rounded on the way there and back
  EXPECT_EQ(badge.Scale().x, 1);
  EXPECT_EQ(badge.AnchoredPosition(), (Vec2{7, 7}));
}

TEST_F(TweenTest, OfPunchesInQuickSuccessionEachSwingsAboutTheSamePlace) {
  for (int i = 0; i < 5; ++i) {
    // Each lasts 0.25 s but the next comes after 0.07 s, in the middle of the swing. If it took
    // the scale of that moment for its place of rest, the badge would not come back to exactly 1.
    PunchScale(badge, {0.4f, 0.4f}, 0.25);
    ShakeMove(badge, {10, 10, 0}, 0.25);
    for (int step = 0; step < 7; ++step) world.Step(0.01);
  }
  world.Step(1);
  EXPECT_EQ(badge.Scale().x, 1);
  EXPECT_EQ(badge.AnchoredPosition(), Vec2{});
}
}  // namespace
