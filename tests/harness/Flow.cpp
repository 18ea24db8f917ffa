/*
 * Cuts the text of a flow into steps and runs each with the verb that its line begins with. A
 * `Step` reads its line with one cursor that only moves forward, so a verb's action takes its
 * arguments in the order in which they are written. `Play` joins lines to steps, and `Do` picks
 * the verb and checks that nothing is left over. The first call of `GetGame` makes the game, and
 * from then on `Options` throws. `End` belongs after the last step, since it runs the checks that
 * steps have left behind.
 */
#include "tests/harness/Flow.h"

#include <sstream>

#include "engine/device/Files.h"
#include "tests/harness/Photographer.h"

namespace harness {
namespace {
bool IsBlank(char sign) {
  return std::isspace(uint8_t(sign));
}
}  // namespace

bool Step::SkipBlanks() {
  while (_at < _text.size() && IsBlank(_text[_at])) ++_at;
  // A "#" begins a comment only where a word could begin: in a#b it is part of the word.
  return _at < _text.size() && _text[_at] != '#';
}

std::string Step::Word() {
  if (AtEnd()) throw Failure("something is missing at the end of the line");
  std::string word;
  bool isQuoted = false;
  for (; _at < _text.size() && (isQuoted || !IsBlank(_text[_at])); ++_at) {
    if (_text[_at] == '"') {
      isQuoted = !isQuoted;
    } else {
      // A backslash takes the next sign as it is, within quotes or not, so \" puts a quote into
      // the word. At the very end it stands for itself.
      word += _text[_at] == '\\' && _at + 1 < _text.size() ? _text[++_at] : _text[_at];
    }
  }
  if (isQuoted) throw Failure("a quote isn't closed");
  return Accept(">") ? word + " > " + Word() : word;
}

std::string Step::Target() {
  const bool isQuoted = !AtEnd() && _text[_at] == '"';
  const std::string word = Word();
  if (isQuoted) return '"' + word + '"';
  return Accept("on") ? word + " on " + Word() : word;
}

double Step::Number() {
  const std::string word = Word();
  char* end = nullptr;
  const double number = std::strtod(word.c_str(), &end);
  // An empty word needs its own test: `strtod` would make 0 of it and leave nothing over. Of "3s"
  // the "s" is left, so that fails too.
  if (word.empty() || *end) throw Failure(fmt::format("\"{}\" is no number", word));
  return number;
}

bool Step::Accept(std::string_view words) {
  if (AtEnd() || _text.compare(_at, words.size(), words) != 0) return false;
  const size_t end = _at + words.size();
  // Only whole words count: "tap" isn't accepted at the start of "tapp Free". A refusal skips
  // blanks but takes nothing, so the caller can try other words.
  if (end < _text.size() && !IsBlank(_text[end])) return false;
  _at = end;
  return true;
}

void Step::Expect(std::string_view words) {
  if (!Accept(words)) throw Failure(fmt::format("\"{}\" is missing", words));
}

std::string Step::Rest() {
  return AtEnd() ? "" : _text.substr(std::exchange(_at, _text.size()));
}

Verb::Verb(const char* name, const char* arguments, const char* help, Action action)
    : name(name), arguments(arguments), help(help), action(action) {
  All().push_back(this);
}

std::vector<const Verb*>& Verb::All() {
  // Verbs add themselves while static objects are built, in no fixed order among files. A static
  // within the function is there for whichever comes first.
  static std::vector<const Verb*> all;
  return all;
}

Game::Options& Flow::Options() {
  if (_game) throw Failure("this must stand before all that uses the game or its server");
  return _options;
}

Game& Flow::GetGame() {
  return _game ? *_game : _game.emplace(_options);
}

void Flow::PlayFile(const std::filesystem::path& file) {
  const std::optional<std::string> text = ReadWholeFile(file);
  if (!text) throw Failure(file.string() + " can't be read");
  Play(*text, file);
}

void Flow::Play(const std::string& text, const std::filesystem::path& file) {
  // An indented line goes on with the one before.
  std::vector<std::pair<int, std::string>> steps;
  std::istringstream lines(text);
  int number = 1;
  for (std::string line; std::getline(lines, line); ++number) {
    if (Step(line).AtEnd()) continue;
    if (IsBlank(line.front()) && !steps.empty()) {
      // The indent comes along and keeps the words apart. An error in such a line is reported with
      // the number of the step's first line.
      steps.back().second += line;
    } else {
      steps.emplace_back(number, line);
    }
  }
  for (const auto& [first, step] : steps) {
    // Set before each step, because one that plays another file leaves that file's name here.
    _file = file;
    try {
      _way.push_back(step);
      Do(step);
    } catch (const std::exception& error) {
      throw Failure(fmt::format("{}:{}: {:.100}\n{}", file.string(), first, step, error.what()));
    }
  }
}

void Flow::Do(const std::string& line) {
  const Verb* verb = nullptr;
  for (const Verb* each : Verb::All()) {
    const bool isLonger = !verb || each->name.size() > verb->name.size();
    if (isLonger && Step(line).Accept(each->name)) verb = each;
  }
  if (!verb) throw Failure("there is no such verb; scripts/flow --verbs lists them");
  Step step(line);
  step.Expect(verb->name);
  verb->action(*this, step);
  if (!step.AtEnd()) {
    throw Failure(
        fmt::format("\"{}\" is too much for: {} {}", step.Rest(), verb->name, verb->arguments));
  }
}

std::set<std::string> Flow::Warnings() {
  std::set<std::string> warnings;
  if (!_game) return warnings;
  for (std::string& line : _game->TakeComplaints()) {
    // Whoever makes the server fail knows that the connection complains.
    if (line.starts_with("warning") && line.find("[NET]") == line.npos)
      warnings.insert(std::move(line));
  }
  return warnings;
}

void Flow::End() {
  // Without a game the checks don't run. With one, a last frame comes before them, so that its
  // watchers and the log have their say first.
  if (!_game) return;
  _game->GetPhotographer().FinishFilms();
  _game->Frame();
  for (const auto& check : _checks) check();
}

}  // namespace harness
