#include <filesystem>

#include "engine/Future.h"
#include "engine/assets/Assets.h"

// The drivers' leaks show without their names once their libraries are unloaded, and then no
// suppression matches: keep the libraries.
extern "C" int dlclose(void*) {
  return 0;
}

int main(int argc, char** argv) {
  // Tests run side by side: the software graphics driver needs no threads of its own for each.
  setenv("LP_NUM_THREADS", "0", 0);
  testing::InitGoogleMock(&argc, argv);
  MainThread::Claim();
  std::filesystem::current_path(REPOSITORY);
  const int result = RUN_ALL_TESTS();
  Assets::Close();  // its threads would outlive what they use
  return result;
}
