#pragma once

#include <cstdint>
#include <set>

#include "engine/scene/Component.h"

/// What keeps the client from its server.
enum class eAlertType : int32_t { None, InternetNotReachable, RemoteServerNotReachable };

/// The player has closed the pop-up that says that there is no internet.
struct NetworkReachabilityPopUpClosed {};

/// Tells the player why nothing goes on: at most one pop-up for each reason at a time.
class ConnectionAlerts {
 public:
  explicit ConnectionAlerts(Component& connection) : _connection(connection) {}

  eAlertType Current() const;
  void Show(eAlertType alert);
  bool IsShown(eAlertType alert) const { return _shown.contains(alert); }

  /// The device is online and the server didn't answer.
  bool didFailToConnectToRemoteServer() const { return _serverUnreachable; }
  void SetDidFailToConnectToRemoteServer(bool failed);

 private:
  void Closed(eAlertType alert);

  Component& _connection;
  std::set<eAlertType> _shown;
  bool _serverUnreachable = false;
};
