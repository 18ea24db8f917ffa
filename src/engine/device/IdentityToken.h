#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "engine/device/DateTime.h"

/// What a token says about a player, signed by whoever issued it (a JSON web token, HS256).
struct IdentityToken {
  std::string issuer;
  std::string userId;
  std::string email;
  std::string nonce;
  DateTime expires;

  std::string Sign(std::string_view key) const;
  /// None for a text that isn't a token, was changed or signed with another key, or has expired.
  static std::optional<IdentityToken> Read(std::string_view text, std::string_view key);
};

/// The key that this machine's own identity provider signs with, made at the first call. The local
/// game server reads the same one to check who plays. Only this user can read its file. Throws
/// when that can't be written: everybody who asks would get another key.
std::string LocalIdentityKey(const std::filesystem::path& folder);
