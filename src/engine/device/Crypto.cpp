/*
 * Wraps OpenSSL for random bytes, GUIDs, SHA-256, HMAC and the URL form of Base64. Digests from
 * `Sha256` and `Sha256OfFile` are hexadecimal text, while `HmacSha256` gives raw bytes, which
 * `ToBase64Url` can make printable.
 */
#include "engine/device/Crypto.h"

#include <fcntl.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>
#include <unistd.h>

#include <stdexcept>

namespace {
std::string Hex(std::span<const uint8_t> bytes) {
  std::string text;
  for (uint8_t each : bytes) text += fmt::format("{:02x}", each);
  return text;
}

// One running digest that owns its context, hence no copies. Add any number of pieces, then take
// the result once; `Take` finishes the context.
class Sha256Sum {
 public:
  Sha256Sum() : _context(EVP_MD_CTX_new()) { EVP_DigestInit_ex(_context, EVP_sha256(), nullptr); }
  ~Sha256Sum() { EVP_MD_CTX_free(_context); }
  Sha256Sum(const Sha256Sum&) = delete;
  void Add(std::string_view bytes) { EVP_DigestUpdate(_context, bytes.data(), bytes.size()); }
  std::string Take() {
    std::array<uint8_t, 32> digest{};
    EVP_DigestFinal_ex(_context, digest.data(), nullptr);
    return Hex(digest);
  }

 private:
  EVP_MD_CTX* _context;
};
}  // namespace

void SecureRandom(std::span<uint8_t> buffer) {
  // Throws rather than let a caller go on with a buffer that wasn't filled.
  if (RAND_bytes(buffer.data(), int(buffer.size())) != 1) {
    throw std::runtime_error("the system gives no secure random numbers");
  }
}

std::string NewGuid() {
  std::array<uint8_t, 16> bytes{};
  SecureRandom(bytes);
  // The upper half becomes 4 and the lower stays random: 0xab turns into 0x4b.
  bytes[6] = (bytes[6] & 0x0f) | 0x40;  // version 4: random
  // The two highest bits become 10, so this digit is 8, 9, a or b.
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  std::string text = Hex(bytes);
  // From the back, so that a dash doesn't shift the positions still to come.
  for (size_t dash : {20, 16, 12, 8}) text.insert(dash, "-");
  return text;
}

std::string Sha256(std::string_view bytes) {
  Sha256Sum sum;
  sum.Add(bytes);
  return sum.Take();
}

std::optional<std::string> Sha256OfFile(const std::filesystem::path& file) {
  int descriptor = open(file.c_str(), O_RDONLY | O_CLOEXEC);
  if (descriptor < 0) return std::nullopt;
  Sha256Sum sum;
  // Read in pieces of 256 KiB, so memory doesn't grow with the file.
  std::string buffer(1 << 18, '\0');
  ssize_t count;
  while ((count = read(descriptor, buffer.data(), buffer.size())) > 0) {
    sum.Add({buffer.data(), size_t(count)});
  }
  close(descriptor);
  // A read that fails midway gives none, not the digest of half a file.
  if (count < 0) return std::nullopt;
  return sum.Take();
}

std::string HmacSha256(std::string_view key, std::string_view bytes) {
  std::string result(32, '\0');
  HMAC(EVP_sha256(), key.data(), int(key.size()), reinterpret_cast<const uint8_t*>(bytes.data()),
       bytes.size(), reinterpret_cast<uint8_t*>(result.data()), nullptr);
  return result;
}

bool EqualSecrets(std::string_view a, std::string_view b) {
  // The comparison needs equal lengths, so these are checked first.
  return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

std::string ToBase64Url(std::string_view bytes) {
  // Four characters for each three bytes begun, and one for the zero that OpenSSL appends. Four
  // bytes need 9; `size` is then 8, and without "==" 6 remain.
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
  int size = EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()),
                             reinterpret_cast<const uint8_t*>(bytes.data()), int(bytes.size()));
  text.resize(size);
  while (text.ends_with('=')) text.pop_back();
  std::replace(text.begin(), text.end(), '+', '-');
  std::replace(text.begin(), text.end(), '/', '_');
  return text;
}

std::optional<std::string> FromBase64Url(std::string_view text) {
  std::string padded(text);
  if (padded.find_first_of("+/=") != std::string::npos) return std::nullopt;
  std::replace(padded.begin(), padded.end(), '-', '+');
  std::replace(padded.begin(), padded.end(), '_', '/');
  // Six characters lack 2, eight lack none. Five would lack 3, a length no encoding has, so that
  // is refused below.
  size_t padding = (4 - padded.size() % 4) % 4;
  padded.append(padding, '=');
  std::string bytes(padded.size() / 4 * 3, '\0');
  if (padding == 3 ||
      EVP_DecodeBlock(reinterpret_cast<uint8_t*>(bytes.data()),
                      reinterpret_cast<const uint8_t*>(padded.data()), int(padded.size())) < 0) {
    return std::nullopt;
  }
  // The decoder counts padding as zero bytes: six characters decode to 6 bytes, of which 4 are
  // real.
  bytes.resize(bytes.size() - padding);
  return bytes;
}
