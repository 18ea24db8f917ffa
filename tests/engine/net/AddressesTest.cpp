#include <dlfcn.h>
#include <netdb.h>

#include <array>
#include <future>

#include "engine/net/Http.h"
#include "tests/engine/net/Peer.h"

namespace {

using boost::asio::ip::tcp;

/// Ends the look-up that the name server is silent about.
std::promise<void> nameServerGivesUp;

Peer::Script SayHello() {
  return [](Peer::Socket& socket) {
    ReadRequest(socket);
    Write(socket, "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello");
  };
}

/// An address at which nobody ever answers: its queue is full, and what comes is swallowed.
class SilentAddress {
 public:
  explicit SilentAddress(const tcp::endpoint& place) {
    _acceptor.open(place.protocol());
    _acceptor.bind(place);
    _acceptor.listen(0);
    // Starting the connects is enough for the kernel to fill the queue. The context never runs and
    // nothing is accepted, so the queue stays full.
    for (tcp::socket& each : _queue) each.async_connect(place, [](boost::system::error_code) {});
  }

 private:
  boost::asio::io_context _context;
  tcp::acceptor _acceptor{_context};
  std::array<tcp::socket, 4> _queue{tcp::socket(_context), tcp::socket(_context),
                                    tcp::socket(_context), tcp::socket(_context)};
};

}  // namespace

/// The tests' own name server. It knows a name with two addresses, and is silent about another.
extern "C" __attribute__((visibility("default"))) int getaddrinfo(const char* name,
                                                                  const char* service,
                                                                  const addrinfo* hints,
                                                                  addrinfo** found) {
  // RTLD_NEXT finds the definition after this one; a plain call would end up here again.
  static const auto ask =
      reinterpret_cast<decltype(&::getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  const std::string_view wanted = name ? name : "";
  if (wanted == "silent.test") {
    // A promise gives its future only once, so a run may look this name up only once.
    nameServerGivesUp.get_future().wait();
    return EAI_AGAIN;
  }
  if (wanted != "two.test") return ask(name, service, hints, found);
  const int failed = ask("127.0.0.2", service, hints, found);
  return failed ? failed : ask("127.0.0.1", service, hints, &(*found)->ai_next);
}

TEST(Addresses, ASilentOneDoesntKeepHimFromTheNext) {
  MainThread::Claim();
  Peer peer(SayHello());
  const std::string url = peer.Url("http", "/", "two.test");
  const auto port = uint16_t(std::stoi(url.substr(url.rfind(':') + 1)));
  const SilentAddress silent({boost::asio::ip::make_address("127.0.0.2"), port});
  const auto answer = Await(Http::Get(url, 5));
  ASSERT_TRUE(answer.Succeeded()) << answer.Error();
  EXPECT_EQ(answer.Value(), "hello");
}

TEST(Addresses, ASilentNameServerHoldsUpOnlyWhoAskedIt) {
  MainThread::Claim();
  Peer peer(SayHello());
  const auto silent = Http::Get("http://silent.test/", 20);
  const auto answer = Await(Http::Get(peer.Url("http", "/", "localhost"), 5));
  EXPECT_TRUE(answer.Succeeded()) << answer.Error();
  // The look-up is released only now, so the other request has ended while it was still blocked.
  nameServerGivesUp.set_value();
  EXPECT_EQ(Await(silent).Status(), Outcome::Failed);
}
