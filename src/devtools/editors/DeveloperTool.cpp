#include "devtools/editors/DeveloperTool.h"

#include "core/GameContainer.h"
#include "core/assets/AssetLoader.h"
#include "data/DatabaseLoader.h"
#include "engine/device/Device.h"
#include "engine/reflect/Register.h"
#include "net/NetworkedConnection.h"
#include "ui/popups/NewsFeedService.h"

REGISTER_COMPONENT(DeveloperTool);

void DeveloperTool::Created() {
  if (GetObject().FindAbove<GameContainer>()) return;
  if (_closeButton) _closeButton->SetActive(false);
  GetObject().Root().Add<GameContainer>();
  Run(Connect());
}

Task DeveloperTool::Connect() {
  Identity& identity = *Device::Current().identity;
  if (!identity.CurrentUser()) co_await identity.SignInAnonymously();
  GetService<NewsFeedService>();  // shows the pop-ups
  GetService<DatabaseLoader>();
  GetService<NetworkedConnection>()->ToggleAutoConnect(true);
}

bool DeveloperTool::IsReady(const Component& tool) {
  return tool.GetService<AssetLoader>()->InitializationStatus() ==
             AssetLoader::InitializeStatus::Ready &&
         tool.GetService<NetworkedConnection>()->IsConnected() &&
         !tool.GetService<DatabaseLoader>()->DatabasesLoading();
}
