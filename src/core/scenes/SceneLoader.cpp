/*
 * Loads a scene's template while the old scene stays up, then swaps the two in one go. LoadScene
 * starts the load and keeps the name in _nextScene, which IsLoading reads; a loaded template goes
 * to Replace, and success, failure and StopLoading all finish in EndLoad, which clears that name.
 * Replace ends the old scene from within the making of the new one, once the new root is known to
 * hold a SceneContainer.
 */
#include "core/scenes/SceneLoader.h"

#include "core/GameEventDispatcher.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/GameObjectRegisterService.h"
#include "core/scenes/SceneContainer.h"
#include "engine/Log.h"
#include "engine/scene/Guard.h"
#include "engine/scene/Template.h"

std::string SceneLoader::GetSceneAssetName(const std::string& sceneName) {
  return "SceneContainers/" + sceneName;
}

void SceneLoader::LoadScene(const std::string& sceneName, OnLoad inOnLoad) {
  // Gives up a load that is still under way and sends its end event first, so that _nextScene is
  // free for the new name and the two loads don't overlap in the analytics.
  StopLoading();
  _nextScene = sceneName;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "scene_loader_begin", {{"scene", sceneName}});
  LogInfo("[SCN] About to load ({}/{})", ++_loadCount, sceneName);
  _load = GetService<AssetLoader>()->Load<TemplateFile>(
      {.RequestingContext = *this,
       .AssetKey = GetSceneAssetName(sceneName),
       .OnLoadSuccessAction =
           [this, sceneName, inOnLoad](const std::shared_ptr<const TemplateFile>& source) {
             // EndLoad comes after the guarded part and outside it, so IsLoading stays true while
             // Replace and its callback run.
             Guarded(this, "the change of scenes", [&] { Replace(sceneName, source, inOnLoad); });
             EndLoad();
           },
       .OnLoadFailedAction =
           [this, sceneName] {
             LogError("[SCN] the scene can't be loaded: {}", sceneName);
             EndLoad();
           },
       .Verbose = true});
}

void SceneLoader::StopLoading() {
  if (!IsLoading()) return;
  GetService<AssetLoader>()->Release(_load);
  EndLoad();
}

void SceneLoader::EndLoad() {
  const std::string scene = std::exchange(_nextScene, "");
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "scene_loader_end", {{"scene", scene}});
}

void SceneLoader::Replace(const std::string& sceneName,
                          const std::shared_ptr<const TemplateFile>& source, const OnLoad& onLoad) {
  const uint64_t loadsBefore = GetService<AssetLoader>()->LoadCount();
  // The old scene ends before anything of the new one runs, but not for a file that isn't a scene.
  bool isScene = false;
  Object& root = Instantiate(Template<>(source), GetObject(), [&](Object& made) {
    isScene = made.Get<SceneContainer>() != nullptr;
    isScene ? EndCurrentScene() : made.SetActive(false);
  });
  if (!isScene) {
    LogError("[SCN] the template has no SceneContainer: {}", sceneName);
    return root.Destroy();
  }
  const Ref<Object> old = std::exchange(_sceneRoot, root);
  // The callback runs before _currentScene changes, so CurrentScene() still gives the old name
  // there; listeners of OnSceneLoaded get the new one.
  if (onLoad) onLoad(root, loadsBefore);
  _currentScene = sceneName;
  DispatchEvent(OnSceneLoaded{old, root, sceneName});
}

void SceneLoader::EndCurrentScene() {
  if (_sceneRoot) {
    // It stays in the tree until the frame ends.
    _sceneRoot->SetName(_sceneRoot->Name() + std::string(ServiceLocator::kDestroyedTag));
    _sceneRoot->SetActive(false);
    _sceneRoot->Destroy();
  } else if (!_currentScene.empty()) {
    LogWarning(
        "[SCN] Created new scene object, but previous one no longer exists when we expected to "
        "destroy it");
  }
  DispatchEvent(OnSceneEnded{});
  GetService<GameObjectRegisterService>()->UnloadAll();
  ServiceLocator::I()->Cleanup();
}
