/*
 * Turns the command line into a list of flows, plays each in a Flow of its own and answers with
 * the exit code: 0 if all passed, 1 if a flow or the server's data failed, 2 if the request can't
 * be used. Listing the verbs and comparing two folders of pictures are handled first and end the
 * program without playing anything. Otherwise ReadRequest fills one Request, Play gets a copy of
 * it for each file, and the check of the data comes after the flows.
 */
#include <chrono>
#include <cstdio>

#include "server/DataCheck.h"
#include "tests/harness/Differences.h"
#include "tests/harness/Flow.h"

// The drivers' leaks show without their names once their libraries are unloaded, and then no
// suppression matches: keep the libraries.
extern "C" int dlclose(void*) {
  // Tells the caller that it worked, 0 being dlclose's success, while the library stays loaded.
  return 0;
}

namespace {
using namespace harness;

// Printed to stderr when ReadRequest refuses the command line; a new option needs a line here and
// a branch there.
constexpr const char* kHelp = R"(Plays flows. Run it in the repository's folder.

  flow [OPTIONS] FILE...    a folder means all flows below it
  --do "LINE; LINE"         plays these lines, after the files' if there are any
  --size WIDTHxHEIGHT       the screen in pixels; 540x1080 if left out
  --insets TOPxBOTTOM       what a notch and a home bar cover of it, such as 60x34
  --language CODE           such as de
  --latency SECONDS         a slow line: the server answers everything that much later
  --terse                   the server tells only what it is asked for, as others do
  --pictures FOLDER         where pictures go; without it none is drawn
  --log                     prints the log as it comes
  --measure N               draws every Nth frame, the client being 1, and tells at each picture
                            what a frame costs and how much memory there is
  --verbs                   lists what a flow can say
  --differences OLD NEW     of two folders of pictures, the ten that differ most
)";

// The options and the lines hold for every file: the lines are played at the end of each flow, not
// once after the last.
struct Request {
  Game::Options options;
  std::vector<std::filesystem::path> files;
  std::string lines;
};

// A path that is no folder is taken as it is, whatever its extension and even if it doesn't exist;
// opening it is left to the flow.
void AddFiles(const std::filesystem::path& path, std::vector<std::filesystem::path>& files) {
  if (!std::filesystem::is_directory(path)) return files.push_back(path);
  const size_t before = files.size();
  for (const auto& each : std::filesystem::recursive_directory_iterator(path)) {
    if (each.path().extension() == ".flow") files.push_back(each.path());
  }
  // The iterator's order is unspecified, so what this folder added is sorted, and nothing before
  // it. "z.flow a" with 2.flow and 1.flow in a gives z.flow, a/1.flow, a/2.flow.
  std::sort(files.begin() + long(before), files.end());
}

bool ReadRequest(int count, char** words, Request& request) {
  Game::Options& options = request.options;
  for (int i = 1; i < count; ++i) {
    const std::string_view word = words[i];
    bool understood = true;
    if (!word.starts_with("--")) {
      AddFiles(word, request.files);
    } else if (word == "--log") {
      options.printsLog = true;
    } else if (word == "--terse") {
      // Options without a value must be tested above the next branch, which steps on to the value.
      options.terse = true;
    } else if (++i == count) {
      return false;
    } else if (word == "--do") {
      // Only a semicolon with a space after it ends a line, and further spaces are skipped: "a;
      // b;c" becomes the two lines "a" and "b;c".
      for (const char* sign = words[i]; *sign; ++sign) {
        const bool isBreak = sign[0] == ';' && sign[1] == ' ';
        request.lines += isBreak ? '\n' : *sign;
        while (isBreak && sign[1] == ' ') ++sign;
      }
      request.lines += '\n';
    } else if (word == "--language") {
      options.language = words[i];
      // The path is relative, one reason why the program must run in the repository's folder.
      understood = std::filesystem::exists(fmt::format("content/texts/GameText.{}.json", words[i]));
    } else if (word == "--latency") {
      understood = std::sscanf(words[i], "%lf", &options.latency) == 1;
    } else if (word == "--measure") {
      understood = std::sscanf(words[i], "%d", &options.drawsEvery) == 1 && options.drawsEvery > 0;
      options.watched = true;
    } else if (word == "--pictures") {
      options.pictures = words[i];
    } else {
      // An unknown option ends up here too: it leaves the pointer null and so isn't understood.
      // For insets x is the top and y the bottom, so 60x34 gives x 60 and y 34.
      Vec2* wanted = word == "--size"     ? &options.size
                     : word == "--insets" ? &options.insets
                                          : nullptr;
      understood = wanted && std::sscanf(words[i], "%fx%f", &wanted->x, &wanted->y) == 2;
    }
    if (!understood) {
      fmt::print(stderr, "{} {} isn't understood.\n\n", word, words[i]);
      return false;
    }
  }
  // With nothing to play the request counts as unusable, and main prints the help.
  return !request.files.empty() || !request.lines.empty();
}

void ListVerbs() {
  std::vector<const Verb*> verbs = Verb::All();
  std::ranges::sort(verbs, {}, &Verb::name);
  for (const Verb* verb : verbs) {
    fmt::print("{:46} {}\n", fmt::format("{} {}", verb->name, verb->arguments), verb->help);
  }
}

// Takes the request by value because it writes the flow's name into the options. An empty path
// stands for a run of the --do lines alone. Whatever standard exception a step throws ends this
// flow only; the next one still runs.
bool Play(Request request, const std::filesystem::path& file) {
  const auto begin = std::chrono::steady_clock::now();
  request.options.name = file.empty() ? "do" : file.stem().string();
  const std::string title = file.empty() ? "--do" : file.string();
  try {
    Flow flow(request.options);
    if (!file.empty()) flow.PlayFile(file);
    flow.Play(request.lines, "--do");
    flow.End();
    for (const std::string& line : flow.Warnings()) fmt::print("{}\n", line);
  } catch (const std::exception& error) {
    fmt::print("{}\nFAILED {}\n", error.what(), title);
    return false;
  }
  const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - begin;
  fmt::print("ok {} ({:.1f} s)\n", title, taken.count());
  return true;
}
}  // namespace

int main(int count, char** words) {
  // Line by line even into a pipe or a file, so that what was printed is there if the process
  // dies.
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  if (count > 1 && std::string_view(words[count - 1]) == "--verbs") {
    ListVerbs();
    return 0;
  }
  if (count > 3 && std::string_view(words[count - 3]) == "--differences") {
    for (const char* folder : {words[count - 2], words[count - 1]}) {
      if (std::filesystem::is_directory(folder)) continue;
      fmt::print(stderr, "There is no folder {}.\n", folder);
      return 2;
    }
    const std::vector<Difference> all = Differences(words[count - 2], words[count - 1]);
    // The first ten, in the order in which Differences returns them; fewer if there are fewer.
    for (size_t i = 0; i < std::min(all.size(), size_t(10)); ++i) {
      fmt::print("{:5.1f} % {}\n", all[i].share * 100, all[i].picture);
    }
    return 0;
  }
  Request request;
  if (!ReadRequest(count, words, request)) {
    fmt::print(stderr, "{}", kHelp);
    return 2;
  }
  // One empty path makes the loop below run once for the --do lines.
  if (request.files.empty()) request.files.emplace_back();
  int failed = 0;
  for (const auto& file : request.files) failed += !Play(request, file);
  // Last, or the flows' "ok" would hide them.
  const std::vector<std::string> faults = server::FaultsInData("server/data");
  if (!faults.empty()) fmt::print("{}\nFAILED server/data\n", fmt::join(faults, "\n"));
  return failed == 0 && faults.empty() ? 0 : 1;
}
