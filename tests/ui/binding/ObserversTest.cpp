/*
 * Builds parts with ready-made observers from template JSON and checks what they do to texts,
 * images, rects, materials and wired methods. The usual path is that a part is made under View, an
 * element is published as "Tag" into View's DataSubject, and a world step lets the observers
 * redraw. Wired calls end up in a Diary on View, which is emptied each time it is read. Tests with
 * pictures first fill a content folder, then open it, and wait for loads to end before they look.
 */
#include "engine/device/Format.h"
#include "engine/draw/Hsv.h"
#include "engine/draw/Material.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/Text.h"
#include "tests/engine/assets/ContentFolder.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/ClassColors.h"
#include "ui/binding/ImageObservers.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/NumberObservers.h"
#include "ui/binding/StateObservers.h"
#include "ui/binding/TextObservers.h"

namespace {
using testing::ElementsAre;

/// Writes down what templates wire to it.
class Diary : public Component {
 public:
  void Note(std::string what) { notes.push_back(std::move(what)); }
  void NoteValue(bool value) { notes.push_back(value ? "yes" : "no"); }
  void NoteAmount(float amount) { notes.push_back(fmt::format("{}", amount)); }
  // Hands the notes over and leaves an empty list, so a check sees only what was noted since the
  // last one.
  std::vector<std::string> Notes() { return std::exchange(notes, {}); }

  std::vector<std::string> notes;

  // Describes the three methods for reflection, which is how a template can name one as
  // "Diary.Note".
  BOOST_DESCRIBE_CLASS(Diary, (Component), (Note, NoteValue, NoteAmount), (), ())
};
REGISTER_COMPONENT(Diary);

class ObserversTest : public testing::Test {
 protected:
  void SetUp() override {
    MainThread::Claim();
    // The expected texts depend on the language, such as "12,345" and "3/9/26".
    Format::SetLanguage("en");
  }
  void TearDown() override {
    // Assets and the clock are shared beyond this fixture, so they are put back for the next test.
    // Closing here also comes before the content folder is destroyed with the other members.
    Assets::Close();
    DateTime::SetClock({});
  }

  /// A part of the view, as a template describes it.
  Object& Part(std::string node) { return Instantiate(TemplateFrom(std::move(node)), view); }
  /// A text with this observer beside it.
  Text& TextWith(const std::string& observer) {
    // The dash shows up in a failed check if the observer never wrote anything.
    return *Part(R"({ "Text": "-", )" + observer + " }").Get<Text>();
  }
  Image& ImageWith(const std::string& observer) {
    return *Part(R"({ "rect": [0, 0, 200, 100], "Image": {}, )" + observer + " }").Get<Image>();
  }
  // Includes one step of 0.1 seconds, so a plain observer has drawn when this returns, while an
  // animated one has only just set out.
  void Publish(const DataElement& element) {
    data.Set(element, "Tag");
    world.Step(0.1);
  }
  void Run(Seconds time) {
    // A time between two steps is rounded up: 0.25 takes three steps.
    for (Seconds passed = 0; passed < time; passed += 0.1) world.Step(0.1);
  }
  /// A picture that takes its time to load.
  void AddPicture(const std::string& key, int width) {
    // Call this before OpenContent, which writes the catalogue that the keys are looked up in.
    content.AddFile(key + ".png", ContentFolder::Png(width, 4));
    content.AddKey(key, "Sprite", key + ".png");
  }
  void OpenContent() {
    content.WriteCatalogue();
    Await(Assets::Open({.base = [this] { return content.path.string(); }}));
  }

  World world;
  Object& view = Object::Create("View");
  DataSubject& data = view.Add<DataSubject>();
  Diary& diary = view.Add<Diary>();
  ContentFolder content;
};
}  // namespace

TEST_F(ObserversTest, TextsSayWhatWasPublished) {
  // In the cases below, "D2" turns 7 into "07" before the format puts it behind "Lv.", a
  // switched-off LocalizedText leaves the key as it is, markup in a player's name is escaped, and
  // the two milestone cards show as their count, 2.
  const struct {
    const char* observer;
    std::shared_ptr<DataElement> element;
    std::string text;
  } cases[] = {
      {R"("StringDataObserver": "Tag")", StringDataElement("Spike").ShallowCopy(), "Spike"},
      {R"("StringDataObserver": { "dataTag": "Tag", "formatString": "Hi {0}!" })",
       StringDataElement("Spike").ShallowCopy(), "Hi Spike!"},
      {R"("LocalizedText": { "enabled": false }, "StringDataObserver": "Tag")",
       StringDataElement("game.loading").ShallowCopy(), "game.loading"},
      {R"("CardClassDataObserver": "Tag")", StringDataElement("Cosmic").ShallowCopy(),
       "<style=Cosmic>Cosmic</style>"},
      {R"("PlayerNameDataObserver": "Tag")",
       PlayerNameDataElement({.Name = "<b>Ada", .HashId = 12}).ShallowCopy(),
       EscapeMarkup("<b>Ada")},
      {R"("TextIntDataObserver": "Tag")", IntDataElement(12345).ShallowCopy(), "12,345"},
      {R"("TextIntDataObserver": { "dataTag": "Tag", "format": "Lv. {0}", "numberFormat": "D2" })",
       IntDataElement(7).ShallowCopy(), "Lv. 07"},
      {R"("MilestoneCardsDataObserver": "Tag")", MilestoneCardsDataElement({3, 5}).ShallowCopy(),
       "2"},
  };
  for (const auto& [observer, element, text] : cases) {
    // The subject is not cleared between cases, so a new string observer finds the last string
    // already there and has to change to the new one.
    Text& shown = TextWith(observer);
    Publish(*element);
    EXPECT_EQ(shown.GetText(), text) << observer;
    shown.GetObject().Destroy();
  }
}

TEST_F(ObserversTest, WhatACardDoesIsStyledAFrameLater) {
  Text& text = TextWith(R"("CardDescriptionDataObserver": "Tag")");
  Publish(StringDataElement("+1 Health"));
  EXPECT_EQ(text.GetText(), "+1 Health");
  // The step inside Publish shows the words as they came. Only this second step puts the style in
  // place of the word "Health".
  world.Step(0.1);
  EXPECT_EQ(text.GetText(), "+1 <style=Health></style>");
  // Even what was published while it was off.
  text.GetObject().SetActive(false);
  Publish(StringDataElement("+2 Health"));
  text.GetObject().SetActive(true);
  Run(0.2);
  EXPECT_EQ(text.GetText(), "+2 <style=Health></style>");
}

TEST_F(ObserversTest, TextsWithNothingToSayGo) {
  Text& title = TextWith(R"("TitleDataObserver": "Tag")");
  Publish(TitleDataElement("Mayor"));
  // Switches the object off but leaves the old words in the text. The next title must still reach
  // the observer there and switch the object on again.
  Publish(TitleDataElement(""));
  EXPECT_FALSE(title.GetObject().IsActive());
  EXPECT_EQ(title.GetText(), "Mayor");
  Publish(TitleDataElement("Baker"));
  EXPECT_TRUE(title.GetObject().IsActive());
  EXPECT_EQ(title.GetText(), "Baker");

  // A clock that stands still gives the test and the observer the same "now", so the time left is
  // exact.
  DateTime::SetClock([] { return DateTime::From({.year = 2026, .month = 3, .day = 9}); });
  Text& day = TextWith(R"("TimeDataObserver": "Tag")");
  Text& left = TextWith(R"("TimeDataObserver": { "dataTag": "Tag", "format": "TimeUntil" })");
  // An hour and a half after midnight is still 9 March. The time left is shown with one minute
  // more: 90 minutes give 1h 31m, and 53 hours, which are 2 days and 5 hours, give 2d 5h 1m.
  Publish(TimeDataElement(DateTime::UtcNow() + TimeSpan::FromMinutes(90)));
  EXPECT_EQ(day.GetText(), "3/9/26");
  EXPECT_EQ(left.GetText(), "1h 31m");
  Publish(TimeDataElement(DateTime::UtcNow() + TimeSpan::FromHours(53)));
  EXPECT_EQ(left.GetText(), "2d 5h 1m");
  // With no time left the object goes, instead of showing a zero.
  Publish(TimeDataElement(DateTime::UtcNow()));
  EXPECT_FALSE(left.GetObject().IsActive());
}

TEST_F(ObserversTest, NumbersCountToTheirNewValue) {
  Text& text = TextWith(R"("TextIntDataObserver": { "dataTag": "Tag", "animateDuration": 1 })");
  Publish(IntDataElement(100));
  Run(0.5);
  // Some 0.6 of the 1 second have passed, counting the step in Publish. The wide bounds leave room
  // for the curve of the movement.
  const int halfWay = std::stoi(text.GetText());
  EXPECT_GT(halfWay, 30);
  EXPECT_LT(halfWay, 80);
  // Another value on the way: on from what is shown.
  Publish(IntDataElement(0));
  EXPECT_GT(std::stoi(text.GetText()), 20);
  Run(1.1);
  EXPECT_EQ(text.GetText(), "0");

  // It waits for the player to see it.
  text.GetObject().SetActive(false);
  Publish(IntDataElement(10));
  Run(1);
  // A second has passed while the text was off, and the count has not begun. It needs its full
  // time once the text is on.
  EXPECT_EQ(text.GetText(), "0");
  text.GetObject().SetActive(true);
  Run(1.1);
  EXPECT_EQ(text.GetText(), "10");
}

TEST_F(ObserversTest, BarsShowHowMuchIsDone) {
  Object& bar = Part(R"({
    "Image": { "fillMethod": "Horizontal" },
    "ProgressBarObserver": { "dataTag": "Tag", "progressSuffix": " wins",
                             "progressTextDenominator": 10 },
    "children": [{ "name": "ProgressText", "Text": "" }] })");
  const auto label = [&] { return bar.Find<Text>()->GetText(); };
  // The label is scaled to its own denominator and cut off: 25 of 100 is 2.5 of 10, shown as 2.
  // The bar itself keeps the exact 0.25.
  Publish(ProgressDataElement(25, 100));
  EXPECT_EQ(label(), "2/10 wins");
  EXPECT_FLOAT_EQ(bar.Get<Image>()->FillAmount(), 0.25f);
  Publish(ProgressDataElement(100, 100));
  EXPECT_EQ(label(), "10/10 wins");
  // Exactly full still shows numbers. Only going past the goal, 110 of 100, brings the word.
  Publish(ProgressDataElement(110, 100));
  EXPECT_EQ(label(), "COMPLETE");
  // Nothing out of nothing must give an empty bar, not the result of a division by zero.
  Publish(ProgressDataElement(0, 0));
  EXPECT_FLOAT_EQ(bar.Get<Image>()->FillAmount(), 0);

  Image& gliding = ImageWith(R"("ProgressBarObserver": { "dataTag": "Tag", "tweenFill": true })");
  // Starts from empty, so that one step later the bar can be seen on its way to a half.
  gliding.SetFillAmount(0);
  Publish(ProgressDataElement(1, 2));
  EXPECT_LT(gliding.FillAmount(), 0.5f);
  Run(3);
  EXPECT_FLOAT_EQ(gliding.FillAmount(), 0.5f);

  ImageWith(R"("FillDataObserver": { "dataTag": "Tag", "min": 10, "max": 20,
    "onValueChanged": "Diary.NoteAmount", "onFull": ["Diary.Note", "full"],
    "onEmpty": ["Diary.Note", "empty"] })");
  // Between 10 and 20, 15 is 0.5, while 99 and 3 are held at 1 and 0. The amount is noted before
  // "full" or "empty" is called.
  for (int value : {15, 99, 3}) Publish(IntDataElement(value));
  EXPECT_THAT(diary.Notes(), ElementsAre("0.5", "1", "full", "0", "empty"));
}

TEST_F(ObserversTest, StatesSwitchThingsAndCallWhatIsWired) {
  Part(R"({ "BoolDataObserver": { "dataTag": "Tag", "onTrue": ["Diary.Note", "true"],
    "onFalse": ["Diary.Note", "false"], "onValueChanged": "Diary.NoteValue" } })");
  Publish(BoolDataElement(true));
  Publish(BoolDataElement(false));
  // For each publish the call with the value comes before the one for true or false.
  EXPECT_THAT(diary.Notes(), ElementsAre("yes", "true", "no", "false"));

  Part(R"({ "StateDataObserver": { "dataTag": "Tag", "observeState": 2,
    "onStateObserved": ["Diary.Note", "two"] } })");
  // Only the 2 matches observeState. The states before and after it call nothing.
  for (int state : {1, 2, 3}) Publish(IntDataElement(state));
  EXPECT_THAT(diary.Notes(), ElementsAre("two"));

  Part(R"({ "RewardStateObserver": { "dataTag": "Tag", "onNotGranted": ["Diary.Note", "later"],
    "onNotClaimed": ["Diary.Note", "now"], "onClaimed": ["Diary.Note", "done"] } })");
  Publish(RewardStateDataElement(RewardStateDataElement::RewardState::NotClaimed));
  EXPECT_THAT(diary.Notes(), ElementsAre("now"));
}

TEST_F(ObserversTest, ObjectsComeAndGoWithTheirData) {
  const struct {
    const char* observer;
    std::shared_ptr<DataElement> off, on;
  } cases[] = {
      {R"("SetEnabledObjectObserver": "Tag")", BoolDataElement(false).ShallowCopy(),
       BoolDataElement(true).ShallowCopy()},
      {R"("SetEnabledObjectsObserver": { "dataTag": "Tag", "enableWhenFalse": true })",
       BoolDataElement(true).ShallowCopy(), BoolDataElement(false).ShallowCopy()},
      {R"("SetEnabledForStringObserver": "Tag")", StringDataElement("").ShallowCopy(),
       StringDataElement("a").ShallowCopy()},
      {R"("SetEnabledIfStringEqualsObserver": { "dataTag": "Tag", "equalTo": "a" })",
       StringDataElement("A").ShallowCopy(), StringDataElement("a").ShallowCopy()},
  };
  for (const auto& [observer, off, on] : cases) {
    // Without this a new part would find the last case's element and could be off before the check
    // below that it starts on.
    data.ClearData();
    Object& part = Part(fmt::format("{{ {} }}", observer));
    EXPECT_TRUE(part.IsActive());
    Publish(*off);
    EXPECT_FALSE(part.IsActive()) << observer;
    Publish(*on);
    EXPECT_TRUE(part.IsActive()) << observer;
  }

  data.ClearData();
  Object& list =
      Part(R"({ "SetEnabledObjectsObserver": { "dataTag": "Tag", "objects": ["@A", "@B"] },
    "children": [{ "name": "A" }, { "name": "B" }, { "name": "C" }] })");
  // With "objects" given, the observer switches A and B and leaves its own object on, unlike in
  // the table above. C is not listed and stays.
  Publish(BoolDataElement(false));
  EXPECT_TRUE(list.IsActive());
  EXPECT_FALSE(list.Child(0)->IsActive());
  EXPECT_FALSE(list.Child(1)->IsActive());
  EXPECT_TRUE(list.Child(2)->IsActive());
}

TEST_F(ObserversTest, ThingsAreScaledAndTurned) {
  Object& grown = Part(R"({ "ScaleDataObserver": { "dataTag": "Tag", "scaleFactor": 2 } })");
  Object& growing = Part(R"({ "ScaleDataObserver": { "dataTag": "Tag", "animate": true } })");
  // The factor multiplies each axis: (1, 0.5, 1) times 2 is (2, 1, 2). The animated part is still
  // above 0.5 after one step.
  Publish(Vector3DataElement({1, 0.5f, 1}));
  EXPECT_EQ(grown.GetRect().Scale(), (Vec3{2, 1, 2}));
  EXPECT_GT(growing.GetRect().Scale().y, 0.5f);
  Run(1);
  EXPECT_EQ(growing.GetRect().Scale(), (Vec3{1, 0.5f, 1}));

  view.GetRect().SetRotation({0, 0, 30});
  view.GetRect().SetScale(3);
  Object& turned = Part(R"({ "QuaternionDataObserver": "Tag" })");
  // The published rotation is meant in the world: the view is already turned by 30, so the part
  // turns by 60 to reach 90. The view's scale of 3 must not disturb this.
  Publish(QuaternionDataElement({0, 0, 90}));
  EXPECT_NEAR(turned.GetRect().Rotation().z, 60, 0.01);

  Animator& animator = *Part(R"({ "AnimatorStateDataObserver": { "dataTag": "Tag", "triggerName":
    "Tab" }, "Animator": { "Rest": {}, "Open": { "on": "Tab=2" } } })")
                            .Get<Animator>();
  // The number is passed on under the trigger's name, which meets the condition "Tab=2".
  Publish(IntDataElement(2));
  Run(0.2);
  EXPECT_EQ(animator.State(), "Open");
}

TEST_F(ObserversTest, ThePictureThatWasAskedForLastIsShown) {
  // Much wider than Small, so it is likely to be ready later although it is asked for first.
  AddPicture("Large", 2000);
  AddPicture("Small", 4);
  OpenContent();
  Image& image =
      ImageWith(R"("AssetKeyDataObserver": { "dataTag": "Tag", "setNativeSize": true })");
  auto& observer = *image.GetObject().Get<AssetKeyDataObserver>();
  EXPECT_FALSE(image.IsEnabled()) << "nobody has said yet what it shows";
  const auto show = [&](const char* key) {
    data.Set(AssetKeyDataElement(key), "Tag");
    // Updates the observer directly, so the requests follow each other without a world step in
    // between.
    observer.StaleUpdate();
  };
  show("Large");
  show("Small");
  // The same key again: still nothing to see.
  show("Small");
  EXPECT_FALSE(image.IsEnabled());
  // Loading the same keys gives the test something to wait for. Once both have ended, in whichever
  // order, Small must be the one that shows.
  const auto large = Assets::Load<Sprite>("Large"), small = Assets::Load<Sprite>("Small");
  Await(large.Ended());
  Await(small.Ended());
  EXPECT_EQ(image.GetSprite().key, "Small");
  EXPECT_TRUE(image.IsEnabled());

  // A picture that is missing is asked for again.
  show("Missing");
  Await(Assets::Load<Sprite>("Missing.png").Ended());
  EXPECT_FALSE(image.IsEnabled());
  // This one was loaded above, so it shows at once, without a wait.
  show("Large");
  EXPECT_TRUE(image.IsEnabled());
  show("");
  EXPECT_FALSE(image.IsEnabled());
  EXPECT_FALSE(image.GetSprite());
}

TEST_F(ObserversTest, ReflectionsAreMirroredOrNotThere) {
  AddPicture("Spike", 4);
  OpenContent();
  Await(Assets::Load<Sprite>("Spike").Ended());
  Image& mirror =
      ImageWith(R"("MainImageObserver": { "dataTag": "Tag", "supportsReflection": true })");
  Image& plain = ImageWith(R"("MainImageObserver": "Tag")");
  // The plain value between two reflected ones checks that the mirroring and the half alpha are
  // also taken back.
  for (bool reflected : {true, false, true}) {
    Publish(MainImageDataElement("Spike", reflected));
    WaitUntil([&] { return mirror.IsEnabled(); });
    EXPECT_EQ(mirror.GetRect().Scale().x, reflected ? -1 : 1);
    EXPECT_EQ(mirror.Alpha(), reflected ? 0.5f : 1);
    // An observer that does not support reflections hides its image for one instead of showing it
    // the wrong way round.
    EXPECT_EQ(plain.IsEnabled(), !reflected);
  }
}

TEST_F(ObserversTest, ClassesHaveTheirColors) {
  Object& badge = Part(R"({ "ClassIconDataObserver": { "dataTag": "Tag", "backing": "@" },
    "Image": {} })");
  // In the second round Energy follows Duvo, so a color left over from the class before would be
  // noticed. The "@" makes the badge its own backing.
  for (int round = 0; round < 2; ++round) {
    Publish(ClassDataElement(CardClassEnergy));
    EXPECT_EQ(badge.Get<Image>()->GetColor(), Color::Hex(0xFED936));
    Publish(ClassDataElement(CardClassDuvo));
    EXPECT_EQ(badge.Get<Image>()->GetColor(), Color::Hex(0xB32A00));
  }

  Image& ground = ImageWith(R"("CardMaterialColorObserver": "Tag")");
  Publish(CardDataElement({.card_db_record = {.card_class = CardClassMoxie}}));
  const Material& material = *ground.GetMaterial();
  EXPECT_EQ(material.GetColor("_Color2"), Color::Hex(0x9DC5FD));
  // The class color itself goes into _Color2, and _Color is derived from it.
  EXPECT_EQ(material.GetColor("_Color"), Darker(Color::Hex(0x9DC5FD)));
  // The pattern is repeated in the image's own proportions, 12 by 6 on 200 by 100, so it is not
  // stretched.
  EXPECT_EQ(material.GetTextureScale("_HalftonePattern"), (Vec2{12, 6}));
}

TEST_F(ObserversTest, AMaterialOfOneColorGetsASecondThatGoesWithIt) {
  Image& ground = ImageWith(R"("ShopProductRarityMaterialColorObserver": "Tag")");
  // In these cases the companion's hue lies 0.0416 away, wrapping round at 1 (0.98 becomes 0.0216)
  // and going down instead of up for 0.5. Saturation is halved, and value gains 0.4 up to a limit
  // of 1: 0.1 gives 0.5, 0.6 gives 1.
  const struct {
    Hsv color;
    Hsv companion;
  } cases[] = {{{0.9f, 1, 0.1f}, {0.9416f, 0.5f, 0.5f}},
               {{0.02f, 0.8f, 0.6f}, {0.0616f, 0.4f, 1}},
               {{0.98f, 1, 1}, {0.0216f, 0.5f, 1}},
               {{0.5f, 1, 1}, {0.4584f, 0.5f, 1}}};
  for (const auto& [color, companion] : cases) {
    Publish(MaterialColorsDataElement({color.ToColor()}));
    const Hsv second = Hsv::From(ground.GetMaterial()->GetColor("_Color2"));
    EXPECT_NEAR(second.hue, companion.hue, 0.001);
    EXPECT_NEAR(second.saturation, companion.saturation, 0.001);
    EXPECT_NEAR(second.value, companion.value, 0.001);
  }
  // A second color that is given is used as it is. An empty list, as below, leaves the material
  // unchanged.
  Publish(MaterialColorsDataElement({{1, 0, 0}, {0, 1, 0}}));
  EXPECT_EQ(ground.GetMaterial()->GetColor("_Color2"), (Color{0, 1, 0}));
  Publish(MaterialColorsDataElement());
  EXPECT_EQ(ground.GetMaterial()->GetColor("_Color2"), (Color{0, 1, 0}));
}

TEST_F(ObserversTest, GreyedOutPicturesGetTheirLookBack) {
  Image& one = ImageWith(R"("SetGrayscaleBooleanObserver": "Tag")");
  // Set after the observer was made, so the look to go back to cannot be the one the image started
  // with.
  one.SetColor({1, 0, 0});
  Object& group = Part(R"({ "SetGrayscaleNestedBooleanObserver":
    { "dataTag": "Tag", "images": ["@A", "@B"], "grayMaterial": "Grayscale" },
    "children": [{ "name": "A", "Image": { "color": "sun" } },
                 { "name": "B", "Image": { "material": "Glow" } }] })");
  Image& a = *group.Child(0)->Get<Image>();
  Image& b = *group.Child(1)->Get<Image>();
  const Color sun = a.GetColor();
  // The second round would fail if the grey look had been remembered as the one to bring back.
  for (int round = 0; round < 2; ++round) {
    Publish(BoolDataElement(false));
    EXPECT_EQ(one.GetColor(), (Color{0, 0, 0}));
    EXPECT_EQ(a.GetColor(), (Color{0, 0, 0}));
    // A has no material of its own and is colored black. B has one, which is swapped for
    // grayMaterial and must come back by itself.
    EXPECT_EQ(b.GetMaterial()->ShaderName(), "Grayscale");
    Publish(BoolDataElement(true));
    EXPECT_EQ(one.GetColor(), (Color{1, 0, 0}));
    EXPECT_EQ(a.GetColor(), sun);
    EXPECT_EQ(a.GetMaterial(), nullptr);
    EXPECT_EQ(b.GetMaterial()->ShaderName(), "Glow");
  }
}
