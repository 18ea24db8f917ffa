/*
 * Drives the asset loader through real frames against catalogues that the tests write themselves,
 * from disk or over a local server. A test sets up content and paths first, then asks for assets,
 * and PlayUntil runs the game until callbacks have filled got, failures or progress. The paths,
 * the trailer flag and the opened assets are global, so the fixtures set them before the loader
 * gets going and clear up afterwards. The later fixture moves the same content to a file server,
 * so that it has to be downloaded.
 */
#include "core/assets/AssetLoader.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/scenes/TrailerPlaying.h"
#include "core/settings/ServerEnvironment.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "protocol/match/ProfessionalMoments.h"
#include "protocol/session/LoadingScreenCommands.h"
#include "server/GameServer.h"
#include "tests/core/GameTest.h"
#include "tests/engine/assets/ContentFolder.h"
#include "tests/engine/assets/FileServer.h"
#include "ui/loading/AssetLoaderWidget.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;
using Text = std::string;

// Offers three texts with the label asap as the content built into the game, and counts what the
// loader answers. The loader isn't ready when a test begins; tests that need it so call Ready()
// first.
class AssetLoaderTest : public GameTest {
 protected:
  AssetLoaderTest() {
    for (const char* name : {"Menu/Title", "Menu/Rules", "Match/Title"}) AddText(name, R"("asap")");
    // A second key for the file of Menu/Title. It lets the sprite lookup find Icons/Star without
    // there being a picture.
    content.AddKey("Icons/Star", "Text", "Menu/Title.txt");
    // The catalogue is written after the files and keys it has to list. A test that adds more must
    // write it again.
    content.WriteCatalogue();
    // Static, and therefore set anew for each test. A derived fixture or a test may still replace
    // it before the loader starts.
    AssetLoader::BuiltInContent = content.path;
  }
  // The body runs before the members are destroyed, so the assets are closed while the content
  // folder still exists. The two variables are global and would otherwise carry over into the next
  // test.
  ~AssetLoaderTest() override {
    Assets::Close();
    TrailerPlaying = false;
    CDN::Variables::SessionSuppliedRemoteLoadPath.clear();
  }

  // The text contains its key, so a test can tell from got which asset has come. The labels go in
  // as JSON source, quotes included.
  void AddText(const std::string& key, const std::string& labels) {
    content.AddFile(key + ".txt", "the text of " + key, labels);
    content.AddKey(key, "Text", key + ".txt");
  }
  AssetLoader& Loader() { return Service<AssetLoader>(); }
  // False if the catalogue hasn't been opened by the time PlayUntil gives up.
  bool Ready() {
    return PlayUntil(
        [&] { return Loader().InitializationStatus() == AssetLoader::InitializeStatus::Ready; });
  }

  // Returns at once with the handle, which is needed to release this one load. The answer comes
  // through got or failures, possibly before the call returns if the asset is already there.
  AssetLoader::LoadOperationHandle Load(const std::string& key, Component* context) {
    return Loader().Load<Text>(
        {.RequestingContext = context,
         .AssetKey = key,
         .OnLoadSuccessAction =
             [&](const std::shared_ptr<const Text>& text) { got.push_back(*text); },
         .OnLoadFailedAction = [&] { ++failures; }});
  }
  void Load(const std::string& key) {
    // Counted before asking, because a loaded asset answers within the call. Waiting for one more
    // than before also works when got already holds earlier texts.
    const size_t before = got.size();
    Load(key, &view);
    EXPECT_TRUE(PlayUntil([&] { return got.size() > before; })) << key;
    Frame();
  }
  // Asks the assets underneath instead of the loader, so it shows whether a release has really let
  // go of the asset.
  bool IsLoaded(const std::string& key) { return Assets::Find<Text>(key) != nullptr; }

  ContentFolder content;
  std::vector<std::string> got;
  int failures = 0;
};

TEST_F(AssetLoaderTest, LoadsOnceThereIsACatalogue) {
  // Asked for before the catalogue is open: the load is put off with one log line, and answered
  // once the loader is ready.
  Load("Menu/Title", &view);
  EXPECT_THAT(got, IsEmpty());
  EXPECT_EQ(Logged("before AssetLoader is done initializing, load will be deferred"), 1);
  ASSERT_TRUE(Ready());
  EXPECT_TRUE(PlayUntil([&] { return !got.empty(); }));
  EXPECT_THAT(got, ElementsAre("the text of Menu/Title"));

  // With the catalogue open, an unknown key fails within the call; no frame passes before failures
  // is 1.
  Load("Nowhere", &view);
  EXPECT_EQ(failures, 1);
  EXPECT_EQ(Logged("[Assets] Asset key is not valid: Nowhere"), 1);
  // Neither key nor success action is given, and a single message names both.
  Loader().Load<Text>({.RequestingContext = view});
  EXPECT_EQ(Logged("Invalid load params: MissingAssetKey, MissingLoadSuccessAction"), 1);

  Component& screen = Object::Create("screen", &container).Add<Component>();
  // Posted so that the load and the end of its context follow directly upon each other, leaving no
  // frame in which the text could arrive. The callback must then stay silent: got keeps its one
  // entry.
  MainThread::Post([&] {
    Load("Menu/Rules", &screen);
    screen.GetObject().Destroy();
  });
  EXPECT_TRUE(PlayUntil([&] { return Logged("Load context was destroyed") > 0; }));
  EXPECT_EQ(got.size(), 1);

  // The atlas notation folder[name] becomes folder/name if the catalogue has that key. Icons/Star
  // exists and is returned as it is; Icons/Moon doesn't, so the answer falls back to the name with
  // .png.
  EXPECT_EQ(Loader().TryToGetValidAssetKeyForSprite("Icons[Star]"), "Icons/Star");
  EXPECT_EQ(Loader().TryToGetValidAssetKeyForSprite("Icons[Moon]"), "Icons/Moon.png");
  // The keys come sorted and not in the order in which they were added: Rules stands before Title
  // here.
  EXPECT_THAT(Loader().GetInitializedKeysWithPrefix("Menu/"),
              ElementsAre("Menu/Rules", "Menu/Title"));
}

// Follows the number of loads that hold Menu/Title: one, two, one after the release, two again,
// and none after ReleaseAll.
TEST_F(AssetLoaderTest, EachLoadKeepsItsAssetUntilItIsReleased) {
  ASSERT_TRUE(Ready());
  Load("Menu/Title");
  auto second = Load("Menu/Title", &view);
  // The asset was loaded already, so the second answer came within the call. The frame that
  // follows makes sure that it isn't given twice.
  EXPECT_EQ(got.size(), 2);
  Frame();
  EXPECT_EQ(got.size(), 2);
  Loader().Release(second);
  EXPECT_TRUE(IsLoaded("Menu/Title"));
  // A handle counts once. Releasing it again is logged and must not use up the hold of the first
  // load, which still keeps the asset.
  Loader().Release(second);
  EXPECT_EQ(Logged("Failed to find internal load handle for Release call? Menu/Title"), 1);
  EXPECT_TRUE(IsLoaded("Menu/Title"));
  Load("Menu/Title");
  // Two loads hold the asset at this point, and one ReleaseAll drops both. Repeated, it finds
  // nothing and merely logs.
  Loader().ReleaseAll("Menu/Title");
  EXPECT_FALSE(IsLoaded("Menu/Title"));
  Loader().ReleaseAll("Menu/Title");
  EXPECT_EQ(Logged("key had no cached load operation handle; unload failed"), 1);

  // Whoever has seen enough may say so at once.
  AssetLoader::LoadOperationHandle once;
  // The callback captures the handle by reference, so it may not run before the assignment is
  // done. That is why the key is one that isn't loaded yet: a loaded one would answer inside Load,
  // while the handle is still empty.
  once = Loader().Load<Text>({.RequestingContext = view,
                              .AssetKey = "Menu/Rules",
                              .OnLoadSuccessAction = [&](const auto&) { Loader().Release(once); }});
  EXPECT_TRUE(PlayUntil([&] { return once->released; }));
  Frame();
  EXPECT_FALSE(IsLoaded("Menu/Rules"));
  EXPECT_FALSE(Loader().GetLoadedAsset("Menu/Rules"));
}

TEST_F(AssetLoaderTest, ANewSceneKeepsWhatItHasJustAskedFor) {
  ASSERT_TRUE(Ready());
  Load("Menu/Title");
  Load("Menu/Rules");
  Load("Match/Title");
  // Marks the moment of the scene change. Loads made after this count belong to the new scene.
  const uint64_t swap = Loader().LoadCount();
  Load("Menu/Title");
  // Menu/Title survives because it was asked for again after the mark, Match/Title because of its
  // prefix. Menu/Rules has neither and goes.
  Loader().UnloadAllExcept({"Match", ""}, swap);
  EXPECT_TRUE(IsLoaded("Menu/Title"));
  EXPECT_FALSE(IsLoaded("Menu/Rules"));
  EXPECT_TRUE(IsLoaded("Match/Title"));
  // Looks for the word anywhere in the key and drops all loads of a match, including both of
  // Menu/Title, so that no asset remains.
  Loader().ReleaseAnyContaining("Title");
  EXPECT_FALSE(IsLoaded("Menu/Title") || IsLoaded("Match/Title"));
  EXPECT_EQ(Logged("ReleaseAnyContaining. Asset count remaining: 0"), 1);

  // Somebody outside the old scene may wait for it.
  got.clear();
  // got was emptied so that an entry can come from this load alone. The unloading strikes while
  // the load is still under way, and its answer must arrive nevertheless.
  Load("Menu/Rules", &view);
  Loader().UnloadAllExcept({});
  EXPECT_TRUE(PlayUntil([&] { return !got.empty(); }));
}

TEST_F(AssetLoaderTest, TheServerTellsWhereTheContentIs) {
  // A built-in catalogue without keys: if Menu/Title is found later, it can have come from the
  // server alone.
  ContentFolder own;
  own.WriteCatalogue();
  AssetLoader::BuiltInContent = own.path;
  server::GameServer server({.content = content.path});
  std::string& endpoint = Settings::Current().ContentPathEndpoint;
  endpoint = fmt::format("http://localhost:{}/RemoteConfigApi", server.Port());
  // Asks the endpoint first where the content lies. The answer ends up in the global load path,
  // which is checked below.
  Loader().PrepareAssetCache({"asap"}, false);
  EXPECT_TRUE(PlayUntil([&] { return Loader().DoesKeyExist("Menu/Title"); }));
  EXPECT_EQ(CDN::Variables::SessionSuppliedRemoteLoadPath,
            fmt::format("http://localhost:{}/content", server.Port()));
}

TEST_F(AssetLoaderTest, WithoutTheServersWordTheGameTakesTheContentThatItCameWith) {
  // Holds a key that the built-in content lacks, so Menu/Fair tells which of the two catalogues is
  // open.
  ContentFolder newer;
  newer.AddFile("fair.txt", "the fair");
  newer.AddKey("Menu/Fair", "Text", "fair.txt");
  newer.WriteCatalogue();
  server::GameServer server({.content = newer.path});
  // A reference into the live settings: assigning to it again below changes the address for a
  // loader that is already running.
  std::string& endpoint = Settings::Current().ContentPathEndpoint;
  endpoint = fmt::format("http://localhost:{}/nowhere", server.Port());
  Loader().PrepareAssetCache({"asap"}, false);
  Load("Menu/Title");
  EXPECT_TRUE(
      PlayUntil([&] { return Logged("Error retrieving remote load path, Defaulting to") > 0; }));
  // The built-in files count as present, so nothing is left to download for the label.
  EXPECT_EQ(Assets::MissingBytes({"asap"}), 0);

  // No second PrepareAssetCache follows. The loader has to ask again by itself and change over to
  // the newer catalogue during play.
  endpoint = fmt::format("http://localhost:{}/RemoteConfigApi", server.Port());
  EXPECT_TRUE(PlayUntil([&] { return Loader().DoesKeyExist("Menu/Fair"); }))
      << "it has come within reach while he plays";
}

TEST_F(AssetLoaderTest, NobodyWaitsForTheWordOfASilentServer) {
  boost::asio::io_context context;
  // Port 0 lets the system choose a free one. The socket listens, so connecting succeeds, but no
  // reply is ever sent.
  const boost::asio::ip::tcp::acceptor silent(context,
                                              {boost::asio::ip::address_v4::loopback(), 0});
  Settings::Current().ContentPathEndpoint =
      fmt::format("http://localhost:{}/RemoteConfigApi", silent.local_endpoint().port());
  Loader().PrepareAssetCache({"asap"}, true);
  Load("Menu/Title");
  // No error yet means that the text came while the question was still open, and not after it had
  // failed.
  EXPECT_EQ(Logged("Error retrieving remote load path"), 0);
}

// The game comes with an empty catalogue, while the content of the base fixture lies on a file
// server. Listeners collect the progress events and keep count of the loading screens that are
// open.
class AssetDownloadTest : public AssetLoaderTest {
 protected:
  AssetDownloadTest() {
    own.WriteCatalogue();
    // Replaces the path that the base constructor has just set.
    AssetLoader::BuiltInContent = own.path;
    CDN::Variables::SessionSuppliedRemoteLoadPath = server.Address();
    auto& bus = Service<GameEventDispatcher>();
    bus.AddListener<AssetLoader::AssetLoadingProgressed>(
        [this](const AssetLoader::AssetLoadingProgressed& each) { progress.push_back(each); });
    bus.AddListener<ShowLoadingScreenCommand>([this](const auto&) { ++screens; });
    bus.AddListener<HideLoadingScreenCommand>([this](const auto&) { --screens; });
  }
  /// Downloads, and says how many loading screens there were on the way.
  int Prepare(std::vector<std::string> labels, bool synchronous) {
    bool ended = false;
    int most = 0;
    // The callback also comes after a download that failed, so that its call alone doesn't mean
    // success; the tests look for the log line as well.
    Loader().PrepareAssetCache(std::move(labels), synchronous, [&] { ended = true; });
    EXPECT_TRUE(PlayUntil(
        [&] {
          most = std::max(most, screens);
          EXPECT_EQ(Loader().IsCoveringScreen(), screens > 0);
          return ended;
        },
        0));  // the web answers in its own time, and the player mustn't lose his patience before
    EXPECT_EQ(screens, 0);
    EXPECT_THAT(Loader().AssetLoadTracking, IsEmpty());
    return most;
  }

  ContentFolder own;  // the application has nothing itself
  // Serves the folder of the base class, which is built before this member and outlives it.
  FileServer server{content.path};
  std::vector<AssetLoader::AssetLoadingProgressed> progress;
  int screens = 0;
};

TEST_F(AssetDownloadTest, ThePlayerSeesTheFirstDownloadAndNoOther) {
  EXPECT_EQ(Prepare({"asap", "secondary"}, true), 1);
  ASSERT_GE(progress.size(), 2);
  // Several labels make one download, whose name joins them with a dot.
  EXPECT_EQ(progress.back().Label, "asap.secondary");
  EXPECT_GT(progress.back().TotalBytes, 0);
  EXPECT_EQ(progress.back().DownloadedBytes, progress.back().TotalBytes);
  EXPECT_TRUE(progress.front().Synchronous);
  EXPECT_EQ(Logged("asset_loader_precache_asap.secondary_complete"), 1);

  progress.clear();
  // Everything is there by now: a single event with a total of 0 bytes, and no loading screen
  // although the call is synchronous.
  EXPECT_EQ(Prepare({"asap"}, true), 0);
  ASSERT_EQ(progress.size(), 1);
  EXPECT_EQ(progress.back().TotalBytes, 0);
}

TEST_F(AssetDownloadTest, WithoutItsCatalogueTheGameBeginsWithWhatItCameWith) {
  const std::filesystem::path catalogue = content.path / "catalogue.json",
                              away = content.path / "c";
  own.AddFile("title.txt", "an older title");
  own.AddKey("Menu/Title", "Text", "title.txt");
  own.WriteCatalogue();
  // The program began with it before there was a game.
  Await(Assets::Open({.base = [this] { return own.path.string(); }}));
  // The server stays reachable but has lost its catalogue. The assets opened just before must go
  // on serving the built-in title.
  std::filesystem::rename(catalogue, away);
  Load("Menu/Title");
  EXPECT_THAT(got, ElementsAre("an older title"));
  // The preparation has to come to an end without the catalogue; its tracking entry may not stay
  // behind.
  Loader().PrepareAssetCache({"asap"}, true);
  EXPECT_TRUE(PlayUntil([&] { return Loader().AssetLoadTracking.empty(); }));
  std::filesystem::rename(away, catalogue);
  // With the catalogue back in place, the loader finds it on its own, without a further call from
  // the test.
  EXPECT_TRUE(PlayUntil([&] { return Loader().DoesKeyExist("Menu/Rules"); }));
}

TEST_F(AssetDownloadTest, ADownloadThatBreaksGoesOnAndOneThatFailsIsNeverCalledComplete) {
  content.AddFile("long.txt", std::string(100'000, 'x'), R"("asap")");
  content.WriteCatalogue();
  ASSERT_TRUE(Ready());
  // Cuts the connection in the middle of the file of 100'000 bytes. The download must take up
  // again and still end as complete, once, and without a screen since it isn't synchronous.
  server.hangUpAfter = 50'000;
  EXPECT_EQ(Prepare({"asap"}, false), 0);
  EXPECT_EQ(Logged("asset_loader_precache_asap_complete"), 1);

  // Without this the file would still be cached, and the next preparation would have nothing to
  // fetch that could fail.
  Loader().ClearAssetCache();
  const std::filesystem::path file = content.path / "long.txt", away = content.path / "away";
  std::filesystem::rename(file, away);
  Prepare({"asap"}, true);
  EXPECT_EQ(Logged("[Assets] the download of asap failed"), 1);
  // Still the one line from the first download; the failed one has added none.
  EXPECT_EQ(Logged("asset_loader_precache_asap_complete"), 1);
  std::filesystem::rename(away, file);
  // Once the file is back, the missing bytes go down to 0 without being asked for again.
  EXPECT_TRUE(PlayUntil([&] { return Assets::MissingBytes({"asap"}) == 0; }));
}

TEST_F(AssetDownloadTest, NobodyWaitsForAPlaceThatDoesntAnswer) {
  content.AddFile("long.txt", std::string(100'000, 'x'), R"("asap")");
  content.WriteCatalogue();
  ASSERT_TRUE(Ready());
  // Stopped after the catalogue was read, so the loader knows what is missing but can't fetch it.
  // It must end without showing a screen, even for a synchronous call.
  server.Stop();
  EXPECT_EQ(Prepare({"asap"}, true), 0);
  EXPECT_EQ(Logged("asset_loader_precache_asap_complete"), 0);
}

TEST_F(AssetDownloadTest, TheTrailerShowsTheMegabytes) {
  AddTemplate("Test/Download", R"({ "AssetLoaderWidget": {},
                                    "children": [{ "name": "Progress", "Text": "" }] })");
  auto& widget = Instantiate(Template<AssetLoaderWidget>("Test/Download"), nullptr);
  widget.BindToGameInstance(view);
  // The leading colons reach the UI component; plain Text is the string alias from the top of this
  // namespace.
  const auto& label = *widget.Find<::Text>();
  const auto isShown = [&](bool synchronous) {
    // Megabytes are cut off and not rounded: 2'999'999 bytes show as 2, and 12'000'000 as 12.
    view.DispatchEvent(AssetLoader::AssetLoadingProgressed{2'999'999, 12'000'000, synchronous, ""});
    return widget.GetObject().IsActive();
  };
  EXPECT_FALSE(isShown(true));
  TrailerPlaying = true;
  EXPECT_TRUE(isShown(true));
  EXPECT_EQ(label.GetText(), "2 / 12");
  EXPECT_FALSE(isShown(false));
  // Shown once more first, so that the last check proves two things: unbinding hides the widget,
  // and later events no longer bring it back.
  isShown(true);
  widget.Unbind();
  EXPECT_FALSE(isShown(true));
}

TEST_F(AssetLoaderTest, PicturesOfProsGoByTheirNames) {
  using namespace AssetLoaderExtensionMethods;
  // Atlas and sprite use the name in lower case, with the emote and then _alt for the alternative
  // look. The hero image further down keeps the capital letter.
  EXPECT_EQ(GetPortraitAssetKey("Zirorav", ProfessionalEmoteType::Tap_1, true),
            "ziroravPortraits[portrait_zirorav_tap_1_alt]");
  // Neutral has no picture of its own: it falls back to the win portrait and logs that.
  EXPECT_EQ(GetPortraitAssetKey("Zirorav", ProfessionalEmoteType::Neutral, false),
            "ziroravPortraits[portrait_zirorav_win]");
  EXPECT_EQ(Logged("This emotion sprite is not supported any longer"), 1);
  EXPECT_EQ(GetProfessionalAssetKey("Zirorav", true), "Professionals/heroImageZiroravAlt");

  for (const char* name : {"Coin", "Star"}) {
    content.AddFile(std::string(name) + ".png", ContentFolder::Png(4, 4));
    content.AddKey(name, "Sprite", std::string(name) + ".png");
  }
  content.WriteCatalogue();
  Image& image = Object::Create("image", &container).Add<Image>();
  SetSpriteWithAssetKey(image, "Coin");
  EXPECT_TRUE(PlayUntil([&] { return bool(image.GetSprite()); }));

  Image& other = Object::Create("other", &container).Add<Image>();
  // The later request for the same image overtakes this one. The other image asks for Star too, so
  // its arrival shows that the picture has had time to come, and that the first image stays empty
  // for a better reason than haste.
  SetSpriteWithAssetKey(image, "Star");
  SetSpriteWithAssetKey(image, "");
  SetSpriteWithAssetKey(other, "Star");
  EXPECT_TRUE(PlayUntil([&] { return bool(other.GetSprite()); }));
  EXPECT_FALSE(image.GetSprite()) << "what was asked for before came late";
}
}  // namespace
