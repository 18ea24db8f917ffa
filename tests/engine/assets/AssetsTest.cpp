/*
 * Tests how assets are found, loaded, shared and let go, using a folder of content written for
 * each test. A test first adds files and keys, then opens the assets on that folder, and then
 * loads by key and awaits the handle. Handles and the assets themselves keep things loaded, and
 * much here is about when the last of them goes. Besides sprites and templates there is Recipe, a
 * simple type whose needs and faults the tests can write as text. Errors are gathered by a hook,
 * so their wording and number can be compared.
 */
#include "engine/Log.h"
#include "engine/assets/AssetType.h"
#include "engine/assets/Assets.h"
#include "engine/scene/Template.h"
#include "tests/engine/assets/ContentFolder.h"

namespace {
/// Stands for what other modules load: a file whose lines name what it needs.
struct Recipe {
  std::string text;
};

// Covers the ways a reader can end: an error with no asset, an exception, or an asset with its
// needs. A line counts as a need once a line break ends it, so "Inner\n" needs Inner and "built
// in" needs nothing.
std::shared_ptr<const Recipe> ReadRecipe(AssetFile& file) {
  if (file.bytes.starts_with("broken")) {
    file.error = "line 1 makes no sense";
    return nullptr;
  }
  if (file.bytes.starts_with("throws")) throw std::runtime_error("no such ingredient");
  size_t start = 0, end;
  while ((end = file.bytes.find('\n', start)) != std::string::npos) {
    file.Need(file.bytes.substr(start, end - start));
    start = end + 1;
  }
  return std::make_shared<Recipe>(Recipe{file.bytes});
}

// Nobody uses this variable by name. Creating it before the tests run is what makes the type
// known.
const AssetType<Recipe> recipes(Catalogue::Kind::Other, ReadRecipe);

class AssetsTest : public testing::Test {
 protected:
  void SetUp() override {
    MainThread::Claim();
    // The hook holds a pointer to this fixture and is set anew for each test.
    Assets::SetErrorHook([this](auto& key, auto& error) { errors.push_back(key + ": " + error); });
  }
  // Closes while the fixture still lives, because its destructor removes the content folder.
  void TearDown() override { Assets::Close(); }

  void Open() {
    // The catalogue is written here, so files and keys have to be added before Open.
    content.WriteCatalogue();
    Await(Assets::Open({.base = [this] { return content.path.string(); }}));
  }
  void AddSheet() {
    // The picture is 8 by 4 and holds two squares of 4, the coin on the left and the star on the
    // right.
    content.AddFile("sheets/icons.png", ContentFolder::Png(8, 4));
    content.AddKey("Icons[Coin]", "Sprite", "sheets/icons.png",
                   R"(, "part": {"width": 4, "height": 4}, "size": {"x": 48, "y": 48})");
    content.AddKey("Icons[Star]", "Sprite", "sheets/icons.png",
                   R"(, "part": {"x": 4, "width": 4, "height": 4}, "size": {"x": 24, "y": 24},
                       "border": {"x": 1, "y": 2, "z": 3, "w": 4})");
  }
  void AddRecipe(const std::string& name, const std::string& text) {
    content.AddFile(name + ".json", text);
    content.AddKey(name, "Recipe", name + ".json");
  }

  ContentFolder content;
  std::vector<std::string> errors;
};
}  // namespace

TEST_F(AssetsTest, WhatIsAskedForWhileItIsOpenedAnewWaits) {
  AddRecipe("Soup", "");
  Open();
  // Isn't awaited on purpose: the load below has to fall into the time of reopening.
  const Future<void> again = Assets::Open({.base = [this] { return content.path.string(); }});
  const auto soup = Assets::Load<Recipe>("Soup");
  Await(soup.Ended());
  EXPECT_TRUE(soup.Succeeded()) << soup.Error();
}

TEST_F(AssetsTest, AllEntriesOfASheetShareItsPicture) {
  AddSheet();
  // Asked for before there is a catalogue.
  auto star = Assets::Load<Sprite>("Icons[Star]");
  Open();
  Await(star.Ended());
  ASSERT_TRUE(star.Succeeded());
  // The star begins at 4 of 8 pixels, so x is 0.5. It is 4 of 8 wide and 4 of 4 high, which gives
  // 0.5 and 1.
  EXPECT_EQ(star.Result()->uv, (Box{0.5, 0, 0.5, 1}));
  EXPECT_EQ(star.Result()->size, (Vec2{24, 24}));
  EXPECT_EQ(star.Result()->border, (Vec4{1, 2, 3, 4}));

  // The sheet is there, so its other entries are too, at once.
  int received = 0;
  // The name without brackets stands for the whole sheet. Nothing is awaited, because the star's
  // handle holds the picture and both sprites can be made from it immediately.
  auto all = Assets::Load<Sprite>("Icons", [&](const std::shared_ptr<const Sprite>& sprite) {
    ++received;
    EXPECT_EQ(sprite->texture, star.Result()->texture);
  });
  EXPECT_TRUE(all.Succeeded());
  EXPECT_EQ(received, 2);
  EXPECT_EQ(all.Results().size(), 2);
  EXPECT_TRUE(Assets::Exists("Icons"));
  // Exists wants a whole name, while Keys below takes the beginning of one.
  EXPECT_FALSE(Assets::Exists("Icon"));
  EXPECT_EQ(Assets::Keys("Icons[S"), std::vector<std::string>{"Icons[Star]"});
}

TEST_F(AssetsTest, WhatIsShownOutlivesItsKey) {
  AddSheet();
  Open();
  auto handle = Assets::Load<Sprite>("Icons[Coin]");
  // Find returns what is loaded already and doesn't wait, so right after the request there is
  // nothing.
  EXPECT_FALSE(Assets::Find<Sprite>("Icons[Coin]"));
  Await(handle.Ended());
  // The copy shares the texture, and from here on it alone keeps the picture loaded once the
  // handle is released.
  Sprite shown = *handle.Result();
  std::weak_ptr<const Texture> texture = shown.texture;
  handle.Release();
  EXPECT_FALSE(handle);
  EXPECT_FALSE(handle.Result());
  EXPECT_TRUE(shown);
  EXPECT_FALSE(texture.expired());
  const auto neighbour = Assets::Load<Sprite>("Icons[Star]");
  ASSERT_TRUE(neighbour.Succeeded()) << "what is shown is still loaded";
  EXPECT_EQ(neighbour.Result()->texture, shown.texture);
  // The handle is const, so it is released through another one made from it. Otherwise it would
  // still hold the texture when the copy goes.
  AnyAssetHandle(neighbour).Release();
  shown = {};
  EXPECT_TRUE(texture.expired());
  EXPECT_FALSE(Assets::Find<Sprite>("Icons[Coin]"));
}

TEST_F(AssetsTest, ANewerSheetIsntMixedWithTheOneThatIsShown) {
  AddSheet();
  Open();
  const auto coin = Assets::Load<Sprite>("Icons[Coin]");
  Await(coin.Ended());

  // The same path now has a picture of 16 by 16. A star cut from the old texture with the new
  // numbers would show the wrong part.
  ContentFolder newer;
  newer.AddFile("sheets/icons.png", ContentFolder::Png(16, 16));
  newer.AddKey("Icons[Star]", "Sprite", "sheets/icons.png",
               R"(, "part": {"x": 8, "y": 8, "width": 8, "height": 8})");
  newer.WriteCatalogue();
  std::filesystem::copy(
      newer.path, content.path,
      std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
  ASSERT_TRUE(Await(Assets::Update()).Succeeded());
  const auto star = Assets::Load<Sprite>("Icons[Star]");
  Await(star.Ended());
  EXPECT_EQ(star.Result()->texture->Width(), 16);
  // 8 of 16 pixels, in both directions.
  EXPECT_EQ(star.Result()->uv, (Box{0.5, 0.5, 0.5, 0.5}));
  EXPECT_EQ(coin.Result()->texture->Width(), 8);
}

TEST_F(AssetsTest, ReleaseDuringTheLoadEndsItsWaitersWithoutAnAsset) {
  AddSheet();
  Open();
  int received = 0;
  Outcome outcome = Outcome::Pending;
  auto handle = Assets::Load<Sprite>("Icons[Coin]", [&](auto&) { ++received; });
  auto other = Assets::Load<Sprite>("Icons[Coin]");
  handle.Ended().Then([&](const Future<void>& ended) { outcome = ended.Status(); });
  handle.Release();
  // The waiter hears of it during Release, without a run of the main thread. The second handle to
  // the same key isn't affected.
  EXPECT_EQ(outcome, Outcome::Cancelled);
  Await(other.Ended());
  EXPECT_TRUE(other.Succeeded());
  EXPECT_EQ(received, 0);
}

TEST_F(AssetsTest, AHandleNobodyKeepsStillCallsBack) {
  AddSheet();
  Open();
  std::string key;
  // The handle is a temporary and gone after this statement, yet the load goes on and calls back.
  Assets::Load<Sprite>("Icons[Coin]").Then([&](const AssetHandle<Sprite>& coin) {
    key = coin.Result()->key;
  });
  Await(Assets::Load<Sprite>("Icons[Coin]").Ended());
  EXPECT_EQ(key, "Icons[Coin]");
}

TEST_F(AssetsTest, CountsAsLoadedWhenAllItNeedsIsAndKeepsThatLoaded) {
  AddSheet();
  AddRecipe("Outer", "Inner\n");
  // Inner needs a sprite and a key that doesn't exist. The missing one is reported, but neither
  // Inner nor Outer fails by it.
  AddRecipe("Inner", "Icons[Coin]\nNowhere\n");
  Open();
  auto outer = Assets::Load<Recipe>("Outer");
  Await(outer.Ended());
  // The recipe itself is held, not its handle. That is enough to keep Inner and its sprite loaded,
  // and letting it go frees them.
  std::shared_ptr<const Recipe> recipe = outer.Result();
  outer.Release();
  ASSERT_TRUE(recipe);
  EXPECT_TRUE(Assets::Find<Recipe>("Inner"));
  EXPECT_TRUE(Assets::Find<Sprite>("Icons[Coin]"));
  EXPECT_THAT(errors, testing::ElementsAre("Nowhere: there is no such key, but Inner names it"));
  recipe = nullptr;
  EXPECT_FALSE(Assets::Find<Recipe>("Inner"));
}

TEST_F(AssetsTest, ATemplateBringsTheOnesInside) {
  for (auto [name, text] : {std::pair("Shop/Page", R"({"children": [{"template": "Shop/Card"}]})"),
                            std::pair("Shop/Card", R"({"name": "Card"})")}) {
    content.AddFile(fmt::format("{}.json", name), text);
    content.AddKey(name, "Template", fmt::format("{}.json", name));
  }
  Open();
  auto page = Assets::Load<TemplateFile>("Shop/Page");
  Await(page.Ended());
  // Shop/Card was never asked for. It is there because the page names it as a child.
  EXPECT_TRUE(FindTemplate("Shop/Card"));
  EXPECT_THAT(page.Result()->Faults(), testing::IsEmpty());
}

TEST_F(AssetsTest, WhatNeedsItselfStillEnds) {
  // If each waited until the other was complete, neither would end. The circle is reported once,
  // and both still succeed.
  AddRecipe("Hen", "Egg\n");
  AddRecipe("Egg", "Hen\n");
  Open();
  auto hen = Assets::Load<Recipe>("Hen");
  auto egg = Assets::Load<Recipe>("Egg");
  Await(hen.Ended());
  Await(egg.Ended());
  EXPECT_TRUE(hen.Succeeded() && egg.Succeeded());
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("it needs itself, by way of")));
}

TEST_F(AssetsTest, FailuresNameTheirKeyOnce) {
  AddSheet();
  AddRecipe("Broken", "broken");
  AddRecipe("Throws", "throws");
  content.AddFile("no.png", "this is no picture");
  content.AddKey("Torn", "Sprite", "no.png");
  content.AddKey("Outside", "Sprite", "../outside.png");
  Open();
  // The second round has to fail like the first, but adds nothing to the errors.
  for (int i = 0; i < 2; ++i) {
    // Icons[Coin] does exist, but as a sprite, so asking for it as a Recipe must fail.
    for (const char* key : {"Broken", "Throws", "Nowhere", "Icons[Coin]"}) {
      auto failed = Assets::Load<Recipe>(key);
      Await(failed.Ended());
      EXPECT_FALSE(failed.Succeeded()) << key;
      EXPECT_FALSE(failed.Error().empty()) << key;
    }
    EXPECT_FALSE(Await(Assets::Load<Sprite>("Torn").Ended()).Succeeded());
    EXPECT_FALSE(Await(Assets::Load<Sprite>("Outside").Ended()).Succeeded());
  }
  EXPECT_THAT(errors, testing::ElementsAre("Broken: Broken.json: line 1 makes no sense",
                                           "Throws: Throws.json: no such ingredient",
                                           "Nowhere: there is no such key",
                                           "Icons[Coin]: it is of another type",
                                           testing::StartsWith("Torn: no.png: "),
                                           "Outside: the catalogue has no file ../outside.png"));
}

TEST_F(AssetsTest, BuiltInContentAndCodeFillTheGaps) {
  AddSheet();
  AddRecipe("Boot", "from the base\n");
  ContentFolder builtIn;
  for (const char* name : {"Boot", "NoInternet"}) {
    // Boot is in both folders, with different texts, so the text loaded later tells which one was
    // used.
    builtIn.AddFile(fmt::format("{}.json", name), "built in");
    builtIn.AddKey(name, "Recipe", fmt::format("{}.json", name));
  }
  builtIn.WriteCatalogue();
  // Added before anything is opened, and still listed among the keys after the opening.
  Assets::Add<Recipe>("Made", std::make_shared<Recipe>(Recipe{"by code"}));
  EXPECT_EQ(Assets::Find<Recipe>("Made")->text, "by code");

  // The base can't be read, and the rest works all the same.
  LogSink quiet = [](LogLevel, std::string_view) {};
  SetLogSink(quiet);
  // The opening reports the failure of the base and still makes the built-in keys usable.
  auto opened = Await(Assets::Open({.base = [] { return "/nowhere"; }, .builtIn = builtIn.path}));
  SetLogSink(nullptr);
  EXPECT_FALSE(opened.Succeeded());
  auto boot = Assets::Load<Recipe>("Boot");
  Await(boot.Ended());
  EXPECT_EQ(boot.Result()->text, "built in");
  EXPECT_THAT(Assets::Keys(), testing::ElementsAre("Boot", "Made", "NoInternet"));
}

TEST_F(AssetsTest, ClosingEndsWhatIsUnderWay) {
  AddSheet();
  Open();
  auto handle = Assets::Load<Sprite>("Icons[Coin]");
  Assets::Close();
  // Nothing was run in between, so closing itself must end the handle. The run below lets work
  // that is still queued arrive after the end.
  EXPECT_EQ(handle.Ended().Status(), Outcome::Cancelled);
  MainThread::Run();
}
