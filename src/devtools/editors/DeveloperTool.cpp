/*
 * Lets a tool run either over a game or as a scene of its own. With a game container above it, it
 * notes the screens already there and then, after each frame, raises the UI roots that must show
 * above it. Without one, it adds a container, signs in and connects, and other tools wait on
 * `IsReady` before they use the data.
 */
#include "devtools/editors/DeveloperTool.h"

#include "core/GameContainer.h"
#include "core/assets/AssetLoader.h"
#include "core/scenes/SceneContainer.h"
#include "data/DatabaseLoader.h"
#include "data/game/NewsFeedService.h"
#include "engine/device/Device.h"
#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"
#include "net/NetworkedConnection.h"
#include "net/presence/PresenceManager.h"

REGISTER_COMPONENT(DeveloperTool);

void DeveloperTool::Created() {
  Listen(&DeveloperTool::OnSceneEnded);
  if (auto* game = GetObject().FindAbove<GameContainer>()) {
    return NoteCoveredScreens(game->GetObject());
  }
  if (_closeButton) _closeButton->SetActive(false);
  GetObject().Root().Add<GameContainer>();
  Run(Connect());
}

void DeveloperTool::Close() {
  // The next scene finds the services of its own, not those of a workbench.
  GetObject().SetActive(false);
  GetObject().Destroy();
}

void DeveloperTool::NoteCoveredScreens(const Object& game) {
  const auto* scene = game.Find<SceneContainer>();
  if (!scene) return;
  _screens = scene->GetObject().FindByName("SafeArea");
  if (!_screens) return;
  for (Object* screen : _screens->Children()) _covered.emplace_back(screen);
}

// Done anew after each frame, since effects and screens can appear at any time. The screens noted
// at the start are skipped and so stay underneath.
void DeveloperTool::AfterFrame() {
  if (!_screens) return;
  for (UiRoot* root : GetObject().FindAll<UiRoot>()) Lift(*root);
  for (Object* screen : _screens->Children()) {
    if (std::ranges::count(_covered, screen, &Ref<Object>::Get) > 0) continue;
    for (UiRoot* root : screen->FindAll<UiRoot>()) Lift(*root);
  }
}

void DeveloperTool::Lift(UiRoot& root) const {
  const UiRoot& around = *UiRoot::Of(GetObject());
  // A lifted root has the layer of the tool's root, so this test also keeps its order from growing
  // with every frame.
  if (!root.OverridesSorting() || root.Layer() == around.Layer()) return;
  // The former layer's place goes into the order, so lifted roots keep their ranking among
  // themselves. With 10 around, a place of 200 and an own order of 3 it is 214.
  root.SetOrder(around.Order() + SortingLayers::Place(root.Layer()) + root.Order() + 1);
  root.SetLayer(around.Layer());
}

Task DeveloperTool::Connect() {
  Identity& identity = *Device::Current().identity;
  if (!identity.CurrentUser()) co_await identity.SignInAnonymously();
  GetService<PresenceManager>()->FollowsServer = false;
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
