/*
 * Keeps idle connections in one list, each with a timer that drops it after five seconds unless
 * Take removes it first.
 */
#include "engine/net/SpareConnections.h"

#include <boost/asio/steady_timer.hpp>
#include <chrono>
#include <list>

#include "engine/net/NetThread.h"

namespace {

constexpr std::chrono::seconds kSpare(5);

struct Spare {
  std::string server;
  std::unique_ptr<NetStream> stream;
  boost::asio::steady_timer end;
};

// Like the thread's context, it is there until the program has ended.
std::list<Spare>& Spares() {
  static auto* const spares = new std::list<Spare>;
  return *spares;
}

std::string ServerOf(const Url& url) {
  // The scheme is part of the key, so an unencrypted connection is never handed out for https.
  return url.scheme + "://" + url.HostHeader();
}

}  // namespace

std::unique_ptr<NetStream> SpareConnections::Take(const Url& url) {
  std::list<Spare>& spares = Spares();
  const auto found = std::find_if(spares.begin(), spares.end(),
                                  [&](const Spare& each) { return each.server == ServerOf(url); });
  if (found == spares.end()) return nullptr;
  std::unique_ptr<NetStream> stream = std::move(found->stream);
  spares.erase(found);
  return stream;
}

void SpareConnections::Keep(const Url& url, std::unique_ptr<NetStream> stream) {
  std::list<Spare>& spares = Spares();
  // The address serves only to find the entry again after the stream has moved into the list.
  const NetStream* const kept = stream.get();
  stream->next_layer().expires_never();
  spares.push_back(
      {ServerOf(url), std::move(stream), boost::asio::steady_timer(NetThread::Context(), kSpare)});
  // Take erases the entry and its timer with it, which ends this wait with an error, so nothing is
  // left to remove.
  spares.back().end.async_wait([&spares, kept](boost::system::error_code taken) {
    if (!taken)
      std::erase_if(spares, [kept](const Spare& each) { return each.stream.get() == kept; });
  });
}
