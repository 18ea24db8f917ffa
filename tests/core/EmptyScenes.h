#pragma once

#include "core/assets/AssetLoader.h"
#include "core/scenes/SceneLoader.h"
#include "engine/assets/Assets.h"
#include "engine/scene/Template.h"
#include "tests/engine/Waiting.h"

/// The game's scenes with nothing in them, for tests of what depends on where the player is.
class EmptyScenes {
 public:
  explicit EmptyScenes(Component& inGame) : _loader(*inGame.GetService<SceneLoader>()) {
    AssetLoader::BuiltInContent = "build/content";
    const auto* assets = inGame.GetService<AssetLoader>();
    StepUntil([assets] {
      return assets->InitializationStatus() == AssetLoader::InitializeStatus::Ready;
    });
  }
  ~EmptyScenes() { Assets::Close(); }

  /// Whoever loads this scene next gets an empty one.
  static void Empty(const std::string& scene) {
    const std::string key = SceneLoader::GetSceneAssetName(scene);
    Assets::Add<TemplateFile>(key, TemplateFile::Read(key, R"({ "SceneContainer": {} })"));
  }
  void Enter(const std::string& scene) {
    Empty(scene);
    _loader.LoadScene(scene, {});
    StepUntil([this] { return !_loader.IsLoading(); });
  }

 private:
  void StepUntil(const std::function<bool()>& happened) {
    EXPECT_TRUE(WaitUntil([&] {
      if (!happened()) _loader.GetWorld().Step(0);
      return happened();
    }));
  }

  SceneLoader& _loader;
};
