/*
 * An input field is driven by taps, typed text and key presses, and judged by its text, its
 * selection and the events it reports. FieldStage builds the field and writes those events into
 * the shared list typed, in the order they come. Told hands the list over and empties it, so a
 * comparison covers just what has happened since the last one, and an unexpected event fails it as
 * well as a missing one. Input is pushed to the Screen and taken in by the frame that follows.
 */
#include "engine/device/Device.h"
#include "engine/scene/Template.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollView.h"
#include "tests/engine/assets/ContentFolder.h"
#include "tests/engine/ui/Stage.h"

namespace {
using Story = std::vector<std::string>;
using enum KeyPress::Key;

// Outlives the world: a field that goes while it is open says so.
Story typed;

struct FieldStage : Stage {
  InputField* field = nullptr;

  // The settings are pasted between the braces of "InputField", so they have to be JSON members
  // such as "limit": 5; with none, the field keeps its defaults.
  explicit FieldStage(const std::string& settings = "") {
    field = &Instantiate(TemplateFrom<InputField>(R"({ "name": "Name", "rect": [100, 100, 400, 100],
      "TouchArea": {}, "InputField": {)" + settings +
                                                  R"(}, "children": [
        { "name": "Display", "rect": "fill", "Text": { "align": "Left" } },
        { "name": "Placeholder", "rect": "fill" },
        { "name": "Caret", "rect": { "size": [4, 50] } },
        { "name": "Selection", "rect": { "size": [4, 50] } } ] })"),
                         root);
    // An earlier stage may have left an "ended" here, since some tests let their world go with the
    // field still open.
    typed.clear();
    field->changed.Add(field, [](const std::string& text) { typed.push_back(text); });
    field->submitted.Add(field, [](const std::string&) { typed.push_back("submitted"); });
    field->editEnded.Add(field, [](const std::string&) { typed.push_back("ended"); });
    Frame();
  }
  void Type(std::string text) { Do(TypedText{std::move(text)}); }
  void Key(KeyPress::Key key, bool shift = false) { Do(KeyPress{.key = key, .shift = shift}); }
  void Do(InputEvent event) {
    Screen::Of(world).Push(std::move(event));
    Frame();
  }
  Object& Part(const char* name) { return *field->GetObject().FindByName(name); }
  Story Told() { return std::exchange(typed, {}); }
};

TEST(InputFieldTest, ATapOpensItAndEnterSubmits) {
  FieldStage stage;
  // Nothing is being edited yet, so this text goes nowhere: the story below starts with "Mo".
  stage.Type("lost");
  EXPECT_TRUE(stage.Part("Placeholder").IsActive());
  stage.finger.Tap("Name");
  EXPECT_TRUE(Screen::Of(stage.world).IsTyping());
  EXPECT_TRUE(stage.Part("Caret").IsActive());
  stage.Type("Mo");
  stage.Type("mó");
  // The ó is two bytes in UTF-8, and one Backspace has to take both.
  stage.Key(Backspace);
  EXPECT_FALSE(stage.Part("Placeholder").IsActive());
  EXPECT_EQ(stage.Told(), (Story{"Mo", "Momó", "Mom"}));
  stage.Key(Enter);
  EXPECT_EQ(stage.Told(), (Story{"submitted", "ended"}));
  EXPECT_FALSE(Screen::Of(stage.world).IsTyping());
  EXPECT_FALSE(stage.Part("Caret").IsActive());

  stage.finger.Tap("Name");
  stage.Type("x");
  // Escape brings back the text the field was opened with, which counts as a change, and ends
  // without submitting.
  stage.Key(Escape);
  EXPECT_EQ(stage.Told(), (Story{"Momx", "Mom", "ended"}));
  stage.finger.Tap("Name");
  stage.finger.Press(Vec2{900, 100});
  EXPECT_EQ(stage.Told(), (Story{"ended"}));
  stage.field->SetTextSilently("Gasket");
  stage.field->SetText("Gasket");
  EXPECT_EQ(stage.Told(), Story());
}

TEST(InputFieldTest, TakesOnlyWhatItIsFor) {
  struct Case {
    const char* settings;
    const char* typed;
    const char* text;
  };
  // The limit counts characters, not bytes: "Größe" is five of them in seven bytes. An Integer
  // takes a minus just in front, so "-1-2.5x" loses the second minus, the point and the x. In a
  // Decimal the comma turns into a point, after which the second point is dropped.
  const Case cases[] = {
      {R"("limit": 5)", "Größen", "Größe"},
      {R"("kind": "Integer")", "-1-2.5x", "-125"},
      {R"("kind": "Decimal")", "1,25.5", "1.255"},
      {R"("multiLine": true)", "a\nb", "a\nb"},
      {"", "a\nb\tc", "abc"},
      {"", "<b>x</b>", "<b>x</b>"},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.typed);
    FieldStage stage(each.settings);
    stage.field->BeginEditing();
    stage.Type(each.typed);
    EXPECT_EQ(stage.field->GetText(), each.text);
  }
  FieldStage number(R"("kind": "Integer")");
  number.field->SetText("-5");
  number.field->BeginEditing();
  // With the caret before "-5" neither character fits: a second minus is one too many, and a digit
  // can't stand before the minus. Once all is selected, the old minus is replaced and "-3" is
  // welcome.
  number.field->Select(0, 0);
  number.Type("-3");
  EXPECT_EQ(number.field->GetText(), "-5");
  number.field->SelectAll();
  number.Type("-3");
  EXPECT_EQ(number.field->GetText(), "-3");
}

TEST(InputFieldTest, SelectsByTouchAndByKey) {
  FieldStage stage(R"("text": "Tavo Divuda")");
  stage.finger.Tap("Name");
  const Vec2 middle = stage.finger.Pixel("Name");
  // The tap has opened the field, so this drag selects instead. 199 lies just inside either end of
  // its 400 units, which takes in all 11 characters.
  stage.finger.Press(middle - Vec2{199, 0});
  stage.finger.MoveTo(middle - Vec2{150, 0});
  stage.finger.MoveTo(middle + Vec2{199, 0});
  stage.finger.Release();
  EXPECT_EQ(stage.field->SelectionBegin(), 0u);
  EXPECT_EQ(stage.field->SelectionEnd(), 11u);
  EXPECT_TRUE(stage.Part("Selection").IsActive());
  EXPECT_GT(stage.Part("Selection").GetRect().Width(), 100);
  // Left drops the selection and goes to its beginning. Two steps right with shift then select
  // "Ta", which the K replaces.
  stage.Key(Left);
  stage.Key(Right, true);
  stage.Key(Right, true);
  stage.Type("K");
  EXPECT_EQ(stage.field->GetText(), "Kvo Divuda");
  stage.Key(End);
  for (int i = 0; i < 30; ++i) stage.Type("mmm");
  // The end of a long text is in view.
  const Rect& caret = stage.Part("Caret").GetRect();
  EXPECT_LE(stage.field->GetRect().ToLocal(caret.WorldPosition()).x, 200.5f);
}

TEST(InputFieldTest, CopiesCutsAndPastesByKey) {
  TestFolder folder;
  // Declared before the stage, the device outlives the field that works with it.
  Device device({.folder = folder.path});
  FieldStage stage(R"("limit": 12)");
  const auto command = [&](char letter) {
    stage.Do(KeyPress{.key = Letter, .character = letter, .command = true});
  };
  stage.field->BeginEditing();
  stage.Type("Momo");
  command('A');
  command('C');
  // End drops the selection; otherwise the paste would replace "Momo" rather than follow it.
  stage.Key(End);
  command('V');
  EXPECT_EQ(stage.field->GetText(), "MomoMomo");
  command('A');
  command('X');
  EXPECT_EQ(stage.field->GetText(), "");
  command('V');
  // Two pastes of "MomoMomo" make 16 characters, of which the limit lets 12 in.
  command('V');
  EXPECT_EQ(stage.field->GetText(), "MomoMomoMomo");
}

TEST(InputFieldTest, OpensAtTheEndOfWhatIsTooLongForIt) {
  FieldStage stage;
  for (const auto& [before, after] :
       {std::pair("Momo", "1Momo"),
        std::pair("Momo and all of her friends", "Momo and all of her friends1")}) {
    stage.field->SetText(before);
    // The press is at the left edge, before the first letter. A short text takes the caret there,
    // but one that is too long opens at its end, so the 1 lands behind it.
    stage.finger.Press(stage.finger.Pixel("Name") - Vec2{199, 0});
    stage.finger.Release();
    stage.Type("1");
    EXPECT_EQ(stage.field->GetText(), after);
    // Closes the field, so that the next round's press opens it anew.
    stage.Key(Enter);
  }
}

TEST(InputFieldTest, ScrollsItsListUntilItIsOpen) {
  FieldStage stage;
  Object& list = Stage::Plated("List", stage.root, {1000, 500});
  Object& content = Stage::Box("Content", list, {1000, 2000});
  list.Add<ScrollView>().SetContent(content.GetRect());
  stage.field->GetObject().SetParent(&content);
  stage.field->GetRect().SetAnchors({0.5, 0.5}, {0.5, 0.5});
  stage.field->GetRect().SetAnchoredPosition({});
  // The drag starts on the closed field, yet it has to move the content and leave the field
  // closed.
  stage.finger.Drag("Name", Vec2{0, 200});
  EXPECT_GT(content.GetRect().AnchoredPosition().y, 100);
  EXPECT_FALSE(stage.field->IsEditing());
}
}  // namespace
