#include "app/Client.h"

int main(int argc, char** argv) {
  int exitCode = 0;
  const std::optional<Options> options = Options::Parse(argc, argv, exitCode);
  return options ? Client(*options).Run() : exitCode;
}
