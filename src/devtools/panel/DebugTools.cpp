#include "devtools/panel/DebugTools.h"

#include "core/GameContainer.h"
#include "engine/debug/LogHistory.h"
#include "engine/device/Files.h"
#include "engine/reflect/Register.h"
#include "net/playback/CommandScheduler.h"
#include "net/playback/CommandSession.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"

REGISTER_COMPONENT(DebugTools);

std::vector<DebugOptionsPage::Category> DebugTools::Categories() const {
  return {{"Editors", {"OpenCardEditor", "OpenScenarioEditor", "ScenarioId", "PlayScenario"}},
          {"Workbenches", {"OpenCardWorkbench", "OpenRankWorkbench", "OpenProWorkbench"}},
          {"Command Session", {"LogFile", "LogCommandHistory", "Play"}}};
}

void DebugTools::OpenTool(std::string key) {
  DebugPanel::Of(GetWorld()).Close();
  Run(ShowTool(std::move(key)));
}

Task DebugTools::ShowTool(std::string key) {
  _tool = Assets::Load<TemplateFile>(key);
  co_await Until([this] { return _tool.Done(); });
  const auto* game = GetWorld().Find<GameContainer>();
  if (game && _tool.Result()) Instantiate(Template<>(key), game->GetObject().FindByName("Tools"));
}

void DebugTools::LogCommandHistory() {
  CommandScheduler::LogCommandHistory();
}

std::optional<CommandSession> DebugTools::FindLoggedSession() const {
  if (!_logFile.empty()) return CommandSession::FindLast(ReadWholeFile(_logFile).value_or(""));
  std::string log;
  for (const LogHistory::Line& line : LogHistory::Lines()) log += line.text;
  return CommandSession::FindLast(log);
}

void DebugTools::Play() {
  auto* presence = GetWorld().Find<PresenceManager>();
  const std::optional<CommandSession> session = FindLoggedSession();
  if (!presence || !session) {
    return LogWarning("there is no command session in {}", _logFile.empty() ? "the log" : _logFile);
  }
  DebugPanel::Of(GetWorld()).Close();
  Run(Replay(*session, presence));
}

Task DebugTools::Replay(CommandSession session, Ref<PresenceManager> presence) {
  // Over the menu: that ends the match on the server, and leaves nothing of it on the board.
  presence->ExitToMainMenu({.inSendMatchQuitCommand = true});
  co_await Until([presence] { return !presence || !presence->IsTransitioning(); });
  if (presence) presence->Transition(PresenceManager::GameSceneInfo, [session] { session.Play(); });
}

void DebugTools::PlayScenario() {
  DebugPanel::Of(GetWorld()).Close();
  if (auto* presence = GetWorld().Find<PresenceManager>()) {
    presence->PlayGame(MatchPlayJourneyRequest{.ScenarioId = _scenarioId});
  }
}
