#pragma once

#include <boost/beast/http/message.hpp>
#include <boost/beast/http/span_body.hpp>
#include <boost/beast/http/string_body.hpp>
#include <filesystem>
#include <map>
#include <memory>

namespace server {

/// What the server answers to web requests: where the game server is, where the content is, and the
/// content's files, whole or a part. A file is in memory once for all who download it.
class WebPages {
 public:
  using Request = boost::beast::http::request<boost::beast::http::string_body>;
  using Response = boost::beast::http::response<boost::beast::http::span_body<const char>>;
  using Text = std::shared_ptr<const std::string>;

  struct Page {
    Response response;
    Text text;  ///< which the response points into
  };

  explicit WebPages(std::filesystem::path content) : _content(std::move(content)) {}
  Page Answer(const Request& request);

 private:
  void AnswerFile(const Request& request, std::string_view path, Page& page);
  /// None: there is no such file.
  Text Read(const std::filesystem::path& file);

  std::filesystem::path _content;
  std::map<std::filesystem::path, std::weak_ptr<const std::string>> _beingRead;
};

}  // namespace server
