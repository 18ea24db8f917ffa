#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

class DirectListener;

namespace server {

/// Lets the clients of this machine in: WebSockets at "/connect", the two questions that a client
/// asks before it connects, and the content's files. It works on a thread of its own; what happens
/// is reported on the main thread.
class Listener {
 public:
  /// Each connection has a number, which no other gets.
  using ClientId = int;
  static constexpr std::chrono::milliseconds kTick{200};
  struct Events {
    std::function<void(ClientId)> opened;
    std::function<void(ClientId, const std::string& text)> received;
    std::function<void(ClientId)> closed;
    /// Every `kTick`, and not before the last time has been dealt with.
    std::function<void()> timePasses;
  };

  /// Port 0 is any free one. Throws when the port is taken.
  Listener(uint16_t port, std::filesystem::path content, Events events);
  /// For clients in this process alone (see `DirectListener`). Nothing says that time passes.
  explicit Listener(Events events);
  /// Cuts all connections, as if the server had been killed.
  ~Listener();

  uint16_t Port() const;
  /// Without "/connect", as the client's settings have it.
  std::string Url() const;
  void Send(ClientId client, std::string text);
  /// Without a goodbye.
  void Cut(ClientId client);

 private:
  class Door;
  // One of the two.
  std::unique_ptr<Door> _door;
  std::unique_ptr<DirectListener> _direct;
};

}  // namespace server
