#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/Future.h"
#include "engine/Math.h"

struct WebSocketOptions {
  /// For reaching the server, with certificates and greeting.
  Seconds connectTimeout = 10;
  /// A peer that shows no sign of life for this long is gone. It is asked for one after half of it.
  Seconds idleTimeout = 20;
  /// For each message still queued at `Close`, and for the peer's goodbye.
  Seconds closeTimeout = 3;
  /// A longer message ends the connection.
  size_t maxMessageBytes = 16 << 20;
};

/// A conversation with a server in text frames. It runs on the net module's own thread and is used
/// from the main one: `opened`, `error` and `closed` arrive at the start of a frame, received
/// messages wait until `DeliverMessages` asks for them, and `closed` waits for the messages that
/// came before it. Destroying it, even inside one of its own handlers, ends the connection without
/// another call.
class WebSocket {
 public:
  enum class State { Connecting, Open, Closing, Closed };
  using HandlerId = int;

  /// For "ws" and "wss" addresses. A bad address gives none, and `error` says why.
  static std::unique_ptr<WebSocket> Create(std::string_view url, std::string& error,
                                           WebSocketOptions options = {});
  ~WebSocket();

  /// Handlers are called in the order in which they were attached.
  HandlerId OnOpened(std::function<void()> handler);
  /// Gets the error's text. A server that can't be reached says "unable to connect to the remote
  /// server", followed by the reason. `closed` always follows.
  HandlerId OnError(std::function<void(const std::string&)> handler);
  /// Gets the close code: the peer's own, or 1006 when the connection broke.
  HandlerId OnClosed(std::function<void(int)> handler);
  HandlerId OnMessage(std::function<void(std::string_view)> handler);
  void Detach(HandlerId handler);
  void DetachAll();

  /// Starts connecting; once only.
  void Open();
  /// Ends when the socket has taken the text. Fails unless the socket is open.
  Future<void> Send(std::string text);
  /// Sends what is queued, says goodbye and waits for the peer's. Ends when the connection is gone.
  Future<void> Close(int code = 1000);
  /// Hands the messages received by now to the handlers, in order. As soon as `pauses` says so, the
  /// rest waits for the next call.
  void DeliverMessages(const std::function<bool()>& pauses = {});
  /// How long ago the message that a handler is getting just now came; otherwise 0.
  Seconds MessageAge() const;
  /// How many bytes there are of the message that is arriving just now; 0 between two messages.
  size_t Arriving() const;

  /// `Connecting` until opened, even before `Open`.
  State GetState() const;

 private:
  struct Inbox;
  class Connection;
  explicit WebSocket(std::shared_ptr<Inbox> inbox, std::shared_ptr<Connection> connection);

  std::shared_ptr<Inbox> _inbox;
  std::shared_ptr<Connection> _connection;
};

std::string_view NameOf(WebSocket::State state);
