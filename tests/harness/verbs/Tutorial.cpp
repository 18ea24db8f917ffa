// Through the tutorial, or past it.

#include "tests/harness/Flow.h"
#include "tests/harness/Pupil.h"

namespace harness {
namespace {
// Lets a story read the tutorial line by line, skip it, or be led through it by a Pupil. The verbs
// act on the flow's phone, and the words left in the step choose the variant.
const Verb readLine("read", "\"TEXT\" [within SECONDS]",
                    "sees a line of the tutorial, takes its picture, and taps it away",
                    [](Flow& flow, Step& step) {
                      Phone& phone = flow.GetPhone();
                      const std::string line = step.Word();
                      phone.See(line, step.Within());
                      flow.GetGame().Play(1);
                      const auto tap = [&] { phone.Press(phone.Locate(line)), phone.Release(); };
                      // The first tap on a dialogue only completes its line.
                      const bool isTyped = phone.Sees("CharacterDialogScreen > Box");
                      // Without a ContinuePrompt the line is still being typed, and this tap
                      // completes it. With the prompt there, an extra tap would send the line away
                      // before its picture is taken.
                      if (isTyped && !phone.Sees("ContinuePrompt")) tap();
                      flow.GetGame().Play(0.2);
                      std::string name = line;
                      // The name becomes part of a step itself, so only letters and digits stay:
                      // "Hi, you!" gives Hiyou. The sign is unsigned because isalnum is undefined
                      // for negative values.
                      std::erase_if(name, [](unsigned char sign) { return !std::isalnum(sign); });
                      flow.Play("picture " + name);
                      tap();
                      phone.DontSee(line);
                    });

const Verb skipTutorial("skip tutorial", "", "before a newcomer begins: he starts at the dashboard",
                        [](Flow& flow, Step&) { SkipTutorial(flow.GetPhone()); });

const Verb followLesson("follow", "[until TARGET|to the end]",
                        "does what the tutorial shows: once, or until then",
                        [](Flow& flow, Step& step) {
                          Phone& phone = flow.GetPhone();
                          Pupil pupil(flow.GetGame(), phone);
                          if (step.Accept("to the end")) return pupil.Finish();
                          // With neither phrase he follows once.
                          if (!step.Accept("until")) return pupil.Follow();
                          const std::string target = step.Word();
                          pupil.FollowUntil(target, [&] { return phone.Sees(target); });
                        });
}  // namespace
}  // namespace harness
