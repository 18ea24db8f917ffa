#pragma once

#include <cstdint>
#include <map>
#include <string>

class NetworkedConnection;
struct Popup;

/// What keeps the client from its server.
enum class eAlertType : int32_t { None, InternetNotReachable, RemoteServerNotReachable };

/// The player has closed the pop-up that says that there is no internet.
struct NetworkReachabilityPopUpClosed {};

/// Tells the player why the game doesn't go on: at most one pop-up for each reason at a time, which
/// closes by itself once there is a session again.
class ConnectionAlerts {
 public:
  explicit ConnectionAlerts(NetworkedConnection& connection) : _connection(connection) {}

  /// The server's own words take the place of ours.
  void Show(eAlertType alert, const std::string& serversReason = {});
  bool IsShown(eAlertType alert) const { return _shown.contains(alert); }

 private:
  void Closed(eAlertType alert, const Popup* popup);

  NetworkedConnection& _connection;
  std::map<eAlertType, const Popup*> _shown;
};
