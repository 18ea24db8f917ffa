#pragma once

#include <functional>
#include <string>

#include "engine/assets/Assets.h"
#include "engine/debug/DebugPanel.h"
#include "net/playback/CommandSession.h"

class PresenceManager;
class TemplateFile;

/// The panel's second page: the way into the editors and workbenches, and the replay of a match.
class DebugTools : public DebugOptionsPage {
 public:
  std::vector<Category> Categories() const override;

  // Each lies over the running game until it is closed.
  void OpenCardEditor() { OpenTool("Devtools/CardEditor"); }
  void OpenScenarioEditor() { OpenTool("Devtools/ScenarioEditor"); }
  void OpenCardWorkbench() { OpenWorkbench("Devtools/CardWorkbench"); }
  void OpenRankWorkbench() { OpenWorkbench("Devtools/RankBadgesWorkbench"); }
  void OpenProWorkbench() { OpenWorkbench("Devtools/UIWorkbench"); }
  void SetScenarioId(int32_t id) { _scenarioId = id; }
  /// As a practice match.
  void PlayScenario();

  /// Writes what this match has brought so far into the log, beginning at time 0.
  void LogCommandHistory();
  /// Plays the last session of the log file, or without a file the last one that was logged or
  /// played, on an empty board.
  void Play();

 private:
  bool IsInMatch() const;
  void OpenTool(std::string key);
  /// Not over a match: there the player would change sides.
  void OpenWorkbench(std::string key);
  Task ShowTool(std::string key);
  /// Leaves the match that is played.
  Task BeginAnew(std::function<void(PresenceManager&)> next);

  int32_t _scenarioId = 0;
  std::string _logFile;
  CommandSession _session;
  bool _foundNone = false;          // when it was last asked to play one
  AssetHandle<TemplateFile> _tool;  // with all that it makes later

  BOOST_DESCRIBE_CLASS(DebugTools, (DebugOptionsPage),
                       (OpenCardEditor, OpenScenarioEditor, OpenCardWorkbench, OpenRankWorkbench,
                        OpenProWorkbench, SetScenarioId, PlayScenario, LogCommandHistory, Play),
                       (), (_scenarioId, _logFile))
};
