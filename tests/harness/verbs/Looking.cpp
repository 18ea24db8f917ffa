// What must be on the screen and in the log, and what a developer wants to look at.

#include "engine/ui/Image.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Meter.h"
#include "tests/harness/Photographer.h"
#include "tests/harness/Sight.h"
#include "tests/harness/verbs/Truth.h"

namespace harness {
namespace {
// The target is read before the time, in the order of the words. "wait until" shares this
// function, so that a flow can say it either way.
void See(Flow& flow, Step& step) {
  const std::string target = step.Word();
  flow.GetPhone().See(target, step.Within());
}

const Verb see("see", "TARGET [within SECONDS]", "waits until it is seen", See);
const Verb waitUntil("wait until", "TARGET [within SECONDS]", "the same", See);

const Verb dontSee("don't see", "TARGET [within SECONDS]", "waits until it is gone",
                   [](Flow& flow, Step& step) {
                     const std::string target = step.Word();
                     flow.GetPhone().DontSee(target, step.Within());
                   });

// The sense of PlayUntil is turned round here: if it comes true before the time is over, the step
// fails. "for" and the seconds must be given, unlike the time of "see".
const Verb neverSee("never see", "TARGET for SECONDS", "in no frame of that time",
                    [](Flow& flow, Step& step) {
                      const std::string target = step.Word();
                      step.Expect("for");
                      const auto isSeen = [&] { return flow.GetPhone().Sees(target); };
                      if (flow.GetGame().PlayUntil(isSeen, step.Number())) {
                        flow.GetGame().Fail(fmt::format("\"{}\" is seen", target));
                      }
                    });

// The number must be exact, so 0 waits until none is left.
const Verb count("count", "TARGET NUMBER", "waits until so many are seen",
                 [](Flow& flow, Step& step) {
                   const std::string target = step.Word();
                   const size_t wanted = size_t(step.Integer());
                   // Kept outside the check so that the failure can tell the last count.
                   size_t seen = 0;
                   const bool isSo = flow.GetGame().PlayUntil([&] {
                     seen = Sight(flow.GetPhone().GetWorld()).Find(target).size();
                     return seen == wanted;
                   });
                   if (!isSo) flow.GetGame().Fail(fmt::format("{} are seen", seen));
                 });

const Verb shows("shows", "TARGET PICTURE", "waits until its image is the picture of this key",
                 [](Flow& flow, Step& step) {
                   const std::string target = step.Word(), key = step.Word();
                   // Looks the target up again at each check, so a node that is replaced meanwhile
                   // does no harm. A node without an image doesn't fail at once; the wait just
                   // goes on.
                   flow.GetGame().WaitFor(key, [&] {
                     const auto* image = flow.GetPhone().See(target).Get<Image>();
                     return image && image->GetSprite().key == key;
                   });
                 });

const Verb cantTap("can't tap", "TARGET", "it is seen, but covered or switched off",
                   [](Flow& flow, Step& step) {
                     const std::string target = step.Word();
                     Phone& phone = flow.GetPhone();
                     // Must be seen first, or a target that isn't there at all would pass as out
                     // of reach.
                     phone.See(target);
                     flow.GetGame().WaitFor("it to be out of reach", [&] {
                       return !Sight(phone.GetWorld()).Reach(target).pixel;
                     });
                   });

// Without --measure there is no meter, and the step only forgets the log.
const Verb sumUp("sum up", "",
                 "with --measure: the costliest screen and the memory; forgets the log",
                 [](Flow& flow, Step&) {
                   flow.GetGame().ForgetLog();
                   if (Meter* meter = flow.GetGame().GetPhotographer().GetMeter()) meter->Sum();
                 });

const Verb logged("logged", "\"TEXT\"", "waits until a line of the log has this in it",
                  [](Flow& flow, Step& step) {
                    const std::string text = step.Word();
                    flow.GetGame().WaitFor("this line",
                                           [&] { return flow.GetGame().Logged(text); });
                  });

// The error is allowed at once, but whether it came is checked when the flow ends, so it may come
// in any later step. What was logged before this step doesn't count: the result of Logged is kept
// now and must have changed by then.
const Verb expectError("expect error", "\"TEXT\"", "such an error must come, and fails nothing",
                       [](Flow& flow, Step& step) {
                         const std::string text = step.Word();
                         Game& game = flow.GetGame();
                         game.AllowError(text);
                         // The text is copied because this step's locals are gone when the check
                         // runs; the game is captured by reference and must still be there.
                         flow.AtEnd([&game, text, before = game.Logged(text)] {
                           if (game.Logged(text) == before)
                             game.Fail("no error came with: " + text);
                         });
                       });

// Unlike "expect error" it adds no check at the end: the flow passes whether the error comes or
// not.
const Verb allowError("allow error", "\"TEXT\"", "such an error may come",
                      [](Flow& flow, Step& step) { flow.GetGame().AllowError(step.Word()); });

const Verb picture("picture", "NAME", "saves the screen as FLOW-NAME.png; its views must be true",
                   [](Flow& flow, Step& step) {
                     // Saved before the check below, so that there is a picture of the screen that
                     // fails it.
                     flow.GetGame().GetPhotographer().Picture(step.Word());
                     const std::string old = OldView(flow.GetPhone());
                     if (!old.empty()) flow.GetGame().Fail(old);
                   });

const Verb film("film", "NAME [every FRAMES] [take COUNT]",
                "every 3rd frame of what follows, 12 on one sheet", [](Flow& flow, Step& step) {
                  const std::string name = step.Word();
                  // "every" must stand before "take". "film walk every 2 take 6" asks for 6
                  // pictures, one at every 2nd frame; without them it is 12 at every 3rd.
                  const int every = step.Accept("every") ? step.Integer() : 3;
                  const int count = step.Accept("take") ? step.Integer() : 12;
                  // Refuses zero and negative numbers before the photographer gets them.
                  if (every < 1 || count < 1) throw Failure("at least 1");
                  flow.GetGame().GetPhotographer().Film(name, every, count);
                });

// Null stands for the whole screen, for "texts" and "nodes" alike. With a target the step first
// waits until that is seen.
const Object* ReadBranch(Flow& flow, Step& step) {
  return step.AtEnd() ? nullptr : &flow.GetPhone().See(step.Word());
}

// Puts each text in quotes, so that spaces and empty texts can be told apart.
const Verb texts("texts", "[TARGET]", "prints the texts that are seen", [](Flow& flow, Step& step) {
  const Object* below = ReadBranch(flow, step);
  fmt::print("\"{}\"\n", fmt::join(Sight(flow.GetPhone().GetWorld()).Texts(below), "\" \""));
});

const Verb nodes("nodes", "[TARGET]", "prints the nodes that are seen, with middle and size",
                 [](Flow& flow, Step& step) {
                   const Object* below = ReadBranch(flow, step);
                   fmt::print("{}", Sight(flow.GetPhone().GetWorld()).Tree(below));
                 });
}  // namespace
}  // namespace harness
