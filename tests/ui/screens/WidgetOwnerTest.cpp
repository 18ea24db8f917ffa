/*
 * Checks how an owner finds and gives back the widgets it has spawned, and how the pools behind it
 * reuse objects. List makes the owner's spawning and recycling methods callable from outside, Fill
 * numbers the rows it spawns, and Numbers reads back which are left. The last test speaks to the
 * pool service directly and looks at resetting, sharing and the size limit.
 */
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "ui/screens/WidgetOwner.h"
#include "ui/spare/PoolManagementService.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;

struct TestRow : Component {
  int number = 0;
  BOOST_DESCRIBE_CLASS(TestRow, (Component), (), (), ())
};
// Notes true for a card newly made and false for one reused, and counts how often it was given
// back.
struct TestCard : Component, IPoolable {
  void OnSpawn(bool newInstance) override { spawned.push_back(newInstance); }
  void OnRecycle() override { ++recycled; }
  std::vector<bool> spawned;
  int recycled = 0;
  BOOST_DESCRIBE_CLASS(TestCard, (Component), (), (), ())
};
// The JSON of the templates names these components by type, so they have to be registered.
REGISTER_COMPONENT(TestRow);
REGISTER_COMPONENT(TestCard);

struct List : WidgetOwner {
  using WidgetOwner::RecycleAllWidgets;
  using WidgetOwner::RecycleWidget;
  using WidgetOwner::RecycleWidgets;
  using WidgetOwner::RecycleWidgetsInParent;
  using WidgetOwner::RecycleWidgetsWhere;
  using WidgetOwner::Spawn;

  void Fill(const Template<TestRow>& source, Under parent, int rows) {
    for (int i = 0; i < rows; ++i) Spawn(source, parent).number = i;
  }
  std::vector<int> Numbers() const {
    std::vector<int> numbers;
    for (TestRow* row : GetWidgets<TestRow>()) numbers.push_back(row->number);
    return numbers;
  }
};

// Members are initialised in this order: the world is there before the objects, and the screen
// before its list.
struct WidgetOwnerTest : testing::Test {
  World world;
  Object& screen = Object::Create("Screen");
  Object& aside = Object::Create("Aside");
  List& list = screen.Add<List>();
  Template<TestRow> rows = TemplateFrom<TestRow>(R"({"TestRow": {}})", "Menu/Row");
};

TEST_F(WidgetOwnerTest, FindsWhatItHasMade) {
  list.Fill(rows, screen, 3);
  TestRow& example = Object::Create("Example", &aside).Add<TestRow>();
  TestRow& copy = list.Spawn(example, aside, false);
  copy.number = 7;
  EXPECT_THAT(list.Numbers(), ElementsAre(0, 1, 2, 7));
  EXPECT_FALSE(copy.GetObject().IsActive());

  const auto odd = [](const TestRow& row) { return row.number % 2 == 1; };
  EXPECT_EQ(list.GetWidgetWhere(rows, odd)->number, 1);
  // Lookups go by source: row 1 is odd as well, but it was made from the template and not from the
  // example.
  EXPECT_EQ(list.GetWidgetWhere(example, odd), &copy);
  EXPECT_EQ(list.GetWidgetWhere(example, [](auto&) { return false; }), nullptr);
  EXPECT_EQ(list.GetWidgetsWhere<TestRow>(odd).size(), 2u);
  // The widgets passed along come first, although the owner didn't spawn them.
  EXPECT_THAT(list.GetWidgets(example, {&example}), ElementsAre(&example, &copy));

  std::set<std::string> names;
  for (TestRow* row : list.GetWidgets(rows)) names.insert(row->GetObject().Name());
  EXPECT_EQ(names.size(), 3u);
  // Of the key Menu/Row only the last part enters the name; the 36 characters after it keep the
  // three rows apart.
  EXPECT_THAT(*names.begin(), testing::MatchesRegex("Row_[0-9a-f-]{36}"));
}

TEST_F(WidgetOwnerTest, TakesAwayWhatItIsTold) {
  list.Fill(rows, screen, 8);
  // The two matches are neighbours, so a removal that skips the row after a removed one would
  // show.
  list.RecycleWidgetsWhere<TestRow>(
      [](const TestRow& row) { return row.number == 2 || row.number == 3; });
  EXPECT_THAT(list.Numbers(), ElementsAre(0, 1, 4, 5, 6, 7));
  list.RecycleWidget(nullptr);
  list.RecycleWidget(list.GetWidgets(rows).front());
  // Row 7 goes; the other was never spawned by this list and must not disturb it.
  list.RecycleWidgets(rows, std::vector{list.GetWidgets(rows).back(), &aside.Add<TestRow>()});
  list.GetWidgets(rows).front()->GetObject().Destroy();  // by somebody else
  EXPECT_THAT(list.Numbers(), ElementsAre(4, 5, 6));
  // Row 5 has moved away, so clearing the screen takes 4 and 6 and leaves it.
  list.GetWidgets(rows)[1]->GetObject().SetParent(&aside);
  list.RecycleWidgetsInParent(rows, screen);
  EXPECT_THAT(list.Numbers(), ElementsAre(5));
  list.RecycleWidgets(rows);
  EXPECT_THAT(list.GetWidgets(rows), IsEmpty());

  list.Fill(rows, aside, 2);
  // The owner takes its rows along even where they hang under another object.
  screen.Destroy();
  world.Step(0.1);
  EXPECT_EQ(aside.ChildCount(), 0);
}

TEST_F(WidgetOwnerTest, PooledThingsComeBackAsTheyWere) {
  auto& pools = *PoolManagementService::I();
  const auto cards = TemplateFrom(
      R"({"rect": [0, 0, 300, 400], "children": [{"TestCard": {}}], "PoolingTransformResetter": {}})",
      "Card");
  Object& card = pools.Spawn(cards, screen);
  const Vec2 place = card.GetRect().AnchoredPosition();
  card.GetRect().FillParent();
  card.GetRect().SetScale(3);
  pools.RecycleWidget(cards, card);
  // Giving the card back twice counts once, as the recycled count of 1 below shows.
  pools.RecycleWidget(cards, card);
  EXPECT_EQ(card.Parent(), &pools.Recycling());

  const auto sameName = TemplateFrom(R"({"TestRow": {}})", "Other/Card");
  // Pools go by the last part of the key, so Other/Card is served the old card although its own
  // JSON describes a row.
  EXPECT_EQ(&pools.Spawn(sameName, aside, false), &card);
  EXPECT_EQ(card.GetRect().AnchoredPosition(), place);
  EXPECT_EQ(card.GetRect().Size(), Vec2(300, 400));
  EXPECT_EQ(card.GetRect().Scale(), Vec3(1, 1, 1));
  const auto* part = card.Find<TestCard>(Search::All);
  EXPECT_THAT(part->spawned, ElementsAre(true, false));
  EXPECT_EQ(part->recycled, 1);

  std::vector<Object*> many;
  for (int i = 0; i < 201; ++i) many.push_back(&pools.Spawn(cards, screen));
  pools.RecycleWidgets(cards, many);
  EXPECT_EQ(pools.GetOrAddPool(cards).Recycled.size(), RecyclePool::MAX_POOL_SIZE);
  EXPECT_TRUE(many.back()->IsDoomed());
  // The pool is a queue: what was given back first is handed out first.
  EXPECT_EQ(&pools.Spawn(cards, screen), many.front());
}
}  // namespace
