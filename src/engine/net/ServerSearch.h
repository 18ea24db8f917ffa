#pragma once

#include <boost/asio/awaitable.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <chrono>

#include "engine/net/Url.h"

/// Finds a server by its name and connects to whichever of its addresses answers first. Each gets
/// its try soon after the one before, and they go on side by side: an address that is silent, as
/// where IPv6 is broken, doesn't hold up the next. Belongs to the net thread; only the module's own
/// sources include this.
class ServerSearch {
 public:
  using Socket = boost::asio::ip::tcp::socket;
  using Time = std::chrono::steady_clock::time_point;

  explicit ServerSearch(const Socket::executor_type& executor) : _news(executor) {}

  /// Throws what went wrong, or that nobody has answered by then.
  boost::asio::awaitable<Socket> Connect(Url url, Time end);
  void Abort();

 private:
  using Places = boost::asio::ip::tcp::resolver::results_type;

  boost::asio::awaitable<Places> LookUp(Url url, Time end);
  /// Goes on at that time, or when `_news` is cancelled because something has happened.
  boost::asio::awaitable<void> Wait(Time until);

  boost::asio::steady_timer _news;
  bool _aborted = false;
};
