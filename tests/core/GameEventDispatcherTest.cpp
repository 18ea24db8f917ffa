/*
 * Checks who hears an event, in which order, and what happens when listeners leave, fail or join
 * during a dispatch. Neighbours are components that listen from the moment they are enabled and
 * write their object's name into one shared list. Ring sends an event from the house and returns
 * whether anybody was there to hear it, and Heard hands over the list and empties it.
 */
#include "core/GameEventDispatcher.h"
#include "engine/Log.h"
#include "protocol/session/Session.h"

namespace {
using testing::ElementsAre;
using testing::Not;

struct Rang {
  int times = 0;
};
// Derived on purpose: listeners for Rang must not get it, as events are matched by their exact
// type.
struct RangLoudly : Rang {};

std::vector<std::string> heard;

class Neighbour : public Component {
 public:
  void Enabled() override { Listen(&Neighbour::OnRang); }
  void OnRang(const Rang& event) {
    heard.push_back(GetObject().Name());
    if (then) then();
  }
  std::function<void()> then;
};

class GameEventDispatcherTest : public testing::Test {
 protected:
  // The list is global and would otherwise carry names over from the test before.
  void SetUp() override { heard.clear(); }
  Neighbour& Add(const char* name) { return Object::Create(name, &house).Add<Neighbour>(); }
  bool Ring() { return house.Get<Component>()->DispatchEvent(Rang{1}); }
  std::vector<std::string> Heard() { return std::exchange(heard, {}); }

  World world;
  Object& house = Object::Create("house");
  GameEventDispatcher& bus = *house.Add<Component>().GetService<GameEventDispatcher>();
};

TEST_F(GameEventDispatcherTest, OnlyTheEventsOwnTypeCountsAndOnlyWhileTheOwnerIsEnabled) {
  EXPECT_FALSE(Ring());
  Neighbour& anna = Add("anna");
  EXPECT_TRUE(Ring());
  EXPECT_FALSE(bus.Dispatch(RangLoudly{}));
  anna.SetEnabled(false);
  EXPECT_FALSE(Ring());
  anna.SetEnabled(true);
  // Enabling has already registered this method, and a second registration of the same one throws.
  EXPECT_THROW(anna.Listen(&Neighbour::OnRang), std::logic_error);
  EXPECT_TRUE(Ring());
  EXPECT_THAT(Heard(), ElementsAre("anna", "anna"));
  anna.GetObject().Destroy();
  // Destroyed objects leave with the next step.
  world.Step(0.1);
  EXPECT_FALSE(Ring());
}

TEST_F(GameEventDispatcherTest, WhoeverIsGoneIsForgottenEvenIfNothingEverHappens) {
  // Every listener holds a copy, so the use count shows how many are still kept. No RangLoudly is
  // ever sent, so forgetting can't depend on a dispatch.
  const auto kept = std::make_shared<int>();
  for (int i = 0; i < 100; ++i) {
    Neighbour& guest = Add("guest");
    bus.AddListener<RangLoudly>([kept](const RangLoudly&) {}, &guest);
    guest.GetObject().Destroy();
    world.Step(0.1);
  }
  EXPECT_LT(kept.use_count(), 10);
}

TEST_F(GameEventDispatcherTest, ADispatchKeepsTheListenersThatItBeganWith) {
  Neighbour& anna = Add("anna");
  Neighbour& bert = Add("bert");
  // Runs in the middle of the dispatch. Bert still hears this ring although he has been removed,
  // and the late one has to wait for the next.
  anna.then = [&] {
    bus.RemoveListener(anna, &Neighbour::OnRang);
    bus.RemoveListenersWithContext(bert);
    Add("late");
  };
  Ring();
  EXPECT_THAT(Heard(), ElementsAre("anna", "bert"));
  anna.then = nullptr;
  Ring();
  EXPECT_THAT(Heard(), ElementsAre("late"));
}

TEST_F(GameEventDispatcherTest, EachListenerCanGoWhetherItIsAskedFirstOrLast) {
  using enum GameEventDispatcher::Turn;
  std::vector<GameEventDispatcher::ListenerId> ids;
  // Each First goes ahead of those already there and each Last behind them: 0, then 1 0, 1 0 2, 3
  // 1 0 2 and 3 1 0 2 4.
  for (const auto turn : {Last, First, Last, First, Last}) {
    ids.push_back(bus.AddListenerUntyped(
        typeid(Rang), [name = std::to_string(ids.size())](const void*) { heard.push_back(name); },
        nullptr, turn));
  }
  bus.AddListener<RangLoudly>([](const RangLoudly&) {});
  Ring();
  EXPECT_THAT(Heard(), ElementsAre("3", "1", "0", "2", "4"));
  // Takes one from the middle, then the front, then the end, so that the remaining ids must stay
  // valid wherever a gap arises.
  for (const size_t gone : {2, 3, 4, 0, 1}) {
    bus.RemoveListener(ids[gone]);
    Ring();
    EXPECT_THAT(Heard(), Not(testing::Contains(std::to_string(gone))));
  }
  EXPECT_FALSE(Ring());
}

TEST_F(GameEventDispatcherTest, AFailingListenerIsNamedAndTheOthersHear) {
  Add("anna");
  Add("bert").then = [] { throw std::runtime_error("slipped on the stairs"); };
  Add("cleo");
  std::string line;
  SetLogSink([&](LogLevel, std::string_view each) { line = each; });
  // One that throws still counts as having heard, and cleo after it gets her turn.
  EXPECT_TRUE(Ring());
  SetLogSink({});
  EXPECT_THAT(Heard(), ElementsAre("anna", "bert", "cleo"));
  EXPECT_THAT(line, testing::AllOf(testing::HasSubstr("Neighbour."),
                                   testing::HasSubstr("slipped on the stairs")));
}

TEST_F(GameEventDispatcherTest, AFailureDoesntTellSecrets) {
  bus.AddListener<SessionStartRequest>([](const auto&) { throw std::runtime_error("slipped"); });
  std::string line;
  SetLogSink([&](LogLevel, std::string_view each) { line = each; });
  bus.Dispatch(SessionStartRequest{.Token = "hush"});
  SetLogSink({});
  EXPECT_THAT(line, testing::AllOf(testing::HasSubstr("SessionStartRequest"),
                                   testing::Not(testing::HasSubstr("hush"))));
}

TEST_F(GameEventDispatcherTest, OneContextMayEndMoreThanAHundred) {
  Component& context = Object::Create("context", &house).Add<Component>();
  int calls = 0;
  // 101 is the first number above the limit. It brings a single warning, and all the listeners are
  // still removed.
  for (int i = 0; i < 101; ++i) {
    bus.AddListener<Rang>([&](const Rang&) { ++calls; }, &context);
  }
  std::vector<std::string> lines;
  SetLogSink([&](LogLevel, std::string_view each) { lines.emplace_back(each); });
  bus.RemoveListenersWithContext(context);
  SetLogSink({});
  EXPECT_THAT(lines, ElementsAre(testing::HasSubstr("more than 100 events registered")));
  EXPECT_FALSE(Ring());
}
}  // namespace
