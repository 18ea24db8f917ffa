#pragma once

#include <fmt/format.h>

#include <algorithm>
#include <boost/json/parser.hpp>
#include <string>
#include <string_view>

/// Why a text couldn't be parsed: "line 12: syntax error".
inline std::string JsonFault(std::string_view text,
                             const boost::json::parse_options& options = {}) {
  boost::json::parser parser({}, options);
  boost::system::error_code error;
  const size_t read = parser.write(text.data(), text.size(), error);
  const auto line = 1 + std::count(text.begin(), text.begin() + read, '\n');
  return fmt::format("line {}: {}", line, error.message());
}
