// What the player does with his finger and the keyboard.

#include "tests/harness/Flow.h"

namespace harness {
namespace {
/// "left" or "up 300", in units of a screen that is 1080 wide.
std::optional<Vec2> ReadWay(Step& step) {
  // y grows downwards, so up is negative.
  constexpr std::pair<const char*, Vec2> kWays[] = {
      {"left", {-1, 0}}, {"right", {1, 0}}, {"up", {0, -1}}, {"down", {0, 1}}};
  for (const auto& [name, way] : kWays) {
    // `up 300` gives {0, -300}, and `left` alone {-500, 0}. Whatever follows the direction is read
    // as the length, so it has to be the last thing in the step.
    if (step.Accept(name)) return way * (step.AtEnd() ? 500 : float(step.Number()));
  }
  return {};
}

// Both `drag` and `move` come here, with a finger already down. A direction counts from where the
// finger is; otherwise `to` and a target must follow.
void Move(Flow& flow, Step& step) {
  Phone& phone = flow.GetPhone();
  if (const std::optional<Vec2> way = ReadWay(step)) {
    phone.MoveTo(phone.FingerPosition() + phone.Way(*way));
  } else {
    step.Expect("to");
    phone.MoveTo(phone.Locate(step.Target()));
  }
  // The finger rests for 0.2 s, so a release after it isn't a swipe.
  flow.GetGame().Play(0.2);
}

const Verb tap("tap", "TARGET", "waits until it can be touched, and taps it",
               [](Flow& flow, Step& step) { flow.GetPhone().Tap(step.Target()); });

const Verb tapAtOnce("tap at once", "TARGET",
                     "0.3 s after it stands there, as a brisk player does; fails if that is lost",
                     [](Flow& flow, Step& step) { flow.GetPhone().TapAtOnce(step.Target()); });

const Verb doubleTap("double tap", "TARGET", "twice on one spot, whatever is there the second time",
                     [](Flow& flow, Step& step) {
                       Phone& phone = flow.GetPhone();
                       phone.Tap(step.Target());
                       // The second press goes where the finger was, without looking for the
                       // target again, as the first tap may have taken it away.
                       phone.Press(phone.FingerPosition());
                       phone.Release();
                     });

const Verb hold("hold", "TARGET [SECONDS]", "a long press, of 1 s if left out",
                [](Flow& flow, Step& step) {
                  // Read before the call, since the order in which arguments are evaluated isn't
                  // fixed and the number stands after the target.
                  const std::string target = step.Target();
                  flow.GetPhone().Hold(target, step.AtEnd() ? 1 : step.Number());
                });

const Verb drag("drag", "TARGET to TARGET | TARGET up 300", "lets go at rest",
                [](Flow& flow, Step& step) {
                  Phone& phone = flow.GetPhone();
                  phone.Press(phone.Reach(step.Target()));
                  // Reads the rest of the line, `to TARGET` or a direction, and ends with a rest,
                  // so Release lets go of a finger that stands still.
                  Move(flow, step);
                  phone.Release();
                });

const Verb swipe("swipe", "TARGET left|right|up|down [UNITS]", "lets go in full movement",
                 [](Flow& flow, Step& step) {
                   const std::string target = step.Target();
                   const std::optional<Vec2> way = ReadWay(step);
                   if (!way) throw Failure("left, right, up or down?");
                   flow.GetPhone().Swipe(target, *way);
                 });

const Verb scroll("scroll", "LIST left|right|up|down to TARGET", "drags the list until it is seen",
                  [](Flow& flow, Step& step) {
                    Phone& phone = flow.GetPhone();
                    const std::string list = step.Word();
                    // A step of its own, as ReadWay would take the `to` after the direction for a
                    // length. Each drag thus goes 300 units.
                    Step direction(step.Word() + " 300");
                    const std::optional<Vec2> way = ReadWay(direction);
                    if (!way) throw Failure("left, right, up or down?");
                    step.Expect("to");
                    const std::string target = step.Word();
                    // Looks before each drag, so a target in sight isn't moved. The limit of 60
                    // drags, 18,000 units in all, ends it for a target that never comes.
                    for (int drags = 0; drags < 60 && !phone.Sees(target); ++drags) {
                      phone.Press(phone.Reach(list));
                      phone.MoveTo(phone.FingerPosition() + phone.Way(*way));
                      flow.GetGame().Play(0.2);
                      phone.Release();
                    }
                    // The loop may also have ended at its limit, so whether the target is seen is
                    // settled here.
                    phone.See(target, 0);
                  });

const Verb press("press", "TARGET | 540,1200 on NAME",
                 "the finger comes down and stays; on NAME, or it fails",
                 [](Flow& flow, Step& step) {
                   flow.GetPhone().Press(flow.GetPhone().Reach(step.Target()));
                 });
const Verb move("move", "to TARGET | up 300", "the finger that is down", Move);
const Verb release("release", "", "it lets go",
                   [](Flow& flow, Step&) { flow.GetPhone().Release(); });

const Verb wheel("wheel", "TARGET up|down [NOTCHES]",
                 "the mouse stands over it, and its wheel turns", [](Flow& flow, Step& step) {
                   Phone& phone = flow.GetPhone();
                   const Vec2 place = phone.Locate(step.Target());
                   const std::string way = step.Word();
                   if (way != "up" && way != "down") throw Failure("up or down?");
                   const float notches = step.AtEnd() ? 1 : float(step.Number());
                   // Up is positive for the wheel, unlike on the screen: `down 3` gives {0, -3}.
                   phone.Do(Wheel{place, {0, way == "up" ? notches : -notches}});
                 });

const Verb finger("finger", "NUMBER", "what follows is done with this one; the first is 0",
                  [](Flow& flow, Step& step) {
                    flow.GetPhone().TakeFinger(int64_t(step.Number()));
                  });

const Verb type("type", "\"TEXT\"", "into the field that was tapped",
                [](Flow& flow, Step& step) { flow.GetPhone().Type(step.Word()); });

const Verb key("key", "enter|back|backspace|tab|F1 [TIMES]", "back is the phone's back button",
               [](Flow& flow, Step& step) {
                 using enum KeyPress::Key;
                 static const std::map<std::string, KeyPress::Key> kKeys{
                     {"enter", Enter}, {"back", Escape}, {"backspace", Backspace}, {"tab", Tab}};
                 const std::string name = step.Word();
                 KeyPress press;
                 if (name.starts_with('F')) {
                   // `F5` gives the character with the value 5, not the digit '5'. No name in the
                   // map starts with a capital F, so the order of the checks is free.
                   press = {.key = Function, .character = char(std::atoi(name.c_str() + 1))};
                 } else if (kKeys.contains(name)) {
                   press.key = kKeys.at(name);
                 } else {
                   throw Failure("there is no key " + name);
                 }
                 // Without a number the key is pressed once; 0 or less presses nothing.
                 for (int times = step.AtEnd() ? 1 : step.Integer(); times > 0; --times) {
                   flow.GetPhone().Do(press);
                 }
               });
}  // namespace
}  // namespace harness
