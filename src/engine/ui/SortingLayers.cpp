/*
 * Keeps one list of sorting layer names for the whole program and turns a name into its place
 * there. Place loads the default list if Load hasn't been called yet; an unknown name gets 0, the
 * same as the first layer.
 */
#include <fstream>
#include <iterator>
#include <set>

#include "engine/Log.h"
#include "engine/reflect/JsonValue.h"
#include "engine/ui/UiRoot.h"

namespace {
std::vector<std::string> layers;
bool loaded = false;
}  // namespace

bool SortingLayers::Load(const std::string& path) {
  // Set before reading, so that a file that fails isn't read again with each call of Place.
  loaded = true;
  std::ifstream file(path);
  const std::string text(std::istreambuf_iterator<char>(file), {});
  const JsonDocument document(text, handWrittenJson);
  if (!document || !document.Root().IsList()) {
    LogError("{}:{}: {}", path, document.ErrorLine(),
             !file      ? "can't be read"
             : document ? "expected a list of names"
                        : document.Error());
    return false;
  }
  // The old names go only once the new list has been read, so a failed load keeps them.
  layers.clear();
  for (const JsonValue& name : document.Root()) layers.emplace_back(name.AsText());
  return true;
}

int SortingLayers::Place(std::string_view name) {
  if (!loaded) Load("content/SortingLayers.jsonc");
  const auto found = std::find(layers.begin(), layers.end(), name);
  if (found != layers.end()) return int(found - layers.begin());
  // Asked again with every change of the drawing order: one line is enough.
  static std::set<std::string, std::less<>> reported;
  if (reported.emplace(name).second) LogError("there is no sorting layer \"{}\"", name);
  return 0;
}
