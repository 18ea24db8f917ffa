/*
 * Checks how services are made, found, replaced and given up. A component asks for a service, and
 * the locator keeps one for each container; a counter shows how often Initialize has run.
 */
#include "core/ServiceLocator.h"
#include "engine/Log.h"

namespace {
int initialized = 0;

class Postman : public Component, public IContainerService {
 public:
  void Initialize() override {
    ++initialized;
    // A service may ask for itself while it is being initialised.
    EXPECT_EQ(GetService<Postman>(), this);
  }
};

// A service of this kind isn't made on request: asking gives null until a scene has added one.
class Board : public Component, public IContainerService, public NonAddableContainerService {
 public:
  void Initialize() override { ++initialized; }
};

class ServiceLocatorTest : public testing::Test {
 protected:
  void SetUp() override {
    initialized = 0;
    SetLogSink([this](LogLevel level, std::string_view line) {
      if (level == LogLevel::Error) errors.emplace_back(line);
    });
  }
  void TearDown() override { SetLogSink({}); }

  World world;
  std::vector<std::string> errors;
  Object& container = Object::Create("container");
  Component& view = Object::Create("view", &container).Add<Component>();
};

TEST_F(ServiceLocatorTest, MakesEachServiceOnceForEachContainer) {
  Postman* postman = view.GetService<Postman>();
  EXPECT_EQ(&postman->GetObject(), &container);
  EXPECT_EQ(view.GetService<Postman>(), postman);
  EXPECT_EQ(initialized, 1);
  EXPECT_NE(Object::Create("elsewhere").Add<Component>().GetService<Postman>(), postman);

  ServiceLocator::I()->RemoveService(*postman);
  EXPECT_EQ(view.GetService<Postman>(), postman);
  // One for this container, one for elsewhere, and one more because a removed service is
  // initialised again when it is next found, though it is the same object.
  EXPECT_EQ(initialized, 3);
}

TEST_F(ServiceLocatorTest, ServicesOfAScenePassTheWordToTheNextOnes) {
  EXPECT_EQ(view.GetService<Board>(), nullptr);
  Object& oldScene = Object::Create("Match", &container);
  Board& oldBoard = oldScene.Add<Board>();
  Board* found = nullptr;
  EXPECT_TRUE(ServiceLocator::I()->TryGet(&view, found));
  // TryGet finds the service without initialising it; GetService does that.
  EXPECT_EQ(initialized, 0);
  EXPECT_EQ(view.GetService<Board>(), &oldBoard);
  EXPECT_EQ(initialized, 1);

  ServiceLocator::I()->RemoveService(oldBoard);
  oldScene.SetName("Match_Destroyed");
  // The old board is still in the tree until the next step, and the new one must be found beside
  // it without an error.
  oldScene.Destroy();
  Board& newBoard = Object::Create("Match", &container).Add<Board>();
  EXPECT_EQ(view.GetService<Board>(), &newBoard);
  EXPECT_THAT(errors, testing::IsEmpty());

  world.Step(0.1);
  Object::Create("Second", &container).Add<Board>();
  // Removing makes the locator search again. It now meets two live boards, keeps the first and
  // logs the error.
  ServiceLocator::I()->RemoveService(newBoard);
  EXPECT_EQ(view.GetService<Board>(), &newBoard);
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("multiple service instances")));
}

TEST_F(ServiceLocatorTest, NobodyAsksAfterTheEnd) {
  EXPECT_EQ(ServiceLocator::I()->Get<Postman>(nullptr), nullptr);
  EXPECT_THAT(errors, testing::SizeIs(1));
  Postman* found = nullptr;
  EXPECT_THROW(ServiceLocator::I()->TryGet(nullptr, found), std::invalid_argument);

  World quitting;
  quitting.Quit();
  EXPECT_EQ(ServiceLocator::I(), nullptr);
}

TEST_F(ServiceLocatorTest, AGameThatEndsHasItsServicesWhileAnotherPlays) {
  struct Leaver : Component {
    // Runs during the Quit below, when the other world was the last to be used; the service of its
    // own world must still be found.
    void Disabled() override { EXPECT_TRUE(GetService<Postman>()); }
  };
  World ending;
  Object::Create("game").Add<Leaver>().GetService<Postman>();
  world.Step(0.1);
  view.GetService<Postman>();
  ending.Quit();
}
}  // namespace
