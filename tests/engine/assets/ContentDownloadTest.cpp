/*
 * Tests the way of content from a server into a cache on the device and from there into the game.
 * The fixture publishes a folder through a small file server, opens the assets with a cache of
 * their own and loads texts by key. A restart is played by closing and opening again with the same
 * cache, and a new release by changing the folder and writing its catalogue again. Labels on files
 * say what a download fetches. Many tests compare three sources: the server, the cache and what
 * the application brings itself.
 */
#include "engine/Log.h"
#include "engine/assets/Assets.h"
#include "engine/assets/ContentSource.h"
#include "engine/device/Files.h"
#include "engine/device/Uptime.h"
#include "engine/draw/Sprite.h"
#include "engine/net/Http.h"
#include "tests/engine/assets/ContentFolder.h"
#include "tests/engine/assets/FileServer.h"

namespace fs = std::filesystem;

namespace {
class ContentDownloadTest : public testing::Test {
 protected:
  void SetUp() override {
    MainThread::Claim();
    // 800,000 bytes in eight stretches of different letters, so a piece put in the wrong place or
    // fetched twice would show.
    for (char c : std::string("abcdefgh")) long_ += std::string(100'000, c);
    // The blank and the plus sign in the name must survive the way through a web address.
    content.AddFile("texts/long file+1.txt", long_, R"("asap")");
    content.AddKey("Texts/Long", "Text", "texts/long file+1.txt");
    content.AddFile("texts/short.txt", "short", R"("asap", "secondary")");
    content.AddKey("Texts/Short", "Text", "texts/short.txt");
    content.WriteCatalogue();
    // Patience is static, so a slow machine gets the tests' own limit here and TearDown puts the
    // former value back.
    ContentSource::Patience = Seconds(patience.count());
  }
  void TearDown() override {
    Assets::Close();
    ContentSource::Patience = _patience;
  }

  Future<void> Open() {
    Assets::SetErrorHook([this](auto& key, auto& error) { errors.push_back(key + ": " + error); });
    return Await(Assets::Open({.base = [this] { return server.Address(); }, .cache = cache.path}));
  }
  /// For an application that brings something itself.
  void Open(const ContentFolder& own) {
    // The result isn't checked here. What counts is the update that follows, which has to reach
    // the server's catalogue.
    Await(Assets::Open(
        {.base = [this] { return server.Address(); }, .builtIn = own.path, .cache = cache.path}));
    EXPECT_TRUE(Await(Assets::Update()).Succeeded());
  }
  /// From now on downloads fail, and soon.
  void StopServer() {
    server.Stop();
    ContentSource::Patience = 2;
  }
  std::string Load(const std::string& key) {
    auto handle = Assets::Load<std::string>(key);
    Await(handle.Ended());
    // One string for both endings, so a test can compare the text or the beginning of the failure.
    return handle.Result() ? *handle.Result() : "failed: " + handle.Error();
  }
  // Counts whatever lies there, the kept catalogue included.
  auto KeptFiles() {
    return std::distance(fs::directory_iterator(cache.path / "files"), fs::directory_iterator());
  }
  // Kept files are named by the checksum of their bytes, so a test can look for a certain version
  // of a file by its content.
  fs::path Kept(const std::string& bytes) { return cache.path / "files" / Sha256(bytes); }

  ContentFolder content;
  TestFolder cache;
  FileServer server{content.path};
  std::string long_;
  std::vector<std::string> errors;

 private:
  // Read when the fixture is created, before SetUp changes it.
  const Seconds _patience = ContentSource::Patience;
};
}  // namespace

TEST_F(ContentDownloadTest, ALabelIsDownloadedOnceAndThenThereWithoutAConnection) {
  Open();
  // 800,005 bytes. The short file has both labels and is counted once.
  int64_t size = int64_t(long_.size()) + 5;
  EXPECT_EQ(Assets::MissingBytes({"asap", "secondary"}), size);
  EXPECT_EQ(Assets::MissingBytes({"secondary"}), 5);
  ContentDownload download = Assets::Download({"asap"});
  EXPECT_EQ(download.total, size);
  EXPECT_TRUE(Await(download.result).Succeeded());
  EXPECT_EQ(download.done(), size);
  EXPECT_EQ(Assets::MissingBytes({"asap"}), 0);

  StopServer();
  Assets::Close();
  EXPECT_TRUE(Open().Succeeded());
  EXPECT_TRUE(Load("Texts/Long") == long_);

  // Takes the short file along, although it also has the label secondary, so without the server it
  // can't be loaded any more.
  Assets::ClearCache("asap");
  EXPECT_EQ(Assets::MissingBytes({"asap"}), size);
  EXPECT_THAT(Load("Texts/Short"), testing::StartsWith("failed: texts/short.txt: "));
  EXPECT_EQ(errors.size(), 1);
}

TEST_F(ContentDownloadTest, ABrokenDownloadGoesOnWhereItStopped) {
  Open();
  server.hangUpAfter = 300'000;
  ContentDownload download = Assets::Download({"asap"});
  // 300,000 bytes of the long file and the 5 of the short one. Waiting for the short file too
  // makes the state at closing certain.
  EXPECT_TRUE(WaitUntil([&] { return download.done() == 300'005 && fs::exists(Kept("short")); }));
  Assets::Close();
  EXPECT_FALSE(fs::exists(Kept(long_)));

  Open();
  // The part that has come doesn't count yet: a file is missing with its full size until it is
  // whole.
  EXPECT_EQ(Assets::MissingBytes({"asap"}), int64_t(long_.size()));
  // Broken off once more, the file comes in three pieces of 300,000, 300,000 and 200,000 bytes, so
  // it is resumed twice.
  server.hangUpAfter = 300'000;
  EXPECT_TRUE(Load("Texts/Long") == long_);
  EXPECT_EQ(server.resumed, 2);
}

TEST_F(ContentDownloadTest, ACatalogueGoesOnWhereItStoppedUnlessThereIsANewerOne) {
  const auto breakOff = [this] {
    server.hangUpAfter = 100;
    const Future<void> opened = Assets::Open(
        {.base = [this] { return server.Address(); }, .builtIn = {}, .cache = cache.path});
    // The unfinished catalogue is named after its version. That keeps the beginning of one version
    // apart from the rest of another.
    const fs::path part =
        cache.path / "files" / (*ReadWholeFile(content.path / "catalogue.version") + ".part");
    EXPECT_TRUE(WaitUntil([&] {
      std::error_code none;
      return fs::file_size(part, none) == 100 && !none;
    }));
    return opened;
  };
  const auto publishNewer = [this](const std::string& key) {
    content.AddKey(key, "Text", "texts/short.txt");
    content.WriteCatalogue();
  };
  breakOff();
  Assets::Close();
  // The 100 bytes kept so far belong to the former version and are of no use now. The count of 1
  // below shows that only the newer one was resumed.
  publishNewer("Texts/Newer");
  breakOff();
  Assets::Close();
  EXPECT_TRUE(Open().Succeeded());
  EXPECT_EQ(server.resumed, 1);
  EXPECT_TRUE(Assets::Exists("Texts/Newer"));

  Assets::Close();
  fs::remove_all(cache.path);
  const Future<void> mixed = breakOff();
  // The catalogue changes while its download is still under way, so an old beginning meets a new
  // end. The whole must be refused, and the next opening starts over.
  publishNewer("Texts/Newest");
  EXPECT_FALSE(Await(mixed).Succeeded()) << "its end is that of another one";
  Assets::Close();
  EXPECT_TRUE(Open().Succeeded());
  EXPECT_TRUE(Assets::Exists("Texts/Newest"));
}

TEST_F(ContentDownloadTest, WhatThePlayerLooksForComesBeforeTheRest) {
  content.AddFile("other.txt", std::string(100'000, 'x'), R"("asap")");
  content.AddKey("Texts/Other", "Text", "other.txt");
  content.WriteCatalogue();
  Open();
  std::vector<std::string> asked;
  std::vector<Promise<std::string>> answers;
  // The questions are written down and left unanswered, so the download stays where it is.
  Http::standIn = [&](const Http::Question& question) {
    asked.push_back(question.url);
    return answers.emplace_back().GetFuture();
  };
  const ContentDownload download = Assets::Download({"asap"});
  ASSERT_EQ(asked.size(), 1u) << "the line may be slow";
  // Picks a file that isn't the one being fetched. Its question has to go out at once, beside the
  // unanswered one.
  const bool isOther = asked[0].find("other.txt") != std::string::npos;
  const auto load = Assets::Load<std::string>(isOther ? "Texts/Long" : "Texts/Other");
  ASSERT_EQ(asked.size(), 2u);
  EXPECT_NE(asked[0], asked[1]);
  // Closed before the promises are dropped, as dropping them ends the futures that the downloads
  // wait for.
  Assets::Close();
  answers.clear();
  Http::standIn = {};
}

TEST_F(ContentDownloadTest, PicturesComeBeforeThePagesThatNameThem) {
  const std::string page = "page 1";  // its checksum is the lowest of all
  content.AddFile("page.jsonc", page, R"("secondary")");
  for (char c : std::string("abcdef")) {
    content.AddFile(std::string(1, c) + ".png", std::string(200'000, c), R"("secondary")");
  }
  content.WriteCatalogue();
  Open();
  Assets::Download({"secondary"});
  EXPECT_TRUE(WaitUntil([&] { return fs::exists(Kept(page)); }));
  int pictures = 0;
  for (char c : std::string("abcdef")) pictures += fs::exists(Kept(std::string(200'000, c)));
  // Half of the six will do, as the last pictures may still be under way when the page is
  // complete.
  EXPECT_GE(pictures, 3);
}

TEST_F(ContentDownloadTest, APlaceWhereEverythingFailsIsSoonGivenUp) {
  for (int i = 0; i < 100; ++i) {
    const std::string name = fmt::format("texts/{}.txt", i);
    content.AddFile(name, name, R"("secondary")");
    // The catalogue still names these files, but the server can't deliver them.
    fs::remove(content.path / name);
  }
  content.WriteCatalogue();
  Open();
  const Future<void> ended = Await(Assets::Download({"secondary"}).result);
  EXPECT_THAT(ended.Error(), testing::StartsWith("10"));  // all, with or without the short one
  // The error counts the files that were given up without a question too: about 100 failed with
  // fewer than 60 questions.
  EXPECT_LT(server.asked, 60);
}

TEST_F(ContentDownloadTest, DamagedFilesAreFetchedAnew) {
  Open();
  // A killed run left the start of something else.
  fs::create_directories(cache.path / "files");
  fs::path part = Kept(long_);
  part += ".part";
  // The long file begins with a, so going on behind these 1000 bytes gives a wrong checksum. The
  // download then has to start from the beginning.
  std::ofstream(part) << std::string(1000, 'x');
  EXPECT_TRUE(Load("Texts/Long") == long_);

  // A kept file went bad, with its size unchanged.
  Load("Texts/Short");
  // Five bytes like before, so a look at the size wouldn't notice. The checksum does, and the file
  // is fetched again without an error being reported.
  std::ofstream(Kept("short")) << "SHORT";
  EXPECT_EQ(Load("Texts/Short"), "short");
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(ContentDownloadTest, ADamagedTableIsTakenFromTheApplication) {
  ContentFolder own;
  own.AddFile("Look.jsonc", "{}");
  own.WriteCatalogue();
  // Differs from the application's table by one blank, which is enough to give it another checksum
  // and another place in the cache.
  content.AddFile("Look.jsonc", "{ }", R"("asap")");
  content.WriteCatalogue();
  Open(own);
  EXPECT_TRUE(Await(Assets::Download({"asap"}).result).Succeeded());
  Assets::Close();
  Open(own);
  EXPECT_EQ(Assets::PathOf("Look.jsonc"), Kept("{ }"));
  // Three bytes again, as many as the table had. PathOf has to check the content before it answers
  // and then falls back on the application's file.
  std::ofstream(Kept("{ }")) << "???";
  EXPECT_EQ(Assets::PathOf("Look.jsonc"), own.path / "Look.jsonc");
}

TEST_F(ContentDownloadTest, WhatIsntAsTheCatalogueSaysIsNeverUsed) {
  Open();
  // As long as "short", but with another checksum than the catalogue's.
  std::ofstream(content.path / "texts/short.txt") << "shady";
  EXPECT_THAT(Load("Texts/Short"), testing::HasSubstr("isn't what the catalogue says"));
  EXPECT_EQ(KeptFiles(), 1) << "the catalogue";
  const int asked = server.asked;
  Await(Assets::Download({"secondary"}).result);
  EXPECT_EQ(server.asked, asked) << "it would be the same again";
  // An hour later the file is worth another try, so the server is asked again.
  SetUptime(Uptime() + 3600);
  Await(Assets::Download({"secondary"}).result);
  EXPECT_GT(server.asked, asked);
  SetUptime({});
  // The catalogue promises 5 bytes. The download is refused for its length, before the checksum
  // matters.
  std::ofstream(content.path / "texts/short.txt") << std::string(10'000'000, 'x');
  EXPECT_THAT(Load("Texts/Short"), testing::HasSubstr("more than the file has"));
}

TEST_F(ContentDownloadTest, NewerFilesComeThroughACacheThatStillHasTheFormerOnes) {
  // The server now behaves like a cache in between that holds on to former files. An update that
  // got the old bytes would fail their check.
  server.isCached = true;
  Open();
  EXPECT_TRUE(Await(Assets::Download({"asap"}).result).Succeeded());
  content.AddFile("texts/short.txt", "shorter", R"("asap")");
  content.WriteCatalogue();
  EXPECT_TRUE(Await(Assets::Update()).Succeeded());
  EXPECT_TRUE(Await(Assets::Download({"asap"}).result).Succeeded());
}

TEST_F(ContentDownloadTest, ANewerCatalogueReplacesFilesAndRemovesOldOnes) {
  Open();
  EXPECT_EQ(Load("Texts/Short"), "short");
  // The version hasn't changed, so the update must succeed without reading the catalogue itself.
  fs::remove(content.path / "catalogue.json");
  EXPECT_TRUE(Await(Assets::Update()).Succeeded()) << "its version is enough to know";

  ContentFolder newer;
  newer.AddFile("texts/short.txt", "shorter");
  newer.AddKey("Texts/Short", "Text", "texts/short.txt");
  newer.WriteCatalogue();
  fs::copy(newer.path, content.path,
           fs::copy_options::recursive | fs::copy_options::overwrite_existing);
  EXPECT_TRUE(Await(Assets::Update()).Succeeded());
  // The running game stays with the catalogue it began with, for its keys as well as its texts.
  EXPECT_TRUE(Assets::Exists("Texts/Long"));
  EXPECT_EQ(Load("Texts/Short"), "short");
  Assets::Close();
  Open();
  // The newer file has no label, so nothing had to be downloaded before a start could use the
  // newer catalogue.
  EXPECT_FALSE(Assets::Exists("Texts/Long"));
  EXPECT_EQ(Load("Texts/Short"), "shorter");
  EXPECT_TRUE(Await(Assets::Update()).Succeeded());
  // The former file is removed by the update after the restart, when nothing refers to it any
  // more.
  EXPECT_FALSE(fs::exists(Kept("short")));
}

TEST_F(ContentDownloadTest, AnUpdateThatIsBrokenOffLeavesTheOlderVersionWhole) {
  Open();
  Await(Assets::Download({"asap"}).result);
  content.AddFile("texts/new.txt", "new", R"("asap")");
  content.AddKey("Texts/New", "Text", "texts/new.txt");
  content.AddFile("texts/short.txt", "shorter", R"("asap")");
  content.WriteCatalogue();
  const auto update = [this] {
    Open();
    EXPECT_TRUE(Await(Assets::Update()).Succeeded());
    // A key that only the newer catalogue has can be loaded right after the update.
    EXPECT_EQ(Load("Texts/New"), "new");
  };
  update();
  Assets::Close();
  Open();
  // The files labelled asap weren't all downloaded, so the next start still takes the older
  // version, which doesn't know the new key.
  EXPECT_FALSE(Assets::Exists("Texts/New"));
  EXPECT_EQ(Load("Texts/Short"), "short");

  Assets::Close();
  update();
  EXPECT_TRUE(Await(Assets::Download({"asap"}).result).Succeeded());
  EXPECT_EQ(Load("Texts/Short"), "short") << "it belongs to the pages that the game has begun with";
  Assets::Close();
  StopServer();
  Open();
  // Now the download was complete, so the newer version is used, and without a server.
  EXPECT_EQ(Load("Texts/New") + Load("Texts/Short"), "newshorter");
}

TEST_F(ContentDownloadTest, AFullDeviceKeepsWhatIsShownAndWhatTheNextStartBeginsWith) {
  content.AddFile("shown.png", "shown", R"("asap")");
  content.AddFile("replaced.png", "replaced", R"("asap")");
  content.WriteCatalogue();
  Open();
  Await(Assets::Download({"asap"}).result);
  // The newer catalogue no longer names shown.png, but has another replaced.png. The two files
  // therefore fare differently below.
  const auto publish = [this](const std::string& text, const std::string& picture) {
    ContentFolder newer;
    newer.AddFile("texts/short.txt", text, R"("asap")");
    newer.AddFile("replaced.png", picture, R"("asap")");
    newer.AddKey("Texts/Short", "Text", "texts/short.txt");
    newer.WriteCatalogue();
    fs::copy(newer.path, content.path,
             fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    EXPECT_TRUE(Await(Assets::Update()).Succeeded());
  };
  publish("second", "second picture");
  EXPECT_TRUE(Await(Assets::Download({"asap"}).result).Succeeded());

  // Asking for 2^60 bytes of free space makes the device count as full.
  const int64_t room = std::exchange(ContentSource::RoomForTheRest, int64_t(1) << 60);
  publish("third", "third picture");
  ContentSource::RoomForTheRest = room;
  EXPECT_TRUE(fs::exists(Kept("shown")));
  // The second version has a picture in its place, so the first one can go. For shown.png there is
  // no successor, and it stays.
  EXPECT_FALSE(fs::exists(Kept("replaced")));
  Assets::Close();
  StopServer();
  Open();
  // The third version was never downloaded, so the start must find the second one complete.
  EXPECT_EQ(Load("Texts/Short"), "second");
}

TEST_F(ContentDownloadTest, OnlyTheProgramThatHasMadeAMenuOfItBeginsWithNewerContent) {
  ContentFolder own;
  own.AddFile("texts/short.txt", "old");
  own.AddKey("Texts/Short", "Text", "texts/short.txt");
  own.WriteCatalogue();
  // Plays one start of the application and returns the text it shows. Without the menu, the trial
  // is begun and never ended, as if the program had stopped on the way.
  const auto start = [&](bool menuComes = true) {
    Assets::Close();
    Open(own);
    Assets::BeginTrial();
    if (menuComes) Assets::EndTrials();
    EXPECT_TRUE(Await(Assets::Download({"asap"}).result).Succeeded());
    return Load("Texts/Short");
  };
  EXPECT_EQ(start(), "old");
  EXPECT_EQ(start(), "short");

  // Another file changes the application's catalogue, which makes it another program. It begins
  // with its own content again until it has reached the menu once.
  own.AddFile("texts/more.txt", "more");
  own.WriteCatalogue();
  EXPECT_EQ(start(), "old") << "another program";
  EXPECT_EQ(start(false), "short");
  EXPECT_EQ(start(false), "short") << "he may have closed it himself";
  // Two starts with the newer content didn't reach the menu, so the third goes back to the
  // application's own. It stays there, although the menu comes now.
  EXPECT_EQ(start(), "old");
  EXPECT_EQ(start(), "old");

  own.AddFile("texts/most.txt", "most");
  own.WriteCatalogue();
  EXPECT_EQ(start(), "old");
  EXPECT_EQ(start(false), "short") << "this program hasn't tried it yet";
  EXPECT_EQ(start(false), "short");

  // The former content has used up its two trials. Another version is judged anew: it is fetched
  // during the first start and used in the second.
  content.AddFile("texts/short.txt", "mended", R"("asap")");
  content.WriteCatalogue();
  EXPECT_EQ(start(), "old");
  EXPECT_EQ(start(), "mended");

  Assets::Close();
  Await(Assets::Open(
      {.base = [] { return std::string(); }, .builtIn = own.path, .cache = cache.path}));
  EXPECT_FALSE(Await(Assets::Update()).Succeeded()) << "nobody knows where the web has it";
  // The failed update takes nothing away from what is in the cache.
  EXPECT_EQ(Load("Texts/Short"), "mended");
}

TEST_F(ContentDownloadTest, ACatalogueCantReachOutOfItsFolder) {
  content.AddFile("../escaped.txt", "escaped", R"("asap")");
  content.AddKey("Escaped", "Text", "../escaped.txt");
  content.WriteCatalogue();
  // AddFile has really written beside the folder. That file is removed, so one that turns up later
  // would come from a download.
  fs::remove(content.path / "../escaped.txt");
  std::vector<std::string> log;
  SetLogSink([&](LogLevel, std::string_view line) { log.emplace_back(line); });
  Open();
  SetLogSink(nullptr);
  EXPECT_THAT(log, testing::ElementsAre(testing::HasSubstr("\"../escaped.txt\" is left out")));
  EXPECT_THAT(Load("Escaped"), testing::StartsWith("failed: "));
  // One bad entry is left out, and the others can still be downloaded.
  EXPECT_TRUE(Await(Assets::Download({"asap"}).result).Succeeded());
  EXPECT_FALSE(fs::exists(cache.path / "../escaped.txt"));
}

TEST_F(ContentDownloadTest, WhatTheApplicationHasItselfIsntDownloaded) {
  ContentFolder own;
  own.AddFile("texts/short.txt", "short");
  own.AddFile("texts/long file+1.txt", "an older one");
  own.WriteCatalogue();
  Open(own);
  // The short file has the same bytes in both places and needn't come. The long one differs from
  // the application's, so its 800,000 bytes are missing.
  EXPECT_EQ(Assets::MissingBytes({"asap"}), int64_t(long_.size()));
  EXPECT_TRUE(Load("Texts/Long") == long_);
  StopServer();
  EXPECT_EQ(Load("Texts/Short"), "short");
}

TEST_F(ContentDownloadTest, ANewApplicationFetchesNothingThatItBrings) {
  ContentFolder own;
  fs::copy(content.path, own.path,
           fs::copy_options::recursive | fs::copy_options::overwrite_existing);
  // Both versions are the same, so the catalogue must not be needed from the server.
  fs::remove(content.path / "catalogue.json");
  Open(own);
  EXPECT_EQ(Assets::MissingBytes({"asap"}), 0);
  EXPECT_EQ(Load("Texts/Short"), "short");
}

TEST_F(ContentDownloadTest, WithoutAConnectionTheApplicationsOwnCopyIsUsed) {
  ContentFolder own;
  own.AddFile("texts/short.txt", "older");
  own.AddKey("Texts/Short", "Text", "texts/short.txt");
  own.AddFile("a.png", own.Png(4, 4));
  own.AddKey("Sheet[A]", "Sprite", "a.png");
  // In the application B is the right half of a.png, while the server has it as a picture of its
  // own. Falling back must therefore take the file and the part together.
  own.AddKey("Sheet[B]", "Sprite", "a.png",
             R"(, "part": {"x": 2, "y": 0, "width": 2, "height": 4})");
  own.WriteCatalogue();
  content.AddFile("a.png", own.Png(4, 4));
  content.AddKey("Sheet[A]", "Sprite", "a.png");
  content.AddFile("b.png", own.Png(8, 8));
  content.AddKey("Sheet[B]", "Sprite", "b.png");
  content.WriteCatalogue();
  Open(own);
  // The server's catalogue is known by now, but none of its texts or pictures has been fetched.
  StopServer();
  EXPECT_EQ(Load("Texts/Short"), "older");
  EXPECT_THAT(Load("Texts/Long"), testing::StartsWith("failed: "));
  const auto picture = [](const char* key) {
    auto handle = Assets::Load<Sprite>(key);
    Await(handle.Ended());
    return handle.Result() ? *handle.Result() : Sprite();
  };
  EXPECT_TRUE(picture("Sheet[A]"));
  const Sprite older = picture("Sheet[B]");
  ASSERT_TRUE(older);
  EXPECT_EQ(older.texture->Width(), 4);
  // Begins at 2 of 4 pixels and is 2 of 4 wide. The server's entry for B names no part.
  EXPECT_EQ(older.uv, (Box{0.5, 0, 0.5, 1})) << "its place in the older sheet";
}

TEST_F(ContentDownloadTest, AnUpdateThatDoesntComeLeavesTheOlderVersionInUse) {
  Open();
  Await(Assets::Download({"asap"}).result);
  content.AddFile("texts/short.txt", "shorter", R"("asap")");
  content.WriteCatalogue();
  EXPECT_TRUE(Await(Assets::Update()).Succeeded());
  StopServer();
  // The newer text is known but can't be fetched. The kept one is shown, and that isn't reported
  // as an error.
  EXPECT_EQ(Load("Texts/Short"), "short");
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(ContentDownloadTest, AFullDeviceShowsWhatItCantKeep) {
  const int64_t usual = std::exchange(ContentSource::RoomForTheRest, int64_t(1) << 60);
  Open();
  EXPECT_EQ(Load("Texts/Short"), "short");
  // Changed behind the catalogue's back. A file that can't be kept is still checked before it is
  // shown.
  content.AddFile("texts/long file+1.txt", "of another version");
  EXPECT_THAT(Load("Texts/Long"), testing::StartsWith("failed: "));
  // A download is meant to fill the cache, so without room it has to fail, even though loading a
  // single text works.
  EXPECT_FALSE(Await(Assets::Download({"asap"}).result).Succeeded());
  EXPECT_EQ(KeptFiles(), 1) << "the catalogue";
  ContentSource::RoomForTheRest = usual;
}

TEST_F(ContentDownloadTest, WithoutAPlaceForItOnTheDeviceAClearFailure) {
  Open();
  fs::remove_all(cache.path / "files");
  // A file of that name keeps the folder from being created, so nothing can be stored below it.
  std::ofstream(cache.path / "files") << "in the way of the folder";
  EXPECT_THAT(Load("Texts/Short"), testing::StartsWith("failed: texts/short.txt: "));
  EXPECT_FALSE(Await(Assets::Download({"asap"}).result).Succeeded());
}
