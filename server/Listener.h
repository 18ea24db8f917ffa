#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

namespace server {

/// Lets the clients of this machine in: WebSockets at "/connect", the two questions that a client
/// asks before it connects, and the content's files. It works on a thread of its own; what happens
/// is told on the main thread.
class Listener {
 public:
  /// Each connection has a number, which no other gets.
  using ClientId = int;
  struct Events {
    std::function<void(ClientId)> opened;
    std::function<void(ClientId, const std::string& text)> received;
    std::function<void(ClientId)> closed;
    /// Several times a second.
    std::function<void()> timePasses;
  };

  /// Port 0 is any free one. Throws when the port is taken.
  Listener(uint16_t port, std::filesystem::path content, Events events);
  /// Cuts all connections, as if the server had been killed.
  ~Listener();

  uint16_t Port() const;
  void Send(ClientId client, std::string text);
  /// Without a goodbye.
  void Cut(ClientId client);

 private:
  class Door;
  std::unique_ptr<Door> _door;
};

}  // namespace server
