#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/Future.h"

/// The server's end of WebSockets within one process: no port, no thread, and what is sent is there
/// in the next frame, always. A `WebSocket` opened with `kAddress` finds the listener that exists
/// then, or fails as it does without a server. All of it belongs to the main thread.
class DirectListener {
 public:
  static constexpr const char* kAddress = "ws://localhost/direct";

  /// Each connection has a number, which no other gets.
  struct Events {
    std::function<void(int client)> opened;
    std::function<void(int client, const std::string& text)> received;
    std::function<void(int client)> closed;
  };
  /// There is one at a time: a second one throws.
  explicit DirectListener(Events events);
  /// Cuts all connections.
  ~DirectListener();
  DirectListener(const DirectListener&) = delete;

  void Send(int client, std::string text);
  /// Without a goodbye.
  void Cut(int client);
  /// As if all lines stood still: the clients' sockets take what they send, but it gets no further
  /// until the lines no longer do, and never if they are cut by then. New connections wait.
  static void Hold(bool holds);
  static bool Holds();
  /// Brings what the server says over a line that takes its time, for tests. None: it's there at
  /// once.
  static inline std::function<void(double bytes, std::function<void()> arrive)> carrier;

  /// The client's end, which `WebSocket` holds.
  class Line {
   public:
    /// Null: nobody listens.
    static std::shared_ptr<Line> Open(std::function<void(std::string text)> hear);
    /// `taken` ends at once, as with a real socket: it says nothing about the server.
    void Send(std::string text, Promise<void> taken = {});
    void Close();
    bool IsOpen() const { return _isOpen; }
    /// What there is of a long message that is being carried.
    size_t Arriving() const { return _arriving; }

   private:
    friend class DirectListener;
    std::function<void(std::string)> _hear;
    int _client = 0;
    bool _isOpen = true;
    size_t _arriving = 0;
  };

 private:
  struct Sent {
    int client;
    std::string text;
  };
  void Take(Sent sent);
  /// In the main thread's next turn, if this listener is still there.
  void Tell(std::function<void(const Events&)> what);

  std::shared_ptr<Events> _events;
  std::map<int, std::shared_ptr<Line>> _lines;
  int _lastClient = 0;
  bool _holds = false;
  std::vector<Sent> _held;
};
