/*
 * Checks which camera the game's container is seen by, how long effects live and how parts of a
 * screen are found by name. The tests build small objects from JSON templates under the fixture's
 * container and send scene events by hand, so no scene is really loaded.
 */
#include "core/GameContainer.h"
#include "core/GameEventDispatcher.h"
#include "core/scenes/GameObjectRegisterService.h"
#include "engine/scene/Template.h"
#include "engine/ui/Camera.h"
#include "engine/ui/UiRoot.h"
#include "tests/core/GameTest.h"

namespace {
class GameContainerTest : public GameTest {
 protected:
  /// A scene with an eye of its own.
  Object& Scene(const char* name) {
    return Instantiate(TemplateFrom(R"({ "children": [
      { "name": "Eye", "Camera": {} }, { "UiRoot": { "camera": "@Eye" } } ] })",
                                    name),
                       container);
  }
  // Both scenes call their camera Eye, so the parent's name tells them apart.
  const std::string& Eye() const { return game.Camera()->GetObject().Parent()->Name(); }
  void Load(Object* from, Object* to) {
    view.DispatchEvent(SceneLoader::OnSceneLoaded{from, to, "Scene"});
  }
  GameContainer& game = Instantiate(
      TemplateFrom<GameContainer>(R"({ "GameContainer": { "canvas": "@" }, "UiRoot": {} })"),
      container);
};

TEST_F(GameContainerTest, IsSeenByTheEyeOfTheScene) {
  Object& menu = Scene("Menu");
  Object& match = Scene("Match");
  Load(nullptr, &menu);
  EXPECT_EQ(Eye(), "Menu");
  // Leaving a scene without a new one keeps the old camera.
  Load(&menu, nullptr);
  EXPECT_EQ(Eye(), "Menu");
  Load(&match, &match);  // the eye in use isn't that of the old scene
  EXPECT_EQ(Eye(), "Menu");
  Load(&menu, &match);
  EXPECT_EQ(Eye(), "Match");
}

TEST_F(GameContainerTest, EffectsGoWhenTheirTimeIsOver) {
  // A Ref turns false once its object is gone, which a plain reference couldn't tell.
  const Ref<Object> spark = Instantiate(TemplateFrom(R"({ "ManagedVFX": {} })"), container);
  const Ref<Object> glow =
      Instantiate(TemplateFrom(R"({ "ManagedVFX": { "lifetime": 0 } })"), container);
  // 39 steps make 19.5 seconds and two more make 20.5, so the default lifetime ends in between. A
  // lifetime of 0 means no end.
  for (int i = 0; i < 39; ++i) Frame(0.5);
  EXPECT_TRUE(spark);
  for (int i = 0; i < 2; ++i) Frame(0.5);
  EXPECT_FALSE(spark);
  EXPECT_TRUE(glow);
}

TEST_F(GameContainerTest, PartsOfAScreenAreFoundByNameAlsoWhenItIsOpenedAgain) {
  const auto open = [this](const char* name) -> Object& {
    return Instantiate(TemplateFrom(R"({ "SceneObjectRegistry": "ResearchRoad" })", name),
                       container);
  };
  const auto& parts = Service<GameObjectRegisterService>();
  Object& first = open("First");
  open("Second");
  // The first to register keeps the name; the second is only logged.
  EXPECT_EQ(Logged("Second: another part of the scene is registered as ResearchRoad"), 1);
  EXPECT_EQ(&parts.GetObject("ResearchRoad")->GetObject(), &first);
  first.Destroy();
  // Destroying takes effect with the frame, and then the name is free again.
  Frame();
  Object& third = open("Third");
  EXPECT_EQ(&parts.GetObject("ResearchRoad")->GetObject(), &third);
}
}  // namespace
