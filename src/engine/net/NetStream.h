#pragma once

#include <boost/asio/awaitable.hpp>
#include <boost/asio/ssl/stream.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <boost/beast/websocket/teardown.hpp>
#include <chrono>
#include <optional>

#include "engine/Math.h"
#include "engine/net/ServerSearch.h"
#include "engine/net/Url.h"

/// A connection to a server, encrypted or not as its address asks: one type for both, so that what
/// speaks over it is compiled once. Only the module's own sources include this.
class NetStream {
 public:
  using next_layer_type = boost::beast::tcp_stream;
  using executor_type = next_layer_type::executor_type;

  explicit NetStream(const executor_type& executor) : _search(executor), _tcp(executor) {}

  executor_type get_executor() { return _tcp.get_executor(); }
  next_layer_type& next_layer() { return _tcp; }
  const next_layer_type& next_layer() const { return _tcp; }

  /// Finds the server, connects and checks its certificate. Throws what went wrong, and when it
  /// takes longer than the limit. May be used again for another server.
  boost::asio::awaitable<void> Connect(Url url, std::chrono::milliseconds limit);
  /// Ends whatever it is doing, and all that it would do.
  void Abort();

  template <class Buffers, class Token>
  auto async_read_some(const Buffers& buffers, Token&& token) {
    if (_tls) return _tls->async_read_some(buffers, std::forward<Token>(token));
    return _tcp.async_read_some(buffers, std::forward<Token>(token));
  }
  template <class Buffers, class Token>
  auto async_write_some(const Buffers& buffers, Token&& token) {
    if (_tls) return _tls->async_write_some(buffers, std::forward<Token>(token));
    return _tcp.async_write_some(buffers, std::forward<Token>(token));
  }

  /// How a WebSocket ends its connection.
  template <class Handler>
  friend void async_teardown(boost::beast::role_type role, NetStream& stream, Handler&& handler) {
    using boost::beast::websocket::async_teardown;
    if (stream._tls) return async_teardown(role, *stream._tls, std::forward<Handler>(handler));
    async_teardown(role, stream._tcp, std::forward<Handler>(handler));
  }

 private:
  ServerSearch _search;
  next_layer_type _tcp;
  std::optional<boost::asio::ssl::stream<next_layer_type&>> _tls;
};

/// An error's text for the log and the player.
std::string TextOf(const boost::system::error_code& error);
