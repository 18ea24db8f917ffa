#pragma once

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ssl/context.hpp>

/// The thread that all connections run on. Started when first needed, ended with the program. Only
/// the module's own sources include this.
namespace NetThread {

boost::asio::io_context& Context();
/// What servers are trusted by. Belongs to the thread.
boost::asio::ssl::context& Certificates();

}  // namespace NetThread
