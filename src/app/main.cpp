/*
 * Reads the options, makes the client and runs it; its result is the program's exit code. A client
 * that can't be made is logged and ends the program with 1.
 */
#include "app/Client.h"
#include "core/Logger.h"
#include "engine/Log.h"
#include "engine/sound/Output.h"

/// Of this build. `scripts/version` writes the file that defines it.
extern const char* const kVersion;

int main(int argc, char** argv) {
  int exitCode = 0;
  std::optional<Options> options = Options::Parse(argc, argv, exitCode);
  if (!options) return exitCode;
  options->version = kVersion;
  SoundOutput::FollowHeadset();
  std::optional<Client> client;
  try {
    client.emplace(*options);
  } catch (const std::exception& fault) {
    LogError("{}", fault.what());
    return 1;
  }
  Logger::StampLines();
  exitCode = client->Run();
  SetLogSink({});
  return exitCode;
}
