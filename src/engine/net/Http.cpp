/*
 * Gathers whole HTTP answers in memory. Start checks the address on the caller's thread and posts
 * the rest to the net thread, where a timer and the coroutine Run share one Errand and race: Run
 * settles the promise with the answer or an error's text, the timer with a time-out. The pointers
 * that both hold keep the Errand alive until the later one has ended.
 */
#include "engine/net/Http.h"

#include <boost/asio/detached.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>

#include "engine/Log.h"
#include "engine/net/HttpExchange.h"
#include "engine/net/NetThread.h"

namespace asio = boost::asio;

namespace {

constexpr size_t kMostBytes = 64 << 20;

/// A question whose whole answer is wanted, within a time.
struct Errand {
  HttpQuestion question;
  HttpExchange exchange;
  Promise<std::string> answer;
  asio::steady_timer deadline{NetThread::Context()};
};

asio::awaitable<std::string> ReadAnswer(HttpExchange& exchange) {
  std::string answer;
  std::vector<char> block(16 << 10);
  while (const size_t arrived = co_await exchange.Read(block)) {
    answer.append(block.data(), arrived);
    // Checked after the block is added, so the text can pass the limit by up to 16 KB before this
    // throws; exactly 64 MB still goes through.
    if (answer.size() > kMostBytes) throw HttpFailure("the answer is too long");
  }
  co_return answer;
}

asio::awaitable<void> Run(std::shared_ptr<Errand> errand) {
  try {
    co_await errand->exchange.Ask(errand->question);
    errand->exchange.CheckStatus();
    std::string answer = co_await ReadAnswer(errand->exchange);
    errand->answer.Complete(std::move(answer));
  } catch (const boost::system::system_error& e) {
    errand->answer.Fail(TextOf(e.code()));
  } catch (const std::exception& e) {
    errand->answer.Fail(e.what());
  }
  // Ends the timer's wait with an error, so that its handler does nothing and lets go of the
  // errand now, not after the whole time-out.
  errand->deadline.cancel();
}

Future<std::string> Start(const std::string& address, std::optional<std::string> json,
                          Seconds timeout) {
  const std::optional<Url> url = HttpExchange::ParseAddress(address);
  if (!url) {
    Promise<std::string> refused;
    refused.Fail("not an HTTP address: " + address);
    return refused.GetFuture();
  }
  auto errand = std::make_shared<Errand>();
  // The time-out serves twice: as the silence allowed, which begins anew with each read, and as
  // the deadline for everything, which doesn't.
  errand->question = {.url = *url, .json = std::move(json), .silence = timeout};
  Future<std::string> answer = errand->answer.GetFuture();
  asio::post(NetThread::Context(), [errand = std::move(errand), timeout] {
    errand->deadline.expires_after(std::chrono::milliseconds(static_cast<int64_t>(timeout * 1000)));
    errand->deadline.async_wait([errand](boost::system::error_code ended) {
      if (ended) return;
      // Comes before Run's own failure, since Run learns of the abort only when its coroutine goes
      // on.
      errand->answer.Fail("no answer in time");
      errand->exchange.Abort();
    });
    asio::co_spawn(NetThread::Context(), Run(errand), asio::detached);
  });
  return answer;
}

}  // namespace

Future<std::string> Http::PostJson(std::string url, std::string json, Seconds timeout) {
  return Start(url, std::move(json), timeout);
}

Future<std::string> Http::Get(std::string url, Seconds timeout) {
  if (standIn) return standIn({.url = url, .most = kMostBytes, .silence = timeout});
  return Start(url, {}, timeout);
}

void Http::TrustAuthority(std::string pem) {
  // The certificates belong to the net thread, so they are changed there.
  asio::post(NetThread::Context(), [pem = std::move(pem)] {
    boost::system::error_code error;
    NetThread::Certificates().add_certificate_authority(asio::buffer(pem), error);
    if (error) LogError("a certificate authority can't be read: {}", error.message());
  });
}
