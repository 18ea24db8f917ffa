// Whether an open page follows the server's data: it shows what it would show if it were opened
// now.

#include "tests/harness/Flow.h"
#include "tests/harness/Sight.h"

namespace harness {
namespace {
constexpr Seconds kToSettle = 2;
constexpr Seconds kToRead = 3;
/// Between the two looks at a page some time passes.
constexpr int kSlack = 120;

/// "23:59:12" or "3d 11h 59m", in German "3T 11h", in seconds; -1: it is no time.
int SecondsOf(std::string_view text) {
  static const std::map<char, int> units{
      {'d', 86400}, {'T', 86400}, {'h', 3600}, {'m', 60}, {'s', 1}};
  int seconds = 0, number = 0;
  bool isTime = false;
  for (const char sign : text) {
    if (sign >= '0' && sign <= '9') {
      number = number * 10 + sign - '0';
    } else if (sign == ':') {
      seconds = (seconds + std::exchange(number, 0)) * 60;
      isTime = true;
    } else if (const auto unit = units.find(sign); unit != units.end()) {
      seconds += std::exchange(number, 0) * unit->second;
      isTime = true;
    } else if (sign != ' ') {
      return -1;
    }
  }
  return isTime ? seconds + number : -1;
}

using Texts = std::vector<std::string>;

Texts Look(Flow& flow) {
  flow.GetGame().Play(kToSettle);
  return Sight(flow.GetPhone().GetWorld()).Texts();
}

/// The first text in which they differ, or nothing.
std::string Difference(const Texts& shown, const Texts& real) {
  for (size_t i = 0; i < std::max(shown.size(), real.size()); ++i) {
    const std::string old = i < shown.size() ? shown[i] : "nothing";
    const std::string now = i < real.size() ? real[i] : "nothing";
    const int oldTime = SecondsOf(old), time = SecondsOf(now);
    const bool isSameTime = oldTime >= 0 && time >= 0 && std::abs(oldTime - time) < kSlack;
    if (old != now && !isSameTime) return fmt::format("it shows \"{}\", not \"{}\"", old, now);
  }
  return "";
}

/// What is seen along the way, as far as it still leads: the thing that it led to may be gone.
std::vector<Texts> GoAgain(Flow& flow, const std::vector<std::string>& way) {
  flow.GetGame().Begin();
  std::vector<Texts> seen{Look(flow)};
  for (const std::string& line : way) {
    try {
      flow.Do(line);
    } catch (const Failure&) {
      break;
    }
    seen.push_back(Look(flow));
  }
  return seen;
}

void Follow(Flow& flow, Step& step) {
  flow.Way().pop_back();  // this line
  const std::vector<std::string> way = flow.Way();
  // What is new there is marked at the first visit only.
  const Texts before = GoAgain(flow, way).back();
  flow.Do("data " + step.Rest());
  flow.Do("read again");
  const Texts shown = Look(flow);
  std::vector<Texts> real = GoAgain(flow, way);
  if (Difference(before, real.back()).empty()) flow.GetGame().Fail("nothing here shows that");
  // Some pages turn by themselves: this one has now been open for as long as the other had.
  flow.GetGame().Play(kToRead);
  real.push_back(Look(flow));
  const std::string difference = Difference(shown, real.back());
  // It may have closed.
  const auto isThis = [&](const Texts& each) { return Difference(shown, each).empty(); };
  if (std::ranges::none_of(real, isThis)) flow.GetGame().Fail(difference);
}

const Verb follows(
    "follows", "ANSWER/FIELD JSON",
    "changes the server's data and reads again: the page that is open must show what "
    "it shows when the game begins anew and the same lines lead there",
    Follow);
}  // namespace
}  // namespace harness
