#include "engine/net/ServerSearch.h"

#include <fcntl.h>

#include <algorithm>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/error.hpp>
#include <list>
#include <memory>
#include <thread>

#include "engine/net/NetThread.h"

namespace asio = boost::asio;
using boost::system::error_code;
using boost::system::system_error;

namespace {

constexpr std::chrono::milliseconds kUntilNextAddress(250);

void CheckTime(ServerSearch::Time end) {
  if (std::chrono::steady_clock::now() >= end) throw system_error(boost::beast::error::timeout);
}

}  // namespace

asio::awaitable<ServerSearch::Socket> ServerSearch::Connect(Url url, Time end) {
  struct Tries {
    std::list<Socket> sockets;
    Socket* connected = nullptr;
    size_t failed = 0;
    error_code failure;
  };
  const Places places = co_await LookUp(std::move(url), end);
  // Those that have lost end with it, and what they say then counts no more.
  const auto tries = std::make_shared<Tries>();
  for (auto next = places.begin(); !tries->connected;) {
    if (tries->failed == places.size()) throw system_error(tries->failure);
    CheckTime(end);
    if (next != places.end()) {
      Socket& socket = tries->sockets.emplace_back(_news.get_executor());
      socket.async_connect(*next++, [this, &socket, weak = std::weak_ptr(tries)](error_code error) {
        const auto all = weak.lock();
        if (!all) return;
        if (error) {
          ++all->failed;
          all->failure = error;
        } else if (!all->connected) {
          all->connected = &socket;
        }
        _news.cancel();
      });
      // A browser that the game opens would keep the line when the game has ended.
      fcntl(socket.native_handle(), F_SETFD, FD_CLOEXEC);
    }
    const Time soon = std::chrono::steady_clock::now() + kUntilNextAddress;
    co_await Wait(next == places.end() ? end : std::min(end, soon));
  }
  co_return std::move(*tries->connected);
}

// Each question has a thread of its own: a name server may be silent for half a minute, and the one
// thread that Asio has for them would make all others wait as long.
asio::awaitable<ServerSearch::Places> ServerSearch::LookUp(Url url, Time end) {
  struct Answer {
    bool isThere = false;
    error_code error;
    Places places;
  };
  const auto answer = std::make_shared<Answer>();
  auto ask = [this, url = std::move(url), weak = std::weak_ptr(answer)] {
    error_code error;
    const Places places =
        asio::ip::tcp::resolver(NetThread::Context()).resolve(url.host, url.port, error);
    asio::post(NetThread::Context(), [this, weak, error, places] {
      const auto wanted = weak.lock();
      if (!wanted) return;
      *wanted = {true, error, places};
      _news.cancel();
    });
  };
  try {
    std::thread(std::move(ask)).detach();
  } catch (const std::system_error& tooMany) {
    throw system_error(tooMany.code());
  }
  while (!answer->isThere) {
    CheckTime(end);
    co_await Wait(end);
  }
  if (answer->error) throw system_error(answer->error);
  co_return answer->places;
}

asio::awaitable<void> ServerSearch::Wait(Time until) {
  error_code woken;
  _news.expires_at(until);
  if (!_aborted) co_await _news.async_wait(asio::redirect_error(asio::use_awaitable, woken));
  if (_aborted) throw system_error(asio::error::operation_aborted);
}

void ServerSearch::Abort() {
  _aborted = true;
  _news.cancel();
}
