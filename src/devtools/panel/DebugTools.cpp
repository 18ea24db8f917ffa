#include "devtools/panel/DebugTools.h"

#include "core/GameContainer.h"
#include "engine/assets/Assets.h"
#include "engine/debug/LogHistory.h"
#include "engine/device/Files.h"
#include "engine/reflect/Register.h"
#include "net/playback/CommandScheduler.h"
#include "net/playback/CommandSession.h"
#include "net/presence/PresenceManager.h"

REGISTER_COMPONENT(DebugTools);

std::vector<DebugOptionsPage::Category> DebugTools::Categories() const {
  return {{"Editors", {"OpenCardEditor", "OpenScenarioEditor"}},
          {"Command Session", {"LogFile", "LogCommandHistory", "Play"}}};
}

void DebugTools::OpenTool(std::string key) {
  DebugPanel::Of(GetWorld()).Close();
  Run(ShowTool(std::move(key)));
}

Task DebugTools::ShowTool(std::string key) {
  const auto loaded = Assets::Load<TemplateFile>(key);
  co_await Until([&loaded] { return loaded.Done(); });
  const auto* game = GetWorld().Find<GameContainer>();
  if (game && loaded.Result()) Instantiate(Template<>(key), game->GetObject().FindByName("Tools"));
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
  // A match scene that stands is kept as it is, so the way to an empty board leads over the menu.
  presence->ExitToMainMenu({.inSendMatchQuitCommand = true, .inOnPostSceneLoad = [=] {
                              presence->Transition(PresenceManager::GameSceneInfo,
                                                   [session] { session->Play(); });
                            }});
}
