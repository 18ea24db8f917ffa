/*
 * Runs small state machines, written as JSON, on one object and checks what they do to it. Read
 * builds the object switched off, so a test can still set values before the first state is entered
 * on activation. From then on, time passes only through Steps, mostly 0.1 seconds at a time, and
 * triggers and conditions take effect in such a step. Results are read from the rect, from
 * ClipCounter's fields and from its diary of calls.
 */
#include "engine/Log.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/UiRoot.h"

/// A counter that writes down what its animations call.
class ClipCounter : public Component {
 public:
  void Ding() { diary += "ding "; }
  void Say(const std::string& what) { diary += what + " "; }
  void Close() { GetObject().SetActive(false); }
  // Empties the diary as well, so each check sees only the calls since the last one.
  std::string Read() { return std::exchange(diary, ""); }

  std::string diary;
  float fill = 0;
  Color color;
  bool lit = false;

  // Animations reach members by these names, as in "ClipCounter.fill"; Read and the diary are left
  // out and can't be animated.
  BOOST_DESCRIBE_CLASS(ClipCounter, (Component), (Ding, Say, Close, fill, color, lit), (), ())
};
REGISTER_COMPONENT(ClipCounter);

namespace {
using testing::HasSubstr;

class AnimatorTest : public testing::Test {
 protected:
  void SetUp() override {
    SetLogSink([this](LogLevel, std::string_view line) { logged += std::string(line) + "\n"; });
  }
  // The sink points to this fixture and must be gone before it is.
  void TearDown() override { SetLogSink({}); }

  /// A counter with this animator, not yet switched on.
  void Read(const std::string& states) {
    object = Instantiate(TemplateFrom(R"({ "name": "counter", "active": false, "ClipCounter": {},
        "children": [{ "name": "Icon" }], "Animator": )" +
                                      states + "}"),
                         nullptr);
    rect = object->GetRect();
    counter = object->Get<ClipCounter>();
    animator = object->Get<Animator>();
  }
  void Steps(int count, Seconds delta = 0.1) {
    while (count-- > 0) world.Step(delta);
  }

  World world;
  Ref<Object> object;
  Ref<Rect> rect;
  Ref<ClipCounter> counter;
  Ref<Animator> animator;
  std::string logged;
};

TEST_F(AnimatorTest, OnAHiddenPageALoopRestsButWhatEndsGoesOn) {
  Read(R"({ "Turn": { "loop": true, "ClipCounter.fill": [[0, 0], [1, 1, "Linear"]] },
            "Leave": { "on": "Leave", "calls": [[0.2, "ClipCounter.Ding"]] } })");
  auto& page = Object::Create("Page", nullptr).Add<UiRoot>();
  object->SetParent(&page.GetObject());
  object->SetActive(true);
  Steps(2);
  page.SetEnabled(false);
  Steps(3);
  // Two steps of 0.1 count, the three on the hidden page don't. Afterwards the loop goes on from
  // 0.2 without catching up.
  EXPECT_NEAR(counter->fill, 0.2, 1e-4);
  page.SetEnabled(true);
  Steps(1);
  EXPECT_NEAR(counter->fill, 0.3, 1e-4);

  page.SetEnabled(false);
  // "Leave" doesn't loop, so it is entered and makes its call at 0.2 although the page is hidden.
  animator->Trigger("Leave");
  Steps(3);
  EXPECT_EQ(counter->Read(), "ding ");
}

TEST_F(AnimatorTest, APulseStartsFromWhatItFindsAndLetsGo) {
  Read(R"({ "Rest": {},
            "Pulse": { "on": "Pulse", "then": "Rest",
                       "scale": [[0.2, 2, "Linear"], [0.4, 1, "Linear"]],
                       "ClipCounter.color": [[0, "#FF0000"], [0.2, "#00FF00", "Linear"]] } })");
  object->SetActive(true);
  EXPECT_TRUE(animator->IsIn("Rest"));
  animator->Trigger("Pulse");
  EXPECT_TRUE(animator->IsIn("Rest")) << "only the machine's own step goes on";
  // The scale's first key is at 0.2, so the track starts from the value found when the state is
  // entered. That happens in the next step, after this line: halfway from 1.5 to 2 is 1.75.
  rect->SetScale(1.5);
  Steps(1);
  EXPECT_TRUE(animator->IsIn("Pulse"));
  EXPECT_NEAR(rect->Scale().x, 1.75, 1e-4);
  EXPECT_NEAR(counter->color.g, 0.5, 1e-4);
  Steps(1);
  counter->color = {0, 0, 1, 1};  // its track is over, the scale's isn't
  Steps(1);
  EXPECT_EQ(counter->color.b, 1);
  // At 0.3 the scale is halfway back from 2 to 1.
  EXPECT_NEAR(rect->Scale().x, 1.5, 1e-4);
  Steps(2);
  EXPECT_TRUE(animator->IsIn("Rest"));
  // "Rest" has no tracks, so nothing overwrites what is set now.
  rect->SetScale(5);
  Steps(1);
  EXPECT_EQ(rect->Scale().x, 5);
}

TEST_F(AnimatorTest, EveryCallComesInOrderHoweverFast) {
  Read(R"({ "Open": { "then": "Idle", "length": 3, "ClipCounter.fill": [[0, 0], [2, 1, "Linear"]],
                      "calls": [[0, "ClipCounter.Ding"], [0.5, ["ClipCounter.Say", "bar"]],
                                [2.9, ["ClipCounter.Say", "reward"]], [3, "ClipCounter.Ding"]] },
            "Idle": { "calls": [[0, ["ClipCounter.Say", "idle"]]] } })");
  // One step now covers 0.1 * 10000 = 1000 seconds, far beyond the state's 3. All its calls still
  // come, in the order of their times, but "Idle" has to wait for the next step.
  animator->SetSpeed(10000);
  object->SetActive(true);
  Steps(1);
  EXPECT_EQ(counter->Read(), "ding bar reward ding ");
  EXPECT_EQ(counter->fill, 1);
  EXPECT_TRUE(animator->IsIn("Open"));
  Steps(1);
  EXPECT_EQ(counter->Read(), "idle ");
}

TEST_F(AnimatorTest, OneNewStateAStepAndTriggersWaitForTheirTurn) {
  Read(R"({ "Rest": { "to": { "Ready": "Ready" } },
            "Ready": { "to": { "Start": "Start & coins >= 3" } },
            "Start": { "length": 0.1, "then": { "Rest": "!Stay", "Ready": "Stay" } } })");
  object->SetActive(true);
  animator->SetEnabled(false);
  animator->SetEnabled(true);
  // "Rest" doesn't listen for "Start", so that trigger waits while "Ready" is used first. The
  // second step finds it still there along with 3 coins, and the third leaves "Start" after its
  // 0.1 seconds, for "Rest" as "Stay" isn't set.
  animator->Trigger("Start");
  animator->Trigger("Ready");
  animator->Set("coins", 3);
  std::string way;
  for (int i = 0; i < 5; ++i) {
    Steps(1);
    way += std::string(animator->State()) + " ";
  }
  EXPECT_EQ(way, "Ready Start Rest Rest Rest ");
  // Waits in "Rest" again, until "Ready" opens the way. With "Stay" set, "Start" then leads back
  // to "Ready", and remains there because the trigger has been used up.
  animator->Trigger("Start");
  Steps(3);
  EXPECT_TRUE(animator->IsIn("Rest"));
  animator->Set("Stay", true);
  animator->Trigger("Ready");
  Steps(3);
  EXPECT_TRUE(animator->IsIn("Ready"));
}

TEST_F(AnimatorTest, BoolsSwitchAndATriggerEntersAgain) {
  Read(R"({ "Off": { "on": "!IsOn", "ClipCounter.lit": [[0, false]] },
            "On": { "on": "IsOn", "ClipCounter.lit": [[0.3, true]] },
            "Hit": { "on": ["Hit", "Kick"], "length": 1, "calls": [[0, "ClipCounter.Ding"]] } })");
  animator->Set("IsOn", true);  // what is set while it is off holds
  object->SetActive(true);
  Steps(2);
  EXPECT_TRUE(animator->IsIn("On"));
  EXPECT_FALSE(counter->lit) << "a bool jumps at its key's time";
  Steps(1);
  EXPECT_TRUE(counter->lit);
  animator->Set("IsOn", false);
  Steps(2);
  EXPECT_TRUE(animator->IsIn("Off"));
  EXPECT_FALSE(counter->lit);
  animator->Trigger("Hit");
  Steps(1);
  animator->Trigger("Kick");
  Steps(1);
  EXPECT_EQ(counter->Read(), "ding ");
}

TEST_F(AnimatorTest, DeactivationClearsTheSwitchAloneOnlyHolds) {
  Read(
      R"({ "Rest": { "position": [[0, [3, 4]], [1, [13, 4], "Linear"]] }, "Out": { "on": "Out" } })");
  object->SetActive(true);
  // In the JSON y counts downwards, so 4 becomes -4.
  EXPECT_EQ(rect->AnchoredPosition(), (Vec2{3, -4})) << "the start is seen without a step";
  Steps(5);
  animator->SetEnabled(false);
  Steps(3);
  // Half of the way from 3 to 13. The switched-off animator keeps its time, so one more step leads
  // to 9.
  EXPECT_NEAR(rect->AnchoredPosition().x, 8, 1e-3);
  animator->SetEnabled(true);
  Steps(1);
  EXPECT_NEAR(rect->AnchoredPosition().x, 9, 1e-3);
  // Deactivation forgets the waiting trigger and the time: "Rest" begins again at 3 and is at 4
  // after one step. Were the trigger kept, that step would lead to "Out".
  animator->Trigger("Out");
  object->SetActive(false);
  object->SetActive(true);
  Steps(1);
  EXPECT_TRUE(animator->IsIn("Rest"));
  EXPECT_NEAR(rect->AnchoredPosition().x, 4, 1e-3);
}

TEST_F(AnimatorTest, TheLaterStartedOfTwoIsSeen) {
  Read(R"({ "Grow": { "scale": [[0, 1], [1, 2, "Linear"]] } })");
  object->SetActive(true);
  Steps(2);
  // Started later, so it covers the animator's scale while it runs. The animator's clock goes on
  // beneath it, and at 0.5 seconds its 1.5 shows again.
  const Tween shrink = ScaleTo(*rect, 0, 0.2);
  Steps(2);
  EXPECT_EQ(rect->Scale().x, 0);
  Steps(1);
  EXPECT_NEAR(rect->Scale().x, 1.5, 1e-3) << "it goes on where the later one has let go";
  // Playing the current state starts it over, at 1, and makes it the later one.
  animator->Play("Grow");
  Steps(1);
  EXPECT_NEAR(rect->Scale().x, 1.1, 1e-3);
}

TEST_F(AnimatorTest, ChildrenMoveTooLoopsRunOnAndClocksDiffer) {
  Read(R"({ "unscaled": true,
            "Spin": { "loop": true, "@Icon.rotation": [[0, 0], [1, 360, "Linear"]],
                      "calls": [[0.5, "ClipCounter.Ding"]], "then": { "Stop": "Stop" } },
            "Stop": { "calls": [[0, "ClipCounter.Close"], [0, ["ClipCounter.Say", "never"]]] } })");
  Rect& icon = object->Child(0)->GetRect();
  object->SetActive(true);
  world.SetTimeScale(0);
  // The world's time stands still, but an unscaled animator takes the full 2.75 seconds: two turns
  // and 270 degrees, with dings at 0.5, 1.5 and 2.5.
  Steps(1, 2.75);
  EXPECT_NEAR(icon.Rotation().z, 270, 1e-2);
  EXPECT_EQ(counter->Read(), "ding ding ding ");
  Steps(1);
  // At 2.85 seconds the third turn isn't over. The next step reaches 2.95, and only the one after
  // that passes 3, where "then" is looked at.
  animator->Set("Stop", 1);
  Steps(1);
  EXPECT_TRUE(animator->IsIn("Spin")) << "it waits for the end of the turn";
  Steps(3);
  EXPECT_FALSE(object->IsActive());
  // "Close" deactivates the animator's own object from within a call, which leaves it in no state.
  EXPECT_EQ(animator->State(), "");
}

TEST_F(AnimatorTest, UnknownNamesOnlyWarn) {
  Read(
      R"({ "Rest": { "ClipCounter.fil": [[0, 1]], "@Nobody.scale": [[0, 1]], "scale": [[0, 2]] } })");
  object->SetActive(true);
  animator->Trigger("Out");
  animator->Play("Away");
  Steps(1);
  // The two tracks that lead nowhere don't stop the valid one beside them.
  EXPECT_EQ(rect->Scale().x, 2);
  for (const char* part : {"ClipCounter.fil", "@Nobody.scale", "\"Out\"", "\"Away\""}) {
    EXPECT_THAT(logged, HasSubstr(part));
  }
}
}  // namespace
