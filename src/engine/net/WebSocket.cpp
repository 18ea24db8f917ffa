/*
 * Carries texts between the main thread and a server, either one in this process (`Direct`) or one
 * across the network (`Remote`). `Create` picks the connection and joins it to an `Inbox` that
 * both sides own, so either may outlive the other. Received texts go into the inbox under its lock
 * and wait for `DeliverMessages`; opening and closing are posted to the main thread, where the
 * handlers run. `closed` is held back until the last waiting message is out. Each connection ends
 * in its own `End`, whose first call decides the code and the reason.
 */
#include "engine/net/WebSocket.h"

#include <atomic>
#include <boost/asio/buffer.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket/stream.hpp>
#include <deque>
#include <mutex>

#include "engine/Log.h"
#include "engine/device/DateTime.h"
#include "engine/device/Uptime.h"
#include "engine/net/DirectListener.h"
#include "engine/net/NetStream.h"
#include "engine/net/NetThread.h"

namespace asio = boost::asio;
namespace websocket = boost::beast::websocket;

namespace {

constexpr int kBroken = websocket::close_code::abnormal;

// Fractions of a millisecond are cut off: 0.25 s gives 250 ms, 0.0004 s gives 0.
std::chrono::milliseconds Milliseconds(Seconds seconds) {
  return std::chrono::milliseconds(static_cast<int64_t>(seconds * 1000));
}

/// Handlers of one kind. Each may attach, detach and destroy what it likes while they are called.
template <class... Args>
class Handlers {
 public:
  using Handler = std::function<void(Args...)>;

  void Add(int id, Handler handler) {
    _handlers.push_back({id, std::make_shared<Handler>(std::move(handler))});
  }
  void Remove(int id) {
    std::erase_if(_handlers, [id](const Entry& each) { return each.id == id; });
  }
  void Clear() { _handlers.clear(); }

  // Goes through a copy, since a handler may change the list while it runs. One that is attached
  // meanwhile waits for the next call, and one that is removed is skipped, because each is looked
  // up in the real list again. With 1, 2 and 3 attached, if 1 removes 2 and adds 4, then 1 and 3
  // run. The shared pointer in the copy keeps a handler alive that removes itself.
  void Call(Args... args) const {
    const std::vector<Entry> now = _handlers;
    for (const Entry& each : now) {
      if (std::none_of(_handlers.begin(), _handlers.end(),
                       [&](const Entry& e) { return e.id == each.id; }))
        continue;
      // A standard exception ends just this handler; the next ones still run.
      try {
        (*each.handler)(args...);
      } catch (const std::exception& e) {
        LogError("a WebSocket's handler failed: {}", e.what());
      }
    }
  }

 private:
  struct Entry {
    int id;
    std::shared_ptr<Handler> handler;
  };
  std::vector<Entry> _handlers;
};

}  // namespace

/// The main thread's side: what has happened, and who wants to know. Only the messages are shared.
struct WebSocket::Inbox {
  State state = State::Connecting;
  bool started = false;
  int lastId = 0;
  Handlers<> opened;
  Handlers<const std::string&> error;
  Handlers<int> closed;
  Handlers<std::string_view> message;
  // Completed as soon as the connection has ended, even while messages still wait; `Close` hands
  // out its future.
  Promise<void> gone;
  // Waits until the messages before it are delivered.
  std::optional<int> closeCode;
  std::atomic<size_t> arriving = 0;  // written by the net thread
  Seconds messageAge = 0;            // of the one that is being handed out

  void Add(std::string text) {
    std::scoped_lock lock(_mutex);
    _messages.push_back({std::move(text), Uptime()});
  }
  size_t Count() {
    std::scoped_lock lock(_mutex);
    return _messages.size();
  }
  void HandOutNext() {
    Message next;
    {
      // The message is taken out under the lock but handed out without it, so the net thread can
      // add more meanwhile and a handler may call back in here.
      std::scoped_lock lock(_mutex);
      // A handler that delivers messages itself may have emptied the queue since it was counted.
      if (_messages.empty()) return;
      next = std::move(_messages.front());
      _messages.pop_front();
    }
    messageAge = Uptime() - next.came;
    message.Call(next.text);
    messageAge = 0;
  }

  void DetachAll() {
    opened.Clear();
    error.Clear();
    closed.Clear();
    message.Clear();
  }
  void Opened() {
    // After a `Close` during connecting the state is `Closing`, and an opening that was already on
    // its way must not be told any more.
    if (state != State::Connecting) return;
    state = State::Open;
    opened.Call();
  }
  // The state changes before any handler runs, so a `Send` from inside one fails. The code is kept
  // and not told at once, since messages may still wait: with none left `TellClosed` passes it on
  // right here, otherwise at the end of the `DeliverMessages` that empties the queue.
  void Closed(int code, const std::string& why) {
    state = State::Closed;
    closeCode = code;
    if (!why.empty()) error.Call(why);
    gone.Complete();
    TellClosed();
  }
  void TellClosed() {
    // The code is taken out before the handlers run, so `closed` comes once even if one of them
    // calls `DeliverMessages`.
    if (closeCode && Count() == 0) closed.Call(*std::exchange(closeCode, std::nullopt));
  }

 private:
  struct Message {
    std::string text;
    Seconds came = 0;  // by `Uptime`
  };
  std::mutex _mutex;
  std::deque<Message> _messages;
};

/// The way to the server. These are called on the main thread.
class WebSocket::Connection {
 public:
  class Remote;
  class Direct;

  virtual ~Connection() = default;
  virtual void Open() = 0;
  virtual void Send(std::string text, Promise<void> taken) = 0;
  virtual void Close(int code) = 0;
  /// Nobody listens any more. A goodbye under way may end.
  virtual void Abandon() = 0;
  /// Before messages are delivered.
  virtual void Poll() {}
};

/// To a server in this process.
class WebSocket::Connection::Direct : public Connection {
 public:
  Direct(const WebSocketOptions& options, std::shared_ptr<Inbox> inbox)
      : _connectTimeout(TimeSpan::FromSeconds(options.connectTimeout)), _inbox(std::move(inbox)) {}

  void Open() override {
    _began = DateTime::UtcNow();
    Reach();
  }
  void Send(std::string text, Promise<void> taken) override {
    if (!_line) return taken.Fail("the socket is closed");
    _line->Send(std::move(text), std::move(taken));
  }
  void Close(int code) override { End(code, {}); }
  void Abandon() override { End(kBroken, {}); }
  // A cut is noticed here, so that each of several games hears of it in a frame of its own.
  void Poll() override {
    // Before `Open` has set `_began` there is nothing to reach for.
    if (_began && !_line) Reach();
    if (_line && !_line->IsOpen()) End(kBroken, "the server has cut the connection");
    if (_line) _inbox->arriving = _line->Arriving();
  }

 private:
  // Tried by `Open` and again by each `Poll` until there is a line. While the listener holds, the
  // attempt is put off until `_connectTimeout` is over; when no line comes back it fails at once.
  // The callback owns the inbox and not this object, so a text may still come in after the
  // connection is gone.
  void Reach() {
    if (_ended) return;
    if (DirectListener::Holds()) {
      if (DateTime::UtcNow() - *_began < _connectTimeout) return;
      return End(kBroken, "unable to connect to the remote server: no answer in time");
    }
    _line = DirectListener::Line::Open(
        [inbox = _inbox](std::string text) { inbox->Add(std::move(text)); });
    if (!_line) return End(kBroken, "unable to connect to the remote server: nobody listens");
    // Posted, so that `opened` comes at the start of a frame and not from inside `Open` or
    // `DeliverMessages`.
    MainThread::Post([inbox = _inbox] { inbox->Opened(); });
  }
  void End(int code, std::string why) {
    // `Poll` may come by here again in later frames, once the line is shut; the first code and
    // reason stand.
    if (std::exchange(_ended, true)) return;
    if (_line) _line->Close();
    MainThread::Post([inbox = _inbox, code, why = std::move(why)] { inbox->Closed(code, why); });
  }

  const TimeSpan _connectTimeout;
  const std::shared_ptr<Inbox> _inbox;
  std::optional<DateTime> _began;
  std::shared_ptr<DirectListener::Line> _line;
  bool _ended = false;
};

/// Over the net, on the net thread. It lives as long as one of its coroutines runs.
class WebSocket::Connection::Remote : public Connection,
                                      public std::enable_shared_from_this<Remote> {
 public:
  Remote(Url url, const WebSocketOptions& options, std::shared_ptr<Inbox> inbox)
      : _url(std::move(url)), _options(options), _inbox(std::move(inbox)) {}

  void Open() override {
    OnNet([this] {
      // This one deadline covers everything from reaching the server to the handshake; `Greet`
      // stops it when that is through.
      StartTimer(_options.connectTimeout,
                 "unable to connect to the remote server: no answer in time");
      Spawn(Talk(shared_from_this()));
    });
  }
  void Send(std::string text, Promise<void> taken) override {
    OnNet([this, text = std::move(text), taken = std::move(taken)]() mutable {
      Queue(std::move(text), std::move(taken));
    });
  }
  void Close(int code) override {
    OnNet([this, code] { SayGoodbye(code); });
  }
  void Abandon() override {
    OnNet([this] {
      // With `_closing` set, `Write` still sends the queue and the close frame under the timer,
      // and holds this object through its `self`.
      if (!_closing) End(kBroken, {});
    });
  }

 private:
  struct Outgoing {
    std::string text;
    Promise<void> taken;
  };

  // Asio's handlers may be moved only, unlike std::function.
  template <class F>
  void OnNet(F work) {
    // `self` keeps the object alive until the work has run, so the raw `this` captured in `work`
    // stays valid. Since `Open`, `Send`, `Close` and `Abandon` all come through here, the fields
    // below change on the net thread alone and need no lock.
    asio::post(NetThread::Context(),
               [self = shared_from_this(), work = std::move(work)]() mutable { work(); });
  }

  void Queue(std::string text, Promise<void> taken) {
    if (_ended) return taken.Fail("the socket is closed");
    _queue.push_back({std::move(text), std::move(taken)});
    // Beast allows one write at a time, so there is one writer. A text that is queued while
    // `Write` runs is picked up by its loop.
    if (!std::exchange(_writing, true)) Spawn(Write(shared_from_this()));
  }
  // Before the handshake is through there is nobody to say goodbye to, so the connection ends at
  // once. Otherwise the queue goes out first: `Write` looks at `_closing` after the last text and
  // sends the close frame then. It is started here if it isn't running.
  void SayGoodbye(int code) {
    if (_ended || _closing) return;
    _closing = code;
    if (!_open) return End(kBroken, {});
    StartTimer(_options.closeTimeout, {});
    if (!std::exchange(_writing, true)) Spawn(Write(shared_from_this()));
  }

  static void Spawn(asio::awaitable<void> work) {
    asio::co_spawn(NetThread::Context(), std::move(work), asio::detached);
  }

  /// Ends the connection unless it is stopped in time.
  void StartTimer(Seconds duration, std::string why) {
    // A new expiry cancels the wait before it, so there is one deadline at a time.
    _timer.expires_after(Milliseconds(duration));
    _timer.async_wait(
        [self = shared_from_this(), why = std::move(why)](boost::system::error_code stopped) {
          // Stopped or started anew at the very moment it ran out, it still comes by here.
          const bool isOver = self->_timer.expiry() <= std::chrono::steady_clock::now();
          if (!stopped && isOver) self->End(kBroken, why);
        });
  }
  // Moving the expiry cancels the wait, and moving it to the far end of time also makes `isOver`
  // false for a handler that is already on its way.
  void StopTimer() { _timer.expires_at(std::chrono::steady_clock::time_point::max()); }

  template <class F>
  void OnMain(F work) {
    // The inbox goes along and not this object, which may be gone by the time the work runs.
    MainThread::Post([inbox = _inbox, work = std::move(work)] { work(*inbox); });
  }

  /// Whatever ends it comes by here; only the first time counts.
  void End(int code, std::string why) {
    if (std::exchange(_ended, true)) return;
    StopTimer();
    _stream.next_layer().Abort();
    // The promises fail but the entries stay in the queue: a write under way still points into the
    // text at its front.
    for (Outgoing& each : _queue) each.taken.Fail("the socket closed before it was sent");
    OnMain([code, why = std::move(why)](Inbox& inbox) { inbox.Closed(code, why); });
  }

  // Connecting and reading are tried separately, so that a failure before the opening gets the
  // "unable to connect" wording and a later one just its own text. `self` is a parameter and thus
  // lives in the coroutine's frame, which keeps the object until this returns.
  static asio::awaitable<void> Talk(std::shared_ptr<Remote> self) {
    try {
      co_await self->Greet();
    } catch (const boost::system::system_error& e) {
      self->End(kBroken, "unable to connect to the remote server: " + TextOf(e.code()));
      co_return;
    }
    try {
      co_await self->Read();
    } catch (const boost::system::system_error& e) {
      // While we say goodbye, `Write` sees to the end.
      if (e.code() == websocket::error::closed) {
        // The peer said goodbye. Its close frame may carry no code, which is 0 here and is told as
        // 1005.
        const int code = self->_stream.reason().code;
        self->End(code ? code : static_cast<int>(websocket::close_code::no_status), {});
      } else if (!self->_closing) {
        self->End(kBroken, TextOf(e.code()));
      }
    }
  }

  asio::awaitable<void> Greet() {
    co_await _stream.next_layer().Connect(_url, Milliseconds(_options.connectTimeout));
    _stream.set_option(websocket::stream_base::timeout{Milliseconds(_options.connectTimeout),
                                                       Milliseconds(_options.idleTimeout), true});
    _stream.read_message_max(_options.maxMessageBytes);
    // The server may compress what it sends. We don't: a message's length would give away something
    // about the tokens in it.
    websocket::permessage_deflate compression;
    compression.client_enable = true;
    _stream.set_option(compression);
    _stream.compress(false);
    co_await _stream.async_handshake(_url.HostHeader(), _url.target, asio::use_awaitable);
    // The timer or a `Close` may have ended it during the handshake; an `opened` must not be
    // posted after that.
    if (_ended) co_return;
    _open = true;
    StopTimer();
    OnMain([](Inbox& inbox) { inbox.Opened(); });
  }

  asio::awaitable<void> Read() {
    // With room for the longest message, of which only what arrives takes memory: Beast loses its
    // place in a compressed one that fills what it is given, and breaks off at the next.
    boost::beast::flat_buffer buffer;
    while (!_ended) {
      // At least 1, since `read_message_max` keeps the buffer at or below the limit. With the
      // default of 16777216 bytes and 1000 already there, it is 16777217 - 1000 = 16776217.
      const size_t room = _options.maxMessageBytes + 1 - buffer.size();
      buffer.commit(co_await _stream.async_read_some(buffer.prepare(room), asio::use_awaitable));
      // The size so far while a message comes in pieces, and back to 0 with its last piece.
      _inbox->arriving = _stream.is_message_done() ? 0 : buffer.size();
      if (!_stream.is_message_done()) continue;
      _inbox->Add(std::string(static_cast<const char*>(buffer.data().data()), buffer.size()));
      buffer.consume(buffer.size());
    }
  }

  // Runs until the queue is empty and then returns; `Queue` or `SayGoodbye` starts the next one.
  // During a goodbye it goes on to the close frame: with two texts queued at `Close` the order is
  // text, text, close, and the timer starts anew after each text.
  static asio::awaitable<void> Write(std::shared_ptr<Remote> self) {
    try {
      while (!self->_queue.empty() && !self->_ended) {
        // `push_back` on a deque leaves references to its elements valid, so `Queue` may add texts
        // while the front one is being written.
        co_await self->_stream.async_write(asio::buffer(self->_queue.front().text),
                                           asio::use_awaitable);
        self->_queue.front().taken.Complete();
        self->_queue.pop_front();
        if (self->_closing) self->StartTimer(self->_options.closeTimeout, {});
      }
      self->_writing = false;
      if (!self->_closing || self->_ended) co_return;
      self->_writing = true;  // nothing goes after the goodbye
      co_await self->_stream.async_close(static_cast<uint16_t>(*self->_closing),
                                         asio::use_awaitable);
      // A code from the peer goes before the one we closed with.
      const int code = self->_stream.reason().code;
      self->End(code ? code : *self->_closing, {});
    } catch (const boost::system::system_error& e) {
      // While closing, a failure still gives 1006, but with an empty reason, so the `error`
      // handlers aren't called.
      self->End(kBroken, self->_closing ? std::string() : TextOf(e.code()));
    }
  }

  const Url _url;
  const WebSocketOptions _options;
  const std::shared_ptr<Inbox> _inbox;
  websocket::stream<NetStream> _stream{NetThread::Context().get_executor()};
  asio::steady_timer _timer{NetThread::Context()};
  std::deque<Outgoing> _queue;
  std::optional<int> _closing;
  bool _open = false;
  bool _writing = false;
  bool _ended = false;
};

// The address is checked before the kind of connection is chosen, so the direct listener's has to
// parse as "ws" or "wss" too. Nothing is reached for until `Open`.
std::unique_ptr<WebSocket> WebSocket::Create(std::string_view address, std::string& error,
                                             WebSocketOptions options) {
  std::optional<Url> url = Url::Parse(address);
  if (!url || (url->scheme != "ws" && url->scheme != "wss")) {
    error = fmt::format("not a WebSocket address: \"{}\"", address);
    return nullptr;
  }
  auto inbox = std::make_shared<Inbox>();
  std::shared_ptr<Connection> connection;
  if (address.starts_with(DirectListener::kAddress)) {
    connection = std::make_shared<Connection::Direct>(options, inbox);
  } else {
    connection = std::make_shared<Connection::Remote>(std::move(*url), options, inbox);
  }
  return std::unique_ptr<WebSocket>(new WebSocket(std::move(inbox), std::move(connection)));
}

WebSocket::WebSocket(std::shared_ptr<Inbox> inbox, std::shared_ptr<Connection> connection)
    : _inbox(std::move(inbox)), _connection(std::move(connection)) {}

// The handlers go first: what the ending connection still posts finds nobody to call, and a
// `Handlers::Call` under way skips those it hasn't reached.
WebSocket::~WebSocket() {
  _inbox->DetachAll();
  _connection->Abandon();
}

WebSocket::HandlerId WebSocket::OnOpened(std::function<void()> handler) {
  _inbox->opened.Add(++_inbox->lastId, std::move(handler));
  return _inbox->lastId;
}

WebSocket::HandlerId WebSocket::OnError(std::function<void(const std::string&)> handler) {
  _inbox->error.Add(++_inbox->lastId, std::move(handler));
  return _inbox->lastId;
}

WebSocket::HandlerId WebSocket::OnClosed(std::function<void(int)> handler) {
  _inbox->closed.Add(++_inbox->lastId, std::move(handler));
  return _inbox->lastId;
}

WebSocket::HandlerId WebSocket::OnMessage(std::function<void(std::string_view)> handler) {
  _inbox->message.Add(++_inbox->lastId, std::move(handler));
  return _inbox->lastId;
}

// One counter numbers the handlers of all four lists, so an id is in one of them at most and
// trying each is enough.
void WebSocket::Detach(HandlerId handler) {
  _inbox->opened.Remove(handler);
  _inbox->error.Remove(handler);
  _inbox->closed.Remove(handler);
  _inbox->message.Remove(handler);
}

void WebSocket::DetachAll() {
  _inbox->DetachAll();
}

void WebSocket::Open() {
  // The state is `Connecting` both before and after the first `Open`, so `started` has to tell the
  // two apart. After a `Close` the state has moved on and nothing is started.
  if (_inbox->state != State::Connecting || std::exchange(_inbox->started, true)) return;
  _connection->Open();
}

Future<void> WebSocket::Send(std::string text) {
  Promise<void> taken;
  Future<void> result = taken.GetFuture();
  // This is the main thread's view. If the connection has ended on the net thread meanwhile,
  // `Queue` fails the promise instead.
  if (_inbox->state != State::Open) {
    taken.Fail("the socket isn't open");
    return result;
  }
  _connection->Send(std::move(text), std::move(taken));
  return result;
}

Future<void> WebSocket::Close(int code) {
  if (_inbox->state == State::Connecting || _inbox->state == State::Open) {
    // Set at once, so that later `Send` calls fail and an opening on its way is dropped. A second
    // `Close` sends nothing and just gets a future.
    _inbox->state = State::Closing;
    _connection->Close(code);
  }
  return _inbox->gone.GetFuture();
}

void WebSocket::DeliverMessages(const std::function<bool()>& pauses) {
  // A handler may destroy us.
  const std::shared_ptr<Inbox> inbox = _inbox;
  _connection->Poll();
  // The server may have spoken already, but `opened` comes first.
  if (inbox->state == State::Connecting) return;
  // Counted once: what comes in while handlers run waits for the next call, so a busy server can't
  // hold up the frame. With 3 waiting and `pauses` true after the second, 1 stays in the queue.
  for (size_t left = inbox->Count(); left > 0 && !(pauses && pauses()); --left) {
    inbox->HandOutNext();
  }
  // Tells an ending that `Closed` had to put off. It goes through the local `inbox`, since `this`
  // may be gone by now.
  inbox->TellClosed();
}

Seconds WebSocket::MessageAge() const {
  return _inbox->messageAge;
}

size_t WebSocket::Arriving() const {
  return _inbox->arriving;
}

WebSocket::State WebSocket::GetState() const {
  return _inbox->state;
}

std::string_view NameOf(WebSocket::State state) {
  switch (state) {
    case WebSocket::State::Connecting:
      return "Connecting";
    case WebSocket::State::Open:
      return "Open";
    case WebSocket::State::Closing:
      return "Closing";
    case WebSocket::State::Closed:
      return "Closed";
  }
  return "";
}
