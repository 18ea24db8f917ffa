/*
 * Opens editors and workbenches over the running game and starts new matches from a recorded
 * session or a scenario. Tools are loaded as templates and placed under the game's "Tools" object.
 * Play and PlayScenario both go through BeginAnew, which leaves a running match before it starts
 * the next. LogCommandHistory and Play share the kept session, which Play falls back on when no
 * log file is named.
 */
#include "devtools/panel/DebugTools.h"

#include "core/GameContainer.h"
#include "engine/device/Files.h"
#include "engine/reflect/Register.h"
#include "net/playback/CommandScheduler.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"

REGISTER_COMPONENT(DebugTools);

std::vector<DebugOptionsPage::Category> DebugTools::Categories() const {
  // The headings double as messages, because the workbench buttons do nothing during a match and
  // Play does nothing without a session.
  return {{"Editors", {"OpenCardEditor", "OpenScenarioEditor", "ScenarioId", "PlayScenario"}},
          {IsInMatch() ? "Workbenches: not during a match" : "Workbenches",
           {"OpenCardWorkbench", "OpenRankWorkbench", "OpenProWorkbench"}},
          {_foundNone ? "Command Session: there is none to play" : "Command Session",
           {"LogFile", "LogCommandHistory", "Play"}}};
}

bool DebugTools::IsInMatch() const {
  const auto* scenes = GetWorld().Find<SceneLoader>();
  // Without a scene loader this counts as not being in a match.
  return scenes && scenes->CurrentScene() == SceneLoader::kGameSceneName;
}

void DebugTools::OpenWorkbench(std::string key) {
  if (!IsInMatch()) OpenTool(std::move(key));
}

void DebugTools::OpenTool(std::string key) {
  DebugPanel::Of(GetWorld()).Close();
  Run(ShowTool(std::move(key)));
}

Task DebugTools::ShowTool(std::string key) {
  // The key is taken by value because the task goes on after its caller has returned. The handle
  // sits in a member, so it outlasts the task.
  _tool = Assets::Load<TemplateFile>(key);
  co_await Until([this] { return _tool.Done(); });
  // Looked up after the wait, since the game can change while the template loads.
  const auto* game = GetWorld().Find<GameContainer>();
  Object* tools = game ? game->GetObject().FindByName("Tools") : nullptr;
  // A second one would undo what has been done in the first.
  if (!tools || !_tool.Result() || tools->FindByName(key)) co_return;
  // The name is what the check above searches for; without it a second opening would go unnoticed.
  Instantiate(Template<>(key), tools).SetName(key);
}

void DebugTools::LogCommandHistory() {
  CommandScheduler::LogCommandHistory();
  const CommandSession* recording = CommandScheduler::Recording();
  // A recording without a match doesn't replace the session kept from before.
  if (recording && recording->HasMatch()) _session = *recording;
}

void DebugTools::Play() {
  std::optional<CommandSession> session = _session;
  // A named file takes the place of the kept session, even if nothing playable is found in it. A
  // file that can't be read counts as empty text.
  if (!_logFile.empty()) session = CommandSession::FindLast(ReadWholeFile(_logFile).value_or(""));
  _foundNone = !session || !session->HasMatch();
  if (_foundNone) return;
  // Kept only after the check, so a failed attempt leaves the earlier session available.
  _session = *session;
  Run(BeginAnew([session](PresenceManager& presence) {
    presence.Transition(PresenceManager::GameSceneInfo, [session] { session->Play(); });
  }));
}

void DebugTools::PlayScenario() {
  Run(BeginAnew([id = _scenarioId](PresenceManager& presence) {
    presence.PlayGame(MatchPlayJourneyRequest{.ScenarioId = id});
  }));
}

Task DebugTools::BeginAnew(std::function<void(PresenceManager&)> next) {
  DebugPanel::Of(GetWorld()).Close();
  const Ref<PresenceManager> presence = GetWorld().Find<PresenceManager>();
  if (!presence) co_return;
  if (IsInMatch()) {
    // The server ends the match, and what it still says of that is heard in the menu.
    presence->ExitToMainMenu({.inSendMatchQuitCommand = true});
    // The manager may vanish during the wait. That ends the wait too, and the test below then
    // skips the start.
    co_await Until([presence] { return !presence || !presence->IsTransitioning(); });
  }
  if (presence) next(*presence);
}
