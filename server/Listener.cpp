/*
 * Serves sockets and web pages on one background thread, as coroutines of a single `io_context`.
 * `Accept` hands a new connection to `Serve`, which answers web requests until one asks for
 * "/connect"; then `Converse` takes the stream over and reads until it breaks. The clients and
 * their queues are touched on that thread alone, so they need no lock: `Send` and `Cut` post their
 * work to it, and `Tell` posts events the other way, to the main thread. A `Listener` made without
 * a port passes its calls to a `DirectListener` instead.
 */
#include "server/Listener.h"

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/http/write.hpp>
#include <boost/beast/websocket/stream.hpp>
#include <deque>
#include <thread>

#include "engine/Future.h"
#include "engine/Log.h"
#include "engine/net/DirectListener.h"
#include "server/WebPages.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
using asio::ip::tcp;

namespace server {

namespace {
constexpr size_t kLongestMessage = 2 << 20;
/// Anything shorter fits into a packet or two as it is.
constexpr size_t kShortestCompressed = 2 << 10;
/// What may wait for a client that doesn't read. A start's data have half a megabyte.
constexpr size_t kLongestQueue = 16 << 20;
/// For a web request to come, and for each piece of its answer to be taken.
constexpr std::chrono::seconds kPatience(30);
}  // namespace

// The thread starts last, when the members that it uses exist, and is joined first, before they
// go.
class Listener::Door {
 public:
  // Port 0 lets the system choose, so the number is read back from the acceptor. Bound to the
  // loopback address, it can't be reached from other machines.
  Door(uint16_t port, std::filesystem::path content, Events events)
      : _acceptor(_context, {asio::ip::address_v4::loopback(), port}),
        _port(_acceptor.local_endpoint().port()),
        _pages(std::move(content)),
        _events(std::make_shared<Events>(std::move(events))) {
    asio::co_spawn(_context, Accept(), asio::detached);
    asio::co_spawn(_context, Tick(), asio::detached);
    _thread = std::thread([this] { _context.run(); });
  }
  // Stopping lets the running handler finish and leaves the rest undone, so messages still in a
  // queue are lost.
  ~Door() {
    _context.stop();
    _thread.join();
  }

  uint16_t Port() const { return _port; }

  // Returns at once: the text is queued later, on the door's thread. If the client has gone by
  // then, the text is dropped.
  void Send(ClientId id, std::string text) {
    asio::post(_context, [this, id, text = std::move(text)]() mutable {
      auto found = _clients.find(id);
      if (found == _clients.end()) return;
      Client& client = *found->second;
      client.waiting += text.size();
      client.queue.push_back(std::move(text));
      // Closing makes the pending read in `Converse` fail, which removes the client and reports it
      // closed.
      if (client.waiting > kLongestQueue) beast::get_lowest_layer(client.socket).close();
      // Beast allows one write at a time on a socket, so a `Write` that is already running picks
      // the new text up from the queue.
      if (!std::exchange(client.writing, true)) {
        asio::co_spawn(_context, Write(found->second), asio::detached);
      }
    });
  }
  void Cut(ClientId id) {
    asio::post(_context, [this, id] {
      auto found = _clients.find(id);
      if (found != _clients.end()) beast::get_lowest_layer(found->second->socket).close();
    });
  }

 private:
  // Shared by the map, `Converse` and `Write`, so that a write still under way keeps it alive
  // after it has left the map.
  struct Client {
    explicit Client(beast::tcp_stream stream) : socket(std::move(stream)) {}
    beast::websocket::stream<beast::tcp_stream> socket;
    std::deque<std::string> queue;
    size_t waiting = 0;  ///< bytes in the queue
    bool writing = false;
  };

  asio::awaitable<void> Accept() {
    for (;;) {
      boost::system::error_code failed;
      tcp::socket socket =
          co_await _acceptor.async_accept(asio::redirect_error(asio::use_awaitable, failed));
      if (failed) {
        // Out of file descriptors, mostly: some are free again when a client has gone.
        asio::steady_timer pause(_context, kTick);
        co_await pause.async_wait(asio::use_awaitable);
        continue;
      }
      socket.set_option(tcp::no_delay(true), failed);
      asio::co_spawn(_context, Serve(beast::tcp_stream(std::move(socket))), asio::detached);
    }
  }

  asio::awaitable<void> Tick() {
    std::weak_ptr<bool> last;
    for (asio::steady_timer timer(_context);;) {
      timer.expires_after(kTick);
      co_await timer.async_wait(asio::use_awaitable);
      // One at a time, or they would pile up before a server that can't keep pace.
      if (!last.expired()) continue;
      // The posted function holds the last reference once this round ends, so `last` expires when
      // that function is gone. If a tick is posted at 0 ms and is dealt with after 500 ms, the
      // rounds at 200 and 400 post nothing and the one at 600 does.
      const auto tick = std::make_shared<bool>();
      last = tick;
      Tell([tick](const Events& events) { events.timePasses(); });
    }
  }

  asio::awaitable<void> Serve(beast::tcp_stream stream) {
    beast::flat_buffer buffer;
    try {
      for (;;) {
        WebPages::Request request;
        stream.expires_after(kPatience);
        co_await beast::http::async_read(stream, buffer, request, asio::use_awaitable);
        // Browsers name the page that opens a socket; the game names none.
        const bool isOfWebPage = request.count(beast::http::field::origin) > 0;
        if (beast::websocket::is_upgrade(request) && request.target() == "/connect" &&
            !isOfWebPage) {
          // The deadline set for the request would otherwise cut the conversation after 30
          // seconds.
          stream.expires_never();
          co_await Converse(std::make_shared<Client>(std::move(stream)), std::move(request));
          co_return;
        }
        const WebPages::Page page = _pages.Answer(request);
        // The serializer refers to the response without copying it, so `page` has to outlive the
        // loop.
        beast::http::serializer<false, WebPages::Response::body_type> pieces(page.response);
        while (!pieces.is_done()) {
          stream.expires_after(kPatience);
          co_await beast::http::async_write_some(stream, pieces, asio::use_awaitable);
        }
        if (!page.response.keep_alive()) co_return;
      }
    } catch (const boost::system::system_error&) {
      // The client has gone.
    }
  }

  asio::awaitable<void> Converse(std::shared_ptr<Client> client, WebPages::Request request) {
    const ClientId id = ++_lastId;
    try {
      client->socket.read_message_max(kLongestMessage);
      beast::websocket::permessage_deflate compression;
      compression.server_enable = true;
      compression.msg_size_threshold = kShortestCompressed;
      // Compression is agreed on in the handshake, so it has to be set before `async_accept`.
      client->socket.set_option(compression);
      co_await client->socket.async_accept(request, asio::use_awaitable);
      _clients.emplace(id, client);
      Tell([id](const Events& events) { events.opened(id); });
      beast::flat_buffer buffer;
      for (;;) {
        co_await client->socket.async_read(buffer, asio::use_awaitable);
        Tell([id, text = beast::buffers_to_string(buffer.data())](const Events& events) {
          events.received(id, text);
        });
        // Without this the next message would be appended to the last one.
        buffer.clear();
      }
    } catch (const boost::system::system_error&) {
      // A goodbye, or none: it is over either way.
    }
    // A failed handshake never put the client into the map, so `closed` is reported just for those
    // that were reported `opened`.
    if (_clients.erase(id)) Tell([id](const Events& events) { events.closed(id); });
  }

  static asio::awaitable<void> Write(std::shared_ptr<Client> client) {
    try {
      while (!client->queue.empty()) {
        // The text stays in the queue while it is sent, since the buffer only points to it. A
        // deque's `push_back` doesn't move it.
        co_await client->socket.async_write(asio::buffer(client->queue.front()),
                                            asio::use_awaitable);
        client->waiting -= client->queue.front().size();
        client->queue.pop_front();
      }
      // The coroutine doesn't pause between the empty check and this line, so `Send` can't queue a
      // text that nobody writes.
      client->writing = false;
    } catch (const boost::system::system_error&) {
      // `Converse` notices it too.
    }
  }

  /// Nothing is reported any more once the listener is gone.
  template <class F>
  void Tell(F what) {
    // The pointer is weak because the door owns the events: one that was posted before the door
    // went and runs after it finds nothing to call.
    MainThread::Post([events = std::weak_ptr<Events>(_events), what = std::move(what)] {
      if (auto listening = events.lock()) what(*listening);
    });
  }

  asio::io_context _context{1};
  tcp::acceptor _acceptor;
  const uint16_t _port;
  WebPages _pages;
  std::shared_ptr<Events> _events;
  ClientId _lastId = 0;
  std::map<ClientId, std::shared_ptr<Client>> _clients;
  std::thread _thread;
};

Listener::Listener(uint16_t port, std::filesystem::path content, Events events)
    : _door(std::make_unique<Door>(port, std::move(content), std::move(events))) {}
Listener::Listener(Events events)
    : _direct(std::make_unique<DirectListener>(DirectListener::Events{
          std::move(events.opened), std::move(events.received), std::move(events.closed)})) {}
Listener::~Listener() = default;

uint16_t Listener::Port() const {
  return _door ? _door->Port() : 0;
}
std::string Listener::Url() const {
  return _door ? fmt::format("ws://localhost:{}", Port()) : DirectListener::kAddress;
}
void Listener::Send(ClientId client, std::string text) {
  _door ? _door->Send(client, std::move(text)) : _direct->Send(client, std::move(text));
}
void Listener::Cut(ClientId client) {
  _door ? _door->Cut(client) : _direct->Cut(client);
}

}  // namespace server
