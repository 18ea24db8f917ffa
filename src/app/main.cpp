#include "app/Client.h"
#include "core/Logger.h"
#include "engine/Log.h"

int main(int argc, char** argv) {
  int exitCode = 0;
  const std::optional<Options> options = Options::Parse(argc, argv, exitCode);
  if (!options) return exitCode;
  Client client(*options);
  Logger::StampLines();
  exitCode = client.Run();
  SetLogSink({});
  return exitCode;
}
