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
  if (alert == eAlertType::None || !_shown.insert(alert).second) return;
  LogInfo("[NET] --> ShowAlertPopups::{}", EnumName(alert));
  auto popup = std::make_shared<Popup>();
  popup->PayloadPrefabKey = "PopUpPayload/FailedToConnectPayload";
  popup->Data.ColorScheme = PopupData::ColorSchemeOptions::Warning;
  popup->Data.IsAlert = true;
  const Ref<NetworkedConnection> connection = _connection;
  if (alert == eAlertType::InternetNotReachable) {
    popup->Title = "No Internet Connection!";
    popup->Data.BodyText =
        "Tavo Divuda requires an active internet connection. Please connect and try again.";
    popup->Data.ButtonTexts = {"OK"};
  } else {
    popup->Data.BodyText = serversReason;
    popup->Data.AllowFullWidth = true;
    popup->Data.ButtonTexts = {"Retry"};
    popup->Data.ButtonActions = {[connection](PopUp&) {
      if (connection) connection->Retry();
    }};
  }
  popup->Data.CloseAction = WhenGone([this, alert, connection] {
    if (connection) Closed(alert);
  });
  ShowPopup(_connection, std::move(popup));
}

void ConnectionAlerts::Closed(eAlertType alert) {
  _shown.erase(alert);
  LogInfo("[NET] <-- ShowAlertPopups::{}", EnumName(alert));
  if (alert == eAlertType::InternetNotReachable) {
    _connection.DispatchEvent(NetworkReachabilityPopUpClosed{});
  }
}
