// Whatever the server could say: it is read or dropped, and what was read can be written and read
// again.
#include <cstdint>
#include <cstdlib>

#include "engine/Log.h"
#include "protocol/CommandConverter.h"

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  SetLogSink([](LogLevel, std::string_view) {});
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size < 2) return 0;
  std::string text(reinterpret_cast<const char*>(data), size);
  if (text[0] != '{') {
    // The names of all commands would take too long to guess: the first two bytes choose one.
    const std::vector<const TypeInfo*>& types = CommandConverter::CommandTypes();
    text = fmt::format(R"({{"command_type":"{}","command_data":{}}})",
                       types[(data[0] * 256u + data[1]) % types.size()]->name, text.substr(2));
  }
  ServerOriginatingHeader header;
  const AnyCommand command = CommandConverter::UnmarshalCommand(text, header);
  if (!command) return 0;
  const AnyCommand again =
      CommandConverter::UnmarshalCommand(CommandConverter::MarshalCommand(command), header);
  if (again.Type() != command.Type()) std::abort();
  return 0;
}
