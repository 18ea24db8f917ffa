/*
 * Tests WebSocket against servers written as Peer scripts, most of them with Boost.Beast: good
 * conversations, broken and silent peers, closing, destruction and TLS. Diary opens a client and
 * turns its events into lines, so a test can compare their order and text. Messages reach the
 * handlers only through DeliverMessages, and an end that comes behind waiting messages is told
 * after them; the opening needs no such call. The scripts run on the Peers' threads, so what they
 * share with a test is atomic, a promise, or read only after the client has seen the result.
 */
#include <boost/asio/ssl.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <future>

#include "engine/net/Http.h"
#include "engine/net/WebSocket.h"
#include "tests/engine/net/Authority.h"
#include "tests/engine/net/Peer.h"

namespace {

namespace websocket = boost::beast::websocket;
using State = WebSocket::State;
using ServerSocket = websocket::stream<Peer::Socket&>;

/// Says "hello", then sends every message back.
void Echo(Peer::Socket& socket) {
  ServerSocket stream(socket);
  stream.accept();
  stream.write(boost::asio::buffer("hello", 5));
  // The loop ends when the client does: read throws, and Peer::Run catches it.
  for (;;) {
    boost::beast::flat_buffer buffer;
    stream.read(buffer);
    // Answers in the kind that came, text or binary.
    stream.text(stream.got_text());
    stream.write(buffer.data());
  }
}

/// What the game sees of a socket: a line for each event.
struct Diary {
  std::vector<std::string> lines;
  std::unique_ptr<WebSocket> socket;

  explicit Diary(const std::string& url, WebSocketOptions options = {}) {
    MainThread::Claim();
    std::string error;
    // The address must be a good one here: Create gives null for a bad one, and the socket is used
    // at once.
    socket = WebSocket::Create(url, error, options);
    // The handlers hold a pointer to this Diary, so it must stay where it was made. They are
    // attached before Open, so that no event is missed.
    socket->OnOpened([this] { lines.push_back("opened"); });
    socket->OnError([this](const std::string& text) { lines.push_back("error " + text); });
    socket->OnClosed([this](int code) { lines.push_back("closed " + std::to_string(code)); });
    // Keeps at most 20 characters, so a message of a million bytes still makes a short line.
    socket->OnMessage(
        [this](std::string_view text) { lines.push_back(std::string(text.substr(0, 20))); });
    socket->Open();
  }

  // Counts the lines since the beginning, not the new ones. It delivers messages while it waits,
  // so a test that wants them held back must use IsOpen.
  bool Has(size_t count) {
    return WaitUntil([&] {
      socket->DeliverMessages();
      return lines.size() >= count;
    });
  }
  bool IsOpen() {
    return WaitUntil([&] { return socket->GetState() == State::Open; });
  }
};

}  // namespace

TEST(WebSocket, MessagesComeInOrderWhenAskedForAndBeforeTheGoodbye) {
  Peer peer([](Peer::Socket& socket) {
    ServerSocket stream(socket);
    stream.accept();
    boost::beast::flat_buffer buffer;
    // Nothing is taken out of the buffer between the reads, so the three texts pile up in it and
    // go back as the one message "one two three".
    for (int i = 0; i < 3; ++i) stream.read(buffer);
    stream.write(buffer.data());
    stream.write(boost::asio::buffer("bye", 3));
    stream.close(websocket::close_reason(4001));
  });
  Diary diary(peer.Url("ws", "/connect"));
  EXPECT_EQ(diary.socket->GetState(), State::Connecting);
  // Before the connection is open a text isn't queued but fails at once.
  EXPECT_EQ(diary.socket->Send("early").Status(), Outcome::Failed);
  ASSERT_TRUE(diary.IsOpen());
  std::vector<Future<void>> taken;
  for (const char* text : {"one ", "two ", "three"}) taken.push_back(diary.socket->Send(text));
  // Waits without delivering, so the messages and the goodbye are all there but not yet told. The
  // single DeliverMessages below then has to bring them in order.
  ASSERT_TRUE(WaitUntil([&] { return diary.socket->GetState() == State::Closed; }));
  for (const auto& each : taken) EXPECT_TRUE(each.Succeeded());
  EXPECT_THAT(diary.lines, testing::ElementsAre("opened"));
  diary.socket->DeliverMessages();
  EXPECT_THAT(diary.lines, testing::ElementsAre("opened", "one two three", "bye", "closed 4001"));
}

TEST(WebSocket, HandlersAreCalledInOrderAndMayDetachEachOther) {
  Peer peer(Echo);
  Diary diary(peer.Url("ws"));
  WebSocket::HandlerId last = 0;
  // Runs after the Diary's own handler, which has written "hello" by then. It detaches the handler
  // behind it while the same message is being handed out, and its exception must not get out of
  // DeliverMessages.
  diary.socket->OnMessage([&](std::string_view) {
    diary.lines.push_back("second");
    diary.socket->Detach(last);
    throw std::runtime_error("a fault in one handler");
  });
  // The handler above holds this variable by reference, so it sees the number although it was
  // attached earlier.
  last = diary.socket->OnMessage([&](std::string_view) { diary.lines.push_back("never"); });
  ASSERT_TRUE(diary.Has(3));
  EXPECT_THAT(diary.lines, testing::ElementsAre("opened", "hello", "second"));

  diary.socket->DetachAll();
  Future<void> closed = diary.socket->Close();
  EXPECT_EQ(diary.socket->GetState(), State::Closing);
  Await(closed);
  EXPECT_EQ(diary.socket->GetState(), State::Closed);
  // The end came after DetachAll, so no "closed" line was added.
  EXPECT_EQ(diary.lines.size(), 3u);
}

// Whoever listens in would learn from the length of a compressed text what is in it.
TEST(WebSocket, OnlyTheServerCompresses) {
  // The first ends just after the piece in which it is read.
  const std::vector<size_t> lengths{3'073, 3'073, 1'000'000};
  // Room for the first two bytes of the client's frame, enough to tell: 0x81 is a whole text,
  // where a compressed one would begin with 0xc1, and 0xe4 is the mask bit 0x80 plus the length
  // 100.
  std::string sent(2, 0);
  Peer peer([&](Peer::Socket& socket) {
    ServerSocket stream(socket);
    websocket::permessage_deflate compression;
    compression.server_enable = true;
    stream.set_option(compression);
    stream.accept();
    // Reads from the TCP socket itself, past the WebSocket stream, which would have decoded the
    // frame.
    boost::asio::read(socket, boost::asio::buffer(sent));
    for (const size_t length : lengths) {
      stream.write(boost::asio::buffer(std::string(length, 'x')));
    }
    StaySilent(socket);
  });
  Diary diary(peer.Url("ws"));
  std::vector<size_t> arrived;
  diary.socket->OnMessage([&](std::string_view text) { arrived.push_back(text.size()); });
  ASSERT_TRUE(diary.IsOpen());
  (void)diary.socket->Send(std::string(100, 'x'));
  // One line for the opening and one for each message.
  diary.Has(1 + lengths.size());
  EXPECT_EQ(arrived, lengths);
  // A whole text as it is, masked, of 100 bytes.
  EXPECT_EQ(sent, "\x81\xe4");
}

TEST(WebSocket, ALongMessageIsSeenToArrive) {
  std::promise<void> goOn;
  Peer peer([&](Peer::Socket& socket) {
    ServerSocket stream(socket);
    stream.accept();
    // Sends a frame that isn't marked as the last, so the message stays unfinished until the
    // promise is kept.
    stream.write_some(false, boost::asio::buffer("half", 4));
    goOn.get_future().wait();
    stream.write_some(true, boost::asio::buffer(" and half", 9));
    StaySilent(socket);
  });
  Diary diary(peer.Url("ws"));
  ASSERT_TRUE(diary.IsOpen());
  EXPECT_TRUE(WaitUntil([&] { return diary.socket->Arriving() == 4; }));
  // The four bytes are counted as arriving, but half a message must not be handed out.
  diary.socket->DeliverMessages();
  EXPECT_THAT(diary.lines, testing::ElementsAre("opened"));
  goOn.set_value();
  ASSERT_TRUE(diary.Has(2));
  EXPECT_EQ(diary.lines.back(), "half and half");
  EXPECT_EQ(diary.socket->Arriving(), 0u);
}

TEST(WebSocket, EveryBadPeerIsNoticedAndNamed) {
  // The script keeps only a view of the bytes, so they must outlive it, as string literals do.
  const auto afterGreeting = [](std::string_view bytes) {
    return [bytes](Peer::Socket& socket) {
      ServerSocket stream(socket);
      stream.accept();
      Write(socket, bytes);
    };
  };
  const std::string unreachable = "error unable to connect to the remote server: ";
  struct Case {
    const char* name;
    Peer::Script script;
    std::string error;  // none: a regular end
    const char* closed = "closed 1006";
    // A case with options of its own replaces these as a whole, so this limit doesn't hold there.
    WebSocketOptions options = {.maxMessageBytes = 1000};
  };
  // The broken frames are written by hand. One announces 0x64, that is 100 bytes, and brings four;
  // one announces 0x7fff, or 32,767, where 1,000 are allowed; one holds two bytes that aren't
  // UTF-8.
  const Case cases[] = {
      {"hangs up at once", [](Peer::Socket&) {}, unreachable},
      {"refuses the upgrade",
       [](Peer::Socket& socket) {
         ReadRequest(socket);
         Write(socket, "HTTP/1.1 503 Service Unavailable\r\nContent-Length: 0\r\n\r\n");
       },
       unreachable + "The WebSocket handshake was declined by the remote peer"},
      {"never answers",
       StaySilent,
       unreachable + "no answer in time",
       "closed 1006",
       {.connectTimeout = 0.2}},
      {"closes in mid-frame", afterGreeting(std::string_view("\x81\x64half", 6)), "error "},
      {"sends too much", afterGreeting(std::string_view("\x81\x7e\x7f\xff", 4)), "error "},
      {"sends broken text", afterGreeting(std::string_view("\x81\x02\xc3\x28", 4)), "error "},
      {"speaks nonsense", afterGreeting("HTTP/1.1 200 OK\r\n\r\n"), "error "},
      {"resets",
       [](Peer::Socket& socket) {
         ServerSocket stream(socket);
         stream.accept();
         // With a linger time of zero, close resets the connection instead of ending it in the
         // regular way.
         socket.set_option(boost::asio::socket_base::linger(true, 0));
         socket.close();
       },
       "error Connection reset by peer"},
      {"falls silent",
       [](Peer::Socket& socket) {
         ServerSocket stream(socket);
         stream.accept();
         StaySilent(socket);
       },
       "error no answer in time",
       "closed 1006",
       {.idleTimeout = 0.2}},
      {"says goodbye",
       [](Peer::Socket& socket) {
         ServerSocket stream(socket);
         stream.accept();
         stream.close(websocket::close_code::going_away);
       },
       "", "closed 1001"},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    Peer peer(each.script);
    Diary diary(peer.Url("ws"), each.options);
    ASSERT_TRUE(WaitUntil([&] {
      diary.socket->DeliverMessages();
      return !diary.lines.empty() && diary.lines.back().starts_with("closed");
    }));
    // Some cases fail before the opening and some after it. Without that line a fault leaves two
    // lines, the error and the end, and a regular goodbye leaves one.
    std::erase(diary.lines, "opened");
    EXPECT_EQ(diary.lines.back(), each.closed);
    EXPECT_EQ(diary.lines.size(), each.error.empty() ? 1u : 2u);
    if (!each.error.empty()) EXPECT_THAT(diary.lines.front(), testing::StartsWith(each.error));
  }
}

TEST(WebSocket, AServerThatIsNotThereIsUnreachable) {
  std::string url = Peer([](Peer::Socket&) {}).Url("ws");  // gone again, nobody listens there
  Diary diary(url);
  ASSERT_TRUE(diary.Has(2));
  EXPECT_THAT(diary.lines, testing::ElementsAre(
                               "error unable to connect to the remote server: Connection refused",
                               "closed 1006"));
}

TEST(WebSocket, PingsKeepAQuietConversationAlive) {
  // Counted on the Peer's thread and read here, hence atomic.
  std::atomic<int> pings = 0;
  Peer peer([&](Peer::Socket& socket) {
    ServerSocket stream(socket);
    stream.control_callback([&](websocket::frame_type kind, auto) {
      if (kind == websocket::frame_type::ping) ++pings;
    });
    stream.accept();
    boost::beast::flat_buffer buffer;
    // Beast handles pings and answers them only during a read, so the script waits here for a
    // message that never comes.
    stream.read(buffer);
  });
  Diary diary(peer.Url("ws"), {.idleTimeout = 2});
  EXPECT_TRUE(WaitUntil([&] { return pings >= 2; })) << "the answer to the first one didn't count";
  EXPECT_EQ(diary.socket->GetState(), State::Open);
}

TEST(WebSocket, ClosingSendsWhatIsQueuedButWaitsForNobodyForever) {
  std::atomic<int> received = 0;
  Peer reader([&](Peer::Socket& socket) {
    ServerSocket stream(socket);
    stream.accept();
    // Counts a message only when its read has returned, so the one that fails at the end isn't
    // counted.
    for (;; ++received) {
      boost::beast::flat_buffer buffer;
      stream.read(buffer);
    }
  });
  std::promise<void> over;
  Peer sleeper([&](Peer::Socket& socket) {
    ServerSocket stream(socket);
    stream.accept();
    over.get_future().wait();  // reads nothing, so that the client's buffers fill up
  });
  for (const Peer* peer : {&reader, &sleeper}) {
    // The reader gets plenty of time to take everything. The sleeper never will, so there the
    // closing has to give up after 0.3 seconds.
    Diary diary(peer->Url("ws"), {.closeTimeout = peer == &reader ? 20 : 0.3});
    ASSERT_TRUE(diary.IsOpen());
    std::vector<Future<void>> taken;
    // Twelve texts of 1 MiB, so that much is still queued when Close is called.
    for (int i = 0; i < 12; ++i) taken.push_back(diary.socket->Send(std::string(1 << 20, 'x')));
    Future<void> closed = diary.socket->Close();
    EXPECT_EQ(diary.socket->Send("late").Status(), Outcome::Failed);
    if (peer == &sleeper) diary.socket->DetachAll();
    Await(closed);
    // Texts that could not be sent must get an end too, or whoever awaits them would wait for
    // ever.
    EXPECT_TRUE(WaitUntil([&] {
      return std::all_of(taken.begin(), taken.end(), [](const auto& each) { return each.Ended(); });
    }));
    // The last text in the queue tells the two apart: it went out to the reader but never to the
    // sleeper.
    EXPECT_EQ(taken.back().Succeeded(), peer == &reader);
    if (peer == &reader) EXPECT_EQ(diary.lines.back(), "closed 1000");
  }
  EXPECT_EQ(received, 12);
  // Has to come before the end of the test, where the sleeper's destructor joins a thread that
  // waits for this.
  over.set_value();
}

TEST(WebSocket, ItMayBeDestroyedAtAnyMoment) {
  Peer peer(Echo);
  // Each round lives about 50 microseconds longer than the one before, so the end falls into
  // different stages of connecting and talking. Every third round is also closing at that point.
  for (int moment = 0; moment < 60; ++moment) {
    Diary diary(peer.Url("ws"));
    for (int frame = 0; frame < moment; ++frame) {
      MainThread::Run();
      diary.socket->DeliverMessages();
      if (diary.socket->GetState() == State::Open) (void)diary.socket->Send("more");
      std::this_thread::sleep_for(std::chrono::microseconds(50));
    }
    if (moment % 3 == 0) (void)diary.socket->Close();
    diary.socket = nullptr;
    const size_t lines = diary.lines.size();
    // Runs what may still be queued for the main thread; none of it may reach the handlers of a
    // socket that is gone.
    MainThread::Run();
    EXPECT_EQ(diary.lines.size(), lines);
  }
  // Inside its own handler, with more messages waiting behind this one.
  Diary diary(peer.Url("ws"));
  // Destroys the socket while its DeliverMessages is still running. The Diary's own handler comes
  // first and writes "hello"; the echo of "more" must not be told any more.
  diary.socket->OnMessage([&](std::string_view) { diary.socket = nullptr; });
  ASSERT_TRUE(diary.IsOpen());
  Future<void> sent = diary.socket->Send("more");
  Await(sent);
  ASSERT_TRUE(WaitUntil([&] {
    if (diary.socket) diary.socket->DeliverMessages();
    return !diary.socket;
  }));
  EXPECT_THAT(diary.lines, testing::ElementsAre("opened", "hello"));
}

TEST(WebSocket, BadAddressesAreRefused) {
  // Among the faults are a port above 65535, a space and a line break that would tear the request
  // apart, a bracket left open and a user name.
  for (const char* url :
       {"", "localhost:9001", "http://localhost", "ws://", "ws://:80", "ws://a:b", "ws://a:70000",
        "ws://a b/", "ws://a/\r\nHost: b", "ws://[::1", "ws://me@a/"}) {
    std::string error;
    EXPECT_EQ(WebSocket::Create(url, error), nullptr) << url;
    EXPECT_THAT(error, testing::HasSubstr(url));
  }
  std::string error;
  // The scheme may be in capitals, the path may be missing before a query, and an IPv6 address
  // stands in brackets.
  for (const char* url :
       {"ws://localhost:9001/connect", "WSS://game.example?a=b", "ws://[::1]:80/"}) {
    EXPECT_NE(WebSocket::Create(url, error), nullptr) << url;
  }
}

TEST(WebSocket, OnlyTrustedServersOfTheRightNameAreSpokenTo) {
  // Both bear the same name but have different keys, so only the trust in one certificate tells
  // them apart.
  const Authority trusted("localhost"), stranger("localhost");
  // The script refers to the authority, which must therefore outlive the Peer.
  const auto serve = [](const Authority& authority) {
    return [&authority](Peer::Socket& socket) {
      boost::asio::ssl::context context(boost::asio::ssl::context::tls_server);
      context.use_certificate(boost::asio::buffer(authority.certificate),
                              boost::asio::ssl::context::pem);
      context.use_private_key(boost::asio::buffer(authority.key), boost::asio::ssl::context::pem);
      // WebSocket over TLS over the Peer's socket; the TLS handshake has to be done before the
      // upgrade is read.
      websocket::stream<boost::beast::ssl_stream<Peer::Socket&>> stream(socket, context);
      stream.next_layer().handshake(boost::asio::ssl::stream_base::server);
      stream.accept();
      stream.write(boost::asio::buffer("secret", 6));
      StaySilent(socket);
    };
  };
  Http::TrustAuthority(trusted.certificate);
  Peer good(serve(trusted)), bad(serve(stranger));

  Diary diary(good.Url("wss", "/", "localhost"));
  ASSERT_TRUE(diary.Has(2));
  EXPECT_THAT(diary.lines, testing::ElementsAre("opened", "secret"));
  // Frees the good Peer, which serves one connection at a time and is needed again below.
  diary.socket = nullptr;

  // The first has the right name but an unknown certificate; the second has the trusted
  // certificate, which names only localhost and not 127.0.0.1.
  for (const std::string& url :
       {bad.Url("wss", "/", "localhost"), good.Url("wss", "/", "127.0.0.1")}) {
    Diary refused(url);
    ASSERT_TRUE(refused.Has(2));
    EXPECT_THAT(refused.lines.front(), testing::HasSubstr("certificate verify failed"));
  }
}
