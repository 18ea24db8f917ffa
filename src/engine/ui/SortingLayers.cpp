#include "engine/Log.h"
#include "engine/reflect/JsonValue.h"
#include "engine/ui/UiRoot.h"

namespace {
std::vector<std::string> layers;
}

void SortingLayers::Set(std::vector<std::string> names) { layers = std::move(names); }

bool SortingLayers::Read(std::string_view json) {
  const JsonDocument document(json, handWrittenJson);
  if (!document || !document.Root().IsList()) {
    LogError("SortingLayers.json:{}: {}", document.ErrorLine(),
             document ? "expected a list of names" : document.Error());
    return false;
  }
  std::vector<std::string> names;
  for (const JsonValue& name : document.Root()) names.emplace_back(name.AsText());
  Set(std::move(names));
  return true;
}

int SortingLayers::Place(std::string_view name) {
  const auto found = std::find(layers.begin(), layers.end(), name);
  if (found != layers.end()) return int(found - layers.begin());
  if (!layers.empty()) LogWarning("there is no sorting layer \"{}\"", name);
  return 0;
}
