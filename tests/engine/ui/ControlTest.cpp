/*
 * Works toggles, sliders and buttons with a simulated finger on a stage of each test's own, and
 * checks their values, their callbacks and how they are drawn. The callbacks write into a list, so
 * that their order and number can be checked and not just the final value. Setters that end in
 * Silently prepare a state without adding to that list. The steps of a test build on each other: a
 * tap or drag starts from what the one before has left.
 */
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "tests/engine/ui/Stage.h"

namespace {
using Story = std::vector<std::string>;

TEST(ToggleTest, InAGroupTheOldOnesOffComesFirst) {
  Stage stage;
  auto& group = stage.root.Add<ToggleGroup>();
  Story story;
  std::vector<Toggle*> tabs;
  for (const char* name : {"Cards", "Decks", "Pros"}) {
    // The tabs are 100 wide and 200 apart, so a tap can only meet one of them.
    Object& object = Stage::Plated(name, stage.root, {100, 100}, {float(tabs.size()) * 200, 0});
    auto& tab = object.Add<Toggle>();
    tab.SetGroup(group);
    tab.changed.Add(&tab, [&story, name](bool on) {
      story.push_back(std::string(name) + (on ? " on" : " off"));
    });
    tabs.push_back(&tab);
  }
  tabs[0]->SetOnSilently(true);
  EXPECT_EQ(story, Story());

  stage.finger.Tap("Decks");
  stage.finger.Tap("Decks");  // stays on
  tabs[1]->SetOn(true);       // is on
  // Three attempts to turn Decks on make one pair of calls, with the old tab's off before the new
  // one's on. The exchange empties the story for the next check.
  EXPECT_EQ(std::exchange(story, {}), (Story{"Cards off", "Decks on"}));
  EXPECT_EQ(group.Active(), tabs[1]);

  // The group may turn all off by this call even while a tap on the active tab can't.
  group.SetAllOff();
  EXPECT_EQ(std::exchange(story, {}), (Story{"Decks off"}));
  tabs[1]->SetOnSilently(true);
  // Silent or not, only one tab stays on: Decks goes off without a call.
  tabs[2]->SetOnSilently(true);
  EXPECT_FALSE(tabs[1]->IsOn());
  EXPECT_EQ(story, Story());
  group.SetAllowAllOff(true);
  stage.finger.Tap("Pros");
  EXPECT_EQ(story, (Story{"Pros off"}));
}

TEST(SliderTest, FollowsTheFinger) {
  Stage stage;
  auto& slider = Stage::Plated("Volume", stage.root, {200, 50}).Add<Slider>();
  slider.SetRange(0, 10);
  slider.SetWholeNumbers(true);
  std::vector<float> told;
  slider.changed.Add(&slider, [&](float value) { told.push_back(value); });
  // The tap meets the middle of the slider, which is 5 in a range from 0 to 10.
  stage.finger.Tap("Volume");
  // Moves the value away from 5 unheard, so that the press in the middle changes it and is told
  // again.
  slider.SetValueSilently(6);
  stage.finger.Drag("Volume", Vec2{500, 300});
  // The finger ends beyond the slider, and the value stops at the end of the range.
  EXPECT_EQ(slider.Value(), 10);
  EXPECT_EQ(told.front(), 5);
  EXPECT_EQ(told.back(), 10);
  EXPECT_EQ(std::set(told.begin(), told.end()).size(), told.size() - 1);  // 5 twice, nothing else
  slider.SetInteractable(false);
  // Would bring the value back to 5 if the slider still took touches.
  stage.finger.Tap("Volume");
  EXPECT_EQ(slider.Value(), 10);
}

TEST(SliderTest, ARangeHasTwoHandles) {
  Stage stage;
  auto& cost = Stage::Plated("Cost", stage.root, {200, 50}).Add<RangeSlider>();
  cost.SetRange(0, 10);
  cost.SetWholeNumbers(true);
  cost.SetValuesSilently(0, 10);
  const Vec2 middle = stage.finger.Pixel("Cost");
  const auto drag = [&](float from, float to) {
    // The range of 10 is spread over 200 pixels, 20 for each step, with 5 in the middle: a value
    // of 1 lies 80 pixels to the left.
    stage.finger.Press(middle + Vec2{(from - 5) * 20, 0});
    stage.finger.MoveTo(middle + Vec2{(to - 5) * 20, 0});
    stage.finger.Release();
    return Vec2{cost.Low(), cost.High()};
  };
  // The handle nearer to the finger is taken: at 1 that is the low one at 0, not the high one at
  // 10.
  EXPECT_EQ(drag(1, 3), Vec2(3, 10));
  EXPECT_EQ(drag(9, 1), Vec2(3, 3));  // not past the other one
  // Both handles lie at 3 now, so the way the finger goes decides: upwards it takes the high one.
  // Always taking the low one would leave them stuck together.
  EXPECT_EQ(drag(3, 6), Vec2(3, 6));
  EXPECT_EQ(drag(3, 9), Vec2(6, 6));
}

TEST(ControlTest, GivesWayUnderAFingerAndSpringsBack) {
  Stage stage;
  // With the game's time stopped, the press and the spring back still have to run.
  stage.world.SetTimeScale(0);
  const auto make = [&](const std::string& fields) -> Object& {
    return Instantiate(TemplateFrom<Button>(R"({ "name": "Play", "rect": { "size": [300, 150] },
      "Button": )" + fields + R"(, "TouchArea": {}, "children": [
        { "name": "Face", "rect": { "offset": [0, 8], "size": [300, 150] } } ] })"),
                       stage.root)
        .GetObject();
  };
  // The scale and the height are those of the face while it is held, the height measured from its
  // place at rest. A look or a growing scale of its own takes the place of the darkening.
  struct Case {
    std::string fields;
    float scale, height;
    bool darkens;
  };
  for (const Case& each : {
           Case{"{}", 1, -13.5f, true},
           Case{R"({ "pressOffset": [0, -12], "pressScale": 0.9 })", 0.9f, -12, true},
           Case{R"({ "pressOffset": [0, -12], "pressedLook": "@Face" })", 1, -12, false},
           Case{R"({ "pressScale": 1.04 })", 1.04f, 0, false},
       }) {
    SCOPED_TRACE(each.fields);
    Object& button = make(each.fields);
    Object& face = *button.Child(0);
    const Vec2 rest = face.GetRect().AnchoredPosition();
    // Where its middle is drawn, from where it is.
    const auto drawn = [&] {
      // The displacement acts on points of the world, so the face's own middle goes through it and
      // is then taken off again.
      const Affine way = face.Get<GroupFade>()->Displacement();
      return way * face.GetRect().WorldPosition().Flat() - face.GetRect().WorldPosition().Flat();
    };
    stage.finger.Press("Play");
    stage.finger.Hold(0.06);
    // The template gives the face no GroupFade, so the press must have added it; the lines below
    // would read through null without it.
    ASSERT_TRUE(face.Get<GroupFade>());
    EXPECT_FLOAT_EQ(face.Get<GroupFade>()->Displacement().right.x, each.scale);
    EXPECT_NEAR(drawn().y, each.height, 1e-3);
    EXPECT_EQ(face.Get<GroupFade>()->DrawnTint().g < 1, each.darkens);
    // What others see of it, as layouts and touches, hasn't changed.
    EXPECT_EQ(face.GetRect().AnchoredPosition(), rest);
    stage.finger.Release();
    float highest = 0;
    for (int i = 0; i < 12; ++i) {
      stage.Frame();
      highest = std::max(highest, drawn().y);
    }
    // Only a face that was pushed down swings above its rest on the way back.
    EXPECT_EQ(highest > 0.5f, each.height < 0);
    EXPECT_EQ(face.Get<GroupFade>()->Displacement(), Affine());
    stage.finger.Press("Play");
    stage.finger.Hold(0.03);
    // Switched off in the middle of a press, the button must put its face back at once, as no
    // release will do it.
    button.SetActive(false);
    EXPECT_EQ(face.Get<GroupFade>()->Displacement(), Affine());
    // The next case makes another button named Play, and the finger finds its target by name.
    button.Discard();
    stage.Run(1.6);  // no double tap
  }
}

TEST(ControlStyleTest, GivesBackWhatOthersHaveShownMeanwhile) {
  Stage stage;
  auto& button =
      Instantiate(TemplateFrom<Button>(R"({ "name": "Buy", "rect": { "size": [300, 150] },
    "Button": {}, "TouchArea": {}, "children": [ { "name": "Price", "rect": "fill",
      "Image": {}, "ControlStyle": { "offColor": "#808080" } } ] })"),
                  stage.root);
  auto& price = *button.GetObject().Child(0)->Get<Image>();
  const Color red{1, 0, 0, 1}, white;
  price.SetColor(red);
  stage.finger.Tap("Buy");
  // The style must give back the colour found at the press, not the one from the template.
  EXPECT_EQ(price.GetColor(), red);
  price.SetColor(white);
  stage.finger.Tap("Buy");
  EXPECT_EQ(price.GetColor(), white);

  price.SetColor(red);
  button.SetInteractable(false);
  // The 80 in the style's colour is hexadecimal, 128 of 255.
  EXPECT_FLOAT_EQ(price.GetColor().r, 128 / 255.f);
  button.SetInteractable(true);
  EXPECT_EQ(price.GetColor(), red);
  button.SetInteractable(false);
  price.SetColor(white);  // paid for while it was off
  // The colour was changed while the style was on, so the red remembered from before is out of
  // date and must not come back.
  button.SetInteractable(true);
  EXPECT_EQ(price.GetColor(), white);
}
}  // namespace
