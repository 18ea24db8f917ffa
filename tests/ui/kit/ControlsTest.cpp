/*
 * Builds small controls from JSON templates, works them by finger taps or direct calls, and checks
 * their look and what their listeners hear. KitStage supplies making, finding parts and tapping;
 * ChoiceStage adds a row of three buttons to it. Many looks change over a short time, so the tests
 * run the stage for long enough to settle before they compare exact values, or stop partway to see
 * that something is moving.
 */
#include "engine/motion/Animator.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"
#include "tests/ui/kit/KitStage.h"
#include "ui/kit/controls/ChosenPlate.h"
#include "ui/kit/controls/ControlEvents.h"
#include "ui/kit/controls/MultiToggle.h"
#include "ui/kit/controls/SettingsTabToggle.h"
#include "ui/kit/controls/Stylers.h"
#include "ui/spare/UIToggleAnimated.h"

namespace {
TEST(StylersTest, TheFirstStyleOfExactlyThatNameIsTaken) {
  KitStage stage;
  auto& styler = stage.Make<ButtonStyler>(R"({ "ButtonStyler": { "buttonStyles": [
      { "Name": "Interactable", "BackingColor": "sun", "TextColor": "ink", "TextMaterial": "button" },
      { "Name": "Interactable", "BackingColor": "coral" },
      { "Name": "NotInteractable", "BackingColor": "off", "BackingMaterial": "Grayscale" } ] },
    "children": [ { "name": "Backing", "Image": {} }, { "name": "Text", "Text": {} } ] })");
  const Image& backing = stage.Part<Image>("Backing");
  // Two styles bear this name; the colour must come from the first, sun, and not from coral.
  styler.SetStyleByName("Interactable");
  const Color sun = Color::Hex(0xFFC93C);
  EXPECT_EQ(backing.GetColor(), sun);
  // Names are compared with their case, and a name that isn't found leaves the look as it was.
  styler.SetStyleByName("notinteractable");
  EXPECT_EQ(backing.GetColor(), sun);
  styler.SetStyleByName("NotInteractable");
  EXPECT_TRUE(backing.GetMaterial());
  // This style names no backing material, so taking it has to clear the one the previous style
  // set.
  styler.SetStyleByName("Interactable");
  EXPECT_FALSE(backing.GetMaterial());
}

struct ChoiceStage : KitStage {
  // Built by its initializer once the KitStage base is there, since Make needs the stage.
  MultiToggle& choice =
      Make<MultiToggle>(R"({ "MultiToggle": { "buttons": ["@Easy", "@Hard", "@Wild"] },
    "children": [ )" + Choice("Easy", 100) +
                        "," + Choice("Hard", 400) + "," + Choice("Wild", 700) + "] }");
  std::vector<int> told;

  // Gives the JSON of one button, which names itself as its own "button" target. The buttons are
  // 200 wide and 300 apart, so a tap on one can't land on its neighbour. The alpha of OnGroup is
  // what shows it as chosen.
  static std::string Choice(const std::string& name, int x) {
    return R"({ "name": ")" + name + R"(", "rect": [)" + std::to_string(x) + R"(, 0, 200, 100],
      "TouchArea": {}, "Button": {}, "MultiToggleButton": { "button": "@)" +
           name + R"(" },
      "children": [ { "name": "OnGroup", "GroupFade": {} } ] })";
  }
  /// Those that look switched on.
  std::string Shown() {
    // Alpha must be exactly 1 to count as on, and the scale has to agree with it. Call this after
    // the change has settled: a button caught halfway counts as off and then fails the scale
    // check.
    std::string shown;
    for (const char* name : {"Easy", "Hard", "Wild"}) {
      const Object& button = *root.FindByName(name);
      const bool on = button.Find<GroupFade>()->Alpha() == 1;
      EXPECT_NEAR(Place(name).Scale().x, on ? 1.125f : 1, 1e-4);
      if (on) shown += name;
    }
    return shown;
  }
};

TEST(MultiToggleTest, OneIsChosenAndEachTapIsTold) {
  ChoiceStage stage;
  stage.Run(0.2);
  EXPECT_EQ(stage.Shown(), "");
  // Setup chooses the first button without telling the listener; the list checked below holds just
  // the two taps.
  stage.choice.Setup(0, [&](int index) { stage.told.push_back(index); });
  stage.Run(0.2);
  EXPECT_EQ(stage.Shown(), "Easy");
  stage.finger.Tap("Wild");
  // Tapping the button that is already chosen is told again.
  stage.finger.Tap("Wild");
  stage.Run(0.2);
  EXPECT_EQ(stage.Shown(), "Wild");
  EXPECT_EQ(stage.told, (std::vector{2, 2}));
  // An index past the last button is kept as the selected one, but the buttons go on showing the
  // last valid choice.
  stage.choice.SetIndex(5, true);
  EXPECT_EQ(stage.choice.SelectedIndex(), 5);
  stage.Run(0.2);
  EXPECT_EQ(stage.Shown(), "Wild");
}

TEST(AnimatedToggleTest, FollowsItsToggleAndLeavesTheOwnersListener) {
  KitStage stage;
  auto& look = stage.Make<StyleKitOnOffToggle>(R"({ "rect": { "size": [150, 76] }, "TouchArea": {},
    "Toggle": {}, "StyleKitOnOffToggle": { "onMaterial": "bar", "offMaterial": "number" },
    "Animator": { "Off": { "to": { "On": "IsOn" } }, "On": { "to": { "Off": "!IsOn" } } } })");
  Toggle& toggle = *look.Get<Toggle>();
  int told = 0;
  toggle.changed.Add(&toggle, [&](bool) { ++told; });
  const auto& animator = *look.Get<Animator>();
  stage.finger.Tap("Template");
  stage.Frame();
  EXPECT_TRUE(animator.IsIn("On"));
  // While the look is disabled, the toggle changes and the animator stays behind. Enabling it must
  // catch up with the present state, as no further change will be raised.
  look.SetEnabled(false);
  toggle.SetOn(false);
  stage.Run(0.1);
  EXPECT_TRUE(animator.IsIn("On"));
  look.SetEnabled(true);
  stage.Run(0.1);
  EXPECT_TRUE(animator.IsIn("Off"));
  // One for the tap and one for SetOn(false). Disabling and enabling the look neither removed this
  // listener nor raised a change of its own.
  EXPECT_EQ(told, 2);
}

TEST(CheckboxTest, SeesWhatWasSwitchedWithoutAWord) {
  KitStage stage;
  Toggle& toggle = stage.Make<Toggle>(R"({ "Toggle": { "on": true }, "StyleKitCheckboxToggle": {
      "backingColorOn": "green", "backingColorOff": "cream" },
    "children": [ { "name": "Backing", "Image": {} }, { "name": "CheckBoxOn", "Image": {} } ] })");
  const Image& check = stage.Part<Image>("CheckBoxOn");
  const Image& backing = stage.Part<Image>("Backing");
  stage.Run(0.05);
  EXPECT_EQ(check.Alpha(), 1);
  EXPECT_EQ(backing.GetColor(), Color::Hex(0x43BF72));
  // No change event is raised here, so the checkbox can't rely on one and has to notice the new
  // state by itself.
  toggle.SetOnSilently(false);
  stage.Run(0.2);
  EXPECT_EQ(check.Alpha(), 0);
  EXPECT_EQ(backing.GetColor(), Color::Hex(0xFFF8E8));
  EXPECT_EQ(backing.GetRect().Rotation().z, 0);
}

TEST(ChosenPlateTest, SlidesToTheTabThatIsChosen) {
  KitStage stage;
  // Doubled braces are how fmt writes a single brace; the plain ones take name, place and state.
  const auto tab = [](const char* name, int x, const char* on) {
    return fmt::format(R"({{ "name": "{}", "rect": [{}, 0, 200, 100], "TouchArea": {{}}, )"
                       R"("Toggle": {{ "on": {} }} }})",
                       name, x, on);
  };
  stage.Make(R"({ "rect": [0, 0, 600, 100], "ToggleGroup": {}, "children": [
    { "name": "Plate", "rect": { "size": [0, 0] }, "ChosenPlate": 0.2 }, )" +
             tab("Cards", 0, "true") + "," + tab("Decks", 400, "false") + "] }");
  // Measured from Cards, so 0 is the first tab and 400 the second.
  const auto place = [&] {
    return stage.Place("Plate").WorldPosition().x - stage.Place("Cards").WorldPosition().x;
  };
  // The plate starts without a size. On the first frame it takes the place and size of the chosen
  // tab at once, without sliding there.
  stage.Frame();
  EXPECT_FLOAT_EQ(place(), 0);
  EXPECT_EQ(stage.Place("Plate").Size(), Vec2(200, 100));
  stage.finger.Tap("Decks");
  // A quarter of the 0.2 second slide: it has left the first tab and not yet reached the second.
  stage.Run(0.05);
  EXPECT_GT(place(), 50);
  EXPECT_LT(place(), 390);
  stage.Run(0.2);
  EXPECT_FLOAT_EQ(place(), 400);

  // Tabs that are no toggles are chosen by whoever knows them.
  stage.root.Find<ToggleGroup>()->SetAllOff();
  stage.root.Find<ChosenPlate>()->Choose(stage.Place("Cards"));
  stage.Run(0.05);
  EXPECT_GT(place(), 10);
  EXPECT_LT(place(), 390);
  stage.Run(0.2);
  EXPECT_FLOAT_EQ(place(), 0);
}

TEST(SettingsTabTest, KeepsWhatTheScreenChoseBeforeItWasShown) {
  KitStage stage;
  const auto tab = TemplateFrom<SettingsTabToggle>(R"({ "Toggle": {}, "SettingsTabToggle": {},
    "children": [ { "name": "SelectedBacking", "Image": {} } ] })");
  // Handed to Instantiate, so the toggle is set before the first frame runs; starting up must not
  // put it back to off.
  const auto chosen = [](SettingsTabToggle& made) { made.SetToggle(true); };
  for (const bool on : {false, true}) {
    auto& made = on ? Instantiate(tab, stage.root, chosen) : Instantiate(tab, stage.root);
    stage.Run(0.3);
    EXPECT_EQ(made.Toggle()->IsOn(), on);
    EXPECT_EQ(made.Find<Image>()->Alpha(), on ? 1 : 0);
    // Switching afterwards has to work from either starting state, so the backing must fade both
    // in and out.
    made.Toggle()->SetOn(!on);
    stage.Run(0.3);
    EXPECT_EQ(made.Find<Image>()->Alpha(), on ? 0 : 1);
  }
}

TEST(InputSubmitOnDelayTest, EditingEndsWhenTypingHasStoppedForAWhile) {
  KitStage stage;
  auto& field = stage.Make<InputField>(R"({ "TouchArea": {}, "InputField": {},
    "InputSubmitOnDelay": { "submitDelay": 0.5 },
    "children": [ { "name": "Display", "rect": "fill", "Text": {} } ] })");
  std::string ended;
  field.editEnded.Add(&field, [&](const std::string& text) { ended += text + "|"; });
  stage.Frame(0.1);
  field.SetText("f");
  stage.Frame(0.3);
  field.SetText("fr");
  // 0.6 seconds after the first letter but just 0.3 after the second: each change of text starts
  // the delay of 0.5 anew.
  stage.Frame(0.3);
  EXPECT_EQ(ended, "");
  stage.Frame(0.3);
  // A long wait without typing must not end the editing a second time.
  stage.Frame(1);
  EXPECT_EQ(ended, "fr|");
  field.SetText("fri");
  // Raised by hand, so the field reports no end itself. The delay begun by "fri" must be dropped,
  // or a second entry would appear after the wait.
  field.submitted.Raise("fri");  // Enter: that ends it by itself
  stage.Frame(1);
  EXPECT_EQ(ended, "fr|");
}

TEST(ScrollBypassTest, TheWheelOverAFieldScrollsTheListAroundIt) {
  KitStage stage;
  Object& list =
      stage.Make(R"({ "rect": { "size": [400, 500] }, "ScrollView": { "content": "@Rows" },
    "children": [ { "name": "Rows", "rect": { "at": "top", "size": [400, 2000] }, "children": [
      { "name": "Field", "rect": [0, 0, 400, 100], "TMPInputFieldScrollBypass": {} } ] } ] })");
  stage.Frame();
  const float top = stage.Place("Rows").AnchoredPosition().y;
  const auto wheel = std::make_shared<PointerEvent>();
  // The rows are 2000 high in a view of 500, so there is room to move; a wheel of -1 moves them
  // up, which raises y.
  wheel->wheel = {0, -1};
  // The event goes to the field itself, whose handler has to pass it on to the scroll view above.
  EXPECT_TRUE(Send(*list.FindByName("Field"), &WheelHandler::OnScroll, *wheel));
  EXPECT_GT(stage.Place("Rows").AnchoredPosition().y, top);
}

// The component sits on the list, which is inactive until the dropdown opens, and from there flips
// the arrow given to it.
TEST(DropdownArrowTest, IsTurnedOverWhileTheListIsThere) {
  KitStage stage;
  auto& sort =
      stage.Make<Dropdown>(R"({ "rect": { "size": [400, 100] }, "TouchArea": {}, "Dropdown": {},
    "children": [ { "name": "Arrow" },
      { "name": "List", "active": false, "rect": [0, 100, 400, 300],
        "OnDropdownOpenClose": { "arrow": "@Arrow" } } ] })");
  sort.Open();
  stage.Frame();
  EXPECT_EQ(stage.Place("Arrow").Scale(), Vec3(1, -1, 1));
  sort.Close();
  stage.Frame();
  EXPECT_EQ(stage.Place("Arrow").Scale(), Vec3(1, 1, 1));
}

TEST(ControlEventsTest, TemplatesAnswerTapsAndBothValuesOfAToggle) {
  KitStage stage;
  Object& row = stage.Make(R"({ "rect": { "size": [400, 100] }, "TouchArea": {}, "Toggle": {
      "changed": [["BoolEvents.OnBoolEvent"], ["ToggleFlipGraphic.OnToggle"]] },
    "BoolEvents": { "OnTrue": ["@Lamp.active", true], "OnFalse": ["@Lamp.active", false] },
    "ToggleFlipGraphic": { "flipX": true }, "ClickListener": { "OnClick": ["@Tapped.active", true] },
    "children": [ { "name": "Lamp", "active": false }, { "name": "Tapped", "active": false } ] })");
  const Object &lamp = *row.FindByName("Lamp"), &tapped = *row.FindByName("Tapped");
  Toggle& toggle = *row.Get<Toggle>();
  // Set from code, both listeners of "changed" answer, but it is no click, so Tapped stays dark.
  toggle.SetOn(true);
  EXPECT_TRUE(lamp.IsActive());
  EXPECT_EQ(row.GetRect().Scale().x, -1);
  EXPECT_FALSE(tapped.IsActive());
  // One tap serves two components on the same object: the toggle goes back to off, undoing lamp
  // and flip, and the click listener lights Tapped.
  stage.finger.Tap("Template");
  EXPECT_FALSE(lamp.IsActive());
  EXPECT_EQ(row.GetRect().Scale().x, 1);
  EXPECT_TRUE(tapped.IsActive());
}
}  // namespace
