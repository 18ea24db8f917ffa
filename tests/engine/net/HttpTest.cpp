/*
 * Tests posting JSON and downloading to a file over real connections to a local Peer, whose script
 * decides how each request is answered. The scripts run on the Peer's thread and note what they
 * saw in variables of the test, which are declared before the Peer because its thread may use them
 * until it is destroyed. The download tests share a fixture with a folder and a file path, and
 * check the file's content, the counts and the number of questions asked.
 */
#include <fstream>
#include <iterator>

#include "engine/net/DownloadPace.h"
#include "engine/net/Http.h"
#include "tests/engine/net/Peer.h"

namespace {

// The headers go straight before Content-Length, so each one given must bring its own line end.
// The length is that of the body: "new" gives Content-Length: 3.
std::string Answer(std::string_view status, std::string_view body, std::string_view headers = "") {
  return fmt::format("HTTP/1.1 {}\r\n{}Content-Length: {}\r\n\r\n{}", status, headers, body.size(),
                     body);
}

class DownloadTest : public testing::Test {
 protected:
  TestFolder folder;
  std::filesystem::path file = folder.path / "file";

  DownloadTest() { MainThread::Claim(); }

  // Replaces what the file held. It hides the free function of the same name, which is why the
  // scripts in these tests call ::Write.
  void Write(std::string_view text) { std::ofstream(file) << text; }
  std::string Read() {
    std::ifstream in(file);
    return {std::istreambuf_iterator<char>(in), {}};
  }
};

}  // namespace

TEST(Http, PostsJsonAndGivesTheAnswer) {
  MainThread::Claim();
  std::string seen;
  Peer peer([&](Peer::Socket& socket) {
    const auto request = ReadRequest(socket);
    // This is noted before the answer goes out, so it is complete once the client has its result.
    seen = fmt::format("{} {} {} {}", std::string(request.method_string()),
                       std::string(request.target()), std::string(request["Content-Type"]),
                       request.body());
    Write(socket, Answer("200 OK", R"({"RemoteServerUrl":"wss://x"})"));
  });
  const auto answer =
      Await(Http::PostJson(peer.Url("http", "/RemoteServerUrl?a=1"), R"({"Platform":"android"})"));
  ASSERT_TRUE(answer.Succeeded());
  EXPECT_EQ(answer.Value(), R"({"RemoteServerUrl":"wss://x"})");
  EXPECT_EQ(seen, R"(POST /RemoteServerUrl?a=1 application/json {"Platform":"android"})");
}

TEST(Http, WhatIsNoGoodAnswerIsAFailureWithItsText) {
  MainThread::Claim();
  const std::pair<Peer::Script, const char*> cases[] = {
      {[](Peer::Socket& socket) {
         ReadRequest(socket);
         Write(socket, Answer("503 Under Repair", "later"));
       },
       "HTTP status 503 Under Repair"},
      {[](Peer::Socket& socket) {
         ReadRequest(socket);
         // Promises 100 bytes and sends four; then the script returns and the connection closes in
         // the middle of the body.
         Write(socket, "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf");
       },
       "partial message"},
      {[](Peer::Socket& socket) { Write(socket, "nonsense\r\n\r\n"); }, "bad version"},
      {StaySilent, "no answer in time"},
  };
  for (const auto& [script, error] : cases) {
    Peer peer(script);
    const bool answers = std::string_view(error) != "no answer in time";
    // The silent peer has to use up its time, so it gets 0.2 seconds. The others get 20, so that a
    // slow machine doesn't turn their error into a timeout.
    const auto answer = Await(Http::PostJson(peer.Url("http"), "{}", answers ? 20 : 0.2));
    EXPECT_EQ(answer.Status(), Outcome::Failed);
    EXPECT_EQ(answer.Error(), error);
  }
  // There is no Await here: the failure must be there as soon as Get returns.
  EXPECT_EQ(Http::Get("ftp://a/b").Error(), "not an HTTP address: ftp://a/b");
}

TEST_F(DownloadTest, GoesOnByItselfWhereTheLineBroke) {
  const std::string all = "0123456789";
  std::vector<std::string> ranges;
  // One answer for each connection: four of ten bytes and a break, then a refusal, then the
  // remaining six bytes.
  const std::string answers[] = {
      "HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n0123",
      Answer("503 Under Repair", "later"),
      Answer("206 Partial Content", all.substr(4), "Content-Range: bytes 4-9/10\r\n"),
  };
  Peer peer([&](Peer::Socket& socket) {
    // The header's value is a view into the request, which is gone at the end of this statement,
    // so the list keeps a copy. Its length then picks the answer.
    ranges.emplace_back(ReadRequest(socket)["Range"]);
    ::Write(socket, answers[ranges.size() - 1]);
  });
  Http::Download whole({.url = peer.Url("http", "/a"), .file = file});
  EXPECT_TRUE(Await(whole.Result()).Succeeded()) << whole.Result().Error();
  EXPECT_EQ(whole.Done(), 10);
  EXPECT_EQ(Read(), all);
  // The refusal brings no bytes of the file, so the third question starts at byte 4 again.
  EXPECT_THAT(ranges, testing::ElementsAre("", "bytes=4-", "bytes=4-"));
}

TEST_F(DownloadTest, LeavesTheLineToOthersByAskingForPieces) {
  // The letter changes at 5,000, inside the second piece of 4,096 bytes, so a piece put in the
  // wrong place can show in the content.
  const std::string all = std::string(5'000, 'a') + std::string(9'000, 'b');
  const auto part = [&](size_t first, size_t length) {
    // substr cuts off what lies beyond the end, and the header is made from what is left:
    // part(12'000, 3'000) holds 2,000 bytes and says "bytes 12000-13999/14000".
    const std::string bytes = all.substr(first, length);
    return Answer("206 Partial Content", bytes,
                  fmt::format("Content-Range: bytes {}-{}/{}\r\n", first, first + bytes.size() - 1,
                              all.size()));
  };
  struct Case {
    const char* server;
    std::function<std::string(size_t first, size_t length)> answer;
    // How many requests the whole download may take. A server that sends 3,000 bytes at a time
    // needs five for 14,000, the last bringing 2,000.
    size_t questions;
  };
  // A part that wasn't asked for must not get into the file. The server that sends from byte 100
  // on can never give the beginning, so its second question has to come without a range, which the
  // script answers with everything.
  const Case cases[] = {
      {"it gives what it is asked for", part, 3},
      {"it knows no ranges", [&](size_t, size_t) { return Answer("200 OK", all); }, 1},
      {"it sends less", [&](size_t first, size_t) { return part(first, 3'000); }, 5},
      {"it always sends the beginning", [&](size_t, size_t length) { return part(0, length); }, 3},
      {"it sends another part", [&](size_t, size_t length) { return part(100, length); }, 2},
      {"it doesn't say which part it sends",
       [&](size_t, size_t) { return Answer("206 Partial Content", all.substr(0, 10)); }, 2},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.server);
    std::vector<std::string> ranges;
    Peer peer([&](Peer::Socket& socket) {
      ranges.emplace_back(ReadRequest(socket)["Range"]);
      // These stay as they are where the header names no number: "bytes=0-4095" asks for 4,096
      // bytes, "bytes=4096-" for the remaining 9,904.
      size_t first = 0, last = all.size() - 1;
      std::sscanf(ranges.back().c_str(), "bytes=%zu-%zu", &first, &last);
      ::Write(socket,
              ranges.back().empty() ? Answer("200 OK", all) : each.answer(first, last + 1 - first));
    });
    Http::Download download({.url = peer.Url("http"),
                             .file = file,
                             .longest = int64_t(all.size()),
                             .pace = std::make_shared<DownloadPace>()});
    EXPECT_TRUE(Await(download.Result()).Succeeded()) << download.Result().Error();
    EXPECT_EQ(download.Done(), download.Total());
    // Compared inside EXPECT_TRUE, so that a failure doesn't print 14,000 characters.
    EXPECT_TRUE(Read() == all);
    // The first question is this small although longest would allow the whole file.
    EXPECT_EQ(ranges.front(), "bytes=0-4095");
    EXPECT_EQ(ranges.size(), each.questions);
  }
}

TEST_F(DownloadTest, AFileThatCantBeContinuedIsRightInTheEnd) {
  // Says that the file has three bytes and the range begins behind them. That completes a local
  // file of three bytes, but one of five, like "older", has to be fetched anew.
  const std::string tooFar =
      Answer("416 Range Not Satisfiable", "", "Content-Range: bytes */3\r\n");
  struct Case {
    const char* name;
    const char* before;
    std::vector<std::string> answers;
  };
  // In the case of another part, the bytes from 1 on don't fit behind the two that are there, so a
  // second answer must bring the whole file.
  const Case cases[] = {
      {"the server knows no ranges", "xx", {Answer("200 OK", "new")}},
      {"it was complete", "new", {tooFar}},
      {"it was longer", "older", {tooFar, Answer("200 OK", "new")}},
      {"another part comes",
       "xx",
       {Answer("206 Partial Content", "ew", "Content-Range: bytes 1-2/3\r\n"),
        Answer("200 OK", "new")}},
      {"it has moved",
       "",
       {Answer("302 Found", "", "Location: /there\r\n"), Answer("200 OK", "new")}},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    Write(each.before);
    // Lives outside the block below, whose end joins the Peer's thread; after that the count is
    // final and can be read without a lock.
    size_t asked = 0;
    {
      Peer peer([&](Peer::Socket& socket) {
        ReadRequest(socket);
        // A question too many gets no answer but is counted, so the comparison at the end notices
        // it.
        if (asked < each.answers.size()) ::Write(socket, each.answers[asked]);
        ++asked;
      });
      Http::Download download({.url = peer.Url("http"), .file = file, .resume = true});
      EXPECT_TRUE(Await(download.Result()).Succeeded()) << download.Result().Error();
      EXPECT_EQ(download.Done(), 3);
      EXPECT_EQ(download.Total(), 3);
    }
    EXPECT_EQ(Read(), "new");
    EXPECT_EQ(asked, each.answers.size());
  }
}

TEST_F(DownloadTest, ManyFilesShareAConnectionWhileItHolds) {
  // The body names the connection and the request on it, so "1.2" is the third answer on the first
  // one. The script then returns and closes it, and the fourth file must open a second. Each
  // Download is gone before the next begins, so the connection has to outlive it.
  int connections = 0;
  Peer peer([&](Peer::Socket& socket) {
    ++connections;
    for (int i = 0; i < 3; ++i) {
      ReadRequest(socket);
      ::Write(socket, Answer("200 OK", fmt::format("{}.{}", connections, i)));
    }
  });
  for (const char* content : {"1.0", "1.1", "1.2", "2.0"}) {
    Http::Download download({.url = peer.Url("http"), .file = file});
    EXPECT_TRUE(Await(download.Result()).Succeeded()) << download.Result().Error();
    EXPECT_EQ(Read(), content);
  }
}

TEST_F(DownloadTest, EndsWhenNobodyWantsItOrItCantGoOn) {
  // The Peer serves one connection at a time, so each download here must let go of its own before
  // the next is served. StaySilent ends when that happens.
  Peer peer([](Peer::Socket& socket) {
    ReadRequest(socket);
    ::Write(socket, "HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n0123");
    StaySilent(socket);
  });
  Http::Download cancelled({.url = peer.Url("http"), .file = file});
  // Waits for the four bytes, so that Cancel comes in the middle of the body.
  ASSERT_TRUE(WaitUntil([&] { return cancelled.Done() == 4; }));
  cancelled.Cancel();
  EXPECT_EQ(Await(cancelled.Result()).Status(), Outcome::Cancelled);

  Http::Download dropped({.url = peer.Url("http"), .file = file});
  // The future is taken first, because the next line replaces the download that it came from, and
  // it must still get its end.
  const Future<void> result = dropped.Result();
  dropped = {};
  EXPECT_EQ(Await(result).Status(), Outcome::Cancelled);

  Http::Download silent({.url = peer.Url("http"), .file = file, .silence = 0.2});
  EXPECT_EQ(Await(silent.Result()).Error(), "no answer in time");
  // The file is no folder, so nothing can be opened beneath it.
  Http::Download nowhere({.url = peer.Url("http"), .file = file / "none"});
  EXPECT_THAT(Await(nowhere.Result()).Error(), testing::HasSubstr("none: "));
  // This device opens like a file but refuses what is written to it, so the error comes from the
  // writing.
  Http::Download full({.url = peer.Url("http"), .file = "/dev/full"});
  EXPECT_EQ(Await(full.Result()).Error(), "/dev/full: No space left on device");
}
