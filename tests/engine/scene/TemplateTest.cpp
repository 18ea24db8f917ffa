/*
 * Checks how JSON templates turn into live objects. A text is read into a TemplateFile, which
 * gathers its faults and needs; Instantiate then builds the nodes, fills their components through
 * the descriptions and binds references, all before Created runs. The small components described
 * and registered at the top give the templates something to fill. Make goes from a text to a live
 * object, whereas Faults stops after reading, and both leave their complaints in logged. Later
 * tests cover copies of live objects, calls stored in data and properties addressed by name.
 */
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

// Small components with the same shapes as the real ones: a main field, a setter, an event, an
// asset, inline data with calls in it.
struct TestPicture {
  std::string key;
};

class TestText : public Component {
 public:
  // Counts its calls, which lets a test see that a template goes through the setter, and does so
  // once, instead of writing _text directly.
  void SetText(std::string text) {
    _text = std::move(text);
    ++drawn;
  }
  void SetColor(Color color) { _color = color; }
  const std::string& Text() const { return _text; }
  int drawn = 0;

 private:
  std::string _text;
  std::string _style = "body";
  Color _color;
  // Templates write these fields without the underscore, as text, style and color.
  BOOST_DESCRIBE_CLASS(TestText, (Component), (SetText, SetColor), (), (_text, _style, _color))
};

class TestImage : public Component {
 public:
  TestPicture sprite;
  float fillAmount = 1;
  BOOST_DESCRIBE_CLASS(TestImage, (Component), (sprite, fillAmount), (), ())
};

class TestButton : public Component {
 public:
  Event<> clicked;
  // The bool is handed to a call that has no value of its own, so raising true reaches
  // TestCounter.Add as 1.
  Event<bool> toggled;
  BOOST_DESCRIBE_CLASS(TestButton, (Component), (clicked, toggled), (), ())
};

// A key can be written as a list in the order of its description: [0.3, "mint", "linear"] fills
// time, value and ease, and a shorter list leaves ease at its default.
struct TestKey {
  float time = 0;
  PropertyValue value;
  std::string ease = "out-quad";
};
struct TestState {
  std::string on;
  std::string then;
  std::vector<Call> calls;
  // Takes the names that no other field claims: in a state, "on", "then" and "calls" go to their
  // own fields, while "scale" and "TestText.color" become tracks.
  Rest<std::vector<TestKey>> tracks;
};
class TestAnimator : public Component {
 public:
  void Trigger(std::string name) { triggers.push_back(std::move(name)); }
  // No other data field is described, so each name inside "TestAnimator" is a state. The written
  // order is kept, which matters because the first state is the start.
  Rest<TestState> states;
  std::vector<std::string> triggers;
  BOOST_DESCRIBE_CLASS(TestAnimator, (Component), (Trigger, states), (), ())
};

class TestSlot : public Component {
 public:
  int value = 0;
  // Stays -1 until Created runs and then holds the value of that moment, which shows whether
  // filling came first.
  int createdWith = -1;
  void Created() override { createdWith = value; }
  BOOST_DESCRIBE_CLASS(TestSlot, (Component), (value), (), ())
};

class TestCounter : public Component {
 public:
  void ToggleShowCoins() { ++toggles; }
  void Add(int coins) { total += coins; }
  // toggles and total are not in the description below, so templates can't write them and a copied
  // object starts again with zeros.
  int toggles = 0;
  int total = 0;
  // A reference that a template doesn't write is bound by its field's name, here to a node called
  // CounterText. If there is no such node, that is a fault.
  Ref<TestText> _counterText;
  Ref<Rect> _coinsGroup, _carryOverCoinsGroup;
  Ref<TestText> _coinsTomorrowText;
  // Without this marker a missing Glow node would be reported; with it the reference silently
  // stays null.
  Ref<TestImage> _glow = MayBeMissing;
  Ref<Object> _groupFader;
  std::vector<Ref<Object>> _all;
  // Accepts the name of a template or a whole node written in place.
  Template<TestSlot> _coinTemplate;
  bool _onlyShowWhenSpending = false;
  BOOST_DESCRIBE_CLASS(TestCounter, (Component), (ToggleShowCoins, Add), (),
                       (_counterText, _coinsGroup, _carryOverCoinsGroup, _coinsTomorrowText, _glow,
                        _groupFader, _all, _coinTemplate, _onlyShowWhenSpending))
};

BOOST_DESCRIBE_STRUCT(TestKey, (), (time, value, ease))
BOOST_DESCRIBE_STRUCT(TestState, (), (on, then, calls, tracks))
REGISTER_RECORD(TestKey);
REGISTER_RECORD(TestState);
REGISTER_COMPONENT(TestText);
REGISTER_COMPONENT(TestImage);
REGISTER_COMPONENT(TestButton);
REGISTER_COMPONENT(TestAnimator);
REGISTER_COMPONENT(TestSlot);
REGISTER_COMPONENT(TestCounter);

namespace {
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Takes any key but "Missing". Returning false turns into a fault that is worded with the text
// given to REGISTER_ASSET: expected a picture's key, found "Missing".
bool FindTestPicture(std::string_view key, TestPicture& picture) {
  if (key == "Missing") return false;
  picture.key = key;
  return true;
}
REGISTER_ASSET(TestPicture, "a picture's key", FindTestPicture);

class TemplateTest : public testing::Test {
 protected:
  void SetUp() override {
    SetLogSink([this](LogLevel, std::string_view line) { logged += std::string(line) + "\n"; });
  }
  void TearDown() override { SetLogSink({}); }

  // T chooses which component of the root is returned. The result has no parent, and a root
  // without a name of its own is called Test.
  template <class T = Object>
  T& Make(std::string text) {
    return Instantiate(TemplateFrom<T>(std::move(text), "Test"), nullptr);
  }
  // Reads without building anything. The last argument is the file name that stands before the
  // line number in a fault.
  std::vector<std::string> Faults(std::string text) {
    return TemplateFile::Read("Test", std::move(text), "Test.jsonc")->Faults();
  }

  World world;
  std::string logged;
};

TEST_F(TemplateTest, TheCoinCounter) {
  // A bare value in place of an object goes to the component's main field, so this sets
  // TestSlot.value to 3.
  AddTemplate("Match/TestSlot", R"({ "TestSlot": 3 })");
  AddTemplate("Kit/TestTray", R"({ "TestImage": "Tray" })");
  AddTemplate("Kit/TestIconButton", R"({
    "TestButton": {}, "children": [{ "name": "Icon", "rect": "fill", "TestImage": "Icons[None]" }] })");
  auto counterFile = TemplateFile::Read("Match/TestCoinCounter", R"(
{ // binds _counterText, _coinsGroup, _carryOverCoinsGroup, _coinsTomorrowText by name
  "rect": { "at": "bottom left", "offset": [36, 60], "size": [700, 150] },
  "TestCounter": { "coinTemplate": "Match/TestSlot", "groupFader": "@Coins", "onlyShowWhenSpending": true,
                   "all": ["@Coins", "@ShowCoins/Icon"] },
  "children": [
    { "name": "Coins", "template": "Kit/TestTray", "rect": [0, 0, 590, 150],
      "children": [
        { "name": "CounterText", "rect": [16, 12, 76, 68], "TestText": { "text": "0", "style": "number" } },
        { "name": "CarryOverCoinsGroup", "rect": [100, 12, 120, 68] },
        { "name": "CoinsGroup", "rect": [228, 12, 350, 68] },
        { "name": "CoinsTomorrowText", "rect": [100, 92, 478, 46], "TestText": { "style": "label" },
          "TestAnimator": {
            "Rest": {}, // the first state is the start
            "Pulse": { "on": "Pulse", "then": "Rest",
              "calls": [["TestCounter.Add", 2]],
              "scale": [[0.15, 1.7], [0.3, 1]],
              "TestText.color": [[0.15, "white 0%"], [0.3, "mint", "linear"]] } } }
      ] },
    { "name": "ShowCoins", "template": "Kit/TestIconButton", "rect": [600, 24, 92, 92],
      "TestButton": { "clicked": "TestCounter.ToggleShowCoins" },
      "@Icon": { "TestImage": "Icons[Coin]", "rect": { "size": [60, 60] } } }
  ]
}
)");
  // Lists what this file itself writes. "Tray" and "Icons[None]" belong to the nested templates
  // and are left out.
  EXPECT_THAT(counterFile->Needs(),
              ElementsAre("Match/TestSlot", "Kit/TestTray", "Kit/TestIconButton", "Icons[Coin]"));
  EXPECT_THAT(counterFile->Faults(), IsEmpty());

  Object& screen = Object::Create("screen");
  screen.GetRect().SetSize({1080, 1920});
  TestCounter& counter = Instantiate(Template<TestCounter>(counterFile), screen);
  EXPECT_EQ(counter.GetObject().Name(), "TestCoinCounter");
  // The screen is centred on the origin, so its lower left corner is (-540, -960), and the offset
  // [36, 60] leads inward from there.
  EXPECT_EQ(counter.GetRect().WorldCorners()[0], Vec3(-540 + 36, -960 + 60));
  EXPECT_TRUE(counter._onlyShowWhenSpending);
  EXPECT_EQ(counter._counterText->Text(), "0");
  EXPECT_EQ(counter._counterText->drawn, 1);
  EXPECT_EQ(counter._coinsGroup->GetObject().Name(), "CoinsGroup");
  EXPECT_EQ(&counter._coinsGroup->GetObject().Root(), &screen);
  // "@Coins" leads to a node of this file, while its picture comes from the nested tray template.
  EXPECT_EQ(counter._groupFader->Get<TestImage>()->sprite.key, "Tray");
  EXPECT_FALSE(counter._glow);

  // Instantiated from the described field, as rows and coins are.
  TestSlot& coin = Instantiate(counter._coinTemplate, counter._coinsGroup);
  EXPECT_EQ(coin.createdWith, 3);
  EXPECT_EQ(coin.GetObject().Parent(), &counter._coinsGroup->GetObject());

  Object& button = *screen.FindByName("ShowCoins");
  button.Get<TestButton>()->clicked.Raise();
  EXPECT_EQ(counter.toggles, 1);
  Object& icon = *button.FindByName("Icon");
  // "@ShowCoins/Icon" enters the nested button and reaches the same node that the button's "@Icon"
  // entry changed.
  EXPECT_EQ(counter._all[1].Get(), &icon);
  EXPECT_EQ(icon.Get<TestImage>()->sprite.key, "Icons[Coin]");
  EXPECT_EQ(icon.GetRect().Size(), Vec2(60, 60)) << "it filled the button before";

  TestAnimator& animator = *counter._coinsTomorrowText->Get<TestAnimator>();
  ASSERT_EQ(animator.states.size(), 2u);
  EXPECT_EQ(animator.states[0].first, "Rest");
  const TestState& pulse = *animator.states.Find("Pulse");
  EXPECT_EQ(pulse.tracks.Find("scale")->at(1).value.numbers.x, 1);
  const std::vector<TestKey>& color = *pulse.tracks.Find("TestText.color");
  // The percentage in "white 0%" is the opacity, which is kept in w.
  EXPECT_EQ(color[0].value.numbers.w, 0);
  EXPECT_EQ(color[1].ease, "linear");
  // A call carries its value, here 2, and looks for its component from its own node upwards; the
  // TestCounter sits on the root of the template.
  pulse.calls[0].Invoke();
  EXPECT_EQ(counter.total, 2);
}

TEST_F(TemplateTest, EveryFormOfRect) {
  // Templates measure downward from the top, the boxes upward from the bottom: [10, 20, 100, 50]
  // has its lower edge at 500 - 20 - 50 = 430. With "at", offsets lead inward from the named
  // edges, so "top right" gives x = 1000 - 10 - 100 = 890.
  const struct {
    const char* rect;
    Box box;  // in a parent of 1000 x 500, from its lower left
  } cases[] = {
      {R"([10, 20, 100, 50])", {10, 430, 100, 50}},
      {R"("fill")", {0, 0, 1000, 500}},
      {R"({"at": "bottom left", "offset": [10, 20], "size": [100, 50]})", {10, 20, 100, 50}},
      {R"({"at": "top right", "offset": [10, 20], "size": [100, 50]})", {890, 430, 100, 50}},
      {R"({"size": [100, 50], "at": "middle", "offset": [10, 20]})", {460, 205, 100, 50}},
      {R"({"at": "right", "size": [100, 50]})", {900, 225, 100, 50}},
      {R"({"at": [0.25, 1], "size": [100, 50]})", {225, 0, 100, 50}},
      {R"({"at": "top", "size": ["fill", 50], "offset": [10, 20]})", {10, 430, 980, 50}},
      {R"({"margins": 10})", {10, 10, 980, 480}},
      {R"({"margins": ["beyond", 0, "beyond", 10]})", {-1800, 10, 4600, 490}},
      {R"({"anchors": [0, 0, 0.5, 1], "margins": [1, 2, 3, 4]})", {1, 4, 496, 494}},
      {R"({"at": "top left", "pivot": "top left", "size": [10, 10], "scale": 2, "rotation": 0})",
       {0, 480, 20, 20}},
  };
  // Margins go left, top, right, bottom: [1, 2, 3, 4] in the left half of this parent gives a
  // width of 500 - 1 - 3 = 496, a height of 500 - 2 - 4 = 494 and a lower edge at 4. "beyond"
  // reaches 1800 past an edge, so two of them make 1000 + 3600 = 4600.
  Object& parent = Object::Create("parent");
  parent.GetRect().SetSize({1000, 500});
  for (const auto& each : cases) {
    // Doubled braces are how fmt writes a single one; the finished text is an object with just a
    // rect.
    Object& made = Instantiate(TemplateFrom(fmt::format(R"({{ "rect": {} }})", each.rect)), parent);
    const auto corners = made.GetRect().WorldCorners();
    const Vec3 size = corners[2] - corners[0];
    // Corners are measured from the parent's centre. Adding half its size, 500 and 250, moves the
    // origin to its lower left, as the boxes have it.
    EXPECT_NEAR(corners[0].x + 500, each.box.x, 0.01) << each.rect;
    EXPECT_NEAR(corners[0].y + 250, each.box.y, 0.01) << each.rect;
    EXPECT_NEAR(size.x, each.box.width, 0.01) << each.rect;
    EXPECT_NEAR(size.y, each.box.height, 0.01) << each.rect;
  }
  EXPECT_EQ(logged, "");
}

TEST_F(TemplateTest, AllFaultsAreToldWithTheirPlaceAndTheRestWorks) {
  const std::string text = R"({
  "rect": [1, 2, 3],
  "Color": {},
  "children": [
    { "name": "Title", "TestText": { "text": 5, "colour": "#000000", "color": "#00" } },
    { "name": "Twin" }, { "name": "Twin" },
    { "name": "Inner", "visible": true, "children": [
      { "name": "Deep", "TestImage": { "sprite": "Missing", "fillAmount": 0.5 } } ] },
    { "name": "Press", "TestButton": { "clicked": "TestCounter.ToggleShowCoin", "toggled": ["@Twin.active", true] } },
    { "name": "More", "template": "Kit/Nowhere", "@Icon": {} },
    { "TestCounter": { "counterText": "@Titel", "coinsGroup": "@Title/X", "coinsTomorrowText": "@Inner",
                       "carryOverCoinsGroup": "Inner", "all": ["@", "@Twin"], "coinTemplate": "Nowhere" },
      "TestText": "one", "TestText": "two" },
    7
  ] })";
  const std::vector<std::string> faults = Faults(text);
  // Faults come in the order of their lines. A node without a name goes by its index, counted from
  // 0, so the counter after six others is [6]. A field that wasn't written is reported at its
  // component's line, as groupFader is at 11. Each text is compared with the beginning of a fault
  // only.
  const char* expected[] = {
      "Test.jsonc:2: rect: expected [x, y, width, height], \"fill\" or an object",
      "Test.jsonc:3: there is no component Color; REGISTER_COMPONENT in a class's .cpp makes it "
      "one",
      "Test.jsonc:5: Title: TestText.text: expected a text, found a number",
      "Test.jsonc:5: Title: TestText.colour: there is no such field (did you mean color?), or "
      "BOOST_DESCRIBE_CLASS of TestText lacks it",
      "Test.jsonc:5: Title: TestText.color: expected a colour",
      "Test.jsonc:7: Inner: a node has no \"visible\"",
      "Test.jsonc:8: Inner/Deep: TestImage.sprite: expected a picture's key, found \"Missing\"",
      "Test.jsonc:9: Press: TestButton.clicked: TestCounter describes no operation ToggleShowCoin",
      "Test.jsonc:9: Press: TestButton.toggled: 2 nodes are named Twin",
      "Test.jsonc:10: More: there is no template \"Kit/Nowhere\"",
      "Test.jsonc:10: More: \"@Icon\" changes a node of a nested template, but there is none",
      "Test.jsonc:11: [6]: TestCounter.counterText: there is no node Titel (did you mean Title?)",
      "Test.jsonc:11: [6]: TestCounter.coinsGroup: Title is no nested template that one could "
      "enter",
      "Test.jsonc:11: [6]: TestCounter.coinsTomorrowText: the node Inner has no TestText",
      "Test.jsonc:11: [6]: TestCounter.groupFader: there is no node of this name",
      "Test.jsonc:12: [6]: TestCounter.coinTemplate: there is no template \"Nowhere\"",
      "Test.jsonc:12: [6]: TestCounter.carryOverCoinsGroup: expected a node, \"@Name\", found "
      "\"Inner\"",
      "Test.jsonc:12: [6]: TestCounter.all[1]: 2 nodes are named Twin",
      "Test.jsonc:13: [6]: \"TestText\" stands here twice",
      "Test.jsonc:14: [7]: a node is an object",
  };
  // Has to stop the test on a difference, because the loop below uses one index for both lists.
  ASSERT_EQ(faults.size(), std::size(expected)) << logged;
  for (size_t i = 0; i < faults.size(); ++i)
    EXPECT_THAT(faults[i], testing::StartsWith(expected[i]));
  for (const std::string& fault : faults) EXPECT_THAT(logged, HasSubstr(fault));

  // Faults don't prevent building: what is wrong is passed over, and the fillAmount beside the
  // unknown sprite still arrives.
  Object& made = Make(text);
  EXPECT_EQ(made.FindByName("Deep")->Get<TestImage>()->fillAmount, 0.5f);
  // "@" alone means the node it is written on, and of the two "TestText" entries the first one
  // counts.
  EXPECT_EQ(made.Find<TestCounter>()->_all[0]->Get<TestText>()->Text(), "one");
}

TEST_F(TemplateTest, ATextThatIsNoJsonLeavesAnEmptyObject) {
  EXPECT_THAT(Faults("{\n  \"rect\": [1, 2,, 3]\n}"),
              ElementsAre(HasSubstr("Test.jsonc:2: this is no JSON")));
  EXPECT_EQ(Make("").Name(), "Test");
  EXPECT_EQ(Make<TestSlot>("[1]").value, 0);  // the game goes on with a bare one
  // The caller gets a reference and not a pointer, so even a missing template must yield an object
  // with a TestSlot on it, left at its default.
  EXPECT_EQ(Instantiate(Template<TestSlot>("Nowhere"), nullptr).value, 0);
  EXPECT_THAT(logged, HasSubstr("isn't there, for a TestSlot"));
}

TEST_F(TemplateTest, ReferencesPreferWhatIsBelowThem) {
  // Two of a kind in one file, each with parts of the same names; the second has no glow.
  const std::string counter =
      R"("TestCounter": { "coinsGroup": "@", "carryOverCoinsGroup": "@", "groupFader": "@Part",
    "coinsTomorrowText": "@Shared" })";
  Object& made = Make(
      R"({ "children": [{ "name": "Shared", "TestText": {} },
    { "name": "A", )" +
      counter + R"(, "children": [{ "name": "CounterText", "TestText": "a" }, { "name": "Part" },
                                                   { "name": "Glow", "TestImage": {} }] },
    { "name": "B", )" +
      counter +
      R"(, "children": [{ "name": "CounterText", "TestText": "b" }, { "name": "Part" }] }] })");
  EXPECT_EQ(logged, "");
  const TestCounter& a = *made.Child(1)->Get<TestCounter>();
  const TestCounter& b = *made.Child(2)->Get<TestCounter>();
  // Both nodes have a CounterText below them and each counter takes its own. "Shared" lies below
  // neither, so it is found further out and both get the same one.
  EXPECT_EQ(a._counterText->Text() + b._counterText->Text(), "ab");
  EXPECT_EQ(b._groupFader->Parent(), made.Child(2));
  EXPECT_EQ(a._coinsTomorrowText, b._coinsTomorrowText);
  EXPECT_TRUE(a._glow);
  // The file's only Glow is below A; B goes without instead of taking its neighbour's.
  EXPECT_FALSE(b._glow);
}

TEST_F(TemplateTest, NestedTemplatesAreChangedNotReplaced) {
  // A list that starts with a text is one call followed by its value, so a click runs
  // Trigger("Close"). Several calls are written as a list of such lists.
  AddTemplate("Kit/TestPanel", R"({
    "rect": { "at": "top", "offset": [0, 10], "size": [300, 200] },
    "TestAnimator": { "Open": { "on": "Open" }, "Close": { "then": "Gone" } },
    "TestButton": { "clicked": ["TestAnimator.Trigger", "Close"] },
    "children": [
      { "name": "Title", "TestText": { "text": "Panel", "style": "heading" } },
      { "name": "Counter", "TestCounter": {
          "counterText": "@Title", "coinsGroup": "@", "carryOverCoinsGroup": "@", "coinsTomorrowText": "@Title",
          "groupFader": null, "all": ["@Title", "@Title"] } } ] })");
  // Builds upon the first panel. "@Title" changes the node that is already there, whereas
  // "children" adds new ones, so the result has two nodes called Title.
  AddTemplate("Kit/TestWidePanel", R"({
    "template": "Kit/TestPanel", "name": "Wide", "rect": { "size": [600, 200] }, "@Title": { "TestText": "Wide" },
    "children": [{ "name": "Title", "TestText": "mine" },
                 { "name": "Foot", "rect": { "at": "bottom", "offset": [8, 0], "size": ["fill", 40] } }] })");
  Object& made = Make(R"({ "children": [
    { "name": "Panel", "template": "Kit/TestWidePanel",
      "TestAnimator": { "Close": { "on": "Close" }, "Pulse": {} },
      "@Foot": { "TestText": "foot", "rect": { "size": ["fill", 50] } },
      "@Counter": { "rect": { "size": [7, 8] } },  // of the panel that the wide one builds upon
      "children": [{ "name": "Last" }] },
    { "name": "Title" } ] })");
  EXPECT_EQ(logged, "");

  Object& panel = *made.FindByName("Panel");
  // Only the size was rewritten; the place and the offset still come from the first panel, as the
  // next check shows.
  EXPECT_EQ(panel.GetRect().Size(), Vec2(600, 200));
  EXPECT_EQ(panel.GetRect().OffsetMax().y, -10);  // still hangs at the top
  std::vector<std::string> names;
  for (Object* child : panel.Children()) names.push_back(child->Name());
  // Children of the innermost template come first, and each layer puts its own behind them: two
  // from the panel, two from the wide one and "Last" from here.
  EXPECT_THAT(names, ElementsAre("Title", "Counter", "Title", "Foot", "Last"));
  EXPECT_EQ(panel.Child(0)->Get<TestText>()->Text(), "Wide");
  EXPECT_EQ(panel.Child(1)->GetRect().Size(), Vec2(7, 8));
  EXPECT_EQ(panel.Child(3)->Get<TestText>()->Text(), "foot");
  // "fill" keeps the offset of 8 as a margin on both sides, so 600 - 16 = 584.
  EXPECT_EQ(panel.Child(3)->GetRect().Size(), Vec2(584, 50)) << "it keeps its margins";

  const TestAnimator& animator = *panel.Get<TestAnimator>();
  // Open and Close come from the panel and Pulse is new; rewriting Close merges into the existing
  // entry and keeps its place.
  ASSERT_EQ(animator.states.size(), 3u);
  EXPECT_EQ(animator.states[1].first, "Close");
  EXPECT_EQ(animator.states[1].second.on, "Close");
  EXPECT_EQ(animator.states[1].second.then, "Gone");  // what isn't written stays
  EXPECT_EQ(animator.states[2].first, "Pulse");

  // References stay with the file that wrote them, however many nodes are called Title by now.
  EXPECT_EQ(&panel.Find<TestCounter>()->_counterText->GetObject(), panel.Child(0));
  panel.Get<TestButton>()->clicked.Raise();
  EXPECT_THAT(animator.triggers, ElementsAre("Close"));
}

TEST_F(TemplateTest, TemplatesThatContainThemselvesOrGrowWithoutEnd) {
  // TestB doesn't exist yet at this point; the name is looked up later, so templates can be added
  // in any order.
  AddTemplate("TestA", R"({ "children": [{ "template": "TestB" }] })");
  AddTemplate("TestB", R"({ "children": [{ "name": "Back", "template": "TestA" }] })");
  Instantiate(Template<>("TestA"), nullptr);
  EXPECT_THAT(logged, HasSubstr("TestB:1: Back: the template \"TestA\" would contain itself"));

  // Each level holds ten of the level below, so TestGrow8 would grow to 10^8 copies of TestGrow0
  // if nothing stopped it.
  std::string ten;
  for (int i = 0; i < 10; ++i) ten += R"({ "template": "TestGrow0" },)";
  AddTemplate("TestGrow0", "{}");
  for (int i = 1; i < 9; ++i) {
    std::string text = ten;
    // at + 4 is the digit after "Grow", which becomes i - 1. For i = 1 it stays 0, and then the
    // ++at is what keeps find from returning the same place forever.
    for (size_t at = 0; (at = text.find("Grow0", at)) != text.npos; ++at)
      text[at + 4] = char('0' + i - 1);
    AddTemplate(fmt::format("TestGrow{}", i), R"({ "children": [)" + text + "] }");
  }
  // The limit cuts the tree short but doesn't refuse it: what was built up to then remains.
  EXPECT_GT(Instantiate(Template<>("TestGrow8"), nullptr).ChildCount(), 0);
  EXPECT_THAT(logged, HasSubstr("there are too many nodes"));
}

TEST_F(TemplateTest, IsFilledBeforeItIsCreated) {
  const auto source = TemplateFrom<TestSlot>(R"({ "TestSlot": 1 })");
  EXPECT_EQ(Instantiate(source, nullptr).createdWith, 1);
  // The function runs after the template's values are in and before Created, so its 2 replaces the
  // 1 in time.
  EXPECT_EQ(Instantiate(source, nullptr, [](TestSlot& slot) { slot.value = 2; }).createdWith, 2);

  Object& drawer = Object::Create("drawer");
  drawer.SetActive(false);
  TestSlot& slot = Instantiate(source, drawer);
  // Under an inactive parent the component is filled but not created, which leaves time to change
  // it until the parent is switched on.
  EXPECT_EQ(slot.createdWith, -1);
  slot.value = 3;
  drawer.SetActive(true);
  EXPECT_EQ(slot.createdWith, 3);

  TestSlot& off =
      Make<TestSlot>(R"({ "active": false, "TestSlot": { "value": 4, "enabled": false } })");
  EXPECT_FALSE(off.GetObject().IsActive());
  EXPECT_FALSE(off.IsEnabled());
  EXPECT_EQ(off.createdWith, -1);
}

TEST_F(TemplateTest, ACopyOfALiveObjectPointsIntoItself) {
  Object& outside = Object::Create("outside");
  outside.Add<TestText>();
  TestCounter& original = Make<TestCounter>(R"({
    "TestCounter": { "coinsGroup": "@", "carryOverCoinsGroup": "@", "groupFader": "@CounterText",
                     "coinTemplate": { "name": "Coin", "TestSlot": 8 } },
    "TestButton": { "clicked": [["TestCounter.Add", 2], ["@CounterText.active", false]], "toggled": "TestCounter.Add" },
    "children": [{ "name": "CounterText", "TestText": "0" }, { "name": "CoinsTomorrowText", "TestText": "1" }] })");
  EXPECT_EQ(logged, "");
  original._counterText->SetText("now");
  original._coinsTomorrowText = outside.Get<TestText>();
  original._all = {outside, original._counterText->GetObject()};
  original.toggles = 5;
  int heard = 0;
  // A listener added in code is no part of the data, so the copy must not carry it along.
  original.Get<TestButton>()->clicked.Add(&original, [&] { ++heard; });

  // The copy takes the live state, so the text is "now" and not the template's "0". References
  // into the copied tree are turned to the matching parts of the copy, and those that lead outside
  // stay as they are.
  TestCounter& copy = Instantiate(original);
  EXPECT_EQ(copy.GetObject().Name(), "Test");
  EXPECT_EQ(copy._counterText->Text(), "now");
  EXPECT_NE(copy._counterText, original._counterText);
  EXPECT_EQ(&copy._counterText->GetObject().Root(), &copy.GetObject());
  EXPECT_EQ(copy._coinsTomorrowText.Get(), outside.Get<TestText>());
  EXPECT_EQ(copy._all[0].Get(), &outside);
  EXPECT_EQ(copy._all[1].Get(), &copy._counterText->GetObject());
  EXPECT_EQ(copy.toggles, 0);
  EXPECT_EQ(Instantiate(copy._coinTemplate, nullptr).value, 8);

  // The calls act on the copy: its total becomes 2 and its own text is switched off, while the
  // original keeps its state.
  copy.Get<TestButton>()->clicked.Raise();
  EXPECT_EQ(copy.total, 2);
  EXPECT_FALSE(copy._counterText->GetObject().IsActive());
  EXPECT_EQ(original.total, 0);
  EXPECT_TRUE(original._counterText->GetObject().IsActive());
  EXPECT_EQ(heard, 0);
  copy.Get<TestButton>()->toggled.Raise(true);  // its own value goes along
  EXPECT_EQ(copy.total, 3);
}

TEST_F(TemplateTest, CallsReachBeyondTheirOwnTemplate) {
  Object& top = Object::Create("top");
  TestCounter& counter = top.Add<TestCounter>();
  // Neither component is part of this template. The counter is found on the parent, while the
  // unknown TestAnimator is logged and doesn't hinder the call before it.
  Object& button = Instantiate(TemplateFrom(R"({ "TestButton": {
    "clicked": "TestCounter.ToggleShowCoins", "toggled": [["TestCounter.Add"], ["TestAnimator.Trigger", "x"]] } })"),
                               top);
  button.Get<TestButton>()->clicked.Raise();
  EXPECT_EQ(counter.toggles, 1);
  button.Get<TestButton>()->toggled.Raise(true);
  EXPECT_EQ(counter.total, 1);
  EXPECT_THAT(logged, HasSubstr("there is no TestAnimator here or above"));
}

TEST_F(TemplateTest, PropertiesAreFoundOnceAndWrittenThroughTheirSetters) {
  Object& object = Make(R"({ "TestText": "x", "TestImage": {}, "TestSlot": 2 })");
  const Property fill = Property::Find(object, "TestImage.fillAmount");
  fill.Set(0.25f);
  EXPECT_EQ(object.Get<TestImage>()->fillAmount, 0.25f);
  EXPECT_EQ(fill.Get().x, 0.25f);

  const Property value = Property::Find(object, "TestSlot.value");
  value.Set(2.6f);
  // Properties work in floats, so a whole-number field gets the rounded value: 2.6 becomes 3.
  EXPECT_EQ(object.Get<TestSlot>()->value, 3);
  // Neither NaN nor 1e30 can be held by an int, so both are ignored and the 3 stays.
  value.Set(NAN);
  value.Set(1e30f);
  EXPECT_EQ(object.Get<TestSlot>()->value, 3);

  const Property position = Property::Find(object, "position");
  // FromTemplate turns written numbers into the scene's own: y counts downward in a template, so 4
  // becomes -4.
  position.Set(position.FromTemplate({{3, 4, 0, 0}, 2}));
  EXPECT_EQ(object.GetRect().AnchoredPosition(), Vec2(3, -4));
  const Property scale = Property::Find(object, "scale");
  // A count of 1 means that a single number was written, which is spread over all three axes.
  scale.Set(scale.FromTemplate({{2, 0, 0, 0}, 1}));
  EXPECT_EQ(object.GetRect().Scale(), Vec3(2, 2, 2));
  Property::Find(object, "active").Set(0);
  EXPECT_FALSE(object.IsActive());
  // A text can't be expressed in numbers, so the property has none to offer.
  EXPECT_EQ(Property::Find(object, "TestText.text").Count(), 0);

  std::string why;
  EXPECT_FALSE(Property::Find(object, "TestImage.fillAmont", &why));
  EXPECT_THAT(why, HasSubstr("did you mean fillAmount?"));
  object.Destroy();
  // Destroy takes effect at the end of a step, even one that lasts no time.
  world.Step(0);
  EXPECT_FALSE(fill);
  // The property knows that its object is gone, so setting it now must do nothing.
  fill.Set(1);
}
}  // namespace
