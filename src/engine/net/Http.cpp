#include "engine/net/Http.h"

#include <boost/asio/detached.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>

#include "engine/Log.h"
#include "engine/net/HttpMessage.h"
#include "engine/net/NetStream.h"
#include "engine/net/NetThread.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = boost::beast::http;

using namespace HttpMessage;

namespace {

constexpr uint64_t kMostBytes = 64 << 20;

/// One small question and its answer.
struct Question {
  Url url;
  http::verb verb = http::verb::get;
  std::string json;
  NetStream stream{NetThread::Context().get_executor()};
  asio::steady_timer deadline{NetThread::Context()};
  Promise<std::string> answer;
};

asio::awaitable<void> Ask(std::shared_ptr<Question> question) {
  try {
    for (int redirections = 0;; ++redirections) {
      if (redirections > kMostRedirections) throw Failure("the server sends us round in circles");
      co_await question->stream.Connect(question->url);
      auto request = MakeRequest(question->verb, question->url);
      request.keep_alive(false);
      if (question->verb == http::verb::post) {
        request.set(http::field::content_type, "application/json");
        request.body() = question->json;
        request.prepare_payload();
      }
      co_await http::async_write(question->stream, request, asio::use_awaitable);
      beast::flat_buffer buffer;
      http::response_parser<http::string_body> parser;
      parser.body_limit(kMostBytes);
      co_await http::async_read(question->stream, buffer, parser, asio::use_awaitable);
      const auto on = question->verb == http::verb::get ? RedirectionOf(parser.get(), question->url)
                                                        : std::nullopt;
      if (!on) {
        CheckStatus(parser.get());
        question->answer.Complete(std::move(parser.get().body()));
        break;
      }
      question->url = *on;
    }
  } catch (const boost::system::system_error& e) {
    question->answer.Fail(TextOf(e.code()));
  } catch (const std::exception& e) {
    question->answer.Fail(e.what());
  }
  question->deadline.cancel();
}

Future<std::string> Start(http::verb verb, const std::string& address, std::string json,
                          Seconds timeout) {
  const std::optional<Url> url = ParseAddress(address);
  if (!url) {
    Promise<std::string> refused;
    refused.Fail("not an HTTP address: " + address);
    return refused.GetFuture();
  }
  auto question = std::make_shared<Question>();
  question->url = *url;
  question->verb = verb;
  question->json = std::move(json);
  Future<std::string> answer = question->answer.GetFuture();
  asio::post(NetThread::Context(), [question = std::move(question), timeout] {
    question->deadline.expires_after(Milliseconds(timeout));
    question->deadline.async_wait([question](boost::system::error_code ended) {
      if (ended) return;
      question->answer.Fail("no answer in time");
      question->stream.Abort();
    });
    asio::co_spawn(NetThread::Context(), Ask(question), asio::detached);
  });
  return answer;
}

}  // namespace

Future<std::string> Http::PostJson(std::string url, std::string json, Seconds timeout) {
  return Start(http::verb::post, url, std::move(json), timeout);
}

Future<std::string> Http::Get(std::string url, Seconds timeout) {
  return Start(http::verb::get, url, {}, timeout);
}

void Http::TrustAuthority(std::string pem) {
  asio::post(NetThread::Context(), [pem = std::move(pem)] {
    boost::system::error_code error;
    NetThread::Certificates().add_certificate_authority(asio::buffer(pem), error);
    if (error) LogError("a certificate authority can't be read: {}", error.message());
  });
}
