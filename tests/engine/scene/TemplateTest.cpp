#include "engine/scene/Template.h"

#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"

// Small components with the same shapes as the real ones: a main field, a setter, an event, an asset,
// inline data with calls in it.
struct TestPicture {
  std::string key;
};

class TestText : public Component {
 public:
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
  Event<bool> toggled;
  BOOST_DESCRIBE_CLASS(TestButton, (Component), (clicked, toggled), (), ())
};

struct TestKey {
  float time = 0;
  PropertyValue value;
  std::string ease = "out-quad";
};
struct TestState {
  std::string on;
  std::string then;
  std::vector<Call> calls;
  Rest<std::vector<TestKey>> tracks;
};
class TestAnimator : public Component {
 public:
  void Trigger(std::string name) { triggers.push_back(std::move(name)); }
  Rest<TestState> states;
  std::vector<std::string> triggers;
  BOOST_DESCRIBE_CLASS(TestAnimator, (Component), (Trigger, states), (), ())
};

class TestSlot : public Component {
 public:
  int value = 0;
  int createdWith = -1;
  void Created() override { createdWith = value; }
  BOOST_DESCRIBE_CLASS(TestSlot, (Component), (value), (), ())
};

class TestCounter : public Component {
 public:
  void ToggleShowCoins() { ++toggles; }
  void Add(int coins) { total += coins; }
  int toggles = 0;
  int total = 0;
  Ref<TestText> _counterText;
  Ref<Rect> _coinsGroup, _carryOverCoinsGroup;
  Ref<TestText> _coinsTomorrowText;
  Ref<TestImage> _glow = MayBeMissing;
  Ref<Object> _groupFader;
  std::vector<Ref<Object>> _all;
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

  template <class T = Object>
  T& Make(std::string text) {
    return Instantiate(TemplateFrom<T>(std::move(text), "Test"), nullptr);
  }
  std::vector<std::string> Faults(std::string text) {
    return TemplateFile::Read("Test", std::move(text), "Test.jsonc")->Faults();
  }

  World world;
  std::string logged;
};

TEST_F(TemplateTest, TheCoinCounter) {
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
              "TestText.color": [[0.15, "#FFFFFF00"], [0.3, "#14213D", "linear"]] } } }
      ] },
    { "name": "ShowCoins", "template": "Kit/TestIconButton", "rect": [600, 24, 92, 92],
      "TestButton": { "clicked": "TestCounter.ToggleShowCoins" },
      "@Icon": { "TestImage": "Icons[Coin]", "rect": { "size": [60, 60] } } }
  ]
}
)");
  EXPECT_THAT(counterFile->Needs(), ElementsAre("Match/TestSlot", "Kit/TestTray", "Kit/TestIconButton",
                                                "Icons[Coin]"));
  EXPECT_THAT(counterFile->Faults(), IsEmpty());

  Object& screen = Object::Create("screen");
  screen.GetRect().SetSize({1080, 1920});
  TestCounter& counter = Instantiate(Template<TestCounter>(counterFile), screen);
  EXPECT_EQ(counter.GetObject().Name(), "TestCoinCounter");
  EXPECT_EQ(counter.GetRect().WorldCorners()[0], Vec3(-540 + 36, -960 + 60));
  EXPECT_TRUE(counter._onlyShowWhenSpending);
  EXPECT_EQ(counter._counterText->Text(), "0");
  EXPECT_EQ(counter._counterText->drawn, 1);
  EXPECT_EQ(counter._coinsGroup->GetObject().Name(), "CoinsGroup");
  EXPECT_EQ(&counter._coinsGroup->GetObject().Root(), &screen);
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
  EXPECT_EQ(counter._all[1].Get(), &icon);
  EXPECT_EQ(icon.Get<TestImage>()->sprite.key, "Icons[Coin]");

  TestAnimator& animator = *counter._coinsTomorrowText->Get<TestAnimator>();
  ASSERT_EQ(animator.states.size(), 2u);
  EXPECT_EQ(animator.states[0].first, "Rest");
  const TestState& pulse = *animator.states.Find("Pulse");
  EXPECT_EQ(pulse.tracks.Find("scale")->at(1).value.numbers.x, 1);
  EXPECT_EQ(pulse.tracks.Find("TestText.color")->at(1).ease, "linear");
  pulse.calls[0].Invoke();
  EXPECT_EQ(counter.total, 2);
}

}  // namespace
