/*
 * Checks which of several lenses, each with a context, a value and a priority, decides a shared
 * bool.
 */
#include "engine/scene/World.h"
#include "ui/kit/LensedBool.h"

TEST(LensedBoolTest, TheStrongestLensIsSeen) {
  World world;
  Object& object = Object::Create("Card");
  class Wish : public Component {};
  Wish &turn = object.Add<Wish>(), &tutorial = object.Add<Wish>();

  Lensing::LensedBool glow;
  int changes = 0;
  glow.OnChanged = [&] { ++changes; };
  EXPECT_EQ(glow.Value(), std::nullopt);
  glow.Add({turn, false, -5});
  glow.Add({tutorial, true, -5});
  // At equal priority the lens that was added first wins.
  EXPECT_EQ(glow.Value(), false);
  glow.Add({tutorial, true, -4});
  EXPECT_EQ(glow.Value(), true);

  glow.RemoveWithContext(tutorial);
  EXPECT_EQ(glow.Value(), false);
  glow.RemoveWithContext(tutorial);
  // Value() itself changed just three times, so OnChanged also runs when the answer stays the
  // same.
  EXPECT_EQ(changes, 5);
}
