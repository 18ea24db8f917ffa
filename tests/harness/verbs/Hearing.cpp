// What the game lets the player hear, and what it reports to analytics.
#include <boost/json.hpp>

#include "engine/sound/Sound.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Sight.h"
#include "tests/harness/verbs/Records.h"

namespace harness {
namespace {
using Lines = std::vector<std::string>;

/// Waits until one of the lines fits, or exactly `times` of them.
void WaitForFitting(Game& game, std::optional<int> times, const std::function<Lines()>& lines,
                    const std::function<bool(const std::string&)>& fits) {
  // The lines are fetched anew at each check, as they grow while the game plays. With `times` the
  // number must be exact at that moment: 0 holds at once if nothing fits yet, and three fitting
  // lines don't satisfy 2.
  const bool isSo = game.PlayUntil([&] {
    const auto fitting = std::ranges::count_if(lines(), fits);
    return times ? fitting == *times : fitting > 0;
  });
  // Lists all lines, not just the fitting ones, so that a misspelt name shows.
  if (!isSo) game.Fail(fmt::format("there was only:\n  {}", fmt::join(lines(), "\n  ")));
}

// Nothing means that one or more will do.
std::optional<int> ReadTimes(Step& step) {
  return step.Accept("times") ? std::optional(step.Integer()) : std::nullopt;
}

// The name may be the whole path or its end after a slash: "click" fits "click" and "ui/click",
// but not "ui/doubleclick".
void WaitForSound(Game& game, Step& step, const std::function<Lines()>& paths) {
  const std::string name = step.Word();
  WaitForFitting(game, ReadTimes(step), paths, [&](const std::string& path) {
    return Matches(path, name) || Matches(path, "*/" + name);
  });
}

const Verb heard("heard", "\"SOUND\" [times NUMBER]",
                 "waits until it has started, since the finger last came down",
                 [](Flow& flow, Step& step) {
                   Game& game = flow.GetGame();
                   WaitForSound(game, step, [&] { return game.Sounds(); });
                 });

// Differs from "heard" in its source: the loops that the sound system has at the moment, not the
// sounds that were started.
const Verb loops("loops", "\"SOUND\" [times NUMBER]",
                 "waits until it goes on, of those that somebody has to stop",
                 [](Flow& flow, Step& step) {
                   WaitForSound(flow.GetGame(), step,
                                [] { return SoundSystem::Current()->Loops(); });
                 });

// Prints each path in quotes, as "heard" takes them.
const Verb sounds("sounds", "", "prints those since the finger last came down",
                  [](Flow& flow, Step&) {
                    fmt::print("\"{}\"\n", fmt::join(flow.GetGame().Sounds(), "\" \""));
                  });

// An analytics event is logged as: [STAT]: stat="NAME" value="50"
constexpr std::string_view kReport = "[STAT]: ";

// Each parameter becomes a piece of text to be found in the logged line. With {"value": 50} the
// pieces are stat="NAME" and value="50"; their order doesn't matter, and the event may have
// further parameters.
const Verb reported("reported", "EVENT [times NUMBER] [JSON]",
                    "waits for an analytics event with these parameters",
                    [](Flow& flow, Step& step) {
                      Lines wanted{fmt::format("stat=\"{}\"", step.Word())};
                      // Must be read before Rest, which takes what remains of the step as JSON.
                      const std::optional<int> times = ReadTimes(step);
                      const boost::json::value parameters = ParseJson(step.Rest());
                      for (const auto& [name, value] : parameters.as_object()) {
                        // A string is taken without its JSON quotes, since serialize would put a
                        // second pair inside those of the log.
                        wanted.push_back(fmt::format("{}=\"{}\"", std::string_view(name),
                                                     value.is_string()
                                                         ? std::string(value.get_string())
                                                         : serialize(value)));
                      }
                      Game& game = flow.GetGame();
                      WaitForFitting(
                          game, times, [&] { return game.LinesWith(kReport); },
                          [&](const std::string& line) {
                            // The space before the piece keeps value="50" from fitting
                            // oldvalue="50". All pieces must be in the same line.
                            return std::ranges::all_of(wanted, [&](const std::string& each) {
                              return Matches(line, "* " + each + "*");
                            });
                          });
                    });

const Verb reports("reports", "", "prints the analytics events so far", [](Flow& flow, Step&) {
  fmt::print("{}\n", fmt::join(flow.GetGame().LinesWith(kReport), "\n"));
});
}  // namespace
}  // namespace harness
