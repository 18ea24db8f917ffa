/*
 * Carries dates through JSON as ISO 8601 texts; a text that can't be parsed leaves the given date
 * as it was.
 */
#include "engine/device/DateTime.h"
#include "engine/reflect/Register.h"

namespace {
bool ReadDate(const JsonValue& json, DateTime& date) {
  const std::optional<DateTime> parsed = DateTime::Parse(json.AsText());
  if (parsed) date = *parsed;
  return parsed.has_value();
}

void WriteDate(const DateTime& date, JsonWriter& json) {
  json.Text(date.ToText());
}

REGISTER_CONVERSION(DateTime, "a date", ReadDate, WriteDate);
}  // namespace
