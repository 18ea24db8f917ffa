#pragma once

#include <cstdint>
#include <string>

/// A scenario: a match that starts from a position made by hand.
struct ScenarioMetadata {
  int32_t Id = 0;
  std::string Name;
  std::string Description;
};
