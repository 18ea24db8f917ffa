/*
 * Builds requests and judges answers by their heads alone, without keeping any state, so an answer
 * can be followed or refused before its body is read.
 */
#include "engine/net/HttpMessage.h"

#include <boost/beast/http/status.hpp>

namespace http = boost::beast::http;

std::optional<Url> HttpMessage::ParseAddress(std::string_view text) {
  std::optional<Url> url = Url::Parse(text);
  if (url && url->scheme != "http" && url->scheme != "https") url.reset();
  return url;
}

http::request<http::string_body> HttpMessage::MakeRequest(http::verb verb, const Url& url) {
  // Beast writes HTTP/1.1 as 11. The body is empty; whoever fills it must call prepare_payload
  // afterwards to set its length.
  http::request<http::string_body> request(verb, url.target, 11);
  request.set(http::field::host, url.HostHeader());
  return request;
}

std::optional<Url> HttpMessage::RedirectionOf(const http::response_header<>& answer,
                                              const Url& from) {
  const int status = static_cast<int>(answer.result_int());
  // Other 3xx codes, such as 304, give none here and fail in CheckStatus.
  if (status != 301 && status != 302 && status != 303 && status != 307 && status != 308) return {};
  const std::optional<Url> to = from.Resolve(std::string(answer[http::field::location]));
  // An https address may lead only to https, an http one to either.
  if (!to || (to->scheme != "https" && (to->scheme != "http" || from.IsSecure()))) {
    throw Failure("the server sends us on to a bad address");
  }
  return to;
}

void HttpMessage::CheckStatus(const http::response_header<>& answer) {
  // Whole-number division: 206 gives 2 and passes, 404 gives 4 and throws.
  if (answer.result_int() / 100 == 2) return;
  const std::string_view own(answer.reason().data(), answer.reason().size());
  const auto usual = http::obsolete_reason(answer.result());
  throw Failure(fmt::format("HTTP status {} {}", answer.result_int(),
                            own.empty() ? std::string_view(usual.data(), usual.size()) : own));
}
