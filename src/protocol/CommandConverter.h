#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "protocol/Command.h"

class JsonValue;

/// The envelope that the client writes.
struct ClientOriginatingHeader {
  std::string command_type;
  AnyCommand command_data;
};

/// The envelope that the server writes, without the command itself.
struct ServerOriginatingHeader {
  std::string command_type;
  int SessionId = 0;
  /// Counts the match commands; the client tells it when it comes back.
  int syncId = 0;
};

/// How newer answers say whether all went well; older ones only have an `Error` text.
enum class OperationResultType { OperationResultSuccess, OperationResultGenericError };
struct OperationResult {
  OperationResultType Result = OperationResultType::OperationResultSuccess;
  std::string Error;
};

/// Every message between client and server is one command in a JSON envelope that names its type.
namespace CommandConverter {
/// Decodes an envelope's text. What can't be read gives a log line and an empty command; a record
/// with faults is filled as far as possible.
AnyCommand UnmarshalCommand(std::string_view text, ServerOriginatingHeader& header);
std::string MarshalCommand(const AnyCommand& command);
/// The step that messages and commands within commands share.
AnyCommand CreateCommand(const JsonValue& envelope);
/// "GetDeckRequest" is answered by "GetDeckResponse", "...Req" by "...Res". Empty for other names.
std::string AnswerTo(std::string_view request);
/// All that there are, by name.
const std::vector<const TypeInfo*>& CommandTypes();
}  // namespace CommandConverter
