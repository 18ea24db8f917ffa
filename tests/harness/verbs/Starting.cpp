// Who plays, the start and the end of his game, and what his phone does.

#include "core/GameEventDispatcher.h"
#include "data/game/NewsFeedService.h"
#include "engine/device/Device.h"
#include "engine/ui/Screen.h"
#include "net/NetworkedConnection.h"
#include "protocol/menu/Articles.h"
#include "tests/harness/Flow.h"

namespace harness {
namespace {
// Takes the words in any order up to the line's end. The options are only switched on here, never
// off: `seasoned` sets nothing, and a line without words keeps what an earlier one set.
void ReadKind(Flow& flow, Step& step) {
  while (!step.AtEnd()) {
    if (step.Accept("newcomer")) {
      flow.Options().newcomers = true;
    } else if (step.Accept("developer")) {
      flow.Options().development = true;
    } else if (step.Accept("announcements")) {
      flow.Options().announcements = true;
    } else {
      step.Expect("seasoned");
    }
  }
}

const Verb as("as", "newcomer|seasoned [developer] [announcements]",
              "who plays, and whether as with --dev; first line", ReadKind);

const Verb begin("begin", "[what `as` takes]", "starts the game and plays until a scene stands",
                 [](Flow& flow, Step& step) {
                   // The options come first, so that Begin starts the game with them. Way() is
                   // cleared last, so what Begin may have added to it is gone too.
                   ReadKind(flow, step);
                   flow.GetGame().Begin();
                   flow.Way().clear();
                 });

const Verb start("start", "[afresh]", "only to the first frame; afresh: the very first start",
                 [](Flow& flow, Step& step) {
                   // Wiped before the start, since the phone is to come up with nothing from
                   // before. No Arrive follows, so the next line meets the game still starting.
                   if (step.Accept("afresh")) flow.GetPhone().Wipe();
                   flow.GetPhone().Start();
                 });

const Verb arrive("arrive", "[within SECONDS]", "until a scene stands and no loading screen",
                  [](Flow& flow, Step& step) { flow.GetPhone().Arrive(step.Within()); });

const Verb restart("restart", "", "quits the game and begins again", [](Flow& flow, Step&) {
  flow.GetGame().Begin();
  flow.Way().clear();
});

const Verb crash("crash", "", "the same after a crash: what wasn't on the disk is lost",
                 [](Flow& flow, Step&) {
                   // Crash comes first: Begin alone would quit the game in order, as `restart`
                   // does.
                   flow.GetPhone().Crash();
                   flow.GetGame().Begin();
                 });

const Verb anotherGuest("another guest", "", "logs out, and plays on as a new player of his kind",
                        [](Flow& flow, Step&) {
                          Phone& phone = flow.GetPhone();
                          phone.Service<NetworkedConnection>().LogOutAndExitToConnectionLanding();
                          phone.Tap("PlayAsGuest");
                          // The button has to be gone before Arrive looks for a standing scene, or
                          // the screen that is being left might pass for one.
                          phone.DontSee("PlayAsGuest");
                          phone.Arrive();
                          // A flow with announcements meets them itself. Otherwise they are read
                          // away here, and the news are asked for with an empty callback, so
                          // nobody waits for the answer.
                          if (flow.GetGame().options.announcements) return;
                          phone.ReadAnnouncements();
                          phone.Service<NewsFeedService>().Request([] {});
                        });

const Verb anotherNewcomer("another newcomer", "",
                           "the very first start of a new phone; all play as newcomers from now on",
                           [](Flow& flow, Step&) {
                             Game& game = flow.GetGame();
                             flow.GetPhone().Quit();
                             // Set before the server starts, so that it comes up with the option.
                             // It belongs to the game, not to the phone, so it holds for the other
                             // phones too.
                             game.options.newcomers = true;
                             game.StartServer();
                             flow.GetPhone().Wipe();
                             flow.GetPhone().Start();
                           });

const Verb quit("quit", "", "ends the game on this phone",
                [](Flow& flow, Step&) { flow.GetPhone().Quit(); });

const Verb update("update application", "", "the phone gets another one, for the next start",
                  [](Flow& flow, Step&) { flow.GetPhone().UpdateApplication(); });

const Verb phone("phone", "NAME", "takes another player's phone in hand; the first is \"me\"",
                 [](Flow& flow, Step& step) { flow.GetGame().Take(step.Word()); });

const Verb account("sign in as", "NAME", "with the account of that phone, from the next start on",
                   [](Flow& flow, Step& step) {
                     Phone& phone = flow.GetPhone();
                     // Take also puts the other phone in hand, so the phone that was there is kept
                     // in a variable and taken back by its name at the end.
                     phone.TakeAccountOf(flow.GetGame().Take(step.Word()));
                     flow.GetGame().Take(phone.Name());
                   });

const Verb offline("offline", "", "the phone loses its network", [](Flow& flow, Step&) {
  flow.GetPhone().GetDevice().assumedReachability = Reachability::None;
});

const Verb online("online", "", "it finds it again", [](Flow& flow, Step&) {
  flow.GetPhone().GetDevice().assumedReachability = Reachability::LocalNetwork;
});

const Verb background("background", "SECONDS", "the player is in another application for so long",
                      [](Flow& flow, Step& step) { flow.GetPhone().StayAway(step.Number()); });

const Verb stall("stall", "SECONDS", "the next frame comes only after so long",
                 [](Flow& flow, Step& step) { flow.GetPhone().Stall(step.Number()); });

const Verb resize("resize", "WIDTHxHEIGHT", "the window gets this size, in pixels; without a notch",
                  [](Flow& flow, Step& step) {
                    int width = 0, height = 0;
                    // Both numbers must be read: `1080` alone gives 1 and fails. The temporary
                    // string lives until the end of the whole expression, so its c_str() is valid
                    // for the call.
                    if (std::sscanf(step.Word().c_str(), "%dx%d", &width, &height) != 2) {
                      throw Failure("a size is written as 1080x1920");
                    }
                    World& world = flow.GetPhone().GetWorld();
                    Screen::Of(world).Resize(world, {float(width), float(height)});
                    flow.GetGame().Frame();
                  });

const Verb wait("wait", "SECONDS", "the game goes on",
                [](Flow& flow, Step& step) { flow.GetGame().Play(step.Number()); });

const Verb skip("skip", "NUMBER minutes|hours|days", "sets the date forward without playing",
                [](Flow& flow, Step& step) {
                  const double number = step.Number();
                  const std::string unit = step.Word();
                  for (const auto& [name, seconds] :
                       {std::pair{"minute", 60}, {"hour", 3600}, {"day", 86400}}) {
                    // Only the beginning is compared, so `day` and `days` both do. The number may
                    // be a fraction: `skip 1.5 hours` gives 5400 s.
                    if (!unit.starts_with(name)) continue;
                    return flow.GetGame().Skip(TimeSpan::FromSeconds(number * seconds));
                  }
                  throw Failure("minutes, hours or days?");
                });

const Verb include("include", "FILE", "plays the lines of a file beside this one",
                   [](Flow& flow, Step& step) {
                     // The path starts at the folder of the file being played, not at the working
                     // directory; an absolute FILE replaces it, as operator/ does.
                     flow.PlayFile(flow.File().parent_path() / step.Word());
                   });
}  // namespace
}  // namespace harness
