#pragma once

#include <functional>
#include <limits>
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
#include "net/ConnectionAttempts.h"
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
  RequestUnanswered,
};

/// How the player stands with his server. Whatever else one may ask of the connection follows from
/// it.
enum class LineState {
  /// The device has no network, or nobody is signed in: no session will come by itself.
  Offline,
  /// No session yet, and nothing has gone wrong on the way to it: what is sent waits for it.
  Coming,
  /// The last attempt has failed. The next one begins after a while, or when the player wants it.
  Unreachable,
  /// With the start-up data.
  Ready,
};

/// The game's one conversation with its server. It keeps itself alive: as long as
/// `ToggleAutoConnect` is on, it connects, says who the player is, and after a lost socket, a
/// change of network or a long time in the background it does so again. `ConnectionStateChanged`
/// tells everybody.
///
/// The player's moves in a match survive that: what the server may not have heard is said again
/// once the match is rejoined, and never in another.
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

  LineState State() const;
  /// `co_await connection->Settled();` goes on when the session stands and the data are the latest,
  /// or when it is clear that none comes for now: `State` says which. A player who has never had
  /// any data waits for them in any case: there is nothing else to show him.
  Until Settled() const;
  /// For code that got no answer and must know what is true: what the server hasn't done by now it
  /// never will. Another session begins at once; wait until it's `Settled`.
  void BeginAnew() { ResetConnection("", eResetConnectionReason::RequestUnanswered); }
  /// The player wants to play here and now, wherever else his account is in use.
  void Retry();

  /// Stopping it lets an attempt that is under way go on.
  void ToggleAutoConnect(bool inState);
  /// Joins the attempt that is under way, if there is one.
  TaskHandle Connect();
  bool IsConnected() const;
  /// Whether the server knows by now who we are; the data may still be on their way.
  bool IsAccepted() const { return _websocket && _sessionStart && _sessionStart->Error.empty(); }
  /// On another phone, before this session: what this one still meant to do may be out of date.
  bool HasPlayedElsewhere() const { return IsAccepted() && _sessionStart->PlayedElsewhere; }
  bool IsConnecting() const { return State() == LineState::Coming; }
  bool isReady() const { return _isReady; }

  /// Drops the session. With a scene, the player goes there and nothing of his match is kept.
  void ResetConnection(const std::string& inSceneName, eResetConnectionReason inReason);
  /// The server is there but no session comes of it: the player gets the alert, with the server's
  /// reason if there is one, and each time the next attempt waits longer.
  void GiveUp(const std::string& why, const std::string& serversReason = {},
              eResetConnectionReason reason = eResetConnectionReason::SocketError);
  /// How long the server may be silent before an answer counts as lost. It grows with each attempt
  /// that it refuses or leaves unanswered, so that a busy server is heard in the end.
  Seconds Patience() const { return _attempts.Patience(); }
  /// How much has come of a long message still on its way, in bytes. No answer overtakes it.
  size_t Arriving() const { return _websocket ? _websocket->Arriving() : 0; }
  /// How long ago the message that is being told came: it waits while the player is in another app.
  /// Otherwise 0.
  Seconds MessageAge() const { return _websocket ? _websocket->MessageAge() : 0; }
  /// Whoever is signed out in another way, as when his account is deleted, is logged out by that.
  void LogOutAndExitToConnectionLanding();
  void QuitMatch(bool terminateConnection);

  std::string ClientUserName() const;
  void SetClientUserName(const std::string& name);
  std::string CreatorCode;
  /// Of the last match command; the server knows by it what a client that comes back has missed.
  int LastSyncId = -1;

  // Talking. What waits for an answer uses `Ask`.

  /// One of the two is called: when the socket has taken the command, which waits for a session
  /// that is coming, or when nothing can be sent now, which the player has been told; maybe
  /// within this call, maybe when the caller is gone: hold `Ref`s in them.
  void SendCommand(const AnyCommand& command, std::function<void()> inOnSendFailure = {},
                   std::function<void()> inOnSendSuccess = {});
  Future<void> SendCommandTask(const AnyCommand& command);
  /// Takes back what still waits for a session. False: it is out, or was never sent.
  bool Withdraw(const AnyCommand& command);
  Task SendCommandUntilSuccess(AnyCommand command, int retryIntervalMs);

  /// For screens that need the server to go on; the pop-up tells the player why they don't. What
  /// they ask may still have to wait for a session that is coming.
  bool IsNetworkReachable(bool displayPopUp);
  bool IsNetworkAndServerReachable(bool displayPopUp);
  eAlertType currentAlert() const;
  bool HasAlerts() const { return currentAlert() != eAlertType::None; }
  /// False when all is well.
  bool ShowAlertPopups();
  void DisplayNetworkError() { _alerts.Show(eAlertType::InternetNotReachable); }

  /// In milliseconds, and what has been received since the start.
  static float medianPing() { return _pings.Median(); }
  static inline double DownNetTrafficSizeBytes = 0;

  // For the developers' panel.
  /// The landing scene will offer the sign-in choices.
  void DEBUG_ReturnToConnectionLanding();
  void Debug_CloseSocket() { ResetConnection("", eResetConnectionReason::DebugClose); }
  void Debug_CloseSocketToConnectingScreen();
  void Debug_CloseSocketAndDisable();
  void Debug_Connect() { SetEnabled(true); }

 private:
  /// What the player has done and the server hasn't got yet. A move stays here until the socket has
  /// taken it, and whoever made it knows already that it is late. A socket may go on taking what a
  /// dead line will never carry, so a move that names its turn, and may come twice, stays until the
  /// server has answered a later heartbeat.
  struct Waiting {
    AnyCommand command;
    Promise<void> sent = {};
    Seconds taken = std::numeric_limits<Seconds>::infinity();  // by the socket

    bool IsMove() const { return command.Has(QueuedForInGameReconnect); }
  };

  Task AutoConnect();
  Task ConnectAttempt();
  Task TellWhatKeepsUsOffline();
  bool OpenSocket();
  /// Goes on only when the server has accepted the player.
  Task StartSession();
  /// Or until whoever was asked, the server or the identity provider, has been silent for too long.
  Until UntilHeard(std::function<bool()> answered) const;
  SessionStartRequest Introduction(const std::string& token) const;
  Task Heartbeat();
  Task CloseSocket();
  Task LoadStartupData();
  void ReconnectAfterAbsence();
  void SetReady(bool ready);
  void Report(const char* event) const;

  void OnSocketError(const std::string& error);
  void OnSocketClosed(int code);
  void OnHeartbeatResponse(const HeartbeatResponse& response);
  void OnReachabilityChanged(const NetworkReachabilityChanged& change);
  void OnSignInChanged();

  bool HasNetwork() const;
  /// Whether the player hears of it when this can't be sent.
  static bool WarnsPlayer(const AnyCommand& command);
  Future<void> Transmit(const AnyCommand& command);
  void SendWaiting();
  void Receive(std::string_view message);
  /// What the server has certainly heard, or needn't hear any more.
  void ForgetMovesBefore(const AnyCommand& command);

  static inline PingTimes _pings;

  std::unique_ptr<WebSocket> _websocket;
  TaskHandle _autoConnectRoutine;
  TaskHandle _connectRoutine;
  TaskHandle _heartbeatRoutine;
  TaskHandle _closeRoutine;
  bool _autoConnect = false;
  bool _isReady = false;
  bool _quitting = false;
  ConnectionAttempts _attempts;
  Seconds _socketBegan = 0;  ///< on the game's clock: in another application he doesn't wait
  /// The server's answer to our introduction, on this socket.
  std::optional<SessionStartResponse> _sessionStart;
  int _sessionId = 0;  ///< of the last one, which the next goes on with
  bool _receivedHeartbeatResponse = false;
  Seconds _sentHeartbeatTime = 0;
  DateTime _backgroundedAt = DateTime::Max();

  ConnectionAlerts _alerts{*this};
  std::vector<Waiting> _waiting;  // in the player's order
  std::string _match;             // to which the moves among them belong
};
