#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>

#include "engine/Log.h"
#include "engine/assets/Assets.h"
#include "engine/device/Files.h"
#include "tests/engine/assets/ContentFolder.h"

namespace fs = std::filesystem;
namespace http = boost::beast::http;
using boost::asio::ip::tcp;

namespace {
/// Serves a folder, and can hang up in the middle of a file.
class FileServer {
 public:
  explicit FileServer(fs::path folder)
      : _folder(std::move(folder)),
        _acceptor(_context, {boost::asio::ip::address_v4::loopback(), 0}) {
    port = _acceptor.local_endpoint().port();
    _thread = std::thread([this] { Serve(); });
  }
  ~FileServer() { Stop(); }

  void Stop() {
    if (!_thread.joinable()) return;
    _ending = true;
    boost::system::error_code ignored;
    tcp::socket(_context).connect(_acceptor.local_endpoint(), ignored);
    _thread.join();
    _acceptor.close();
  }
  std::string Address() const { return fmt::format("http://127.0.0.1:{}/content", port); }

  int port = 0;
  /// The next answer with a longer body stops here.
  std::atomic<size_t> hangUpAfter = 0;
  /// How many answers went on where an earlier one had stopped.
  std::atomic<int> resumed = 0;

 private:
  void Serve() {
    while (!_ending) {
      boost::system::error_code ended;
      tcp::socket socket(_context);
      _acceptor.accept(socket, ended);
      boost::beast::flat_buffer buffer;
      http::request<http::empty_body> request;
      if (!ended) http::read(socket, buffer, request, ended);
      if (!ended) Answer(socket, request);  // and hangs up: one connection for each file
    }
  }

  void Answer(tcp::socket& socket, const http::request<http::empty_body>& request) {
    std::string path(request.target().substr(std::string("/content/").size()));
    for (size_t at; (at = path.find('%')) != std::string::npos;) {
      path.replace(at, 3, 1, char(std::stoi(path.substr(at + 1, 2), nullptr, 16)));
    }
    auto file = ReadWholeFile(_folder / path);
    std::string header = "HTTP/1.1 404 Not Found\r\nConnection: close\r\nContent-Length: 0\r\n\r\n";
    std::string body;
    if (file) {
      size_t from = 0;
      std::string range(request[http::field::range]);
      if (range.starts_with("bytes=")) from = std::stoul(range.substr(6));
      body = file->substr(from);
      header = fmt::format("HTTP/1.1 {}\r\nConnection: close\r\nContent-Length: {}\r\n",
                           from ? "206 Partial Content" : "200 OK", body.size());
      if (from) {
        ++resumed;
        header +=
            fmt::format("Content-Range: bytes {}-{}/{}\r\n", from, file->size() - 1, file->size());
      }
      header += "\r\n";
    }
    size_t stop = hangUpAfter;
    if (stop > 0 && body.size() > stop) {
      body.resize(stop);
      hangUpAfter = 0;
    }
    boost::system::error_code gone;
    boost::asio::write(socket, boost::asio::buffer(header + body), gone);
  }

  fs::path _folder;
  boost::asio::io_context _context;
  tcp::acceptor _acceptor;
  std::atomic<bool> _ending = false;
  std::thread _thread;
};

class ContentDownloadTest : public testing::Test {
 protected:
  void SetUp() override {
    MainThread::Claim();
    for (char c : std::string("abcdefgh")) long_ += std::string(100'000, c);
    content.AddFile("texts/long file+1.txt", long_, R"("asap")");
    content.AddKey("Texts/Long", "Text", "texts/long file+1.txt");
    content.AddFile("texts/short.txt", "short", R"("asap", "secondary")");
    content.AddKey("Texts/Short", "Text", "texts/short.txt");
    content.WriteCatalogue();
  }
  void TearDown() override { Assets::Close(); }

  Future<void> Open() {
    Assets::SetErrorHook([this](auto& key, auto& error) { errors.push_back(key + ": " + error); });
    return Await(Assets::Open({.base = [this] { return server.Address(); }, .cache = cache.path}));
  }
  std::string Load(const std::string& key) {
    auto handle = Assets::Load<std::string>(key);
    Await(handle.Ended());
    return handle.Result() ? *handle.Result() : "failed: " + handle.Error();
  }
  fs::path Kept(const std::string& bytes) { return cache.path / "files" / Sha256(bytes); }

  ContentFolder content;
  TestFolder cache;
  FileServer server{content.path};
  std::string long_;
  std::vector<std::string> errors;
};
}  // namespace

TEST_F(ContentDownloadTest, ALabelIsDownloadedOnceAndThenThereWithoutAConnection) {
  Open();
  int64_t size = int64_t(long_.size()) + 5;
  EXPECT_EQ(Assets::MissingBytes({"asap", "secondary"}), size);
  EXPECT_EQ(Assets::MissingBytes({"secondary"}), 5);
  ContentDownload download = Assets::Download({"asap"});
  EXPECT_EQ(download.total, size);
  EXPECT_TRUE(Await(download.result).Succeeded());
  EXPECT_EQ(download.done(), size);
  EXPECT_EQ(Assets::MissingBytes({"asap"}), 0);

  server.Stop();
  Assets::Close();
  EXPECT_TRUE(Open().Succeeded());
  EXPECT_TRUE(Load("Texts/Long") == long_);

  Assets::ClearCache("asap");
  EXPECT_EQ(Assets::MissingBytes({"asap"}), size);
  EXPECT_THAT(Load("Texts/Short"), testing::StartsWith("failed: texts/short.txt: "));
  EXPECT_EQ(errors.size(), 1);
}

TEST_F(ContentDownloadTest, ABrokenDownloadGoesOnWhereItStopped) {
  Open();
  server.hangUpAfter = 300'000;
  EXPECT_FALSE(Await(Assets::Download({"asap"}).result).Succeeded());
  EXPECT_FALSE(fs::exists(Kept(long_)));
  EXPECT_EQ(Assets::MissingBytes({"asap"}), int64_t(long_.size()));

  EXPECT_TRUE(Load("Texts/Long") == long_);
  EXPECT_EQ(server.resumed, 1);
}

TEST_F(ContentDownloadTest, DamagedFilesAreFetchedAnew) {
  Open();
  // A killed run left the start of something else.
  fs::create_directories(cache.path / "files");
  fs::path part = Kept(long_);
  part += ".part";
  std::ofstream(part) << std::string(1000, 'x');
  EXPECT_TRUE(Load("Texts/Long") == long_);

  // A kept file went bad, with its size unchanged.
  Load("Texts/Short");
  std::ofstream(Kept("short")) << "SHORT";
  EXPECT_EQ(Load("Texts/Short"), "short");
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(ContentDownloadTest, WhatIsntAsTheCatalogueSaysIsNeverUsed) {
  Open();
  std::ofstream(content.path / "texts/short.txt") << "shady";
  EXPECT_THAT(Load("Texts/Short"), testing::HasSubstr("isn't what the catalogue says"));
  EXPECT_TRUE(fs::is_empty(cache.path / "files"));
}

TEST_F(ContentDownloadTest, ANewerCatalogueReplacesFilesAndRemovesOldOnes) {
  Open();
  EXPECT_EQ(Load("Texts/Short"), "short");
  EXPECT_FALSE(Await(Assets::CheckForUpdate()).Value());

  ContentFolder newer;
  newer.AddFile("texts/short.txt", "shorter");
  newer.AddKey("Texts/Short", "Text", "texts/short.txt");
  newer.WriteCatalogue();
  fs::copy(newer.path, content.path,
           fs::copy_options::recursive | fs::copy_options::overwrite_existing);
  EXPECT_TRUE(Await(Assets::CheckForUpdate()).Value());
  EXPECT_TRUE(Assets::Exists("Texts/Long"));
  EXPECT_TRUE(Await(Assets::Update()).Succeeded());
  EXPECT_FALSE(Assets::Exists("Texts/Long"));
  EXPECT_EQ(Load("Texts/Short"), "shorter");
  EXPECT_TRUE(WaitUntil([&] { return !fs::exists(Kept("short")); }));
}

TEST_F(ContentDownloadTest, ACatalogueCantReachOutOfItsFolder) {
  content.AddFile("../escaped.txt", "escaped", R"("asap")");
  content.AddKey("Escaped", "Text", "../escaped.txt");
  content.WriteCatalogue();
  fs::remove(content.path / "../escaped.txt");
  std::vector<std::string> log;
  SetLogSink([&](LogLevel, std::string_view line) { log.emplace_back(line); });
  Open();
  SetLogSink(nullptr);
  EXPECT_THAT(log, testing::ElementsAre(testing::HasSubstr("\"../escaped.txt\" is left out")));
  EXPECT_THAT(Load("Escaped"), testing::StartsWith("failed: "));
  EXPECT_TRUE(Await(Assets::Download({"asap"}).result).Succeeded());
  EXPECT_FALSE(fs::exists(cache.path / "../escaped.txt"));
}

TEST_F(ContentDownloadTest, WithoutRoomOnTheDeviceAClearFailure) {
  std::ofstream(cache.path / "files") << "in the way of the folder";
  Open();
  EXPECT_THAT(Load("Texts/Short"), testing::StartsWith("failed: texts/short.txt: "));
  EXPECT_FALSE(Await(Assets::Download({"asap"}).result).Succeeded());
}
