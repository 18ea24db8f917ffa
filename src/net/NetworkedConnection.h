#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/ServiceLocator.h"
#include "core/settings/ServerEnvironment.h"
#include "engine/device/DateTime.h"
#include "engine/net/WebSocket.h"
#include "net/CommandWithSource.h"
#include "net/ConnectionAlerts.h"
#include "net/PingTimes.h"
#include "protocol/Command.h"
#include "protocol/session/Session.h"

struct NetworkReachabilityChanged;

/// Why the connection starts afresh.
enum class eResetConnectionReason {
  LogOut,
  SocketError,
  HeartbeatExpired,
  DebugClose,
  ReachabilityChanged,
  ApplicationBackgrounded,
  IdentityTokenError,
};

/// The game's one conversation with its server. It keeps itself alive: as long as
/// `ToggleAutoConnect` is on, it connects, says who the player is, and after a lost socket, a
/// change of network or a long time in the background it does so again. `ConnectionStateChanged`
/// tells everybody.
///
/// The player's moves in a match survive that: what couldn't be sent goes out once the match is
/// rejoined, and never into another.
class NetworkedConnection : public Component, public IContainerService, public ServerEnvironment {
 public:
  static constexpr int ProtocolVersion = 64;
  using CommandWithSource = ::CommandWithSource;
  using eServerLocation = ::eServerLocation;

  void Initialize() override;
  void EachFrame() override;
  void Paused(bool paused) override;
  void Focused(bool focused) override;
  void Quitting() override;

  // The session.

  /// Stopping it lets an attempt that is under way go on.
  void ToggleAutoConnect(bool inState);
  /// Joins the attempt that is under way, if there is one.
  TaskHandle Connect();
  bool IsConnected() const;
  /// Until the start-up data are there, too.
  bool IsConnecting() const { return _connectRoutine.Running() || IsSessionComing(); }
  bool isReady() const { return _isReady; }

  /// Drops the session. With a scene, the player goes there and nothing of his match is kept.
  void ResetConnection(const std::string& inSceneName, eResetConnectionReason inReason);
  /// The server is there but no session comes of it: the player gets the alert, and each time the
  /// next attempt waits longer.
  void GiveUp(const std::string& why);
  /// Goes on when the screen that asked for it is gone.
  TaskHandle LogOutAndExitToConnectionLanding();
  void QuitMatch(bool terminateConnection);

  std::string ClientUserName() const;
  void SetClientUserName(const std::string& name);
  std::string CreatorCode;
  /// Of the last match command; the server knows by it what a client that comes back has missed.
  int LastSyncId = -1;

  // Talking. What waits for an answer uses `Ask`.

  /// One of the two is called: when the socket has taken the command, or when nothing can be sent
  /// now; maybe within this call, maybe when the caller is gone: hold `Ref`s in them.
  void SendCommand(const AnyCommand& command, std::function<void()> inOnSendFailure = {},
                   std::function<void()> inOnSendSuccess = {});
  Future<void> SendCommandTask(const AnyCommand& command);
  /// Takes back what still waits for a session. False: it is out, or was never sent.
  bool Withdraw(const AnyCommand& command);
  Task SendCommandUntilSuccess(AnyCommand command, int retryIntervalMs);

  /// For screens that need the network to go on; the pop-up tells the player why they don't.
  bool IsNetworkReachable(bool displayPopUp);
  bool IsNetworkAndServerReachable(bool displayPopUp);
  eAlertType currentAlert() const { return _alerts.Current(); }
  bool HasAlerts() const { return currentAlert() != eAlertType::None; }
  /// False when all is well.
  bool ShowAlertPopups();
  void DisplayNetworkError() { _alerts.Show(eAlertType::InternetNotReachable); }

  /// In milliseconds, and what has been received since the start.
  static float medianPing() { return _pings.Median(); }
  static inline double DownNetTrafficSizeBytes = 0;

  // For the developers' panel.
  /// The landing scene will offer the sign-in choices.
  TaskHandle DEBUG_ReturnToConnectionLanding();
  void Debug_CloseSocket() { ResetConnection("", eResetConnectionReason::DebugClose); }
  void Debug_CloseSocketToConnectingScreen();
  void Debug_CloseSocketAndDisable();
  void Debug_Connect() { SetEnabled(true); }

 private:
  // A command that waits for the session to begin.
  struct Held {
    AnyCommand command;
    Promise<void> sent;
  };

  Task AutoConnect();
  Task ConnectAttempt();
  Task TellWhatKeepsUsOffline();
  bool OpenSocket();
  /// Goes on only when the server has accepted the player.
  Task StartSession();
  SessionStartRequest Introduction(const std::string& token) const;
  Task Heartbeat();
  Task CloseSocket();
  Task LogOut(bool toLoginChoices);
  Task LoadStartupData();
  void ReconnectAfterAbsence();
  void SetReady(bool ready);
  void Report(const char* event) const;

  void OnSocketError(const std::string& error);
  void OnSocketClosed(int code);
  void OnHeartbeatResponse(const HeartbeatResponse& response);
  void OnReachabilityChanged(const NetworkReachabilityChanged& change);

  /// There is none yet, and nothing has gone wrong on the way to it.
  bool IsSessionComing() const;
  bool IsAccepted() const { return _sessionStart && _sessionStart->Error.empty(); }
  Future<void> Transmit(const AnyCommand& command);
  void SendQueuedMoves();
  /// `matchGoesOn`: the moves among them have gone out by now.
  void SendHeldCommands(bool matchGoesOn);
  void Receive(std::string_view message);

  static inline PingTimes _pings;

  std::unique_ptr<WebSocket> _websocket;
  TaskHandle _autoConnectRoutine;
  TaskHandle _connectRoutine;
  TaskHandle _heartbeatRoutine;
  TaskHandle _closeRoutine;
  bool _autoConnect = false;
  bool _socketOpened = false;
  bool _isReady = false;
  bool _quitting = false;
  bool _connectsAtOnce = false;  // nothing has failed: there is no need to pause
  /// The server's answer to our introduction, on this socket.
  std::optional<SessionStartResponse> _sessionStart;
  int _autoConnectFailedAttempts = 0;
  int _unaccepted = 0;
  bool _receivedHeartbeatResponse = false;
  Seconds _sentHeartbeatTime = 0;
  DateTime _backgroundedAt = DateTime::Max();

  ConnectionAlerts _alerts{*this};
  /// The player's moves from the attempt to send them until the socket has taken them.
  std::vector<AnyCommand> _queuedReconnectCommands;
  std::vector<Held> _held;
};
