/*
 * Takes addresses apart into scheme, host, port and target, and follows links from one address to
 * another. `Parse` and `Resolve` both end in `FromParts`, which refuses user names and port 0 and
 * fills in the usual port. A fragment isn't part of the target and is dropped.
 */
#include "engine/net/Url.h"

#include <boost/url.hpp>

#include "engine/Letters.h"

namespace {

std::string_view UsualPort(std::string_view scheme) {
  return scheme == "https" || scheme == "wss" ? "443" : "80";
}

std::optional<Url> FromParts(boost::urls::url_view parts) {
  if (!parts.has_scheme() || parts.encoded_host().empty() || parts.has_userinfo()) return {};
  if (parts.has_port() && parts.port_number() == 0) return {};
  Url url;
  url.scheme = InLowerCase(parts.scheme());
  url.host = std::string_view(parts.encoded_host_address());
  url.port = parts.has_port() ? std::string_view(parts.port()) : UsualPort(url.scheme);
  url.target = std::string_view(parts.encoded_target());
  if (!url.target.starts_with('/')) url.target.insert(0, "/");
  return url;
}
}  // namespace

std::optional<Url> Url::Parse(std::string_view text) {
  const auto parts = boost::urls::parse_uri(text);
  return parts ? FromParts(*parts) : std::nullopt;
}

std::optional<Url> Url::Resolve(std::string_view link) const {
  const std::string own = scheme + "://" + HostHeader() + target;
  const auto base = boost::urls::parse_uri(own);
  const auto reference = boost::urls::parse_uri_reference(link);
  boost::urls::url resolved;
  if (!base || !reference || !boost::urls::resolve(*base, *reference, resolved)) return {};
  return FromParts(resolved);
}

std::string Url::HostHeader() const {
  // `host` holds an IPv6 address without its brackets, so they are put back here: "::1" with port
  // 8080 gives "[::1]:8080".
  const std::string name = host.find(':') == std::string::npos ? host : "[" + host + "]";
  return port == UsualPort(scheme) ? name : name + ":" + port;
}
