#pragma once

#include <string>

#include "engine/debug/DebugPanel.h"

class CommandSession;

/// The panel's second page: the way into the editors and workbenches, and the replay of a match.
class DebugTools : public DebugOptionsPage {
 public:
  std::vector<Category> Categories() const override;

  // Each lies over the running game until it is closed.
  void OpenCardEditor() { OpenTool("Devtools/CardEditor"); }
  void OpenScenarioEditor() { OpenTool("Devtools/ScenarioEditor"); }

  /// Writes what this match has brought so far into the log, beginning at time 0.
  void LogCommandHistory();
  /// Plays the last session of the log file, or without a file the last one that was logged, on an
  /// empty board.
  void Play();

 private:
  void OpenTool(std::string key);
  Task ShowTool(std::string key);
  std::optional<CommandSession> FindLoggedSession() const;

  std::string _logFile;

  BOOST_DESCRIBE_CLASS(DebugTools, (DebugOptionsPage),
                       (OpenCardEditor, OpenScenarioEditor, LogCommandHistory, Play), (),
                       (_logFile))
};
