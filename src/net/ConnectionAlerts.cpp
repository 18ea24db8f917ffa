#include "net/ConnectionAlerts.h"

#include "core/GameEventDispatcher.h"
#include "core/ShowPopup.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "protocol/menu/Popup.h"

REGISTER_ENUM(eAlertType, None, InternetNotReachable, RemoteServerNotReachable);

namespace {
std::shared_ptr<Popup> PopupFor(eAlertType alert) {
  auto popup = std::make_shared<Popup>();
  popup->Data.ColorScheme = PopupData::ColorSchemeOptions::Warning;
  if (alert == eAlertType::InternetNotReachable) {
    popup->Title = "No Internet Connection!";
    popup->Data.BodyText =
        "Tavo Divuda requires an active internet connection. Please connect and try again.";
    popup->Data.ButtonTexts = {"OK"};
  } else {
    popup->PayloadPrefabKey = "PopUpPayload/FailedToConnectPayload";
    popup->Data.AllowFullWidth = true;
    popup->Data.ButtonTexts = {"Retry"};
  }
  return popup;
}
}  // namespace

eAlertType ConnectionAlerts::Current() const {
  if (!_connection.IsEnabled() || Device::Current().GetReachability() == Reachability::None) {
    return eAlertType::InternetNotReachable;
  }
  return _serverUnreachable ? eAlertType::RemoteServerNotReachable : eAlertType::None;
}

void ConnectionAlerts::SetDidFailToConnectToRemoteServer(bool failed) {
  if (std::exchange(_serverUnreachable, failed) == failed) return;
  LogInfo("[NET] didFailToConnectToRemoteServer = {}, Application.internetReachability = {}",
          failed ? "True" : "False", int(Device::Current().GetReachability()));
}

void ConnectionAlerts::Show(eAlertType alert) {
  if (alert == eAlertType::None || !_shown.insert(alert).second) return;
  LogInfo("[NET] --> ShowAlertPopups::{}", EnumName(alert));
  auto popup = PopupFor(alert);
  popup->Data.CloseAction = WhenGone([this, alert, connection = Ref<Component>(_connection)] {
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
