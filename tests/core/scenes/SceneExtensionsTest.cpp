/*
 * Tries the small helpers for rectangles, object trees and lists on two nested objects in a bare
 * world, without starting a game.
 */
#include "core/scenes/SceneExtensions.h"
#include "engine/scene/World.h"

namespace {
class SceneExtensionsTest : public testing::Test {
 protected:
  // Comes first, because the objects below are created in it.
  World world;
  Object& top = Object::Create("top");
  Object& child = Object::Create("child", &top);
};

TEST_F(SceneExtensionsTest, ASmartPivotLeavesTheRectangleWhereItIs) {
  top.GetRect().SetSize({400, 400});
  Rect& rect = child.GetRect();
  rect.SetSize({100, 60});
  rect.SetRotation({0, 0, 30});
  rect.SetScale(2);
  const auto before = rect.WorldCorners();
  // Turned by 30 degrees and doubled in size, the rectangle moves wrongly unless the correction
  // takes both into account. The corners may differ by 0.01 for rounding.
  LayoutRect_Extensions::SetPivotSmart(rect, {0, 1}, true, false);
  for (size_t i = 0; i < 4; ++i) {
    EXPECT_NEAR(rect.WorldCorners()[i].x, before[i].x, 0.01);
    EXPECT_NEAR(rect.WorldCorners()[i].y, before[i].y, 0.01);
  }
}

TEST_F(SceneExtensionsTest, FindsByNameAndSkipsWhatIsOff) {
  Object& deep = Object::Create("Deep Name", &child);
  using Hierarchy_Extensions::FindInChildren;
  EXPECT_EQ(FindInChildren(&top, "top"), &top);
  // The third argument accepts part of a name, the fourth also searches objects that are off. Deep
  // Name is off merely through its parent.
  EXPECT_EQ(FindInChildren(&top, "Name", true), &deep);
  EXPECT_EQ(FindInChildren(&top, "Name"), nullptr);
  child.SetActive(false);
  EXPECT_EQ(FindInChildren(&top, "Deep Name"), nullptr);
  EXPECT_EQ(FindInChildren(&top, "Deep Name", false, true), &deep);
  EXPECT_EQ(FindInChildren(nullptr, "x"), nullptr);
}

TEST_F(SceneExtensionsTest, AnEmptyListHasNoRandomElement) {
  std::vector<int> list;
  EXPECT_THROW(List_Extensions::Random(list), std::out_of_range);
  EXPECT_EQ(List_Extensions::RandomOrDefault(list), 0);
  EXPECT_EQ(List_Extensions::Concat(std::vector{1}, std::vector{2, 3}), (std::vector{1, 2, 3}));
}
}  // namespace
