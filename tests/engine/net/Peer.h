/*
 * Runs a scripted TCP server on the loopback address, with helpers to read a request, write bytes
 * or keep silent. One thread accepts a connection, runs the script on it to its end, closes it and
 * accepts the next, so clients are served one at a time. The destructor shuts down the listening
 * socket and the current connection to wake that thread, then joins it.
 */
#pragma once

#include <sys/socket.h>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <functional>
#include <mutex>
#include <string>
#include <thread>

#include "tests/engine/Waiting.h"

/// A server on a free port of this machine. It does to one connection after the other what the test
/// says, good or bad.
class Peer {
 public:
  using Socket = boost::asio::ip::tcp::socket;
  using Script = std::function<void(Socket&)>;

  explicit Peer(Script script) : _script(std::move(script)), _thread([this] { Run(); }) {}
  // A script that waits for anything but its socket, such as a promise, must be released by the
  // test beforehand, or the join never returns.
  ~Peer() {
    ::shutdown(_acceptor.native_handle(), SHUT_RDWR);
    {
      // Under the lock Run can't take the socket back and destroy it in the meantime.
      std::scoped_lock lock(_mutex);
      if (_current) ::shutdown(_current->native_handle(), SHUT_RDWR);
    }
    _thread.join();
  }

  std::string Url(std::string_view scheme, std::string_view path = "/",
                  std::string_view host = "127.0.0.1") const {
    return fmt::format("{}://{}:{}{}", scheme, host, _acceptor.local_endpoint().port(), path);
  }

 private:
  void Run() {
    for (;;) {
      Socket socket(_context);
      boost::system::error_code error;
      _acceptor.accept(socket, error);
      if (error) return;
      SetCurrent(&socket);
      // A failed read or write throws, which is also how the endless loops in scripts end.
      try {
        _script(socket);
      } catch (const boost::system::system_error&) {
        // The client has gone.
      }
      SetCurrent(nullptr);
    }
  }
  void SetCurrent(Socket* socket) {
    std::scoped_lock lock(_mutex);
    _current = socket;
  }

  boost::asio::io_context _context;
  boost::asio::ip::tcp::acceptor _acceptor{_context, {boost::asio::ip::address_v4::loopback(), 0}};
  std::mutex _mutex;
  Socket* _current = nullptr;
  Script _script;
  // Stays the last member: the thread starts at once and uses those above.
  std::thread _thread;
};

/// Holds the connection without a word until the client ends it.
inline void StaySilent(Peer::Socket& socket) {
  char byte = 0;
  while (true) boost::asio::read(socket, boost::asio::buffer(&byte, 1));
}

inline boost::beast::http::request<boost::beast::http::string_body> ReadRequest(
    Peer::Socket& socket) {
  // Bytes read beyond the request are lost with this buffer, so a client must wait for the answer
  // before it asks again.
  boost::beast::flat_buffer buffer;
  boost::beast::http::request<boost::beast::http::string_body> request;
  boost::beast::http::read(socket, buffer, request);
  return request;
}

inline void Write(Peer::Socket& socket, std::string_view text) {
  boost::asio::write(socket, boost::asio::buffer(text.data(), text.size()));
}
