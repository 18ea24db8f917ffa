#include "protocol/Command.h"

#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "protocol/CommandConverter.h"

BOOST_DESCRIBE_STRUCT(ICommand, (), ())
BOOST_DESCRIBE_STRUCT(IImmediateCommand, (ICommand), ())
REGISTER_RECORD(ICommand, IsCommand);
REGISTER_RECORD(IImmediateCommand, IsImmediate);

namespace {
/// Within a record, a command comes in an envelope of its own; one without a type is none.
bool ReadCommand(const JsonValue& json, AnyCommand& command) {
  if (!json.IsObject()) return false;
  command = CommandConverter::CreateCommand(json);
  return true;
}

/// The client writes it bare.
void WriteCommand(const AnyCommand& command, JsonWriter& json) {
  if (command) {
    WriteJson(json, *command.Type(), command.Record());
  } else {
    json.Null();
  }
}

REGISTER_CONVERSION(AnyCommand, "a command's envelope", ReadCommand, WriteCommand);
}  // namespace

std::string AnyCommand::ToJson() const {
  JsonWriter json;
  WriteCommand(*this, json);
  return json.TakeText();
}
