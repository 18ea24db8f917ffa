/*
 * Answers HTTP requests for a folder's files from a thread of its own, one connection at a time,
 * so that a test can download over a real socket. The constructor binds and starts the thread,
 * Serve accepts and reads, and Answer finds the file and replies. The test steers and watches this
 * through atomics while it runs. Stop ends the thread, at the latest from the destructor.
 */
#pragma once

#include <atomic>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <filesystem>
#include <map>
#include <thread>

#include "engine/device/Files.h"

/// Serves a folder, and can hang up in the middle of a file.
class FileServer {
  using Tcp = boost::asio::ip::tcp;
  using Request = boost::beast::http::request<boost::beast::http::empty_body>;

 public:
  explicit FileServer(std::filesystem::path folder)
      : _folder(std::move(folder)),
        _acceptor(_context, {boost::asio::ip::address_v4::loopback(), 0}) {
    // Port 0 lets the system choose a free one, so the real number is known only once bound.
    port = _acceptor.local_endpoint().port();
    _thread = std::thread([this] { Serve(); });
  }
  ~FileServer() { Stop(); }

  void Stop() {
    if (!_thread.joinable()) return;
    _ending = true;
    boost::system::error_code ignored;
    // The thread may be blocked in accept; this connection wakes it to see _ending, which must be
    // set before. It sends no request, so asked doesn't count it.
    Tcp::socket(_context).connect(_acceptor.local_endpoint(), ignored);
    _thread.join();
    _acceptor.close();
  }
  std::string Address() const { return fmt::format("http://127.0.0.1:{}/content", port); }

  int port = 0;
  /// The next answer with a longer body stops here.
  std::atomic<size_t> hangUpAfter = 0;
  std::atomic<int> asked = 0;
  /// As behind a cache: each address except the version's has for ever what it had first.
  std::atomic<bool> isCached = false;
  /// How many answers went on where an earlier one had stopped.
  std::atomic<int> resumed = 0;

 private:
  void Serve() {
    while (!_ending) {
      boost::system::error_code ended;
      Tcp::socket socket(_context);
      _acceptor.accept(socket, ended);
      boost::beast::flat_buffer buffer;
      Request request;
      if (!ended) boost::beast::http::read(socket, buffer, request, ended);
      if (!ended) Answer(socket, request);  // and hangs up: one connection for each file
    }
  }

  void Answer(Tcp::socket& socket, const Request& request) {
    ++asked;
    const std::string address(request.target().substr(std::string("/content/").size()));
    std::string path = address.substr(0, address.find('?'));
    // Three characters become one: %20 turns into a blank.
    for (size_t at; (at = path.find('%')) != std::string::npos;) {
      path.replace(at, 3, 1, char(std::stoi(path.substr(at + 1, 2), nullptr, 16)));
    }
    auto file = ReadWholeFile(_folder / path);
    // The key keeps its query, so a?1 and a?2 are remembered apart. The first answer stays, even
    // if it was that the file is missing.
    if (isCached && path != "catalogue.version")
      file = _cached.try_emplace(address, file).first->second;
    std::string header = "HTTP/1.1 404 Not Found\r\nConnection: close\r\nContent-Length: 0\r\n\r\n";
    std::string body;
    if (file) {
      size_t from = 0;
      std::string range(request[boost::beast::http::field::range]);
      // The number ends at the dash: of 250 bytes, "bytes=100-" leaves 150, told as 100-249/250.
      if (range.starts_with("bytes=")) from = std::stoul(range.substr(6));
      body = file->substr(from);
      header = fmt::format("HTTP/1.1 {}\r\nConnection: close\r\nContent-Length: {}\r\n",
                           from ? "206 Partial Content" : "200 OK", body.size());
      if (from) {
        ++resumed;
        header +=
            fmt::format("Content-Range: bytes {}-{}/{}\r\n", from, file->size() - 1, file->size());
      }
      header += "\r\n";
    }
    size_t stop = hangUpAfter;
    // Content-Length was written for the uncut body, so the client can tell that bytes are
    // missing. Back at 0, the next answer is whole again.
    if (stop > 0 && body.size() > stop) {
      body.resize(stop);
      hangUpAfter = 0;
    }
    boost::system::error_code gone;
    boost::asio::write(socket, boost::asio::buffer(header + body), gone);
  }

  std::filesystem::path _folder;
  std::map<std::string, std::optional<std::string>> _cached;  // by address
  boost::asio::io_context _context;
  Tcp::acceptor _acceptor;
  std::atomic<bool> _ending = false;
  std::thread _thread;
};
