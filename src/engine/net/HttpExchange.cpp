/*
 * Carries one question over a spare or new connection and hands out the answer's body in blocks.
 * Ask comes first: it calls Send for each address until no redirection is left, and Send creates
 * the parser that the status, the header fields, Length and Read depend on. Read then fills the
 * caller's block, and at the body's end passes the connection on to the spare ones.
 */
#include "engine/net/HttpExchange.h"

#include <boost/asio/redirect_error.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/http/string_body.hpp>
#include <boost/beast/http/write.hpp>

#include "engine/net/NetThread.h"
#include "engine/net/SpareConnections.h"

namespace asio = boost::asio;
namespace http = boost::beast::http;

namespace {
constexpr int kMostRedirections = 5;
}  // namespace

std::optional<Url> HttpExchange::ParseAddress(std::string_view text) {
  std::optional<Url> url = Url::Parse(text);
  if (url && url->scheme != "http" && url->scheme != "https") url.reset();
  return url;
}

asio::awaitable<void> HttpExchange::Ask(HttpQuestion question) {
  _silence = std::chrono::milliseconds(static_cast<int64_t>(question.silence * 1000));
  // Six requests at most: the first and five redirections. If the sixth answer redirects too, the
  // loop ends and this throws.
  for (int redirections = 0; redirections <= kMostRedirections; ++redirections) {
    co_await Send(question);
    // A redirected post isn't repeated elsewhere; its 3xx status stays, and CheckStatus makes a
    // failure of it.
    const std::optional<Url> on = question.json ? std::nullopt : Redirection(question.url);
    if (!on) co_return;
    question.url = *on;
  }
  throw HttpFailure("the server sends us round in circles");
}

asio::awaitable<void> HttpExchange::Send(const HttpQuestion& question) {
  http::request<http::string_body> request(question.json ? http::verb::post : http::verb::get,
                                           question.url.target, 11);
  request.set(http::field::host, question.url.HostHeader());
  if (question.most) {
    // Both ends of a range count: from 100 with at most 50 gives "bytes=100-149".
    const int64_t last = question.from + *question.most - 1;
    request.set(http::field::range, fmt::format("bytes={}-{}", question.from, last));
  } else if (question.from > 0) {
    request.set(http::field::range, fmt::format("bytes={}-", question.from));
  }
  if (question.json) {
    request.set(http::field::content_type, "application/json");
    request.body() = *question.json;
    request.prepare_payload();
  }
  _server = question.url;
  for (const bool spare : {true, false}) {
    // What is posted must not arrive twice, so it gets a connection that is sure to hold.
    if (spare && question.json) continue;
    // Abort reaches only the stream that exists at that moment, so without this test a new one
    // would connect after it.
    if (_aborted) throw boost::system::system_error(asio::error::operation_aborted);
    _stream = spare ? SpareConnections::Take(_server)
                    : std::make_unique<NetStream>(NetThread::Context().get_executor());
    if (!_stream) continue;
    try {
      if (!spare) co_await _stream->Connect(_server, _silence);
      // One limit for sending the request and reading the head together.
      _stream->next_layer().expires_after(_silence);
      co_await http::async_write(*_stream, request, asio::use_awaitable);
      // Leaves nothing of a failed spare connection or of the answer that redirected us.
      _buffer.clear();
      _parser.emplace();
      _broken = {};
      // Beast would refuse long bodies by default; how much is too much is left to whoever calls
      // Read.
      _parser->body_limit(boost::none);
      co_await http::async_read_header(*_stream, _buffer, *_parser, asio::use_awaitable);
      co_return;
    } catch (const boost::system::system_error&) {
      // The server may have closed a spare connection just now.
      if (!spare || _aborted) throw;
    }
  }
}

std::optional<Url> HttpExchange::Redirection(const Url& from) const {
  const int status = Status();
  if (status != 301 && status != 302 && status != 303 && status != 307 && status != 308) return {};
  const std::optional<Url> to = from.Resolve(Header(http::field::location));
  // From https only https will do, so a redirection can't take off the encryption; from http both
  // are accepted.
  if (!to || (to->scheme != "https" && (to->scheme != "http" || from.IsSecure()))) {
    throw HttpFailure("the server sends us on to a bad address");
  }
  return to;
}

void HttpExchange::CheckStatus() const {
  if (Status() / 100 == 2) return;
  const std::string_view own = _parser->get().reason();
  const std::string_view usual = http::obsolete_reason(_parser->get().result());
  throw HttpFailure(fmt::format("HTTP status {} {}", Status(), own.empty() ? usual : own));
}

std::optional<int64_t> HttpExchange::Length() const {
  // Counts this answer's body: for a range that is the part, not the whole file.
  const auto length = _parser->content_length();
  return length ? std::optional(static_cast<int64_t>(*length)) : std::nullopt;
}

asio::awaitable<size_t> HttpExchange::Read(std::span<char> block) {
  while (!_parser->is_done()) {
    if (_broken) throw boost::system::system_error(_broken);
    auto& body = _parser->get().body();
    body.data = block.data();
    // The parser lowers the size by what it has written: 16384 before and 12288 after mean that
    // 4096 bytes arrived. If none did, as when only a chunk's head came, the loop reads on.
    body.size = block.size();
    _stream->next_layer().expires_after(_silence);
    boost::system::error_code error;
    co_await http::async_read_some(*_stream, _buffer, *_parser,
                                   asio::redirect_error(asio::use_awaitable, error));
    // A full block is reported as need_buffer and is no failure. A real error is kept, so that the
    // bytes before it go out first and the next round or call throws.
    if (error && error != http::error::need_buffer) _broken = error;
    if (const size_t arrived = block.size() - body.size) co_return arrived;
  }
  // Only a body read to its end leaves the connection ready for another request. The stream is
  // moved away, so a further call just gives 0 and Abort can't touch the spare.
  if (_stream && !_aborted && _parser->keep_alive())
    SpareConnections::Keep(_server, std::move(_stream));
  co_return 0;
}

void HttpExchange::Abort() {
  // Never reset: an aborted exchange can't ask again.
  _aborted = true;
  if (_stream) _stream->Abort();
}
