#pragma once

#include <filesystem>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "tests/harness/Game.h"

namespace harness {

/// One line of a flow, read from left to right. What its verb can't take throws a `Failure`.
class Step {
 public:
  explicit Step(std::string text) : _text(std::move(text)) {}

  bool AtEnd() { return !SkipBlanks(); }
  /// One word, or what stands in double quotes. Words joined by ">" are one: a target.
  std::string Word();
  /// The same for a finger, with its quotes: "2,000" is a text, and 2,000 a place. That may go on:
  /// "2,000 on Buy".
  std::string Target();
  double Number();
  int Integer() { return int(Number()); }
  /// Takes these words if they come next.
  bool Accept(std::string_view words);
  void Expect(std::string_view words);
  /// "within 30", or the usual patience.
  Seconds Within() { return Accept("within") ? Number() : kPatience; }
  /// All that is left, as it stands: JSON.
  std::string Rest();

 private:
  /// False: nothing is left, or a comment.
  bool SkipBlanks();

  std::string _text;
  size_t _at = 0;
};

/// A player's story as lines of text, played with a `Game`.
class Flow {
 public:
  explicit Flow(Game::Options options) : _options(std::move(options)) {}

  /// Throws a `Failure` that begins with the file and the line.
  void PlayFile(const std::filesystem::path& file);
  void Play(const std::string& text, const std::filesystem::path& file = "flow");
  /// After the last line.
  void End();
  /// They fail nothing, but tell of missing sounds and texts, for example. Each comes once.
  std::set<std::string> Warnings();

  /// They can be changed until the game is first asked for.
  Game::Options& Options();
  Game& GetGame();
  Phone& GetPhone() { return GetGame().InHand(); }
  /// The file that is being played.
  const std::filesystem::path& File() const { return _file; }
  /// One line.
  void Do(const std::string& line);
  /// The lines since the game was last begun, with this one: by them he has come to where he is.
  std::vector<std::string>& Way() { return _way; }
  /// Runs after the last line, for what must have happened by then.
  void AtEnd(std::function<void()> check) { _checks.push_back(std::move(check)); }

 private:
  Game::Options _options;
  std::optional<Game> _game;
  std::filesystem::path _file;
  std::vector<std::string> _way;
  std::vector<std::function<void()>> _checks;
};

/// What a line can begin with. Any file in `verbs` may add some; nothing else has to know.
///
///     const Verb tap("tap", "TARGET", "a short touch",
///                    [](Flow& flow, Step& step) { flow.GetPhone().Tap(step.Word()); });
///
/// A name may have several words; the longest that fits a line counts.
struct Verb {
  using Action = void (*)(Flow& flow, Step& step);
  Verb(const char* name, const char* arguments, const char* help, Action action);

  static std::vector<const Verb*>& All();

  std::string_view name, arguments, help;
  Action action;
};

}  // namespace harness
