/*
 * Checks that a loading screen command names the object behind its context, and says "null" once
 * that object is destroyed.
 */
#include "engine/scene/World.h"
#include "net/commands/LoadingScreenCommands.h"

namespace {
TEST(ShowLoadingScreenCommand, NamesWhoAskedAsLongAsThatLives) {
  World world;
  Object& dashboard = Object::Create("Dashboard");
  const ShowLoadingScreenCommand show{.Context = dashboard.Add<Component>()};
  EXPECT_EQ(show.ToString(), "Show: Dashboard");
  dashboard.Destroy();
  world.Frame(0);
  EXPECT_EQ(show.ToString(), "Show: null");
}
}  // namespace
