/*
 * Turns one web request into a Page. Answer chooses by method and target: it tells an address as
 * JSON, says a line of text, hands a content path to AnswerFile, or leaves it at "not found".
 * AnswerFile decodes the path, refuses one that leads out of the content folder, has Read load the
 * file and narrows the body to the range that was asked for. A body is a span that owns nothing,
 * so the Page carries the shared text with it and has to be kept until its response has been sent.
 */
#include "server/WebPages.h"

#include <boost/json/serialize.hpp>
#include <charconv>
#include <fstream>

#include "engine/Log.h"

namespace fs = std::filesystem;
namespace http = boost::beast::http;
namespace json = boost::json;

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
    // Both digits must be there: in a text that ends with "%2" the second would lie past the end,
    // and at "%2x" from_chars stops after one digit.
    if (i + 2 >= text.size() || std::from_chars(from, from + 2, byte, 16).ptr != from + 2)
      return {};
    plain += char(byte);
    i += 2;
  }
  return plain;
}

/// What "bytes=0-99" or "bytes=100-" asks for, of this many bytes: the first one, and the one after
/// the last. None: all of them.
std::optional<std::pair<uint64_t, uint64_t>> ReadRange(std::string_view range, uint64_t size) {
  constexpr std::string_view kUnit = "bytes=";
  if (!range.starts_with(kUnit)) return {};
  range.remove_prefix(kUnit.size());
  const char* const end = range.data() + range.size();
  uint64_t first = 0, last = size;
  const auto dash = std::from_chars(range.data(), end, first);
  // "bytes=-500" has no first byte, as an unsigned number takes no minus. That and a start at or
  // past the end count as no range, and then the whole file is sent. For an empty file every start
  // is past the end.
  if (dash.ec != std::errc() || dash.ptr == end || *dash.ptr != '-' || first >= size) return {};
  if (dash.ptr + 1 != end) {
    const auto read = std::from_chars(dash.ptr + 1, end, last);
    if (read.ec != std::errc() || read.ptr != end || last < first) return {};
  }
  // The header names the last byte itself, hence the one more. Of 1000 bytes, "bytes=0-99" gives 0
  // and 100, "bytes=100-" gives 100 and 1000, and "bytes=900-5000" is cut to 900 and 1000.
  return std::pair(first, last < size ? last + 1 : size);
}

void Show(WebPages::Page& page, WebPages::Text text) {
  // This points at the characters of the shared string, which stay where they are when the pointer
  // to it is moved on the next line.
  page.response.body() = {text->data(), text->size()};
  page.text = std::move(text);
}

void Say(WebPages::Page& page, std::string text) {
  Show(page, std::make_shared<const std::string>(std::move(text)));
}
void SayAddress(WebPages::Page& page, const char* name, const std::string& address) {
  page.response.set(http::field::content_type, "application/json");
  Say(page, json::serialize(json::object{{"Error", ""}, {name, address}}));
}

/// The address of this server for whoever asks. It listens on this machine only: under another name
/// it was asked through a proxy, and there clients speak only encrypted.
std::string AskedAddress(const WebPages::Request& request, std::string_view scheme) {
  const std::string_view host = request[http::field::host];
  const bool isProxy = !host.starts_with("localhost") && !host.starts_with("127.0.0.1");
  return fmt::format("{}{}://{}", scheme, isProxy ? "s" : "", host);
}
}  // namespace

WebPages::Page WebPages::Answer(const Request& request) {
  Page page{Response(http::status::ok, request.version()), nullptr};
  Response& response = page.response;
  response.keep_alive(request.keep_alive());
  const std::string_view target(request.target().data(), request.target().size());
  constexpr std::string_view kContent = "/content/";
  if (request.method() == http::verb::post && target.ends_with("/RemoteServerUrl")) {
    SayAddress(page, "RemoteServerUrl", AskedAddress(request, "ws"));
  } else if (request.method() == http::verb::post && target.ends_with("/RemoteConfigApi")) {
    SayAddress(page, "RemoteLoadPath", AskedAddress(request, "http") + "/content");
  } else if (request.method() == http::verb::get && target == "/about") {
    Say(page, "Tavo Divuda game server\n");  // `./play` asks
  } else if (request.method() == http::verb::get && target.starts_with(kContent)) {
    AnswerFile(request, target.substr(kContent.size()), page);
  } else {
    response.result(http::status::not_found);
  }
  // Comes after the body is final, whole or a part, because the content length is taken from it.
  response.prepare_payload();
  return page;
}

void WebPages::AnswerFile(const Request& request, std::string_view path, Page& page) {
  Response& response = page.response;
  const std::optional<std::string> name = Decode(path.substr(0, path.find('?')));
  // Normalized only after decoding, so that "a/../../b" and an encoded ".." both show their ".."
  // at the front, where the next line looks for it. An absolute path would replace the content
  // folder when joined to it. A name that can't be decoded becomes empty and isn't found.
  const fs::path relative = fs::path(name.value_or("")).lexically_normal();
  const bool inside = !relative.empty() && relative.is_relative() && *relative.begin() != "..";
  const Text text = inside ? Read(_content / relative) : nullptr;
  if (!text) return response.result(http::status::not_found);

  Show(page, text);
  response.set(http::field::accept_ranges, "bytes");
  const auto range = ReadRange(request[http::field::range], text->size());
  if (!range) return;
  const auto [first, end] = *range;
  // Only the span gets smaller: the page still holds the whole text, which other downloads may
  // share.
  response.body() = {text->data() + first, end - first};
  response.result(http::status::partial_content);
  response.set(http::field::content_range,
               fmt::format("bytes {}-{}/{}", first, end - 1, text->size()));
}

WebPages::Text WebPages::Read(const fs::path& file) {
  // The map doesn't keep texts alive: one goes with the last page that holds it, and its entry
  // goes here, at the next read.
  std::erase_if(_beingRead, [](const auto& each) { return each.second.expired(); });
  if (const auto found = _beingRead.find(file); found != _beingRead.end()) {
    return found->second.lock();
  }
  // Before it is opened: that alone would wait for ever at a named pipe.
  std::error_code missing;
  if (!fs::is_regular_file(file, missing)) return nullptr;
  std::string text(fs::file_size(file, missing), '\0');
  // A file that has become shorter since its size was taken fails to fill the text and counts as
  // missing. An empty one is read as an empty text.
  if (missing ||
      !std::ifstream(file, std::ios::binary).read(text.data(), std::streamsize(text.size())))
    return nullptr;
  const auto read = std::make_shared<const std::string>(std::move(text));
  _beingRead[file] = read;
  return read;
}

}  // namespace server
