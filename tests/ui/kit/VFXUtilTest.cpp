/*
 * Checks that an effect, which is loaded before it appears, ends up under its parent, and that a
 * parent destroyed in the meantime or an unknown key does no harm.
 */
#include "core/assets/AssetLoader.h"
#include "tests/core/GameTest.h"
#include "tests/engine/assets/ContentFolder.h"
#include "ui/kit/animation/VFXUtil.h"

namespace {
class VFXUtilTest : public GameTest {
 protected:
  VFXUtilTest() {
    content.AddFile("VFX/Boom.jsonc", R"({ "Particles": {} })", R"("asap")");
    content.AddKey("VFX/Boom", "Template", "VFX/Boom.jsonc");
    content.WriteCatalogue();
    AssetLoader::BuiltInContent = content.path;
  }
  // Runs before the members are destroyed, so the content folder still exists while the assets are
  // closed.
  ~VFXUtilTest() override { Assets::Close(); }

  ContentFolder content;
};

TEST_F(VFXUtilTest, PlaysUnderAParentThatIsStillThere) {
  Object& slot = Object::Create("slot", &container);
  Object& gone = Object::Create("gone", &container);
  VFXUtil::PlayVFX(view, gone, "VFX/Boom");
  VFXUtil::PlayVFX(view, slot, "VFX/Boom");
  VFXUtil::PlayVFX(view, slot, "VFX/Nothing");
  gone.Destroy();
  EXPECT_TRUE(PlayUntil([&] { return slot.ChildCount() > 0; }));
  // One more frame, in which a second child would show up if the unknown key had produced one.
  Frame();
  EXPECT_EQ(slot.ChildCount(), 1);
  EXPECT_EQ(slot.Child(0)->Name(), "Boom");
}
}  // namespace
