#pragma once

#include <boost/beast/http/message.hpp>
#include <boost/beast/http/string_body.hpp>
#include <filesystem>

namespace server {

/// What the server answers to web requests: where the game server is, where the content is, and the
/// content's files, whole or from some byte on.
class WebPages {
 public:
  using Request = boost::beast::http::request<boost::beast::http::string_body>;
  using Response = boost::beast::http::response<boost::beast::http::string_body>;

  WebPages(uint16_t port, std::filesystem::path content)
      : _port(port), _content(std::move(content)) {}
  Response Answer(const Request& request) const;

 private:
  void AnswerFile(const Request& request, std::string_view path, Response& response) const;

  uint16_t _port;
  std::filesystem::path _content;
};

}  // namespace server
