#include "engine/Log.h"

int main() {
  LogInfo("nothing to show yet");
  return 0;
}
