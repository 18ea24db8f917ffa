#include "engine/net/NetThread.h"

#include <openssl/ssl.h>

#include <boost/asio/executor_work_guard.hpp>
#include <thread>

#include "engine/Log.h"

namespace asio = boost::asio;

namespace {

struct Room {
  asio::io_context context{1};
  asio::executor_work_guard<asio::io_context::executor_type> work{context.get_executor()};
  std::thread thread;

  Room() {
    // At the program's end its own clean-up comes after this thread's.
    OPENSSL_init_ssl(0, nullptr);
    thread = std::thread([this] { Run(); });
  }

  void Run() {
    while (!context.stopped()) {
      try {
        context.run();
      } catch (const std::exception& e) {
        LogError("a connection failed unexpectedly: {}", e.what());
      }
    }
  }
};

Room& GetRoom() {
  // Never destroyed: a name server may answer when the program is about to end.
  static Room* const room = new Room;
  static const struct Ending {
    ~Ending() {
      room->context.stop();
      room->thread.join();
    }
  } ending;
  return *room;
}

}  // namespace

asio::io_context& NetThread::Context() {
  return GetRoom().context;
}

asio::ssl::context& NetThread::Certificates() {
  // Reading the system's takes a while, and a server on this machine needs none.
  static asio::ssl::context& certificates = *[] {
    auto* made = new asio::ssl::context(asio::ssl::context::tls_client);
    SSL_CTX_set_min_proto_version(made->native_handle(), TLS1_2_VERSION);
    made->set_verify_mode(asio::ssl::verify_peer);
    boost::system::error_code error;
    made->set_default_verify_paths(error);
    if (error) LogError("the system's certificates can't be read: {}", error.message());
    return made;
  }();
  return certificates;
}
