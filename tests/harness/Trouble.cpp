#include "tests/harness/Trouble.h"

#include "tests/harness/Game.h"

namespace harness {

void AllowErrorsOfTrouble(Game& game) {
  for (const char* own : {"[RPCService] request failure", "[NET] ", "The server was told to fail",
                          "an unexpected server error", "Failed to send", "failed to send",
                          "failed to set visibility", "nothing has come of",
                          "invalid command is null", "the identity provider doesn't answer",
                          "a network error has occurred", "The guest account could not be deleted"})
    game.AllowError(own);
  // After a lost answer he asks again for what he has got, or with what he has spent.
  for (const char* refusal : {"NotEnough", "Not enough", "There is nothing to claim",
                              "There is no such request", "It isn't over"})
    game.AllowError(refusal);
}

}  // namespace harness
