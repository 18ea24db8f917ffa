#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>

#include "Bake.h"

/// bake SOURCE TARGET [--lenient]
///
/// Ends with 1 when a picture is missing or broken: each has a line, and a placeholder in the game.
/// With --lenient that is no failure.
int main(int count, char** arguments) {
  if (count < 3) {
    fmt::print(stderr, "usage: bake SOURCE TARGET [--lenient]\n");
    return 2;
  }
  try {
    std::filesystem::path target = arguments[2];
    std::filesystem::create_directories(target / "bake");
    // Two builds may bake at once: the second waits, and then finds everything done.
    int lock = open((target / "bake/lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644);
    if (lock < 0 || flock(lock, LOCK_EX) != 0) {
      fmt::print(stderr, "content: can't lock {}: {}\n", target.string(), std::strerror(errno));
      return 2;
    }
    Bake bake(arguments[1], target);
    std::vector<std::string> problems = bake.Run();
    for (const std::string& line : problems) fmt::print(stderr, "content: {}\n", line);
    if (!bake.Summary().empty()) fmt::print("content: {}\n", bake.Summary());
    bool lenient = count > 3 && std::strcmp(arguments[3], "--lenient") == 0;
    return problems.empty() || lenient ? 0 : 1;
  } catch (const std::exception& error) {
    fmt::print(stderr, "content: {}\n", error.what());
    return 2;
  }
}
