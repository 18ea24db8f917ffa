/*
 * Turns the rest of a flow's line, JSON written by hand, into a value or into a command:
 * ReadCommand finds the record type by name, has ParseJson read the fields, and fills a new record
 * once each field name has proved known to the type.
 */
#include "tests/harness/verbs/Records.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include "server/GameData.h"
#include "tests/harness/Flow.h"

namespace json = boost::json;

namespace harness {

json::value ParseJson(const std::string& text) {
  if (text.empty()) return json::object();
  json::parse_options handWritten;
  handWritten.allow_comments = handWritten.allow_trailing_commas = true;
  boost::system::error_code wrong;
  json::value value = json::parse(text, wrong, {}, handWritten);
  if (wrong) throw Failure("this is no JSON: " + wrong.message());
  server::SetDates(value, DateTime::UtcNow());
  return value;
}

AnyCommand ReadCommand(Flow& flow, const std::string& name, Step& step) {
  const TypeInfo* type = FindRecord(name);
  if (!type) throw Failure("there is no record " + name);
  const json::value fields = ParseJson(step.Rest());
  for (const auto& field : fields.as_object()) {
    std::vector<std::string_view> known;
    for (const FieldInfo& each : type->fields) known.push_back(each.name);
    if (std::ranges::count(known, std::string_view(field.key())) > 0) continue;
    throw Failure(fmt::format("{} has no {}, but: {}", name, std::string_view(field.key()),
                              fmt::join(known, ", ")));
  }
  // Written out again, the fields are strict JSON for JsonDocument, without the comments and
  // trailing commas that ParseJson allows.
  const std::string text = json::serialize(fields);
  // A shared_ptr<void> can't know how to destroy the record, so the type's own free goes along as
  // its deleter.
  const std::shared_ptr<void> record(type->make(), type->free);
  ReadJson(JsonDocument(text).Root(), *type, record.get());
  flow.GetGame().CheckLog();
  return AnyCommand(record, *type);
}

}  // namespace harness
