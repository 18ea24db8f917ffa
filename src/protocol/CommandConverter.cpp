/*
 * Turns JSON envelopes into typed commands and back, finding each record type by its name in the
 * reflection registry. UnmarshalCommand parses the text and hands the root to CreateCommand, which
 * makes the record and fills it from command_data; the session fields are read separately into the
 * header. MarshalCommand writes the name and the command through ClientOriginatingHeader.
 * Unreadable input is logged, whereas marshalling an empty command throws.
 */
#include "protocol/CommandConverter.h"

#include "engine/Log.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(ClientOriginatingHeader, (), (command_type, command_data))
BOOST_DESCRIBE_STRUCT(ServerOriginatingHeader, (), (command_type, SessionId, syncId))
BOOST_DESCRIBE_STRUCT(OperationResult, (), (Result, Error))
REGISTER_RECORD(ClientOriginatingHeader);
REGISTER_RECORD(ServerOriginatingHeader);
REGISTER_RECORD(OperationResult);
REGISTER_ENUM(OperationResultType, OperationResultSuccess, OperationResultGenericError);

namespace {
/// The value as text again, for log lines.
void Echo(const JsonValue& value, JsonWriter& json) {
  switch (value.GetKind()) {
    case JsonValue::Kind::Null:
      return json.Null();
    case JsonValue::Kind::Bool:
      return json.Bool(value.AsBool());
    case JsonValue::Kind::Text:
      return json.Text(value.AsText());
    case JsonValue::Kind::List:
      json.BeginList();
      for (const JsonValue& item : value) Echo(item, json);
      return json.EndList();
    case JsonValue::Kind::Object:
      json.BeginObject();
      for (const JsonValue& member : value) {
        json.Name(member.Name());
        Echo(member, json);
      }
      return json.EndObject();
    default:
      return json.Double(value.AsNumber());
  }
}
}  // namespace

std::string CommandConverter::AnswerTo(std::string_view request) {
  std::string name(request);
  // Takes the last "Request" wherever it stands, so "GetRequestInfo" becomes "GetResponseInfo".
  if (const size_t at = name.rfind("Request"); at != std::string::npos) {
    return name.replace(at, 7, "Response");
  }
  // Just the closing q is replaced: "PingReq" gives "PingRes". The suffix test also means that
  // size() - 1 can't wrap around.
  return name.ends_with("Req") ? name.replace(name.size() - 1, 1, "s") : "";
}

const std::vector<const TypeInfo*>& CommandConverter::CommandTypes() {
  // Filtered at the first call and then kept, so a record registered after that would not be in
  // it.
  static const std::vector<const TypeInfo*> types = [] {
    std::vector<const TypeInfo*> found = AllRecords();
    std::erase_if(found, [](const TypeInfo* type) { return !(type->flags & IsCommand); });
    return found;
  }();
  return types;
}

AnyCommand CommandConverter::CreateCommand(const JsonValue& envelope) {
  const JsonValue* name = envelope.Find("command_type");
  // Ends without a log line of its own; UnmarshalCommand logs the empty result.
  if (!name || name->AsText().empty()) return {};
  const TypeInfo* type = FindRecord(name->AsText());
  // `ICommand` and `IImmediateCommand` aren't commands themselves.
  if (!type || !(type->flags & IsCommand) || type == &TypeOf<ICommand>() ||
      type == &TypeOf<IImmediateCommand>()) {
    LogWarning("Found command_type header but did not find matching struct type with name: {}",
               name->AsText());
    return {};
  }
  // The pointer is untyped, so the type's own free function has to be the deleter.
  std::shared_ptr<void> record(type->make(), type->free);
  const JsonValue* data = envelope.Find("command_data");
  // A failure here is logged but doesn't drop the command: the record goes out with what was
  // filled in, and with its defaults if there is no command_data.
  if (!data || !ReadJson(*data, *type, record.get())) {
    JsonWriter json;
    Echo(envelope, json);
    LogError("[CommandConverter] (CreateCommand) Caught exception {} with json {}",
             data ? "wrong kind of value" : "no command_data", json.TakeText());
  }
  return {std::move(record), *type};
}

AnyCommand CommandConverter::UnmarshalCommand(std::string_view text,
                                              ServerOriginatingHeader& header) {
  // Cleared first, so that a failed message leaves no values from an earlier one.
  header = {};
  AnyCommand command;
  // Messages come often: they share the memory that parsing takes.
  static thread_local std::vector<JsonValue> memory;
  JsonDocument document(text, {}, std::move(memory));
  if (!document) {
    LogError("a message is no JSON: {}", document.Error());
  } else if (document.Root().IsObject()) {
    command = CreateCommand(document.Root());
    // A header that can't be read is reset as a whole, while the command already made is kept.
    if (!FromJson(document.Root(), header)) header = {};
  }
  // Taken back after the last use of the document's values, for the next call on this thread.
  memory = document.TakeMemory();
  if (!command) LogError("invalid command is null:\n{}", text);
  return command;
}

std::string CommandConverter::MarshalCommand(const AnyCommand& command) {
  if (!command) {
    LogError("Trying to marshal null command");
    throw std::invalid_argument("there is no command to write");
  }
  // The command is written by the conversion registered for AnyCommand, as bare fields under
  // command_data, with the type name beside it in command_type.
  return ToJson(ClientOriginatingHeader{std::string(command.Name()), command});
}
