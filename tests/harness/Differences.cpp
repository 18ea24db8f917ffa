/*
 * Pairs the PNG files of two folders by name and rates each pair by its average change in colour,
 * from bytes that are decoded only if the files differ.
 */
#include "tests/harness/Differences.h"

#include <algorithm>
#include <cstdlib>

#include "engine/device/Files.h"
#include "engine/draw/Png.h"

namespace fs = std::filesystem;

namespace harness {
namespace {
double Compare(const std::string& before, const std::string& now) {
  if (before == now) return 0;
  std::string error;
  const auto read = [&](const std::string& file) {
    return DecodePng({reinterpret_cast<const uint8_t*>(file.data()), file.size()}, error);
  };
  const std::optional<Pixels> old = read(before), fresh = read(now);
  // A picture that can't be decoded counts as wholly changed.
  if (!old || !fresh || old->bytes.size() != fresh->bytes.size()) return 1;
  // Of two pixels, one turning from black to white gives 3 * 255 = 765; divided by 8 * 0.75 * 255
  // = 1530, that is 0.5.
  int64_t sum = 0;
  for (size_t i = 0; i < old->bytes.size(); ++i) sum += std::abs(old->bytes[i] - fresh->bytes[i]);
  // Three colours of four bytes: all is opaque.
  return double(sum) / (double(old->bytes.size()) * 0.75 * 255);
}
}  // namespace

std::vector<Difference> Differences(const fs::path& before, const fs::path& now) {
  std::vector<Difference> found;
  std::error_code none;
  // With the error code, a folder that can't be opened gives an empty list instead of an
  // exception.
  for (const auto& file : fs::directory_iterator(before, none)) {
    const std::string name = file.path().filename();
    if (file.path().extension() != ".png" || !fs::exists(now / name)) continue;
    const double share =
        Compare(ReadWholeFile(file).value_or(""), ReadWholeFile(now / name).value_or(""));
    if (share > 0) found.push_back({name, share});
  }
  std::ranges::sort(found, std::greater(), &Difference::share);
  return found;
}

}  // namespace harness
