/*
 * Builds a small skeleton in memory and plays movements on it, stepping the world by hand and
 * reading the pose from bone positions and mesh bounds. The constructor registers picture,
 * movements and skeleton with Assets and then hands the skeleton its data, so each test starts
 * with a complete figure. The lift of the arm shows which movement is playing and how far two of
 * them are mixed. Callbacks and events write into a diary, whose text shows both what was called
 * and in which order.
 */
#include "engine/Random.h"
#include "engine/assets/Assets.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/Texture.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

namespace {
using Repeat = Skeleton::Repeat;

/// A friend of one body and one arm: "idle" sways, "wave" lifts the arm.
class SkeletonTest : public testing::Test {
 protected:
  SkeletonTest() {
    auto picture = std::make_shared<Sprite>();
    picture->texture = Texture::Create(Pixels(4, 4), "parts");
    picture->size = {40, 40};
    // Untrimmed, the picture would reach from -20 to 20 about its bone. With 10 cut from the left
    // it starts at -10 and is 30 wide.
    picture->trimmed = {10, 0, 0, 0};
    Assets::Add<Sprite>("Parts[body]", picture);

    SkeletonAnimations moves;
    // "idle" turns the arm evenly from 0 to 40 degrees in one second; the other two have a single
    // key and so hold 100 and -5 throughout.
    moves.animations = {Swing("idle", 1, {{0, {0, 0}, Ease::Linear}, {1, {40, 0}, Ease::Linear}}),
                        Swing("wave", 0.5, {{0, {100, 0}}}), Swing("nod", 0.3, {{0, {-5, 0}}})};
    // The events lie at the very start, in the middle and at the very end, so that both edges of a
    // round are covered.
    moves.animations[1].events = {
        {0, "step", "left"}, {0.25, "step", "right"}, {0.5, "step", "end"}};
    moves.animations[1].slots = {{"body", {{0.2, "happy"}}, {}}};
    // Only "nod" takes time to take over; the others replace the old pose at once.
    moves.animations[2].blend = 0.2;
    Assets::Add<SkeletonAnimations>("Moves", std::make_shared<SkeletonAnimations>(moves));

    SkeletonData data;
    data.size = {100, 300};
    data.animations = "Moves";
    // The number is the index of the parent, -1 for none, and positions count from the parent: the
    // hand is at (0, 100) + (50, 0) = (50, 100) from the root.
    data.bones = {{"root", -1, {}}, {"arm", 0, {0, 100}}, {"hand", 1, {50, 0}}};
    data.slots = {{"body", 0}};
    const SkeletonData::Part atRest{.look = "", .sprite = "Parts[body]", .position = {}};
    const SkeletonData::Part happy{.look = "happy", .sprite = "Parts[body]", .position = {7, 0}};
    // Only "Golden" has the happy look, 7 further right, so x tells whether it is being drawn.
    data.skins = {{"Plain", {atRest}}, {"Golden", {atRest, happy}}};
    Assets::Add<SkeletonData>("Friends/Volt", std::make_shared<SkeletonData>(data));
    skeleton.SetData({Assets::Find<SkeletonData>("Friends/Volt")});
  }
  ~SkeletonTest() override { Assets::Close(); }

  static SkeletonAnimations::Animation Swing(std::string name, Seconds length,
                                             std::vector<SkeletonAnimations::Key> turn) {
    return {name, length, 0, {{"arm", {}, std::move(turn), {}}}, {}, {}};
  }
  void Steps(int count, Seconds delta = 0.1) {
    while (count-- > 0) world.Step(delta);
  }
  /// How far the arm is lifted, in degrees.
  float Lifted() {
    // The angle of the line from arm to hand, turned from radians into degrees. It can only tell
    // angles within half a turn either way.
    const Vec3 arm = skeleton.BonePosition("hand") - skeleton.BonePosition("arm");
    return std::atan2(arm.y, arm.x) * 57.29578f;
  }
  std::function<void()> Note(std::string text) {
    return [this, text] { diary += text + " "; };
  }
  // Reading empties the diary, so each check sees just what was added since the one before.
  std::string Read() { return std::exchange(diary, ""); }

  // Declared before the skeleton, since members are made in this order and the object needs its
  // world; it also goes after it.
  World world;
  std::string diary;
  Skeleton& skeleton = Object::Create("Volt").Add<Skeleton>();
};

TEST_F(SkeletonTest, StandsOnItsRectangleAndIdlesByItself) {
  skeleton.GetRect().SetSize({200, 400});
  // The root is at the middle of the lower edge: half of the height of 400 below the centre.
  EXPECT_EQ(skeleton.BonePosition("root"), Vec3(0, -200));
  EXPECT_EQ(skeleton.BonePosition("hand"), Vec3(50, -100));
  // Nothing was told to play, yet after 0.6 s "idle" has lifted the arm by 0.6 * 40 = 24 degrees.
  Steps(6);
  EXPECT_NEAR(Lifted(), 24, 0.1);
  EXPECT_EQ(skeleton.Current()->Animation(), "idle");
  EXPECT_TRUE(skeleton.HasSkin("Golden"));
  EXPECT_FALSE(skeleton.HasAnimation("Wave"));
  EXPECT_EQ(skeleton.Height(), 300);
}

TEST_F(SkeletonTest, PlaysThenGoesOnWithWhatIsQueued) {
  const Ref<SkeletonPlay> wave = skeleton.Play("wave");
  wave->OnComplete(&skeleton, Note("complete")).OnEnd(&skeleton, Note("end"));
  skeleton.Queue("idle", Repeat::Yes)->OnComplete(&skeleton, Note("round"));
  Steps(4);
  EXPECT_NEAR(Lifted(), 100, 0.1);
  EXPECT_EQ(Read(), "");
  // This step goes from 0.4 to 0.7 s, past the end of "wave" at 0.5, and leaves 0.2 s for "idle".
  Steps(1, 0.3);
  EXPECT_EQ(Read(), "complete end ");
  EXPECT_FALSE(wave);
  EXPECT_NEAR(Lifted(), 0.2 * 40, 0.1) << "what was left of the step belongs to the next one";
  // From 0.2 to 2.2 s the idle passes its end twice, and each time is told.
  Steps(1, 2);
  EXPECT_EQ(Read(), "round round ");
}

TEST_F(SkeletonTest, WhatHasNoWayFromTheOldPoseIsSeenAtOnce) {
  skeleton.Play("wave");
  EXPECT_NEAR(Lifted(), 100, 0.1);
  skeleton.Play("nod");
  // "nod" has only begun its 0.2 s of mixing, so the pose is still wholly the old one.
  EXPECT_NEAR(Lifted(), 100, 0.1);
}

TEST_F(SkeletonTest, AloneItHoldsItsEndUntilSomethingTakesItsPlace) {
  skeleton.Play("wave")->OnComplete(&skeleton, Note("complete")).OnEnd(&skeleton, Note("end"));
  // Completion is told once, at 0.5 s, though two seconds go by. The end comes only when another
  // movement takes the place.
  Steps(20);
  EXPECT_EQ(Read(), "complete ");
  EXPECT_EQ(skeleton.Current()->Time(), 0.5);
  skeleton.Play("idle");
  EXPECT_EQ(Read(), "end ");
}

TEST_F(SkeletonTest, EventsAllComeInOrderAndOnlyForwards) {
  skeleton.happened.Add(&skeleton, [&](const SkeletonAnimations::Event& event) {
    diary += event.name + ":" + event.text + " ";
  });
  skeleton.Play("wave", Repeat::Yes);
  // 0.8 s is one round of 0.5 s and 0.3 s of the next, which passes the events at 0 and 0.25
  // again.
  Steps(1, 0.8);
  EXPECT_EQ(Read(), "step:left step:right step:end step:left step:right ");
  // From here the step leads to 0.45, between two events; a jump in time must not bring up those
  // that lie behind it.
  skeleton.Current()->SetTime(0.4);
  Steps(1, 0.05);
  EXPECT_EQ(Read(), "");
}

TEST_F(SkeletonTest, SpeedZeroIsAPoseAndMissingMovementsIdle) {
  skeleton.Play("idle")->SetSpeed(0);
  Steps(5);
  EXPECT_NEAR(Lifted(), 0, 0.1);
  const Ref<SkeletonPlay> missing = skeleton.Play("energize");
  ASSERT_TRUE(missing);
  EXPECT_EQ(missing->Animation(), "idle");
}

TEST_F(SkeletonTest, MixesFromThePoseItIsInAndAddsHigherTracks) {
  skeleton.Play("wave");
  Steps(1);
  skeleton.Play("nod");  // takes 0.2 s to take over
  // Half of the 0.2 s is over, so each pose counts for half. Once it is done, track 1 adds its 100
  // to the -5 of "nod".
  Steps(1);
  EXPECT_NEAR(Lifted(), (100 - 5) / 2.f, 0.1);
  skeleton.Play("wave", Repeat::No, 1);
  Steps(2);
  EXPECT_NEAR(Lifted(), 95, 0.1);
}

TEST_F(SkeletonTest, StartsAnewWhenSwitchedOnAgainAndCallbacksMayReplaceIt) {
  skeleton.Play("idle", Repeat::Yes);
  Steps(5);
  skeleton.SetEnabled(false);
  skeleton.SetEnabled(true);
  EXPECT_NEAR(Lifted(), 0, 0.1);
  // The callback replaces the very movement that is calling it, and "nod" is replaced in turn
  // before it can complete, so "nodded" never appears.
  skeleton.Play("wave")->OnComplete(&skeleton, [&] {
    skeleton.Play("nod")->OnComplete(&skeleton, Note("nodded"));
    skeleton.Play("idle");
  });
  Steps(20);
  EXPECT_EQ(skeleton.Current()->Animation(), "idle");
  EXPECT_EQ(Read(), "");
}

TEST_F(SkeletonTest, SkinsLooksAndTrimmedPictures) {
  EXPECT_EQ(skeleton.GetMesh()->Bounds(), (Box{-10, -20, 30, 40}));
  skeleton.SetSkin("Golden");
  skeleton.Play("wave");
  // The happy look starts at 0.2 s, so at 0.3 s the left edge is at -10 + 7 = -3.
  Steps(3);
  EXPECT_EQ(skeleton.GetMesh()->Bounds().x, -3);
  skeleton.SetSkin("Plain");
  EXPECT_EQ(skeleton.GetMesh()->Bounds().x, -10) << "a look that the skin lacks is the one at rest";
}

TEST_F(SkeletonTest, FromATemplateItCanPlayBeforeItIsSwitchedOn) {
  Object& made = Instantiate(TemplateFrom(R"({ "active": false,
      "Skeleton": { "data": "Friends/Volt", "skin": "Golden", "animation": "nod" } })"),
                             nullptr);
  Skeleton& golden = *made.Get<Skeleton>();
  EXPECT_TRUE(golden.HasAnimation("wave"));
  // What is played while the object is still off wins over the "nod" of the template and isn't
  // started over by switching on.
  golden.Play("wave");
  made.SetActive(true);
  Steps(3);
  EXPECT_EQ(golden.Current()->Animation(), "wave");
  EXPECT_EQ(golden.GetMesh()->Bounds().x, -3);
}

TEST_F(SkeletonTest, FollowersStayAtTheirBoneButNotInDepth) {
  Rect& glow = Object::Create("glow").GetRect();
  // The depth of 9 is there to be kept: the follower takes only x and y from the bone.
  glow.SetWorldPosition({0, 0, 9});
  glow.GetObject().Add<BoneFollower>().Follow(skeleton, "hand");
  skeleton.Play("wave");
  Steps(2);
  const Vec3 hand = skeleton.BonePosition("hand");
  EXPECT_EQ(glow.WorldPosition(), Vec3(hand.x, hand.y, 9));
}
}  // namespace
