#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

/// On an editor, a workbench or the gallery. The debug panel lays it over the running game, whose
/// services it then uses. Opened as the client's only scene, it is a game container of its own and
/// connects as this device's player.
class DeveloperTool : public Component {
 public:
  void Created() override;
  void Close() { GetObject().Destroy(); }

  /// Assets can be loaded, and the server has sent the game's data.
  static bool IsReady(const Component& tool);

 private:
  Task Connect();

  Ref<Object> _closeButton = MayBeMissing;

  BOOST_DESCRIBE_CLASS(DeveloperTool, (Component), (Close), (), (_closeButton))
};
