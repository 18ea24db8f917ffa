#include "engine/net/NetStream.h"

#include <boost/asio/ip/address.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/error.hpp>

#include "engine/net/NetThread.h"

namespace asio = boost::asio;

asio::awaitable<void> NetStream::Connect(Url url) {
  _tls.reset();
  _tcp.close();
  asio::ip::tcp::resolver resolver(get_executor());
  const auto places = co_await resolver.async_resolve(url.host, url.port, asio::use_awaitable);
  // A look-up under way can't be broken off.
  if (_aborted) throw boost::system::system_error(asio::error::operation_aborted);
  co_await _tcp.async_connect(places, asio::use_awaitable);
  _tcp.socket().set_option(asio::ip::tcp::no_delay(true));
  if (!url.IsSecure()) co_return;

  _tls.emplace(_tcp, NetThread::Certificates());
  boost::system::error_code isName;
  asio::ip::make_address(url.host, isName);
  // Servers with several names choose their certificate by it.
  if (isName) SSL_set_tlsext_host_name(_tls->native_handle(), url.host.c_str());
  _tls->set_verify_callback(asio::ssl::host_name_verification(url.host));
  co_await _tls->async_handshake(asio::ssl::stream_base::client, asio::use_awaitable);
}

void NetStream::Abort() {
  _aborted = true;
  _tcp.close();
}

std::string TextOf(const boost::system::error_code& error) {
  return error == boost::beast::error::timeout ? "no answer in time" : error.message();
}
