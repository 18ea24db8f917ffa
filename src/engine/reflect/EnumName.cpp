/*
 * Turns enum values into names and back through the registered types; an unknown value becomes its
 * number. The last comparison insists on the exact name, whatever `Value` lets pass.
 */
#include "engine/reflect/EnumName.h"

#include "engine/reflect/TypeInfo.h"

std::string EnumName(const std::type_info& type, int64_t value) {
  const TypeInfo* info = FindType(type);
  const EnumValue* found = info ? info->Value(value) : nullptr;
  return found ? std::string(found->name) : std::to_string(value);
}

bool EnumFromName(const std::type_info& type, std::string_view name, int64_t& value) {
  const TypeInfo* info = FindType(type);
  const EnumValue* found = info ? info->Value(name) : nullptr;
  if (!found || found->name != name) return false;
  value = found->value;
  return true;
}
