#include "engine/device/IdentityToken.h"

#include <boost/json.hpp>

#include "engine/device/Crypto.h"
#include "engine/device/Files.h"

namespace json = boost::json;

std::string IdentityToken::Sign(std::string_view key) const {
  json::object claims{{"iss", issuer}, {"sub", userId}, {"exp", expires.ToUnixSeconds()}};
  if (!email.empty()) claims["email"] = email;
  if (!nonce.empty()) claims["nonce"] = nonce;
  std::string text =
      ToBase64Url(R"({"alg":"HS256","typ":"JWT"})") + "." + ToBase64Url(json::serialize(claims));
  return text + "." + ToBase64Url(HmacSha256(key, text));
}

std::optional<IdentityToken> IdentityToken::Read(std::string_view text, std::string_view key) {
  size_t body = text.find('.'), signature = text.rfind('.');
  if (body == std::string_view::npos || body == signature) return std::nullopt;
  auto given = FromBase64Url(text.substr(signature + 1));
  if (!given || !EqualSecrets(*given, HmacSha256(key, text.substr(0, signature)))) {
    return std::nullopt;
  }
  auto claims = FromBase64Url(text.substr(body + 1, signature - body - 1));
  boost::system::error_code broken;
  json::value parsed = claims ? json::parse(*claims, broken) : json::value();
  const json::object* from = parsed.if_object();
  if (!from || broken) return std::nullopt;
  auto read = [&](std::string_view name) {
    const json::value* value = from->if_contains(name);
    return value && value->is_string() ? std::string(value->get_string()) : std::string();
  };
  const json::value* expires = from->if_contains("exp");
  IdentityToken token{
      read("iss"), read("sub"), read("email"), read("nonce"),
      DateTime::FromUnixSeconds(expires && expires->is_int64() ? expires->get_int64() : 0)};
  if (token.expires <= DateTime::UtcNow()) return std::nullopt;
  return token;
}

std::string LocalIdentityKey(const std::filesystem::path& folder) {
  std::filesystem::path file = folder / "identity.key";
  if (auto key = ReadWholeFileIfThere(file); key && key->size() >= 32) return *key;
  std::array<uint8_t, 32> random{};
  SecureRandom(random);
  std::string key = ToBase64Url({reinterpret_cast<const char*>(random.data()), random.size()}),
              error;
  if (!ReplaceFile(file, key, error)) throw std::runtime_error("nobody can sign in: " + error);
  return key;
}
