/*
 * Tries out small parts that a scene is put together from: registered names, screens a scene
 * brings along, busy buttons, feature switches, links, cutscenes and the look without a
 * connection. Templates written as JSON are instantiated into the fixture's scene, then driven by
 * taps, by events sent through view and by passing time. Results are read from the objects on show
 * and from the log.
 */
#include "core/scenes/GameObjectRegisterService.h"
#include "core/scenes/ScreenManager.h"
#include "data/game/FeatureService.h"
#include "engine/device/Device.h"
#include "engine/ui/GroupFade.h"
#include "net/RPCService.h"
#include "protocol/session/ConnectionEvents.h"
#include "tests/ui/ScreenTest.h"
#include "tutorial/CutsceneLauncher.h"
#include "tutorial/CutsceneService.h"
#include "ui/binding/DataSubject.h"
#include "ui/screens/ToastScreen.h"
#include "ui/spare/ToggleInteractableBasedOnConnectivity.h"
#include "ui/widgets/BusyGroup.h"

namespace {

using SceneBehavioursTest = ScreenTest;

TEST_F(SceneBehavioursTest, TheFirstOfANameStaysRegistered) {
  auto& parts = Service<GameObjectRegisterService>();
  Component& other = scene.Add<Component>();
  parts.RegisterObject("SuperMeterPlayer", view);
  parts.RegisterObject("SuperMeterPlayer", other);
  EXPECT_EQ(parts.GetObject("SuperMeterPlayer"), &view);
  // Unregistering frees the name; the component turned down before doesn't move up.
  parts.UnregisterObject("SuperMeterPlayer");
  EXPECT_EQ(parts.GetObject("SuperMeterPlayer"), nullptr);
  parts.RegisterObject("SuperMeterPlayer", other);
  parts.UnloadAll();
  EXPECT_EQ(parts.GetObject("SuperMeterPlayer"), nullptr);
}

TEST_F(SceneBehavioursTest, ASceneBringsItsScreens) {
  // The empty record in the middle must be logged and passed over, so that Clock behind it still
  // appears. Clock names no parent and lands under the object that holds the records.
  Instantiate(TemplateFrom(R"({
    "rect": "fill",
    "RuntimeInstantiatedScreens": { "templateRecords": [
      { "template": { "name": "Bar" }, "parent": "@Top" }, {}, { "template": { "name": "Clock" } } ] },
    "children": [ { "name": "Top", "rect": [0, 0, 300, 200] } ] })",
                           "Fixed"),
              scene);
  EXPECT_EQ(Seen("Bar")->Parent()->Name(), "Top");
  // Bar has no rect of its own in the record and takes the size of its parent.
  EXPECT_EQ(Seen("Bar")->GetRect().Size(), Vec2(300, 200));
  EXPECT_EQ(Seen("Clock")->Parent()->Name(), "Fixed");
  EXPECT_EQ(Logged("Null prefab in ScreenManager list of screen prefabs!"), 1);
}

TEST_F(SceneBehavioursTest, ButtonsAreBusyUntilTheServerHasAnswered) {
  Instantiate(TemplateFrom(R"({
    "rect": "fill",
    "children": [
      { "name": "Buttons", "rect": "fill", "BusyGroup": { "cover": "@Cover" },
        "children": [ { "name": "Buy", "rect": "fill", "Image": {}, "Button": { "clicked": "BusyGroup.Begin" } } ] },
      { "name": "Cover", "active": false } ] })"),
              scene);
  auto& buttons = *Seen("Buttons")->Get<BusyGroup>();
  // Goes through one busy spell: the tap begins it, a second Begin is refused while it lasts, and
  // the given end must lift the cover and free the buttons again.
  const auto tapUntil = [&](const std::function<void()>& end) {
    finger.Tap("Buy");
    EXPECT_TRUE(Seen("Cover"));
    EXPECT_FALSE(Seen("Buttons")->Get<GroupFade>()->Interactable());
    EXPECT_FALSE(buttons.Begin());
    end();
    EXPECT_FALSE(Seen("Cover"));
    EXPECT_TRUE(Seen("Buttons")->Get<GroupFade>()->Interactable());
  };
  tapUntil([&] { buttons.End(); });
  tapUntil([&] { view.DispatchEvent(ConnectionStateChanged{.IsConnected = true}); });
  // Without any answer the group frees itself once the server's time limit has passed.
  tapUntil([&] { Run(RPCService::kTimeout + 0.1); });
  // Being switched off ends the spell too, so the buttons aren't found blocked when they return.
  tapUntil([&] {
    Object& group = buttons.GetObject();
    group.SetActive(false);
    group.SetActive(true);
  });

  Promise<int> answer;
  buttons.While(answer.GetFuture());
  // While a future is awaited the time limit doesn't apply.
  Run(RPCService::kTimeout + 0.1);
  EXPECT_TRUE(Seen("Cover"));
  answer.Complete(1);
  // The answer asks for a screen that still has to load. The group stays busy until that is done,
  // or the buttons could be tapped again in between.
  Service<ScreenManager>().Get<ToastScreen>([](ToastScreen&) {});
  Frame();
  EXPECT_TRUE(Seen("Cover"));  // what the answer brings isn't up yet
  EXPECT_TRUE(PlayUntil([&] { return !Seen("Cover"); }));

  // What changes by itself leaves time to stop, but nobody has to see that.
  buttons.Rest();
  Run(0.28);
  const auto& group = *buttons.Get<GroupFade>();
  EXPECT_FALSE(group.Interactable());
  // Resting blocks taps but keeps the buttons at full strength.
  EXPECT_EQ(group.Alpha(), 1);
}

TEST_F(SceneBehavioursTest, FeaturesShowAndHideParts) {
  Service<FeatureService>();
  view.DispatchEvent(
      GetFeatureLeversResponse{.Levers = std::map<std::string, bool>{{"Shop", true}}});
  // The response names Shop alone, so Lottery shows that an unknown lever counts as off.
  for (const char* lever : {"Shop", "Lottery"}) {
    // The text passes through fmt, hence the doubled braces; the single pair takes the lever's
    // name.
    Object& menu = Instantiate(TemplateFrom(fmt::format(R"({{
      "FeatureLeverObserver": "{}",
      "FeatureLeverUISwitch": {{ "leveredUIElements": [
        {{ "element": "@Open", "enableIfLeverTrue": true }}, {{ "element": "@Soon", "enableIfLeverTrue": false }} ] }},
      "children": [ {{ "name": "Open" }}, {{ "name": "Soon" }} ] }})",
                                                        lever)),
                               scene);
    Frame();
    // Turned into a string so that the letters are compared and not two pointers.
    const bool on = lever == std::string("Shop");
    EXPECT_EQ(menu.FindByName("Open")->IsActive(), on);
    EXPECT_EQ(menu.FindByName("Soon")->IsActive(), !on);
  }
}

TEST_F(SceneBehavioursTest, OnlyWebPagesAreOpened) {
  std::vector<std::string> opened;
  // Notes the address instead of opening it, and the comma lets the lambda still return true.
  device.browser = [&](const std::string& address) { return opened.push_back(address), true; };
  Object& text = Instantiate(TemplateFrom(R"({ "rect": { "size": [800, 100] },
    "Text": { "align": "Center" }, "OpenHyperlinks": { "textMesh": "@" } })",
                                          "News"),
                             scene);
  // The empty entry gives a text without a link. Neither it nor the file address may reach the
  // browser.
  for (const char* link : {"https://example.com/rules", "file:///etc/passwd", ""}) {
    text.Get<Text>()->SetText(*link
                                  ? fmt::format("<link=\"{}\">The rules of the house</link>", link)
                                  : "The rules of the house");
    finger.Tap("News");
  }
  EXPECT_THAT(opened, testing::ElementsAre("https://example.com/rules"));
}

TEST_F(SceneBehavioursTest, PlaysTheCutsceneThatTheDataName) {
  auto& launcher = Instantiate(
      TemplateFrom<CutsceneLauncher>(R"({ "DataSubject": {}, "CutsceneLauncher": "Id" })"), scene);
  Service<CutsceneService>();
  view.DispatchEvent(GetCutscenesResponse{.Cutscenes = {{11, {.Id = 11}}}});
  // No Id has been set yet, and that isn't reported as a missing cutscene.
  launcher.LaunchCutscene();
  EXPECT_EQ(Logged("there is no cutscene"), 0);
  launcher.Get<DataSubject>()->Set(IntDataElement(12), "Id");
  Frame();
  launcher.LaunchCutscene();
  // Only 11 is known, so the number in the message proves that the Id was taken from the data
  // subject.
  EXPECT_EQ(Logged("there is no cutscene 12"), 1);
}

TEST_F(SceneBehavioursTest, PartsPaleWithoutAConnection) {
  auto& part = scene.Add<ToggleInteractableBasedOnConnectivity>();
  for (bool connected : {false, true}) {
    part.UpdateState(connected);
    EXPECT_EQ(scene.Get<GroupFade>()->Interactable(), connected);
    EXPECT_EQ(scene.Get<GroupFade>()->Alpha(), connected ? 1 : 0.5f);
  }
}
}  // namespace
