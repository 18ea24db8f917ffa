/*
 * Checks how data published into a DataSubject reaches the observers that draw it. The tests
 * publish on the View object, step the world by hand, and then compare the values that witness
 * observers wrote down, or read an element back for its value and version. A publish by itself
 * draws nothing: the drawing happens in a world step, except when an observer comes to a subject
 * that already holds its data. Log lines are gathered in a string, so a failure inside an observer
 * can be checked too.
 */
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ProgressElements.h"
#include "ui/binding/ValueElements.h"

namespace {
using testing::ElementsAre;

/// Writes down what it draws.
class HealthWitness : public DataObserver<IntDataElement> {
 public:
  std::vector<int> drawn;
  std::function<void()> then;

  explicit HealthWitness(std::string tag = "Health") { _dataTag = std::move(tag); }

 private:
  // The value is written down before the callback runs, so a callback can read it with
  // drawn.back(), and it stays in the list even if the callback throws.
  void UpdateState() override {
    drawn.push_back(TypedData()->Value());
    if (then) then();
  }
  // The -1 marks the moment of waking among the drawn values: {1, -1} means that 1 was drawn
  // first, {-1, 8} that there was nothing to draw yet.
  void ObserverAwake() override { drawn.push_back(-1); }
};

struct CostWitness : HealthWitness {
  CostWitness() : HealthWitness("Cost") {}
};

class DataBindingTest : public testing::Test {
 protected:
  void SetUp() override {
    SetLogSink([this](LogLevel, std::string_view line) { logged += std::string(line) + "\n"; });
  }
  // The sink holds a pointer to this fixture, so it is taken out before the fixture is destroyed
  // and cannot be called with a dead string.
  void TearDown() override { SetLogSink({}); }

  void Frame() { world.Step(0.1); }
  static void SetHealth(DataSubject& subject, int health) {
    subject.Set(IntDataElement(health), "Health");
  }

  // Declared first, so the world is there before View is created without being handed one, and is
  // destroyed after the other members.
  World world;
  std::string logged;
  Object& view = Object::Create("View");
  DataSubject& subject = view.Add<DataSubject>();
  Object& part = Object::Create("Part", &view);
};
}  // namespace

TEST_F(DataBindingTest, PublishingAgainChangesTheElementThatIsThere) {
  SetHealth(subject, 5);
  const auto health = subject.Get<IntDataElement>("Health");
  ASSERT_TRUE(health);
  EXPECT_EQ(health->Version(), 1);
  EXPECT_EQ(health->DataTag(), "Health");

  SetHealth(subject, 4);
  // Publishing an equal value still counts as a change: version 1 for the 5, then 2 and 3 for the
  // two 4s.
  SetHealth(subject, 4);
  EXPECT_EQ(health->Value(), 4);
  EXPECT_EQ(health->Version(), 3);
  // The element is changed in place, so a pointer that was fetched earlier keeps showing the
  // newest value.
  EXPECT_EQ(subject.Get<IntDataElement>("Health"), health);

  // Others of its tag or type are their own.
  subject.Set(StringDataElement("four"), "Health");
  // All 32 bits of this number are set, which reads as -1 in a signed int. Without a tag it
  // becomes an element apart from "Health".
  subject.Set(IntDataElement(uint32_t(4294967295)));
  EXPECT_EQ(health->Version(), 3);
  EXPECT_EQ(subject.Get<IntDataElement>()->Value(), -1);
  EXPECT_FALSE(subject.Get<IntDataElement>("health"));
  EXPECT_EQ(subject.ToString(),
            "{\nIntDataElement_Health : \"Health\" (IntDataElement) Version: 3 [Value: 4]\n"
            "StringDataElement_Health : \"Health\" (StringDataElement) Version: 1 [Value: four]\n"
            "IntDataElement_ : (IntDataElement) Version: 1 [Value: -1]\n}");

  // Clearing only lets go of the elements. The pointer held here keeps the old one alive with its
  // 4, and the next publish makes a new one.
  subject.ClearData();
  SetHealth(subject, 3);
  EXPECT_NE(subject.Get<IntDataElement>("Health"), health);
  EXPECT_EQ(health->Value(), 4);
}

TEST_F(DataBindingTest, ElementsThatAreChangedInPlaceArePublishedThemselves) {
  subject.Set(ProductPriceDataElement({.PurchaseId = 7}), "Price");
  const auto price = subject.Get<ProductPriceDataElement>("Price");
  price->SetPurchaseState(PurchaseState::Owned);
  // Source and target are the same object here, so taking over the values must not lose any:
  // PurchaseId stays 7.
  subject.Set(*price, "Price");
  EXPECT_EQ(price->PurchaseParams().State, PurchaseState::Owned);
  EXPECT_EQ(price->PurchaseParams().PurchaseId, 7);
  EXPECT_EQ(price->Version(), 3);

  subject.Set(MaterialColorsDataElement({{1, 0, 0}, {0, 1, 0}}));
  const auto colors = subject.Get<MaterialColorsDataElement>();
  // The same for a list: emptying the target before copying would also empty the source and leave
  // 0 colors instead of 2.
  subject.Set(*colors);
  EXPECT_EQ(colors->Colors().size(), 2);
}

TEST_F(DataBindingTest, SomeElementsPassTheirValuesOnInTheirOwnWay) {
  subject.Set(ColorDataElement({1, 0, 0}));
  const auto color = subject.Get<ColorDataElement>();
  // One publish of a color adds two versions, so two publishes end at 4.
  EXPECT_EQ(color->Version(), 2);
  subject.Set(ColorDataElement({0, 1, 0}));
  EXPECT_EQ(color->Version(), 4);
  EXPECT_EQ(color->Color(), (Color{0, 1, 0}));

  using Type = FlavorTextDataElement::Type;
  subject.Set(FlavorTextDataElement(Type::Pro, {"Hm."}));
  subject.Set(FlavorTextDataElement(Type::Card, {"Meow.", "Purr."}));
  const auto flavor = subject.Get<FlavorTextDataElement>();
  // The type stays Pro from the first publish although the second says Card. Only the texts are
  // replaced.
  EXPECT_EQ(flavor->DataType, Type::Pro);
  EXPECT_THAT(flavor->FlavorTexts, ElementsAre("Meow.", "Purr."));

  // Whoever made a list can go on changing it.
  const auto missions = std::make_shared<std::vector<Mission>>(2);
  subject.Set(MissionsDataElement({}));
  subject.Set(MissionsDataElement(missions));
  // The element shares the vector instead of copying it, so taking one of the two missions away
  // here leaves one there.
  missions->pop_back();
  EXPECT_EQ(subject.Get<MissionsDataElement>()->Missions().size(), 1);
}

TEST_F(DataBindingTest, ASubjectTakesOverTheDataOfAnother) {
  SetHealth(subject, 5);
  subject.Set(CardDataElement({.id = 12}));
  DataSubject& other = Object::Create("Other").Add<DataSubject>();
  other.Set(IntDataElement(2), "Cost");
  other.CopyData(&subject);
  // Copying from null changes nothing and, as the empty log shows below, reports nothing. Cost,
  // Health and the card make three.
  other.CopyData(nullptr);
  EXPECT_EQ(other.Data().size(), 3);
  EXPECT_EQ(other.Get<CardDataElement>()->CardData().id, 12);
  const auto health = other.Get<IntDataElement>("Health");
  EXPECT_NE(health, subject.Get<IntDataElement>("Health"));
  // A second copy updates the elements made by the first, so the pointer stays good and its
  // version goes from 1 to 2.
  other.CopyData(&subject);
  EXPECT_EQ(health->Version(), 2);
  EXPECT_EQ(logged, "");
}

TEST_F(DataBindingTest, ObserversDrawOnceAFrameWhenSomethingWasPublished) {
  SetHealth(subject, 1);
  HealthWitness& witness = part.Add<HealthWitness>();
  // What is there is drawn before anything else.
  EXPECT_THAT(witness.drawn, ElementsAre(1, -1));
  witness.drawn.clear();
  Frame();
  EXPECT_THAT(witness.drawn, ElementsAre());

  SetHealth(subject, 2);
  // Two publishes before a frame give one draw, with the last value. The Cost publish does not
  // wake the Health witness, and the second Frame finds nothing new.
  SetHealth(subject, 3);
  subject.Set(IntDataElement(9), "Cost");
  Frame();
  Frame();
  EXPECT_THAT(witness.drawn, ElementsAre(3));

  // What a redraw publishes comes with the next frame.
  CostWitness& cost = Object::Create("Later", &view).Add<CostWitness>();
  cost.drawn.clear();
  // The 5 is published on as 50 during the redraw, and the cost witness, which was added later,
  // still draws it in the same frame.
  witness.then = [&] { subject.Set(IntDataElement(witness.drawn.back() * 10), "Cost"); };
  SetHealth(subject, 5);
  Frame();
  EXPECT_THAT(cost.drawn, ElementsAre(50));
  cost.drawn.clear();
  // From here the two callbacks publish for each other. The 6 waits for the next frame, so one
  // Frame cannot go round for ever.
  cost.then = [&] { SetHealth(subject, 6); };
  subject.Set(IntDataElement(7), "Cost");
  Frame();
  EXPECT_THAT(witness.drawn, ElementsAre(3, 5));
  Frame();
  EXPECT_THAT(witness.drawn, ElementsAre(3, 5, 6));
}

TEST_F(DataBindingTest, WhatIsOffIsDrawnToo) {
  HealthWitness& witness = part.Add<HealthWitness>();
  witness.drawn.clear();
  part.SetActive(false);
  SetHealth(subject, 1);
  Frame();
  EXPECT_THAT(witness.drawn, ElementsAre(1));

  // But a subject waits until it is on again.
  view.SetActive(false);
  SetHealth(subject, 2);
  Frame();
  EXPECT_THAT(witness.drawn, ElementsAre(1));
  view.SetActive(true);
  Frame();
  EXPECT_THAT(witness.drawn, ElementsAre(1, 2));
}

TEST_F(DataBindingTest, AnObserverThatFailsOrGoesDoesNotHoldUpTheOthers) {
  HealthWitness& first = part.Add<HealthWitness>();
  Object& second = Object::Create("Second", &view);
  second.Add<HealthWitness>();
  HealthWitness& third = Object::Create("Third", &view).Add<HealthWitness>();
  third.drawn.clear();
  // Takes away an observer whose own redraw is due in this frame, and then throws. The third must
  // be drawn all the same.
  first.then = [&] {
    second.Destroy();
    throw std::runtime_error("no paint");
  };
  SetHealth(subject, 1);
  Frame();
  EXPECT_THAT(third.drawn, ElementsAre(1));
  EXPECT_THAT(logged, testing::HasSubstr("View/Part failed: no paint"));
  first.then = nullptr;
  SetHealth(subject, 2);
  Frame();
  EXPECT_THAT(third.drawn, ElementsAre(1, 2));
}

TEST_F(DataBindingTest, TheNearestSubjectIsObservedUnlessAnotherIsGiven) {
  SetHealth(subject, 1);
  DataSubject& nearest = part.Add<DataSubject>();
  SetHealth(nearest, 2);
  HealthWitness& witness = part.Add<HealthWitness>();
  EXPECT_EQ(witness.GetDataSubject(), &nearest);

  // Given before it is on, and moved later: it hears of one subject only.
  part.SetActive(false);
  HealthWitness& late = Object::Create("Late", &part).Add<HealthWitness>();
  late.SetDataSubjectOverride(&nearest);
  part.SetActive(true);
  // The subject given is also the nearest one. If it were observed twice, the 2 would be here
  // twice.
  EXPECT_THAT(late.drawn, ElementsAre(2, -1));
  HealthWitness& empty = Object::Create("Empty", &part).Add<CostWitness>();
  empty.SetDataSubjectOverride(&subject);
  empty.drawn.clear();
  nearest.Set(IntDataElement(3), "Cost");
  Frame();
  EXPECT_THAT(empty.drawn, ElementsAre());
  subject.Set(IntDataElement(4), "Cost");
  Frame();
  EXPECT_THAT(empty.drawn, ElementsAre(4));
  empty.SetDataSubjectOverride(nullptr);
  EXPECT_EQ(empty.GetDataSubject(), &nearest);
}

TEST_F(DataBindingTest, WhatIsMadeAndFilledInAFrameIsDrawnInIt) {
  struct Maker : Component {
    void EachFrame() override {
      // Builds its objects in the first frame only. They wake with nothing to draw, hence the -1,
      // and the 8 published afterwards is still drawn in that frame.
      if (witness) return;
      DataSubject& made = Object::Create("Made", &GetObject()).Add<DataSubject>();
      witness = Object::Create("Part", &made.GetObject()).Add<HealthWitness>();
      SetHealth(made, 8);
    }
    Ref<HealthWitness> witness;
  };
  Maker& maker = view.Add<Maker>();
  Frame();
  EXPECT_THAT(maker.witness->drawn, ElementsAre(-1, 8));
}

TEST_F(DataBindingTest, TemplatesSetAnObserversTagByItself) {
  int observers = 0;
  for (const ComponentType* type : ComponentType::All()) {
    // Passes over types without a description and those that do not derive from DataObserver.
    if (!type->info || !type->info().Is(detail::ClassTable<DataObserver<>>())) continue;
    ++observers;
    const TypeInfo& info = type->info();
    // The main field is what a template sets when it gives a plain value, as in
    // "StringDataObserver": "Tag".
    EXPECT_EQ(info.fields[size_t(info.mainField)].name, "dataTag") << type->name;
  }
  // Without this the test would also pass if the loop had found no observers.
  EXPECT_GT(observers, 20);
}
