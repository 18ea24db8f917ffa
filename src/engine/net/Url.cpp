#include "engine/net/Url.h"

#include <charconv>

namespace {

std::string_view UsualPort(std::string_view scheme) {
  return scheme == "https" || scheme == "wss" ? "443" : "80";
}

bool IsPort(std::string_view text) {
  int port = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
  return error == std::errc() && end == text.data() + text.size() && port > 0 && port < 65536;
}

}  // namespace

std::optional<Url> Url::Parse(std::string_view text) {
  // Anything else could end the line of the request that it stands in.
  if (std::any_of(text.begin(), text.end(), [](unsigned char c) { return c <= ' ' || c >= 127; }))
    return {};
  const size_t colon = text.find("://");
  if (colon == 0 || colon == std::string_view::npos) return {};
  Url url;
  url.scheme = text.substr(0, colon);
  for (char& c : url.scheme) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  text.remove_prefix(colon + 3);
  text = text.substr(0, text.find('#'));

  const size_t end = std::min(text.find_first_of("/?"), text.size());
  std::string_view place = text.substr(0, end);
  url.target = text.substr(end);
  if (!url.target.starts_with('/')) url.target.insert(0, "/");

  if (place.find('@') != std::string_view::npos) return {};
  size_t hostEnd = place.find(':');
  if (place.starts_with('[')) {  // an IPv6 address, full of colons
    const size_t bracket = place.find(']');
    if (bracket == std::string_view::npos) return {};
    url.host = place.substr(1, bracket - 1);
    hostEnd = bracket + 1;
  } else {
    url.host = place.substr(0, hostEnd);
  }
  if (url.host.empty()) return {};
  const std::string_view port = place.substr(std::min(hostEnd, place.size()));
  url.port = port.empty() ? UsualPort(url.scheme) : port.substr(1);
  if (!port.empty() && (port[0] != ':' || !IsPort(url.port))) return {};
  return url;
}

std::optional<Url> Url::Resolve(std::string_view link) const {
  if (link.find("://") != std::string_view::npos) return Parse(link);
  const std::string start = scheme + "://" + HostHeader();
  if (link.starts_with("//")) return Parse(scheme + ":" + std::string(link));
  if (link.starts_with('/')) return Parse(start + std::string(link));
  const std::string path = target.substr(0, target.find('?'));
  return Parse(start + path.substr(0, path.rfind('/') + 1) + std::string(link));
}

std::string Url::HostHeader() const {
  const std::string name = host.find(':') == std::string::npos ? host : "[" + host + "]";
  return port == UsualPort(scheme) ? name : name + ":" + port;
}
