// Whatever a server could say in a match, played into a live board: nothing breaks, and the next
// match is shown as it is. Each input has a game of its own, so that it fails the same way again.
#include <cstdint>
#include <cstdlib>
#include <string_view>

#include "tests/harness/Board.h"
#include "tests/harness/Nonsense.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  harness::Board board(game, phone);
  board.From("coins 9; hand Spike, Mini Boost; L1 Fil; their M2 Volt; their hand Duke");

  // When the input is used up, chance goes on from it: even the shortest plays a long stretch.
  const uint64_t seed = std::hash<std::string_view>()({reinterpret_cast<const char*>(data), size});
  harness::Nonsense nonsense(phone.OnServer(), harness::Nonsense::kPlausible, seed, {data, size});
  game.AllowError("");
  for (int command = 0; command < 300; ++command) nonsense.AboutAnything();
  board.PlayOut();
  if (game.Logged("that is gone") > 0) game.Fail("something was used after its end");

  board.From("coins 1; hand Spike");
  board.ExpectTruth();
  return 0;
}
