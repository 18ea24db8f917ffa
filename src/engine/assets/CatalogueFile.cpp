/*
 * Turns the text of a catalogue into a `Catalogue`, and judges what is a proper path or checksum.
 * `ReadCatalogue` parses the whole text, then walks through "files" and "keys" and has a helper
 * read each value. The helpers throw when a required field is missing or of the wrong type, and
 * that gives up the whole catalogue; a file with a bad path, a bad checksum or a negative size
 * costs only itself.
 */
#include "engine/assets/CatalogueFile.h"

#include <boost/json.hpp>

#include "engine/Log.h"

namespace json = boost::json;

namespace {
// A newer catalogue may know more kinds: their keys exist, but nothing here reads them.
Catalogue::Kind ReadKind(std::string_view name) {
  using enum Catalogue::Kind;
  static const std::map<std::string_view, Catalogue::Kind> kinds = {
      {"Sprite", Sprite},       {"Template", Template},
      {"Skeleton", Skeleton},   {"Animations", Animations},
      {"Particles", Particles}, {"Material", Material},
      {"Text", Text},           {"Sounds", Sounds}};
  auto known = kinds.find(name);
  return known == kinds.end() ? Other : known->second;
}

/// The named parts of a field such as {"x": 12, "y": 860}. What is left out is 0.
template <class... Names>
std::array<float, sizeof...(Names)> ReadParts(const json::object& from, std::string_view field,
                                              Names... names) {
  const json::value* parts = from.if_contains(field);
  if (!parts) return {};
  auto part = [&](std::string_view name) {
    const json::value* number = parts->as_object().if_contains(name);
    return number ? number->to_number<float>() : 0.f;
  };
  return {part(names)...};
}

// Takes the path apart at each slash and refuses empty parts, "." and "..": "a/../b", "/a", "a//b"
// and "a/" all fail, "pictures/kit.png" passes. A backslash is refused because some platforms take
// it for a separator, a zero byte because it would end the path early in system calls.
bool StaysInside(std::string_view path) {
  if (path.empty() || path.find_first_of(std::string_view("\\\0", 2)) != std::string_view::npos) {
    return false;
  }
  while (true) {
    size_t slash = path.find('/');
    std::string_view part = path.substr(0, slash);
    if (part.empty() || part == "." || part == "..") return false;
    if (slash == std::string_view::npos) return true;
    path.remove_prefix(slash + 1);
  }
}

Catalogue::File ReadFile(const json::object& from) {
  Catalogue::File file;
  file.size = from.at("size").to_number<int64_t>();
  file.sha256 = from.at("sha256").as_string();
  if (const json::value* labels = from.if_contains("labels")) {
    for (const json::value& label : labels->as_array()) file.labels.emplace_back(label.as_string());
  }
  return file;
}

Catalogue::Entry ReadEntry(const json::object& from) {
  Catalogue::Entry entry;
  entry.kind = ReadKind(from.at("kind").as_string());
  entry.file = from.at("file").as_string();
  auto [x, y, width, height] = ReadParts(from, "part", "x", "y", "width", "height");
  entry.part = {x, y, width, height};
  auto [across, up] = ReadParts(from, "size", "x", "y");
  entry.size = {across, up};
  // x, y, z and w stand for left, bottom, right and top here, in the order in which `Vec4` takes
  // them.
  auto edges = [&](std::string_view field) {
    auto [left, bottom, right, top] = ReadParts(from, field, "x", "y", "z", "w");
    return Vec4{left, bottom, right, top};
  };
  entry.trimmed = edges("trimmed");
  entry.border = edges("border");
  return entry;
}
}  // namespace

bool IsChecksum(std::string_view text) {
  return text.size() == 64 && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

std::optional<Catalogue> ReadCatalogue(std::string_view text, std::string& error) {
  std::string at = "its start";
  try {
    // Thousands of small values that all go together: one by one they take three times as long.
    json::monotonic_resource memory(text.size());
    // The parsed values live in `memory`, so it has to be declared before them and outlive them.
    // What goes into the catalogue is copied out of it.
    const json::value parsed = json::parse(text, &memory);
    const json::object& root = parsed.as_object();
    Catalogue catalogue;
    for (const auto& [path, value] : root.at("files").as_object()) {
      // Remembers which entry is being read, so that the message of an exception can say where it
      // happened.
      at = path;
      Catalogue::File file = ReadFile(value.as_object());
      if (!StaysInside(path) || !IsChecksum(file.sha256) || file.size < 0) {
        LogError("content: the catalogue's file \"{}\" is left out: {}", std::string_view(path),
                 StaysInside(path) ? "it has no proper size and checksum"
                                   : "its path leaves the content folder");
        continue;
      }
      // The hint makes this quick when the paths come sorted; in another order they still land in
      // the right place.
      catalogue.files.emplace_hint(catalogue.files.end(), path, std::move(file));
    }
    for (const auto& [key, value] : root.at("keys").as_object()) {
      at = key;
      catalogue.keys.emplace_hint(catalogue.keys.end(), key, ReadEntry(value.as_object()));
    }
    return catalogue;
  } catch (const std::exception& e) {
    error = fmt::format("{} (at {})", e.what(), at);
    return std::nullopt;
  }
}
