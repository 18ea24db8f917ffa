/*
 * Pins down the order in which a World calls the hooks of components, and what holds when a hook
 * changes the scene while it is being walked. Witness components note their hooks in the shared
 * list seen; Seen() hands that list over and empties it, so an expectation covers what happened
 * since the last call. Objects made by the static Object::Create land in the fixture's world,
 * whose time moves when a test calls Step. Later tests cover handles, event subscriptions and
 * rects, which follow the same lifetimes.
 */
#include "engine/Log.h"
#include "engine/scene/Event.h"
#include "engine/scene/World.h"

namespace {
using testing::ElementsAre;

std::vector<std::string> seen;

/// Writes down every hook as "name:Hook"; a test may add something to do in one of them.
class Witness : public Component {
 public:
  std::function<void(std::string_view hook)> then;

  void Created() override { Note("Created"); }
  void Enabled() override { Note("Enabled"); }
  void Started() override { Note("Started"); }
  void EachFrame() override { Note("EachFrame"); }
  void AfterFrame() override { Note("AfterFrame"); }
  void Disabled() override { Note("Disabled"); }
  void Destroyed() override { Note("Destroyed"); }
  void RectChanged() override { Note("RectChanged"); }

 private:
  // Notes first and acts second, so whatever the action sets off stands behind this hook in the
  // list.
  void Note(std::string_view hook) {
    seen.push_back(fmt::format("{}:{}", GetObject().Name(), hook));
    if (then) then(hook);
  }
};

// A bare call, with the result dropped, clears away the notes of a test's set-up.
std::vector<std::string> Seen() {
  return std::exchange(seen, {});
}

class SceneTest : public testing::Test {
 protected:
  void SetUp() override {
    seen.clear();
    SetLogSink([this](LogLevel, std::string_view line) { logged += std::string(line) + "\n"; });
  }
  // logged is declared after world and so is destroyed before it; with the sink gone, lines from
  // the dying world can't reach a dead string.
  void TearDown() override { SetLogSink({}); }

  World world;
  std::string logged;
};

TEST_F(SceneTest, HooksComeInOrderAndNotToObjectsThatWereNeverActive) {
  Object& top = Object::Create("top");
  top.SetActive(false);
  Object& child = Object::Create("child", &top);
  child.Add<Witness>();
  top.Add<Witness>();
  EXPECT_THAT(Seen(), ElementsAre());

  top.SetActive(true);
  // Parents come first, although the child's component was added earlier, and an object is both
  // created and enabled before its child is reached.
  EXPECT_THAT(Seen(), ElementsAre("top:Created", "top:Enabled", "child:Created", "child:Enabled"));
  world.Step(0.1);
  EXPECT_THAT(Seen(), ElementsAre("top:Started", "child:Started", "top:EachFrame",
                                  "child:EachFrame", "top:AfterFrame", "child:AfterFrame"));
  child.SetActive(false);
  child.SetActive(true);
  EXPECT_THAT(Seen(), ElementsAre("child:Disabled", "child:Enabled"));
  top.Destroy();
  top.Get<Witness>()->SetEnabled(false);
  world.Step(0.1);
  // Destroy waits for the end of the step, so the child still gets its frame hooks. The top was
  // switched off by hand before that and gets no second Disabled.
  EXPECT_THAT(Seen(), ElementsAre("top:Disabled", "child:EachFrame", "child:AfterFrame",
                                  "child:Disabled", "top:Destroyed", "child:Destroyed"));
}

TEST_F(SceneTest, WhatAHookThrowsAwayWhileTheBranchIsSwitchedOffStillEndsInOrder) {
  Object& top = Object::Create("top");
  Object& child = Object::Create("child", &top);
  top.Add<Witness>().then = [&](std::string_view hook) {
    // Throws the child away while SetActive is still on its way down to it; the child must get its
    // Disabled all the same, and Destroyed only once.
    if (hook == "Disabled") child.Discard();
  };
  child.Add<Witness>();
  Seen();
  top.SetActive(false);
  EXPECT_THAT(Seen(), ElementsAre("top:Disabled", "child:Disabled"));
  world.Step(0.1);
  EXPECT_THAT(Seen(), ElementsAre("child:Destroyed"));
  world.Step(0.1);
  EXPECT_THAT(Seen(), ElementsAre());
}

TEST_F(SceneTest, AHookThatSwitchesItsObjectOffLeavesTheRestForLater) {
  Object& top = Object::Create("top");
  top.SetActive(false);
  Object& child = Object::Create("child", &top);
  child.Add<Witness>();
  top.Add<Witness>().then = [&](std::string_view hook) {
    if (hook == "Created") top.SetActive(false);
  };
  top.SetActive(true);
  // Created switched the object off again, which holds back its own Enabled and the whole child.
  // The next SetActive(true) goes on from there without a second Created.
  EXPECT_THAT(Seen(), ElementsAre("top:Created"));
  top.SetActive(true);
  EXPECT_THAT(Seen(), ElementsAre("top:Enabled", "child:Created", "child:Enabled"));
}

TEST_F(SceneTest, AComponentsOwnSwitchHoldsBackEnabledButNotCreated) {
  Object& object = Object::Create("it");
  object.SetActive(false);
  Witness& witness = object.Add<Witness>();
  witness.SetEnabled(false);
  object.SetActive(true);
  world.Step(0.1);
  EXPECT_THAT(Seen(), ElementsAre("it:Created"));
  witness.SetEnabled(true);
  EXPECT_THAT(Seen(), ElementsAre("it:Enabled"));
}

TEST_F(SceneTest, WhatAHookThrowsIsLoggedAndTheFrameGoesOn) {
  Object::Create("bad").Add<Witness>().then = [](std::string_view hook) {
    if (hook == "EachFrame") throw std::runtime_error("no sugar left");
  };
  Object::Create("good").Add<Witness>();
  world.Step(0.1);
  EXPECT_THAT(Seen(), testing::Contains("good:EachFrame"));
  EXPECT_THAT(logged,
              testing::AllOf(testing::HasSubstr("bad"), testing::HasSubstr("no sugar left")));
}

TEST_F(SceneTest, DestroyedObjectsStayUntilTheFrameEndsAndHandlesKnow) {
  Object& top = Object::Create("top");
  Object& child = Object::Create("child", &top);
  Ref<Witness> witness = child.Add<Witness>();
  Ref<Object> gone = child;
  bool reachedTop = false;
  witness->then = [&](std::string_view hook) {
    if (hook != "Destroyed") return;
    reachedTop = witness->GetObject().Parent() == &top;
    // Making objects while others are being destroyed is allowed, and the new one outlives the
    // step.
    Object::Create("heir").Add<Witness>();
  };
  top.Destroy();
  // Destroy just marks the object: until the step ends it can be found and its handles hold.
  EXPECT_EQ(world.Find<Witness>(), witness.Get());
  EXPECT_TRUE(gone);
  world.Step(0.1);
  EXPECT_TRUE(reachedTop);
  EXPECT_FALSE(gone);
  EXPECT_FALSE(witness);
  EXPECT_EQ(witness, nullptr);
  EXPECT_EQ(witness, Ref<Witness>());
  // A dead handle equals nullptr, but using it throws instead of reaching into freed memory.
  EXPECT_THROW(witness->GetObject(), DeadReference);
  EXPECT_NE(world.FindByName("heir"), nullptr);
  EXPECT_EQ(world.FindByName("top"), nullptr);

  Object& discarded = Object::Create("discarded", world.FindByName("heir"));
  discarded.Discard();
  // Discard takes the object from its parent at once, with no step in between.
  EXPECT_EQ(world.FindByName("heir")->ChildCount(), 0);
}

TEST_F(SceneTest, WhatAHookTakesOutOfADyingTreeLivesOn) {
  Object& pool = Object::Create("pool");
  for (const char* moment : {"Disabled", "Destroyed"}) {
    SCOPED_TRACE(moment);
    Object& screen = Object::Create("screen");
    Object& row = Object::Create("row", &screen);
    row.Add<Witness>();
    const Ref<Object> picture = Object::Create("picture", &row);
    const Ref<Object> oldPicture = Object::Create("old picture", &row);
    screen.Add<Witness>().then = [&](std::string_view hook) {
      if (hook == moment) row.SetParent(&pool);
    };
    // Destroyed in its own right, so it goes even though the row around it is rescued.
    oldPicture->Destroy();
    screen.Destroy();
    world.Step(0.1);
    EXPECT_TRUE(row.IsActiveInHierarchy());
    EXPECT_EQ(pool.Find<Witness>(), row.Get<Witness>());
    EXPECT_TRUE(picture);
    EXPECT_FALSE(oldPicture);
    row.Destroy();
    world.Step(0.1);
    EXPECT_FALSE(picture);
  }
}

TEST_F(SceneTest, LoopsOverChildrenStandChanges) {
  Object& top = Object::Create("top");
  for (const char* name : {"a", "b", "c"}) Object::Create(name, &top);
  std::string visited;
  // The loop keeps to the children it started with: a, b and c are visited although each leaves,
  // and the three late ones are not.
  for (Object* child : top.Children()) {
    visited += child->Name();
    child->SetParent(nullptr);
    Object::Create("late", &top);
  }
  EXPECT_EQ(visited, "abc");
  EXPECT_EQ(top.ChildCount(), 3);
}

TEST_F(SceneTest, SubscriptionsMadeInEnabledEndWhenDisabled) {
  Event<int> event;
  int heard = 0;
  Object& object = Object::Create("it");
  Witness& witness = object.Add<Witness>();
  witness.then = [&](std::string_view hook) {
    if (hook == "Enabled") event.Add(&witness, [&](int by) { heard += by; });
  };
  // The Enabled that came with Add ran before then was set, so switching off and on makes the
  // first subscription.
  witness.SetEnabled(false);
  witness.SetEnabled(true);
  event.Add(&witness, [&](int by) { heard += 10 * by; });
  event.Raise(1);
  // The subscription from Enabled adds 1 and the one made outside the hook adds 10.
  EXPECT_EQ(heard, 11);
  witness.SetEnabled(false);
  event.Raise(1);
  // Switching off ended just the one made in Enabled, so 11 + 10 = 21. The other lasts until the
  // component is destroyed.
  EXPECT_EQ(heard, 21);
  object.Destroy();
  world.Step(0.1);
  event.Raise(1);
  EXPECT_EQ(heard, 21);
}

TEST_F(SceneTest, RectsAnswerAtOnceAndTellTheirNewSize) {
  Object& top = Object::Create("top");
  top.GetRect().SetSize({200, 100});
  Object& child = Object::Create("child", &top);
  child.GetRect().SetAnchors({0, 0}, {1, 0});
  child.GetRect().SetOffsets({10, 20}, {-10, 50});
  // The anchors span the parent's bottom edge, so the width is 200 - 10 - 10 = 180 and the height
  // 50 - 20 = 30. The parent is centred on the origin, which puts the lower left corner at (-100 +
  // 10, -50 + 20).
  EXPECT_EQ(child.GetRect().Size(), Vec2(180, 30));
  EXPECT_EQ(child.GetRect().WorldCorners()[0], Vec3(-90, -30));
  child.Add<Witness>();
  world.Step(0.1);
  Seen();
  top.GetRect().SetSize(Axis::Horizontal, 300);
  // The new size, 300 - 20, can be read at once, while the test looks for RectChanged after the
  // next step.
  EXPECT_EQ(child.GetRect().Width(), 280);
  world.Step(0.1);
  EXPECT_THAT(Seen(), testing::Contains("child:RectChanged"));

  Object& turned = Object::Create("turned");
  turned.GetRect().SetRotation({0, 0, 90});
  turned.GetRect().SetScale(2);
  child.SetParent(&turned, Keep::World);
  // Keep::World must undo the new parent's turn and scale: the corner stays at -150 + 10 = -140.
  EXPECT_NEAR(child.GetRect().WorldCorners()[0].x, -140, 0.01);
  EXPECT_NEAR(child.GetRect().WorldCorners()[0].y, -30, 0.01);
}
}  // namespace
