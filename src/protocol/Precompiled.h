// What the records and the server need of the engine: parsed once.
#pragma once

#include "engine/Log.h"
#include "engine/Precompiled.h"
#include "engine/device/DateTime.h"
#include "engine/reflect/Register.h"
#include "protocol/Command.h"

namespace detail {
/// Never called. The templates that it uses are instantiated here, once, instead of in every file.
inline void InstantiateTheUsual(std::vector<std::string> texts, std::vector<int> numbers,
                                std::vector<uint32_t> ids, std::function<void()> action) {
  texts.push_back(fmt::format("{}{}{}", texts[0], std::string_view(), "") + texts[0]);
  texts = {fmt::format("{}{}{}{}{}", 0, 0u, size_t(), 0.f, 0.0)};
  numbers.push_back(numbers[0]);
  ids.push_back(ids[0]);
  numbers = std::vector(numbers);
  ids = std::vector(ids);
  texts = std::vector(texts);
  action = std::function(action);
}
}  // namespace detail
