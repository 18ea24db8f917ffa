#pragma once

#include <functional>
#include <string>

#include "core/assets/AssetLoader.h"

class TemplateFile;

/// Puts one scene in the place of another. A scene is a template,
/// "SceneContainers/MainMenuMapScene", with a `SceneContainer` on its root. The old one stays until
/// the new one has come, so that there is always something to see, and for good when the new one
/// can't be loaded.
///
/// `PresenceManager` decides where to go; everybody else asks it.
class SceneLoader : public Component, public IContainerService {
 public:
  static constexpr const char* kBootstrapper = "Bootstrapper";
  static constexpr const char* kGameSceneName = "GameSceneContainer";
  static constexpr const char* kMenuSceneName = "MainMenuMapScene";
  static constexpr const char* kConnSceneName = "ConnectionLandingScene";

  /// The old scene has been switched off, and nothing of the new one has run yet.
  struct OnSceneEnded {};
  /// A new scene stands. The old one's objects last until the end of the frame.
  struct OnSceneLoaded {
    Ref<Object> OldSceneRoot;  ///< none for the first scene
    Ref<Object> NewSceneRoot;
    std::string NewSceneName;
  };
  /// Gets the new scene, and the asset loader's `LoadCount` from before it was made.
  using OnLoad = std::function<void(Object& sceneRoot, uint64_t loadsBefore)>;

  static std::string GetSceneAssetName(const std::string& sceneName);

  /// Replaces a load that is under way. Whoever waits for its end looks at `IsLoading`; if there is
  /// no new scene by then, there will be none.
  void LoadScene(const std::string& sceneName, OnLoad inOnLoad);
  void StopLoading();

  /// Empty before the first scene stands.
  std::string CurrentScene() const { return _currentScene; }
  bool IsLoading() const { return !_nextScene.empty(); }

 private:
  void Replace(const std::string& sceneName, const std::shared_ptr<const TemplateFile>& source,
               const OnLoad& onLoad);
  void EndCurrentScene();
  void EndLoad();

  Ref<Object> _sceneRoot;
  std::string _currentScene;
  std::string _nextScene;  // the one that is being loaded, if any
  int _loadCount = 0;
  AssetLoader::LoadOperationHandle _load;
};
