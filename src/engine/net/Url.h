#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Where a server is and what is wanted there.
struct Url {
  /// In lower case: "https".
  std::string scheme;
  std::string host;
  std::string port;
  /// Path and query, "/" at least.
  std::string target;

  /// None when the text isn't a full address, or has spaces, control characters or the like.
  static std::optional<Url> Parse(std::string_view text);
  /// What a link on this page means; for redirections.
  std::optional<Url> Resolve(std::string_view link) const;

  bool IsSecure() const { return scheme == "https" || scheme == "wss"; }
  /// As the server wants to read it: the port only when it isn't the usual one.
  std::string HostHeader() const;
};
