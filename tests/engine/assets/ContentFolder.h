/*
 * Builds a small content folder on disk. AddFile writes a file and notes its size and hash, AddKey
 * notes a key that points at a file, and WriteCatalogue joins both lists into one JSON text, so it
 * comes after them.
 */
#pragma once

#include <filesystem>
#include <fstream>

#include "engine/assets/Catalogue.h"
#include "engine/device/Crypto.h"
#include "engine/draw/Png.h"
#include "tests/engine/Waiting.h"

/// Content as the build makes it, small and written by the test.
struct ContentFolder : TestFolder {
  std::string files, keys;

  // The labels go between the brackets as they stand, so they bring their own quotes and commas.
  void AddFile(const std::string& name, const std::string& bytes, const std::string& labels = "") {
    std::filesystem::create_directories((path / name).parent_path());
    std::ofstream(path / name, std::ios::binary) << bytes;
    files += fmt::format(R"({}"{}": {{"size": {}, "sha256": "{}", "labels": [{}]}})",
                         files.empty() ? "" : ",\n", name, bytes.size(), Sha256(bytes), labels);
  }
  // What is in more follows the file's closing quote directly, so it begins with a comma unless it
  // is empty.
  void AddKey(const std::string& key, const std::string& kind, const std::string& file,
              const std::string& more = "") {
    keys += fmt::format(R"({}"{}": {{"kind": "{}", "file": "{}"{}}})", keys.empty() ? "" : ",\n",
                        key, kind, file, more);
  }
  void WriteCatalogue() const {
    const std::string catalogue = "{\"files\": {" + files + "},\n\"keys\": {" + keys + "}}";
    std::ofstream(path / "catalogue.json") << catalogue;
    std::ofstream(path / "catalogue.version") << Sha256(catalogue);
  }

  static std::string Png(int width, int height) {
    auto bytes = EncodePng(Pixels(width, height));
    return {bytes.begin(), bytes.end()};
  }
};
