#pragma once

#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoader.h"
#include "engine/ui/Text.h"

/// "12 / 345": the megabytes that have come, while the first run's trailer plays and the player
/// waits for them.
class AssetLoaderWidget : public Component {
 public:
  void Created() override;

  void BindToGameInstance(const Component& container);
  void Unbind();

 private:
  void OnProgress(const AssetLoader::AssetLoadingProgressed& progress);

  Ref<GameEventDispatcher> _bus;

  // Set in the template.
  Ref<Text> _progress;

  BOOST_DESCRIBE_CLASS(AssetLoaderWidget, (Component), (), (), (_progress))
};
