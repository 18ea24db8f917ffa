/*
 * Loads skeletons through Assets, from folders written by the test or from the built content, and
 * checks what arrives and which errors are told. Load waits for the end of a request and returns
 * its result, while the error hook gathers each message behind its key. A test therefore writes
 * its files and catalogue first, opens the folder, loads, and looks at the errors last.
 */
#include "engine/assets/Assets.h"
#include "engine/draw/Mesh.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/World.h"
#include "tests/engine/assets/ContentFolder.h"

namespace {
class SkeletonFileTest : public testing::Test {
 protected:
  void SetUp() override {
    MainThread::Claim();
    // The hook holds the fixture, whose list of errors it fills; TearDown closes Assets while that
    // list still exists.
    Assets::SetErrorHook([this](auto& key, auto& error) { errors.push_back(key + ": " + error); });
  }
  void TearDown() override { Assets::Close(); }

  void Open(const std::string& folder) {
    Await(Assets::Open({.base = [=] { return folder; }}));
  }
  std::shared_ptr<const SkeletonData> Load(std::string key) {
    // The handle is kept in the fixture, so it outlives this call, which hands out only the
    // result. That is null if loading failed.
    loads.push_back(Assets::Load<SkeletonData>(std::move(key)));
    Await(loads.back().Ended());
    return loads.back().Result();
  }

  World world;
  std::vector<std::string> errors;
  std::vector<AssetHandle<SkeletonData>> loads;
};

TEST_F(SkeletonFileTest, FaultsAreToldWithTheirLine) {
  ContentFolder content;
  const auto add = [&](const std::string& key, const std::string& kind, const std::string& text) {
    content.AddFile(key + ".json", text);
    content.AddKey(key, kind, key + ".json");
  };
  add("NoBone", "Skeleton",
      "{ \"bones\": [{ \"name\": \"root\" }],\n\"slots\": [{ \"bone\": \"tail\" }] }");
  add("NoEase", "Animations",
      R"({ "animations": { "idle": { "bones": { "body": { "rotation": [[0, 1, "OutBanana"]] } } } } })");
  // Nobody loads NoEase directly: its fault comes up because this skeleton asks for it. The
  // skeleton itself must still load.
  add("Good", "Skeleton", R"({ "bones": [{ "name": "root" }], "animations": "NoEase" })");
  content.WriteCatalogue();
  Open(content.path.string());
  EXPECT_EQ(Load("NoBone"), nullptr);
  EXPECT_NE(Load("Good"), nullptr) << "it stands, if it can't move";
  EXPECT_THAT(errors, testing::UnorderedElementsAre(
                          testing::HasSubstr("NoBone.json: line 2: there is no bone \"tail\""),
                          testing::HasSubstr("NoEase.json: line 1: there is no such ease")));
}

TEST_F(SkeletonFileTest, TheGamesFriendsCanDoWhatTheBoardAsksFor) {
  // This one reads the content that has been built, so it needs that folder to be there.
  Open(SOURCE_DIR "/build/content");
  Skeleton& volt = Object::Create("Volt").Add<Skeleton>();
  volt.SetData({Load("CardCharacters/Volt_SkeletonData")});
  EXPECT_TRUE(volt.HasSkin("Volt"));
  // Play falls back to "idle" for a name that it doesn't know, so a missing movement would go
  // unseen in the game; asking by name finds it.
  for (const char* name :
       {"idle", "idle_var_reward", "spawn", "energize", "activate", "health_gain", "health_loss",
        "ability", "win", "lose", "destroy", "remove"}) {
    EXPECT_TRUE(volt.HasAnimation(name)) << name;
  }
  world.Step(0.1);
  const Box seen = volt.GetMesh()->Bounds();
  EXPECT_NEAR(seen.height, volt.Height(), 40);
  EXPECT_NEAR(seen.y, 0, 15) << "it stands on the ground";
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(SkeletonFileTest, PicturesOfASkinComeWhenItIsWorn) {
  ContentFolder content;
  // The two widths, 20 and 40, tell from the mesh alone which skin is being drawn.
  content.AddFile("plain.png", ContentFolder::Png(20, 20));
  content.AddFile("golden.png", ContentFolder::Png(40, 40));
  content.AddKey("Plain", "Sprite", "plain.png");
  content.AddKey("Golden", "Sprite", "golden.png");
  content.AddFile("volt.json",
                  R"({ "bones": [{ "name": "root" }], "slots": [{ "name": "body", "bone": "root" }],
      "skins": [{ "name": "Plain", "parts": [{ "slot": "body", "sprite": "Plain" }] },
                { "name": "Golden", "parts": [{ "slot": "body", "sprite": "Golden" },
                                              { "slot": "body", "sprite": "Lost" }] }] })");
  content.AddKey("Volt", "Skeleton", "volt.json");
  content.WriteCatalogue();
  Open(content.path.string());

  Skeleton& volt = Object::Create("Volt").Add<Skeleton>();
  volt.SetData({Load("Volt")});
  // Loading the skeleton and setting it must not fetch pictures of a skin that nobody wears.
  EXPECT_FALSE(Assets::Find<Sprite>("Golden"));
  volt.SetSkin("Golden");
  EXPECT_EQ(volt.GetMesh()->Bounds().width, 20)
      << "it wears the old one until the new one is there";
  // The picture arrives some time after SetSkin, so the test waits for the mesh to change instead
  // of looking at once.
  EXPECT_TRUE(WaitUntil([&] { return volt.GetMesh()->Bounds().width == 40; }));
  // "Lost" has no key in the catalogue. It costs one message, but the rest of the skin is worn all
  // the same.
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("Lost")));
}
}  // namespace
