#pragma once

#include <boost/beast/http/message.hpp>
#include <boost/beast/http/string_body.hpp>
#include <chrono>
#include <optional>
#include <stdexcept>

#include "engine/Math.h"
#include "engine/net/Url.h"

/// What requests and their answers have in common. Only the room's own sources include this.
namespace HttpMessage {

namespace http = boost::beast::http;

/// What a failed exchange says. Thrown inside the room's coroutines, never out of them.
struct Failure : std::runtime_error {
  using std::runtime_error::runtime_error;
};

constexpr int kMostRedirections = 5;

/// None unless it is an "http" or "https" address.
std::optional<Url> ParseAddress(std::string_view text);
http::request<http::string_body> MakeRequest(http::verb verb, const Url& url);
/// Where an answer sends us on to, if it does. Throws when that is no place to go.
std::optional<Url> RedirectionOf(const http::response_header<>& answer, const Url& from);
/// Throws unless the answer is a good one.
void CheckStatus(const http::response_header<>& answer);

inline std::chrono::milliseconds Milliseconds(Seconds seconds) {
  return std::chrono::milliseconds(static_cast<int64_t>(seconds * 1000));
}

}  // namespace HttpMessage
