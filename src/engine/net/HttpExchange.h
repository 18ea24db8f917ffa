#pragma once

#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/buffer_body.hpp>
#include <boost/beast/http/parser.hpp>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>

#include "engine/Math.h"
#include "engine/net/NetStream.h"
#include "engine/net/Url.h"

/// What a failed exchange says. Thrown inside the module's coroutines, never out of them.
struct HttpFailure : std::runtime_error {
  using std::runtime_error::runtime_error;
};

struct HttpQuestion {
  Url url;
  /// Posted; without it the address is only read.
  std::optional<std::string> json;
  /// Asks for the bytes from here on,
  int64_t from = 0;
  /// and for at most this many. A server may send more.
  std::optional<int64_t> most = {};
  /// The server mustn't be silent for longer.
  Seconds silence = 10;
};

/// One question to a web server and the answer, read piece by piece. Belongs to the net thread;
/// only the module's own sources include this.
class HttpExchange {
 public:
  /// None unless it is an "http" or "https" address.
  static std::optional<Url> ParseAddress(std::string_view text);

  /// Sends it and reads the head of the answer. Follows redirections.
  boost::asio::awaitable<void> Ask(HttpQuestion question);
  int Status() const { return static_cast<int>(_parser->get().result_int()); }
  /// The server says that it can't answer now.
  bool IsOutOfOrder() const { return _parser && Status() / 100 == 5; }
  /// Throws unless the answer is a good one.
  void CheckStatus() const;
  std::string_view Header(boost::beast::http::field name) const { return _parser->get()[name]; }
  /// What the body will have, if the server says so.
  std::optional<int64_t> Length() const;
  /// 0 at the end. A connection that breaks gives first what has arrived, then throws.
  boost::asio::awaitable<size_t> Read(std::span<char> block);

  /// Ends it at once, wherever it is. Whoever waits for it gets `operation_aborted`.
  void Abort();

 private:
  boost::asio::awaitable<void> Send(const HttpQuestion& question);
  std::optional<Url> Redirection(const Url& from) const;

  Url _server;
  std::unique_ptr<NetStream> _stream;
  boost::beast::flat_buffer _buffer;
  std::optional<boost::beast::http::response_parser<boost::beast::http::buffer_body>> _parser;
  std::chrono::milliseconds _silence{};
  boost::system::error_code _broken;
  bool _aborted = false;
};
