#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace harness {

struct Difference {
  std::string picture;
  /// 1: black has become white, or it has another size.
  double share = 0;
};

/// The pictures that are in both folders and aren't the same, those that differ most first.
std::vector<Difference> Differences(const std::filesystem::path& before,
                                    const std::filesystem::path& now);

}  // namespace harness
