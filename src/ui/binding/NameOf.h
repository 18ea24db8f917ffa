#pragma once

#include <string_view>

#include "engine/reflect/TypeOf.h"

/// An enumeration's value as it is written in templates; for the log.
template <class E>
std::string_view NameOf(E value) {
  const EnumValue* known = TypeOf<E>().Value(int64_t(value));
  return known ? known->name : "?";
}
