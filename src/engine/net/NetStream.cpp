/*
 * Opens a connection in two steps, first the socket that the search has won, then for https the
 * TLS handshake over it.
 */
#include "engine/net/NetStream.h"

#include <boost/asio/ip/address.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/error.hpp>

#include "engine/net/NetThread.h"

namespace asio = boost::asio;

asio::awaitable<void> NetStream::Connect(Url url, std::chrono::milliseconds limit) {
  // One end for all steps: if 4 of 10 seconds go into the search, the handshake has 6.
  const auto end = std::chrono::steady_clock::now() + limit;
  _tls.reset();
  _tcp.close();
  _tcp.socket() = co_await _search.Connect(url, end);
  _tcp.socket().set_option(asio::ip::tcp::no_delay(true));
  if (!url.IsSecure()) co_return;

  _tls.emplace(_tcp, NetThread::Certificates());
  boost::system::error_code isName;
  // Fails for a name and succeeds for a numeric address, which must not be sent as a TLS server
  // name.
  asio::ip::make_address(url.host, isName);
  // Servers with several names choose their certificate by it.
  if (isName) SSL_set_tlsext_host_name(_tls->native_handle(), url.host.c_str());
  _tls->set_verify_callback(asio::ssl::host_name_verification(url.host));
  _tcp.expires_at(end);
  co_await _tls->async_handshake(asio::ssl::stream_base::client, asio::use_awaitable);
  // The handshake's limit would otherwise hit later reads and writes.
  _tcp.expires_never();
}

void NetStream::Abort() {
  // The search has sockets of its own, which closing ours wouldn't stop.
  _search.Abort();
  _tcp.close();
}

std::string TextOf(const boost::system::error_code& error) {
  return error == boost::beast::error::timeout ? "no answer in time" : error.message();
}
