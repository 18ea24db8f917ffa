// Moves the player along the road of his account's level, and away from it.

#include "data/progression/MilestoneService.h"
#include "net/NetworkedConnection.h"
#include "server/Rewards.h"
#include "tests/harness/Flow.h"

namespace harness {
namespace {
const Verb earnResearch("research", "POINTS", "the server gives them, and the client asks",
                        [](Flow& flow, Step& step) {
                          server::GiveResearchPoints(flow.GetPhone().OnServer(), step.Integer());
                          flow.GetPhone().Service<MilestoneService>().Request();
                        });

const Verb logOut("log out", "", "at once, whatever is on the screen", [](Flow& flow, Step&) {
  flow.GetPhone().Service<NetworkedConnection>().LogOutAndExitToConnectionLanding();
});
}  // namespace
}  // namespace harness
