#pragma once

#include <functional>
#include <string>

#include "core/AssetLoader.h"
#include "core/UpperServices.h"
#include "net/GameModes.h"
#include "net/commands/ChangeScene.h"

class TemplateFile;

/// Takes the player from scene to scene: where the server says that he is, and where he goes by
/// himself. On the way there is a loading screen wherever he has to wait, and the match's commands
/// are held back, so that none of them is missed.
///
///     GetService<PresenceManager>()->Transition(PresenceManager::MainMenuSceneInfo);
class PresenceManager : public Component, public IContainerService, public ISceneTransitions {
 public:
  static const SceneInfo BootstrapperSceneInfo;
  static const SceneInfo MainMenuSceneInfo;
  static const SceneInfo GameSceneInfo;

  /// What `StateKeys::PostSceneLoadRoutine` holds: it runs when the next scene stands, before that
  /// is seen. Its component has to outlive the scene that leaves it behind.
  using PostSceneLoadRoutine = std::function<Task()>;

  void Initialize() override;

  /// In place of a transition that is under way. `inPostSceneLoad` runs once the scene and its
  /// payload stand.
  void Transition(const SceneInfo& inSceneInfo,
                  std::function<void()> inPostSceneLoad = {}) override;
  bool IsTransitioning() const override { return _transition.Running(); }

  /// Whether the match scene is loaded before this is sent.
  static bool ShouldPreloadMatchScene(const AnyCommand& inCommand) {
    return inCommand.Has(PreloadMatchScene);
  }

  /// The id that the server gave to the match, and what is played in it.
  std::string CurrentMatch;
  GameType ActiveGameType = GameType::Unknown;

 private:
  void OnChangeSceneCommand(const ChangeSceneCommand& command);

  Task GoTo(SceneInfo target, std::string from, std::function<void()> postSceneLoad);
  Task WaitForServer();
  Task LoadPayload(std::string key);
  /// Until the scene stands: the player is asked to try again.
  Task LoadScene(SceneInfo target);
  Task TellThatSceneIsMissing(std::string scene);
  void PlacePayload(const std::string& key);
  Task RunPostSceneLoad(std::function<void()> postSceneLoad);

  SceneInfo _currentSceneInfo = BootstrapperSceneInfo;
  TaskHandle _transition;
  AssetLoader::LoadOperationHandle _payloadLoad;
  std::shared_ptr<const TemplateFile> _payload;
  Ref<Object> _sceneRoot;  // of the scene that the transition leads to, once it stands
};
