/*
 * Follows a queue of toasts through the banner of the toast screen, second by second. Add puts a
 * TestToast under the banner and into the command, ShowToasts starts the queue, and the toasts
 * write their stages into the fixture's story while Run moves the clock. The last test puts a real
 * hint widget in the queue, which stays for as long as its popup is open.
 */
#include <fstream>

#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/player/TutorialService.h"
#include "engine/reflect/Json.h"
#include "engine/ui/GroupFade.h"
#include "tests/ui/ScreenTest.h"
#include "tutorial/FtueService.h"
#include "tutorial/WidgetFtue.h"
#include "ui/screens/ToastScreen.h"

namespace {
using Story = std::vector<std::string>;

// Presents itself for one second. The story pointer is null until Add sets it, which has to happen
// before a routine runs.
struct TestToast : Component, IToastable {
  bool SlidesIn() const override { return slides; }
  Task PrepareRoutine() override {
    story->push_back("prepare " + GetObject().Name());
    co_return;
  }
  Task PresentRoutine() override {
    story->push_back("present " + GetObject().Name());
    co_await Pause(1);
    story->push_back("done " + GetObject().Name());
  }
  Object* ViewObject() override { return &GetObject(); }

  bool slides = true;
  Story* story = nullptr;
};

class ToastScreenTest : public ScreenTest {
 protected:
  ToastScreenTest() {
    // The screen is handed over in a callback, so frames are played until it is there; Add and the
    // tests use it unchecked.
    Service<ScreenManager>().Get<ToastScreen>([this](ToastScreen& opened) { screen = opened; });
    EXPECT_TRUE(PlayUntil([this] { return bool(screen); }));
  }
  TestToast& Add(std::string name, bool slides = true) {
    Object& object = Object::Create(std::move(name), screen->GetObject().FindByName("Banner"));
    object.GetRect().SetSize({400, 100});
    object.Add<GroupFade>();
    auto& toast = object.Add<TestToast>();
    toast.slides = slides;
    toast.story = &story;
    command.Add(&toast);
    return toast;
  }

  Ref<ToastScreen> screen;
  ToastScreen::ToastsCommand command;
  Story story;
};

TEST_F(ToastScreenTest, ToastsPassOneAfterAnother) {
  TestToast& tokens = Add("Tokens");
  // The empty entry has to be passed over with one log line, without holding up the hint behind
  // it.
  command.Add(nullptr);
  Add("Hint", false);
  command.ToastableRecords[0].OnInitialize = [&] { story.push_back("fill"); };
  screen->ShowToasts(command);
  Run(0.2);  // the banner opens
  EXPECT_EQ(story, Story());
  EXPECT_EQ(Seen("Tokens"), nullptr);
  Run(0.2);
  EXPECT_EQ(story, (Story{"fill", "prepare Tokens"}));
  // A sliding toast starts left of its place, rests at zero and leaves to the right, so the sign
  // of x tells its stage.
  EXPECT_LT(tokens.GetRect().AnchoredPosition().x, 0);
  Run(0.33);
  EXPECT_EQ(tokens.GetRect().AnchoredPosition(), Vec2());
  EXPECT_EQ(tokens.Get<GroupFade>()->Alpha(), 1);
  Run(1.1);  // it leaves
  EXPECT_EQ(story.back(), "done Tokens");
  EXPECT_GT(tokens.GetRect().AnchoredPosition().x, 0);
  // 3.03 seconds have passed by now, and Hint hasn't even been prepared; 0.8 seconds later it
  // presents itself.
  Run(1.2);
  EXPECT_EQ(story.back(), "done Tokens");  // a pause
  Run(0.8);
  EXPECT_EQ(story.back(), "present Hint");
  EXPECT_EQ(Logged("Null toastable in Toast_Coroutine."), 1);
  Run(2);
  EXPECT_TRUE(Seen("Hint"));  // it stays until the screen closes
  Run(1.2);
  EXPECT_FALSE(screen->GetObject().IsActive());
}

TEST_F(ToastScreenTest, ATapSendsTheToastAway) {
  Add("Tokens");
  Add("Credits");
  screen->ShowToasts(command);
  Run(0.4);
  finger.Tap("Screen");  // it is only coming in
  Run(0.5);
  EXPECT_EQ(story.back(), "present Tokens");
  finger.Tap("Screen");
  Run(0.2);  // twice as fast, and no pause
  EXPECT_EQ(story.back(), "prepare Credits");
  // What goes on unseen doesn't end the next one.
  Run(0.8);
  // The tap doesn't cancel the routine of Tokens: its pause of one second runs out here, after
  // Credits was prepared.
  EXPECT_EQ(story.back(), "done Tokens");
  EXPECT_TRUE(Seen("Credits"));
}

TEST_F(ToastScreenTest, AHintStaysUntilItIsClosed) {
  Service<AppState>().SetStateVariable(StateKeys::kTutorialsEnabled, true);
  // Both services are created before the events below, which bring their data.
  Service<TutorialService>();
  Service<FtueService>();
  view.DispatchEvent(GetPlayerTutorialStateResponseV4{.Completed = true});
  std::ifstream file("server/data/hints.json");
  GetFtueRecordsResponse hints;
  ASSERT_TRUE(FromJson(std::string(std::istreambuf_iterator<char>(file), {}), hints));
  view.DispatchEvent(hints);
  auto* hint = screen->GetObject().Find<WidgetFtue>(Search::All);
  hint->Initialize("FtueContacts");
  command.Add(hint);
  screen->ShowToasts(command);
  Run(5);
  EXPECT_EQ(around.popups.size(), 1u);
  EXPECT_TRUE(screen->GetObject().IsActive());
  // Closing the popup is what lets the toast go; the five seconds before didn't.
  around.popups.clear();
  Run(2.5);
  EXPECT_FALSE(screen->GetObject().IsActive());
  // An empty command must not leave the screen standing open.
  screen->ShowToasts({});
  EXPECT_FALSE(screen->GetObject().IsActive());
}
}  // namespace
