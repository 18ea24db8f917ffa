#include "server/WebPages.h"

#include <charconv>
#include <fstream>

#include "engine/Log.h"

namespace fs = std::filesystem;
namespace http = boost::beast::http;

namespace server {
namespace {
/// "%20" and the like; none when that is broken.
std::optional<std::string> Decode(std::string_view text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '%') {
      plain += text[i];
      continue;
    }
    uint8_t byte = 0;
    const char* from = text.data() + i + 1;
    if (i + 2 >= text.size() || std::from_chars(from, from + 2, byte, 16).ptr != from + 2)
      return {};
    plain += char(byte);
    i += 2;
  }
  return plain;
}

/// The N of "bytes=N-".
std::optional<uint64_t> FirstByte(std::string_view range) {
  constexpr std::string_view kUnit = "bytes=";
  if (!range.starts_with(kUnit) || !range.ends_with('-')) return {};
  range = range.substr(kUnit.size(), range.size() - kUnit.size() - 1);
  uint64_t first = 0;
  const auto read = std::from_chars(range.data(), range.data() + range.size(), first);
  if (read.ec != std::errc() || read.ptr != range.data() + range.size()) return {};
  return first;
}
}  // namespace

WebPages::Response WebPages::Answer(const Request& request) const {
  Response response(http::status::ok, request.version());
  response.keep_alive(request.keep_alive());
  const std::string_view target(request.target().data(), request.target().size());
  constexpr std::string_view kContent = "/content/";
  if (request.method() == http::verb::post && target.ends_with("/RemoteServerUrl")) {
    response.set(http::field::content_type, "application/json");
    response.body() = fmt::format(R"({{"Error":"","RemoteServerUrl":"ws://localhost:{}"}})", _port);
  } else if (request.method() == http::verb::post && target.ends_with("/RemoteConfigApi")) {
    response.set(http::field::content_type, "application/json");
    response.body() =
        fmt::format(R"({{"Error":"","RemoteLoadPath":"http://localhost:{}/content"}})", _port);
  } else if (request.method() == http::verb::get && target == "/about") {
    response.body() = "Tavo Divuda game server\n";  // `./play` asks
  } else if (request.method() == http::verb::get && target.starts_with(kContent)) {
    AnswerFile(request, target.substr(kContent.size()), response);
  } else {
    response.result(http::status::not_found);
  }
  response.prepare_payload();
  return response;
}

void WebPages::AnswerFile(const Request& request, std::string_view path, Response& response) const {
  const std::optional<std::string> name = Decode(path.substr(0, path.find('?')));
  const fs::path relative = fs::path(name.value_or("")).lexically_normal();
  const bool inside = !relative.empty() && relative.is_relative() && *relative.begin() != "..";
  std::error_code missing;
  // Before it is opened: that alone would wait for ever at a named pipe.
  if (!inside || !fs::is_regular_file(_content / relative, missing)) {
    return response.result(http::status::not_found);
  }
  const uint64_t size = fs::file_size(_content / relative, missing);
  std::ifstream file(_content / relative, std::ios::binary);
  if (missing || !file) return response.result(http::status::not_found);

  uint64_t first = 0;
  if (const auto asked = FirstByte(request[http::field::range]); asked && *asked < size) {
    first = *asked;
    response.result(http::status::partial_content);
    response.set(http::field::content_range, fmt::format("bytes {}-{}/{}", first, size - 1, size));
  }
  response.set(http::field::accept_ranges, "bytes");
  response.body().resize(size - first);
  file.seekg(std::streamoff(first));
  file.read(response.body().data(), std::streamsize(size - first));
}

}  // namespace server
