#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <typeinfo>

// Names of registered enumerations' values.

std::string EnumName(const std::type_info& type, int64_t value);
bool EnumFromName(const std::type_info& type, std::string_view name, int64_t& value);

/// "InTrack", or the number when the value has no name.
template <class E>
std::string EnumName(E value) {
  return EnumName(typeid(E), int64_t(value));
}

/// False, and nothing is stored, when no value has exactly this name.
template <class E>
bool EnumFromName(std::string_view name, E& value) {
  int64_t found;
  if (!EnumFromName(typeid(E), name, found)) return false;
  value = E(found);
  return true;
}
