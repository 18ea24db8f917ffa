#include <boost/json.hpp>

#include "engine/Log.h"
#include "engine/ui/UiRoot.h"

namespace {
std::vector<std::string> layers;
}

void SortingLayers::Set(std::vector<std::string> names) { layers = std::move(names); }

void SortingLayers::Read(std::string_view json) {
  boost::json::parse_options options;
  options.allow_comments = true;
  std::vector<std::string> names;
  for (const auto& name : boost::json::parse({json.data(), json.size()}, {}, options).as_array()) {
    names.emplace_back(name.as_string());
  }
  Set(std::move(names));
}

int SortingLayers::Place(std::string_view name) {
  const auto found = std::find(layers.begin(), layers.end(), name);
  if (found != layers.end()) return int(found - layers.begin());
  if (!layers.empty()) LogWarning("there is no sorting layer \"{}\"", name);
  return 0;
}
