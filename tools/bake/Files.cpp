/*
 * Checksums, and writing files so that readers see either the old or the new content.
 */
#include "Files.h"

#include <glib.h>

#include <cstring>
#include <fstream>
#include <stdexcept>

#include "Art.h"

std::string Sha256(std::string_view bytes) {
  gchar* sum = g_compute_checksum_for_data(
      G_CHECKSUM_SHA256, reinterpret_cast<const guchar*>(bytes.data()), bytes.size());
  std::string text = sum;
  g_free(sum);
  return text;
}

void Replace(const std::filesystem::path& file,
             const std::function<void(const std::filesystem::path& aside)>& fill) {
  std::filesystem::create_directories(file.parent_path());
  std::filesystem::path aside = file;
  aside += "~";  // there is one writer at a time: what a killed one left is overwritten
  fill(aside);
  // The file aside lies in the same folder, so this is a plain rename in one file system. If
  // `fill` throws, the real file is untouched.
  std::filesystem::rename(aside, file);
}

void ReplaceText(const std::filesystem::path& file, std::string_view text) {
  // The cheap comparison of sizes comes first; only a file of equal length is read.
  std::error_code none;
  if (std::filesystem::file_size(file, none) == text.size() && !none && ReadText(file) == text)
    return;
  Replace(file, [&](const std::filesystem::path& aside) {
    std::ofstream out(aside, std::ios::binary);
    out.write(text.data(), std::streamsize(text.size()));
    // Closed before the check, since a full disk may show only when the buffer is flushed.
    out.close();
    if (!out) throw std::runtime_error(file.string() + ": " + std::strerror(errno));
  });
}
