/*
 * Builds one of two GUIs as soon as the component is created, chosen by whether the cached
 * pre-match data says that this client is spectating, and then gives the copy a camera from the
 * surrounding scene.
 */
#include "match/hud/PlayerGuiInstantiator.h"

#include "core/ServiceLocator.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Camera.h"
#include "engine/ui/UiRoot.h"
#include "net/presence/PresenceManager.h"

REGISTER_COMPONENT(PlayerGuiInstantiator);
BOOST_DESCRIBE_STRUCT(PlayerGuiInstantiator::GuiRecord, (), (Template, Parent))
REGISTER_RECORD(PlayerGuiInstantiator::GuiRecord);

void PlayerGuiInstantiator::Created() {
  const bool watches = GetService<PresenceManager>()->PreMatchInfoCache.Spectating;
  const GuiRecord& gui = watches ? _spectatorGuiTemplate : _playerGuiTemplate;
  LendCamera(Instantiate(gui.Template, gui.Parent ? *gui.Parent : GetObject()));
}

void PlayerGuiInstantiator::LendCamera(Object& gui) const {
  auto* root = gui.Get<UiRoot>();
  Object* around = GetObject().Parent();
  // The search starts from this object's parent. A GUI without a UiRoot, or an instantiator
  // without a parent, skips it and keeps the camera setting it came with.
  Camera* camera = root && around ? around->Find<Camera>() : nullptr;
  if (!camera) return;
  LogInfo("[TRACE] Assigned camera {} to runtime instantiated Canvas {}",
          camera->GetObject().Name(), gui.Name());
  root->SetCamera(camera);
}
