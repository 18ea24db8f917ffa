/*
 * Checks that the command's text follows the life of the object behind its Context.
 */
#include "engine/scene/World.h"
#include "protocol/session/LoadingScreenCommands.h"

namespace {
TEST(ShowLoadingScreenCommand, NamesWhoAskedAsLongAsThatLives) {
  World world;
  Object& dashboard = Object::Create("Dashboard");
  const ShowLoadingScreenCommand show{.Context = dashboard.Add<Component>()};
  EXPECT_EQ(show.ToString(), "Show: Dashboard");
  dashboard.Destroy();
  // The text is checked after a step has followed Destroy.
  world.Step(0.1);
  EXPECT_EQ(show.ToString(), "Show: null");
}
}  // namespace
