/*
 * Chooses the debug panel's settings, initializes it with them and then attaches the game's pages.
 * The options page, the tools page and the bug-report filler all sit on one object, so they live
 * and end together.
 */
#include "devtools/panel/DebugPanelSetUp.h"

#include "core/assets/AssetLoader.h"
#include "core/settings/ServerEnvironment.h"
#include "devtools/panel/DebugInfoInjector.h"
#include "devtools/panel/DebugOptions.h"
#include "devtools/panel/DebugTools.h"

void SetUpDebugPanel() {
  DebugPanel& panel = DebugPanel::Of(World::Current());
  const std::string fonts = AssetLoader::BuiltInContent + "/fonts/";
  DebugPanel::Settings settings{
      .fonts = {fonts + "Cabin-SemiBold.otf", fonts + "LeagueSpartan-ExtraBold.otf"}};
  // This looks at the device's default server, not at the one connected to now. The pages are
  // added below in either case.
  if (ServerLocationInitializer::DefaultDeviceServerLocation() == eServerLocation::RemoteProd) {
    using enum DebugPanel::Tab;
    settings.notifyOfErrors = false;
    settings.disabledTabs = {Console, Options, Profiler, System};
  }
  panel.Initialize(std::move(settings));

  DebugOptions::OnStartup();
  Object& pages = DebugOptions::Current().GetObject();
  panel.AddOptions(pages.Add<DebugTools>());
  pages.Add<DebugInfoInjector>();
}
