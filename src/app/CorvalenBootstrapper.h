#pragma once

#include <vector>

#include "core/GameContainer.h"
#include "engine/Future.h"
#include "engine/assets/Assets.h"
#include "engine/scene/Template.h"

class AssetLoaderWidget;
class Button;

/// The start of the game, from the first frame until the player is somewhere: on the very first one
/// a trailer plays, meanwhile the game's container and its core services are made, the player is
/// signed in, and the content that this device lacks is downloaded. Then it removes itself.
class CorvalenBootstrapper : public Component {
 public:
  void Started() override;

  // The trailer's end, or its button. The game may go on behind it, and a moment later it closes:
  // by then the pros of the first match have met.
  void OnTrailerFinished();
  void OnTrailerSkipped();
  void OnTrailerGone();

 private:
  Task InitializeBootstrap();
  void CreateDiagnostics();
  void BeginTrailer();
  void EndTrailer(const char* analyticsEvent);
  void HideTrailerScreens();
  void LoadGameInstances();
  Task LoadIdentityProvider();
  void PreInitCoreServices(bool isFirstRun);
  void LogIn();
  Task SignIn();
  Task DestroyBootstrapper();
  void Report(const char* analyticsEvent) const;

  // Set in the template.
  Template<GameContainer> _gameInstanceTemplate;
  Ref<Object> _trailer;
  Ref<Button> _trailerSkip;
  Ref<AssetLoaderWidget> _assetLoaderWidget;
  /// Loaded with the scene, for those who make them later.
  std::vector<Template<>> _resources;

  Ref<GameContainer> _game;
  std::vector<AnyAssetHandle> _menu;

  BOOST_DESCRIBE_CLASS(CorvalenBootstrapper, (Component),
                       (OnTrailerFinished, OnTrailerSkipped, OnTrailerGone), (),
                       (_gameInstanceTemplate, _trailer, _trailerSkip, _assetLoaderWidget,
                        _resources))
};
