/*
 * Builds the pop-up for one reason, remembers it in `_shown` while it is open, and forgets it when
 * it is gone. The pop-up's callbacks run long after `Show` has returned, so those that act on this
 * object first test their reference to the connection.
 */
#include "net/ConnectionAlerts.h"

#include "core/GameEventDispatcher.h"
#include "core/ShowPopup.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "net/NetworkedConnection.h"
#include "protocol/menu/Popup.h"

REGISTER_ENUM(eAlertType, None, InternetNotReachable, RemoteServerNotReachable);

void ConnectionAlerts::Show(eAlertType alert, const std::string& serversReason) {
  if (alert == eAlertType::None || IsShown(alert)) return;
  LogInfo("[NET] --> ShowAlertPopups::{}", EnumName(alert));
  auto popup = std::make_shared<Popup>();
  popup->PayloadPrefabKey = "PopUpPayload/FailedToConnectPayload";
  popup->Data.ColorScheme = PopupData::ColorSchemeOptions::Warning;
  popup->Data.IsAlert = true;
  const Ref<NetworkedConnection> connection = _connection;
  // After "Retry" the alert is None but the line is Coming, so the pop-up stays until the session
  // is accepted or the attempt ends otherwise.
  popup->Data.IsCurrent = [connection, alert] {
    // A player who isn't signed in only needs the network: no session follows it.
    return connection && !connection->IsAccepted() &&
           (connection->currentAlert() == alert || connection->State() == LineState::Coming);
  };
  if (alert == eAlertType::InternetNotReachable) {
    popup->Title = "No Internet Connection!";
    popup->Data.BodyText =
        "Tavo Divuda requires an active internet connection. Please connect and try again.";
    popup->Data.ButtonTexts = {"OK"};
  } else {
    popup->Data.BodyText = serversReason;
    popup->Data.AllowFullWidth = true;
    popup->Data.ButtonTexts = {"Retry"};
    popup->Data.ButtonActions = {[this, alert, connection](PopUp&) {
      if (!connection) return;
      // The next refusal may come before this one has closed, and has to be shown.
      _shown.erase(alert);
      connection->Retry();
    }};
  }
  // The bare address only serves for comparison. A shared pointer in here would make the pop-up
  // own itself.
  popup->Data.CloseAction = WhenGone([this, alert, connection, popup = popup.get()] {
    if (connection) Closed(alert, popup);
  });
  // This has to come before `ShowPopup`, which takes the pointer away.
  _shown[alert] = popup.get();
  ShowPopup(_connection, std::move(popup));
}

void ConnectionAlerts::Closed(eAlertType alert, const Popup* popup) {
  // After "Retry" a newer pop-up may hold the entry by the time the old one closes; the address
  // keeps the old one from erasing it.
  if (const auto shown = _shown.find(alert); shown != _shown.end() && shown->second == popup) {
    _shown.erase(shown);
  }
  LogInfo("[NET] <-- ShowAlertPopups::{}", EnumName(alert));
  if (alert == eAlertType::InternetNotReachable) {
    _connection.DispatchEvent(NetworkReachabilityPopUpClosed{});
  }
}
