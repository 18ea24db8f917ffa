#pragma once

#include <vector>

#include "core/scenes/CoversMenu.h"
#include "core/scenes/SceneLoader.h"
#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

class UiRoot;

/// On an editor, a workbench or the gallery. The debug panel lays it over the running game, whose
/// services it then uses; its effects, and the screens that open meanwhile, come above it. Whoever
/// goes to another place in that game closes it. Opened as the client's only scene, it is a game
/// container of its own and connects as this device's player.
class DeveloperTool : public Component, public ICoversMenu {
 public:
  void Created() override;
  void AfterFrame() override;
  void Close() override;

  /// Assets can be loaded, and the server has sent the game's data.
  static bool IsReady(const Component& tool);

 private:
  void OnSceneEnded(const SceneLoader::OnSceneEnded&) { Close(); }
  Task Connect();
  void NoteCoveredScreens(const Object& game);
  void Lift(UiRoot& root) const;

  Ref<Object> _closeButton = MayBeMissing;

  // Over a running game: where its screens open, and those that were there before.
  Ref<Object> _screens;
  std::vector<Ref<Object>> _covered;

  BOOST_DESCRIBE_CLASS(DeveloperTool, (Component), (Close), (), (_closeButton))
};
