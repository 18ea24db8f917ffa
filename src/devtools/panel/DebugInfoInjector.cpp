/*
 * Hooks into the debug panel's bug-report sheet and writes the server, match, user and ping to it
 * each time the sheet's shown event is raised.
 */
#include "devtools/panel/DebugInfoInjector.h"

#include "core/GameContainer.h"
#include "core/settings/ServerEnvironment.h"
#include "engine/debug/DebugPanel.h"
#include "engine/device/Device.h"
#include "engine/device/Format.h"
#include "engine/reflect/EnumName.h"
#include "net/NetworkedConnection.h"
#include "net/presence/PresenceManager.h"

void DebugInfoInjector::Created() {
  DebugPanel::Of(GetWorld()).sheet.shown.Add(this, &DebugInfoInjector::FillSheet);
}

void DebugInfoInjector::FillSheet() {
  DebugPanel::BugReportSheet& sheet = DebugPanel::Of(GetWorld()).sheet;
  // There may be no game yet, or nobody signed in. The match or the user id is then set to an
  // empty text, which also overwrites what an earlier showing left.
  const auto* game = GetWorld().Find<GameContainer>();
  const Identity::User user = Device::Current().identity->CurrentUser();
  sheet.serverLocation = EnumName(ServerLocationInitializer::DefaultDeviceServerLocation());
  sheet.currentMatch = game ? game->GetService<PresenceManager>()->CurrentMatch : "";
  sheet.userId = user ? user->id : "";
  sheet.ping = Format::Number(NetworkedConnection::medianPing(), "N0") + "ms";
}
