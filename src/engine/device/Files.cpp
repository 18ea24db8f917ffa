/*
 * Reads small files whole and replaces them in one step. New bytes go to a ".new" file beside the
 * target, are forced to the disk, and only then take over the target's name; a failure before that
 * leaves the old file alone.
 */
#include "engine/device/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

namespace {
bool WriteAll(int descriptor, std::string_view bytes) {
  while (!bytes.empty()) {
    // A write may take just a part of the bytes or be interrupted by a signal; the loop goes on
    // with what is left.
    ssize_t written = write(descriptor, bytes.data(), bytes.size());
    if (written < 0 && errno != EINTR) return false;
    if (written > 0) bytes.remove_prefix(written);
  }
  return true;
}
}  // namespace

std::optional<std::string> ReadWholeFile(const std::filesystem::path& file) {
  int descriptor = open(file.c_str(), O_RDONLY | O_CLOEXEC);
  if (descriptor < 0) return std::nullopt;
  std::string bytes;
  struct stat about {};
  if (fstat(descriptor, &about) == 0 && about.st_size > 0) bytes.resize(about.st_size);
  size_t size = 0;
  ssize_t count;
  while ((count = read(descriptor, bytes.data() + size, bytes.size() - size)) > 0) {
    size += count;
    if (size == bytes.size()) break;
  }
  close(descriptor);
  if (count < 0) return std::nullopt;  // a folder, for one
  // The stated size is only an upper limit: files under /sys state a whole page and give less.
  bytes.resize(size);
  return bytes;
}

std::optional<std::string> ReadWholeFileIfThere(const std::filesystem::path& file) {
  errno = 0;
  std::optional<std::string> bytes = ReadWholeFile(file);
  const int why = errno;
  // ENOTDIR means that a part of the path is itself a file, so there can't be one below it.
  if (bytes || why == ENOENT || why == ENOTDIR) return bytes;
  throw std::runtime_error(fmt::format("can't read {}: {}", file.string(), std::strerror(why)));
}

bool ReplaceFile(const std::filesystem::path& file, std::string_view bytes, std::string& error) {
  std::error_code ignored;
  std::filesystem::create_directories(file.parent_path(), ignored);
  std::filesystem::path aside = file;
  aside += ".new";
  auto fail = [&] {
    error = fmt::format("can't write {}: {}", file.string(), std::strerror(errno));
    unlink(aside.c_str());
    return false;
  };

  int descriptor = open(aside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  if (descriptor < 0) return fail();
  if (!WriteAll(descriptor, bytes) || fsync(descriptor) != 0) {
    // `close` may overwrite `errno`, which `fail` reads for its message.
    int why = errno;
    close(descriptor);
    errno = why;
    return fail();
  }
  if (close(descriptor) != 0 || rename(aside.c_str(), file.c_str()) != 0) return fail();

  // The new name itself is safe only once the folder is.
  int folder = open(file.parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (folder >= 0) {
    fsync(folder);
    close(folder);
  }
  return true;
}
