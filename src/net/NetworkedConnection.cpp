/*
 * Keeps a session with the server going. The `AutoConnect` loop starts `ConnectAttempt`, which
 * works through its steps in a fixed order: network, old socket gone, new socket open, session
 * accepted, waiting commands sent, start-up data loaded, heartbeat begun. Whatever goes wrong
 * leads to `ResetConnection`, which stops these routines and clears the session, so that the
 * loop's next round can begin anew. `_attempts` sets the pace, `_alerts` informs the player, and
 * `_waiting` carries commands from one session to the next.
 */
#include "net/NetworkedConnection.h"

#include <algorithm>

#include "core/GameEventDispatcher.h"
#include "core/IdentityClient.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/assets/AssetLoader.h"
#include "core/scenes/SceneLoader.h"
#include "core/settings/EditorConfig.h"
#include "core/state/AppState.h"
#include "core/state/DeviceIdentifier.h"
#include "core/state/StateKeys.h"
#include "engine/Letters.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "net/ClientMetricService.h"
#include "net/RPCService.h"
#include "net/StartupData.h"
#include "net/playback/CommandScheduler.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/session/ChangeScene.h"
#include "protocol/session/ConnectionEvents.h"

REGISTER_ENUM(eResetConnectionReason, LogOut, SocketError, HeartbeatExpired, DebugClose,
              ReachabilityChanged, ApplicationBackgrounded, IdentityTokenError, RequestUnanswered);

namespace {
constexpr Seconds kHeartbeatPause = 10;
constexpr double BackgroundSecondsToReconnect = 30;
constexpr const char* kLandingScene = SceneLoader::kConnSceneName;

const char* YesNo(bool value) {
  return value ? "True" : "False";
}

bool IsOnline() {
  return Device::Current().GetReachability() != Reachability::None;
}

/// These say nothing against the server, so there is no need to give it a rest.
bool IsNoFailure(eResetConnectionReason reason) {
  return reason == eResetConnectionReason::ApplicationBackgrounded ||
         reason == eResetConnectionReason::ReachabilityChanged ||
         reason == eResetConnectionReason::RequestUnanswered;
}
}  // namespace

void NetworkedConnection::Initialize() {
  Listen(&NetworkedConnection::OnHeartbeatResponse);
  Listen(&NetworkedConnection::OnReachabilityChanged);
  auto& state = *GetService<AppState>();
  // The default is stored only if no server has been chosen, so an earlier choice survives a
  // restart of this service.
  if (state.GetStateVariable(StateKeys::ServerKey, eServerLocation::None) ==
      eServerLocation::None) {
    state.SetStateVariable(StateKeys::ServerKey, GetDefaultServerLocation());
  }
  GetService<IdentityClient>();  // hears of it first
  Device::Current().identity->stateChanged.Add(this, &NetworkedConnection::OnSignInChanged);
  ToggleAutoConnect(true);
}

void NetworkedConnection::EachFrame() {
  if (!_websocket) return;
  // What comes after the start-up data is newer: it waits until they have been told. A closed
  // socket is done with at once, because the next session brings them anew.
  _websocket->DeliverMessages([this] {
    const auto* data = GetObject().Root().Get<IStartupData>();
    return data && data->IsTelling() && _websocket &&
           _websocket->GetState() == WebSocket::State::Open;
  });
}

// Connecting.

void NetworkedConnection::ToggleAutoConnect(bool inState) {
  // Asking for the state it is already in does nothing, so there is never a second loop.
  if (std::exchange(_autoConnect, inState) == inState) return;
  LogInfo("[NET] Autoconnect state changed to: {}", YesNo(inState));
  if (inState) {
    _autoConnectRoutine = Run(AutoConnect());
  } else {
    // An attempt that has already begun runs in `_connectRoutine` and isn't stopped by this.
    _autoConnectRoutine.Stop();
  }
}

Task NetworkedConnection::AutoConnect() {
  while (true) {
    if (!IsConnected()) {
      LogInfo("[NET] Attempting to autoconnect...");
      co_await Connect();
    }
    // The rest is worked out after the attempt, so a refusal just received already lengthens it.
    // While connected, the same rest sets how often the loop looks whether the connection still
    // stands.
    Pause rest(_attempts.Rest(), Pause::Clock::Real);
    co_await Until([&] { return rest.Over() || _attempts.SkipsRest(); });
  }
}

// The order of the tests matters. A missing network hides all else, and known trouble counts as
// Unreachable even while a new attempt is running. Coming needs somebody who tries and a signed-in
// user; without a user the line is Offline although the network is there.
LineState NetworkedConnection::State() const {
  if (!HasNetwork()) return LineState::Offline;
  if (IsConnected()) return LineState::Ready;
  if (_attempts.Trouble()) return LineState::Unreachable;
  const bool isWanted = (_autoConnect || _connectRoutine.Running()) && !_quitting;
  return isWanted && GetService<IdentityClient>()->User() ? LineState::Coming : LineState::Offline;
}

bool NetworkedConnection::HasNetwork() const {
  return IsEnabled() && IsOnline();
}

// A player who isn't signed in is Offline but gets None here, since neither the network nor the
// server is to blame.
eAlertType NetworkedConnection::currentAlert() const {
  if (!HasNetwork()) return eAlertType::InternetNotReachable;
  return State() == LineState::Unreachable ? eAlertType::RemoteServerNotReachable
                                           : eAlertType::None;
}

Until NetworkedConnection::Settled() const {
  return Until([this] {
    const auto* data = GetObject().Root().Get<IStartupData>();
    // Data that are being loaded hold callers up if the line is ready to bring them, or if there
    // have never been any. A player who has older data and no connection needn't wait.
    const bool needsData =
        data && data->DatabasesLoading() && (State() == LineState::Ready || !data->HaveCome());
    return State() != LineState::Coming && !needsData;
  });
}

void NetworkedConnection::Retry() {
  // The next `SessionStartRequest` then no longer names the session before.
  _sessionId = 0;
  _attempts.BeginAnew(true);
}

TaskHandle NetworkedConnection::Connect() {
  // There is one attempt at a time; whoever asks during it gets the handle of the running one.
  if (!_connectRoutine.Running()) _connectRoutine = Run(ConnectAttempt());
  return _connectRoutine;
}

bool NetworkedConnection::IsConnected() const {
  // The socket can close before anybody has reset `_isReady`, so both are asked.
  return _isReady && _websocket && _websocket->GetState() == WebSocket::State::Open;
}

// Whatever resets the connection also ends the attempt.
Task NetworkedConnection::ConnectAttempt() {
  co_await TellWhatKeepsUsOffline();
  // An alert may have been open for long, and the service may have been disabled meanwhile.
  if (IsConnected() || !IsEnabled()) co_return;

  Report("network_connect");
  if (!IsOnline()) DisplayNetworkError();
  co_await Until(IsOnline);
  LogInfo("[NET] Identity user ID: {}", GetService<IdentityClient>()->GetIdentityUserID());
  // An earlier attempt may have left its socket open.
  if (!_closeRoutine.Running()) _closeRoutine = Run(CloseSocket());
  // Also waits for a close that had begun earlier, because only `CloseSocket` clears the pointer,
  // and the new socket needs its place.
  co_await Until([this] { return !_websocket; });
  co_await RequestRemoteServerUrl();
  // `OpenSocket` has already given up and reset the connection when it returns false.
  if (!OpenSocket()) co_return;
  // There is no time limit here: a socket that fails reports its closing, and the reset stops this
  // routine before the socket is freed.
  co_await Until([this] { return _websocket->GetState() == WebSocket::State::Open; });
  LogInfo("[NET] <-- Websocket.Connect");

  co_await StartSession();
  // Older commands go out before listeners hear of the session and send their own.
  SendWaiting();
  DispatchEvent(ConnectionStateChanged{true});
  co_await LoadStartupData();

  _heartbeatRoutine.Stop();
  _heartbeatRoutine = Run(Heartbeat());
  // Counted only after the start-up data: a line that breaks while they load is still a failed
  // attempt. Until `SetReady` the state also stays Coming.
  _attempts.Succeeded();
  LogInfo("[NET] Connected successfully!");
  SetReady(true);
  GetService<ClientMetricService>()->StartTrackingFPS();
}

Task NetworkedConnection::TellWhatKeepsUsOffline() {
  LogInfo("[NET] Connecting...");
  LogInfo("[NET] Alert reports: Internet Reachability = {}, DidFailToRecentlyConnect = {}",
          EnumName(Device::Current().GetReachability()), YesNo(_attempts.Trouble().has_value()));
  const eAlertType alert = currentAlert();
  if (alert == eAlertType::None) co_return;
  const auto* data = GetObject().Root().Get<IStartupData>();
  const bool atStart = data && !data->HaveCome();
  if (!_autoConnect) {
    // Without auto-connect the player asked for this attempt, and sees the alert before it begins.
    if (_alerts.IsShown(alert)) {
      co_await NextFrame();
    } else {
      ShowAlertPopups();
      co_await Until([this, alert] { return !_alerts.IsShown(alert); });
    }
  } else if (alert == eAlertType::RemoteServerNotReachable && _attempts.IsLasting(atStart)) {
    LogInfo(
        "[NET] Failed to auto connect {} times even though Internet is "
        "reachable. Showing alert.",
        _attempts.Failed());
    ShowAlertPopups();
  }
}

// Makes the session in three waits, for the user, the token and the server's answer, each with its
// own time limit. Each failure ends in `GiveUp`, which stops the whole attempt, so the caller goes
// on only with an accepted session.
Task NetworkedConnection::StartSession() {
  auto& identity = *GetService<IdentityClient>();
  // If time runs out without a user, the token request below decides what happens.
  co_await UntilHeard([&] { return identity.User() != nullptr; });
  LogInfo("[NET] --> Identity token");
  const Future<std::string> token = identity.TokenAsync(true);
  co_await UntilHeard([&] { return token.Ended(); });
  // A token that is late, has failed or is empty ends the attempt in the same way.
  if (!token.Succeeded() || token.Value().empty()) {
    GiveUp("There is no identity token", "", eResetConnectionReason::IdentityTokenError);
    co_return;
  }
  LogInfo("[NET] <-- Identity token");

  LogInfo("[NET] --> SessionStartRequest");
  Report(AnalyticsWrapper::SessionStartRequest);
  // `SendCommand` would hold this back until the session is accepted, and that takes the answer to
  // this very request.
  Transmit(Introduction(token.Value()));
  co_await UntilHeard([&] { return _sessionStart.has_value(); });
  if (!_sessionStart) {
    // Silence counts as a refusal, so the next try is more patient and the rest before it longer.
    GiveUp("The server didn't answer SessionStartRequest");
    co_return;
  }

  // This has to be a copy: `GiveUp` resets `_sessionStart` while the text is still in use.
  const std::string error = _sessionStart->Error;
  LogInfo("[NET] <-- SessionStartRequest");
  AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::SessionStartResponse,
                                          {{"success", error.empty() ? "success" : error}});
  if (!error.empty()) GiveUp("Could not establish remote session, error = " + error, error);
}

// Ends with the answer or when time is up, counted from this call. It doesn't tell which, so each
// caller has to test for the answer again.
Until NetworkedConnection::UntilHeard(std::function<bool()> answered) const {
  return Until([answered = std::move(answered), patience = Pause(Patience())]() mutable {
    return answered() || patience.Over();
  });
}

void NetworkedConnection::GiveUp(const std::string& why, const std::string& serversReason,
                                 eResetConnectionReason reason) {
  LogError("[NET] {}", why);
  // Noted before the alert is shown, because `ShowAlertPopups` takes its text from `_attempts`.
  _attempts.Refused(serversReason);
  ResetConnection("", reason);
  ShowAlertPopups();
}

bool NetworkedConnection::OpenSocket() {
  const std::string server = GetServerUrl();
  LogInfo("[NET] Constructing websocket to URL = {}/connect", server);
  // This text stays if there is no address at all; otherwise `Create` can replace it with its own.
  std::string error = "the settings name no server";
  if (!server.empty()) _websocket = WebSocket::Create(server + "/connect", error);
  if (!_websocket) {
    GiveUp("exception during connect, err=" + error);
    return false;
  }
  Report("socket_create");
  // The handlers are in place before `Open`, so that not even an early error is missed.
  _websocket->OnError([this](const std::string& text) { OnSocketError(text); });
  _websocket->OnClosed([this](int code) { OnSocketClosed(code); });
  _websocket->OnMessage([this](std::string_view message) { Receive(message); });
  _websocket->OnOpened([this] {
    LogInfo("[NET] Socket opened");
    Report("socket_open");
  });
  LogInfo("[NET] --> Websocket.Connect");
  // `OnSocketError` measures from here how long it took to find out that nobody answers.
  _socketBegan = GetWorld().Time().now;
  _websocket->Open();
  return true;
}

SessionStartRequest NetworkedConnection::Introduction(const std::string& token) const {
  const auto& state = *GetService<AppState>();
  SessionStartRequest request;
  request.Name = ClientUserName();
  request.Uid = GetService<IdentityClient>()->GetIdentityUserID();
  // Instance 2 of a user "abc" appears as "abc_EDITOR2", so several instances can be signed in as
  // different players.
  if (state.InstanceIndex() > 0) request.Uid += fmt::format("_EDITOR{}", state.InstanceIndex());
  request.Token = token;
  request.DeviceId = GetService<DeviceIdentifier>()->GetUUID(false);
  request.CreatorCode = CreatorCode;
  // Appearing as another player is for developers.
  if (!IsServerRemoteProd()) {
    request.DevOverrideId = state.GetStateVariable(StateKeys::kDEBUGImpersonateUserId, 0);
  }
  request.ProtocolVersion = ProtocolVersion;
  request.Platform = GetPlatformString();
  request.ApplicationVersion = Device::Current().application.version;
  // The ID of the last accepted session, unless something has set it back to 0 since.
  request.SessionId = _sessionId;
  return request;
}

Task NetworkedConnection::LoadStartupData() {
  const Ref<IStartupData> data = GetObject().Root().Get<IStartupData>();
  // A match needs no such data, unless they are due: he is leaving it, or doesn't know whether he
  // has paid.
  const bool isInMatch = GetService<SceneLoader>()->CurrentScene() == SceneLoader::kGameSceneName;
  if (!data || (isInMatch && !data->DatabasesLoading())) co_return;
  LogInfo("[NET] --> Waiting on initial database load");
  data->RequestDatabases();
  // The data object can vanish during the wait, which ends it as well.
  co_await Until([data] { return !data || !data->DatabasesLoading(); });
  LogInfo("[NET] <-- Initial database load complete");
}

void NetworkedConnection::Report(const char* event) const {
  AnalyticsWrapper::PublishAnalyticsEvent(*this, event);
}

void NetworkedConnection::SetReady(bool ready) {
  if (std::exchange(_isReady, ready) != ready) LogInfo("[NET] IsReady: {}", YesNo(ready));
}

// Staying connected.

Task NetworkedConnection::Heartbeat() {
  const AnyCommand request = HeartbeatRequest{};
  while (true) {
    // Flag and time are set before the send, so that even an immediate answer finds them right.
    _receivedHeartbeatResponse = false;
    _sentHeartbeatTime = GetWorld().Time().now;
    SendCommand(request);
    co_await Pause(kHeartbeatPause, Pause::Clock::Real);
    // The next heartbeat waits for this answer, however late it is. There is thus one on its way
    // at a time, and a single time stamp is enough to measure it.
    co_await Until([this] { return _receivedHeartbeatResponse; });
  }
}

void NetworkedConnection::OnHeartbeatResponse(const HeartbeatResponse&) {
  // In milliseconds: an answer after 0.08 seconds adds 80.
  _pings.Add(float((GetWorld().Time().now - _sentHeartbeatTime) * 1000));
  _receivedHeartbeatResponse = true;
  // What the socket took before the heartbeat has arrived before it.
  std::erase_if(_waiting, [this](const Waiting& each) { return each.taken < _sentHeartbeatTime; });
}

void NetworkedConnection::OnSocketError(const std::string& error) {
  Report("socket_error");
  LogWarning("[NET] Socket error: {}", error);
  // Other errors say nothing about the address; the closing of the socket deals with them.
  if (InLowerCase(error).find("unable to connect to the remote server") == std::string::npos)
    return;
  if (IsOnline()) {
    _attempts.Unreachable(GetWorld().Time().now - _socketBegan);
  } else {
    LogInfo(
        "[NET] Failed to connect to remote server, but internetReachability is NotReachable; not "
        "setting didFailToConnectToRemoteServer");
  }
}

void NetworkedConnection::OnSocketClosed(int code) {
  Report("socket_close");
  LogInfo("[NET] Socket closed! Socket.state = {} code = {}",
          _websocket ? NameOf(_websocket->GetState()) : "nilSocket", code);
  // Asked before the reset, which stops the routine. A line that breaks after the attempt has
  // ended isn't counted as a failure.
  if (_connectRoutine.Running() && IsOnline()) _attempts.Broken();
  ResetConnection("", eResetConnectionReason::SocketError);
}

void NetworkedConnection::OnReachabilityChanged(const NetworkReachabilityChanged& change) {
  LogInfo("[NET] connectivity changed from={} to={}, closing socket",
          EnumName(change.previousReachability), EnumName(change.currentReachability));
  EachFrame();  // what has come while he was away is told first
  ResetConnection("", eResetConnectionReason::ReachabilityChanged);
}

void NetworkedConnection::Paused(bool paused) {
  LogInfo("[NET] Application pause changed: {}", YesNo(paused));
  Report(paused ? "app_paused" : "app_unpaused");
  if (paused) {
    // `Focused` writes the same field, so the absence is counted from whichever came last.
    _backgroundedAt = DateTime::UtcNow();
  } else if (EditorConfig::Pref_OnPauseReconnect_Enabled) {
    ReconnectAfterAbsence();
  }
}

void NetworkedConnection::Focused(bool focused) {
  LogInfo("[NET] Application focus changed: {}", YesNo(focused));
  Report(focused ? "app_in_focus" : "app_out_of_focus");
  if (!focused) {
    _backgroundedAt = DateTime::UtcNow();
  } else if (EditorConfig::Pref_OnFocusReconnect_Enabled) {
    ReconnectAfterAbsence();
  }
}

void NetworkedConnection::ReconnectAfterAbsence() {
  // After exactly 30 seconds the connection is still kept; only a longer absence resets it.
  if ((DateTime::UtcNow() - _backgroundedAt).TotalSeconds() <= BackgroundSecondsToReconnect) return;
  EachFrame();     // what has come meanwhile is told first
  _sessionId = 0;  // he has taken this phone in hand again: he wants to play here
  // On the landing scene with a socket, the scene's name makes the reset a full one that also
  // drops waiting moves and queued commands.
  const bool landing = GetService<SceneLoader>()->CurrentScene() == kLandingScene && _websocket;
  ResetConnection(landing ? kLandingScene : "", eResetConnectionReason::ApplicationBackgrounded);

  // A player who never ends the game gets newer pictures, too.
  auto* assets = GetService<AssetLoader>();
  // Nothing is begun while other assets are still being tracked.
  if (assets->AssetLoadTracking.empty()) {
    assets->PrepareAssetCache({AssetLoader::assetLabelASAP, AssetLoader::assetLabelSecondary},
                              false);
  }
}

// Ending.

void NetworkedConnection::ResetConnection(const std::string& inSceneName,
                                          eResetConnectionReason inReason) {
  LogInfo("[NET] Reset connection, scene name: {}, reason: {}",
          inSceneName.empty() ? "(none)" : inSceneName, EnumName(inReason));
  SetReady(false);
  if (IsNoFailure(inReason) || !inSceneName.empty()) {
    // A scene change clears the trouble too, but the rest is skipped only for the harmless reasons
    // and with a network.
    _attempts.BeginAnew(IsOnline() && IsNoFailure(inReason));
  }
  // From here on nothing that listeners send can go out through the old socket.
  _sessionStart.reset();
  _connectRoutine.Stop();
  _heartbeatRoutine.Stop();
  if (!_closeRoutine.Running()) _closeRoutine = Run(CloseSocket());
  // What somebody sends on hearing of this is for the next session.
  const auto others = std::ranges::stable_partition(_waiting, &Waiting::IsMove);
  std::vector<Waiting> lost(std::make_move_iterator(others.begin()),
                            std::make_move_iterator(others.end()));
  _waiting.erase(others.begin(), others.end());
  if (std::ranges::any_of(lost, WarnsPlayer, &Waiting::command)) ShowAlertPopups();
  for (Waiting& each : lost) each.sent.Fail("the connection was reset");
  DispatchEvent(ConnectionStateChanged{false});
  if (!_quitting && !inSceneName.empty()) {
    // A new scene means that no match is being resumed, so this takes the moves as well.
    _waiting.clear();
    GetService<CommandScheduler>()->ClearQueue();
    DispatchEvent(SessionResetToScene{inSceneName});
    LastSyncId = -1;
    _sessionId = 0;
  }
  LogInfo("[NET] ResetConnection complete");
}

Task NetworkedConnection::CloseSocket() {
  if (!_websocket) co_return;
  // Without this the closing would call `OnSocketClosed` and reset the connection a second time.
  _websocket->DetachAll();
  const Future<void> closed = co_await _websocket->Close();
  if (!closed.Succeeded()) {
    LogInfo("[NET] Encountered exception closing websocket, err={}", closed.Error());
  }
  // Cleared even if the close has failed, because `ConnectAttempt` waits for the empty pointer.
  _websocket.reset();
}

void NetworkedConnection::Quitting() {
  LogInfo("[NET] Application quits, closing the socket if possible");
  Report("app_quit");
  // From now on incoming messages are ignored, the line no longer counts as Coming, and a reset
  // changes no scene.
  _quitting = true;
  _autoConnectRoutine.Stop();
  _connectRoutine.Stop();
  if (!_closeRoutine.Running()) _closeRoutine = Run(CloseSocket());
}

void NetworkedConnection::OnSignInChanged() {
  // While the player is asked how to play, nobody has to leave.
  if (_autoConnect && !GetService<IdentityClient>()->User()) LogOutAndExitToConnectionLanding();
}

void NetworkedConnection::DEBUG_ReturnToConnectionLanding() {
  LogOutAndExitToConnectionLanding();
  GetService<AppState>()->SetStateVariable(StateKeys::kDEBUGReturnToLoginScreen, true);
}

void NetworkedConnection::LogOutAndExitToConnectionLanding() {
  // Comes first because `SignOut` can lead to `OnSignInChanged`, which would otherwise start this
  // logout again.
  ToggleAutoConnect(false);
  // The socket sends it before it closes.
  if (State() == LineState::Ready) SendCommand(SessionEndRequest{});
  GetService<IdentityClient>()->SignOut();
  DispatchEvent(PlayerLogOut{});
  ResetConnection(kLandingScene, eResetConnectionReason::LogOut);
  LogInfo("[NET] LogOut");
}

void NetworkedConnection::QuitMatch(bool terminateConnection) {
  SendCommand(MatchQuitCommand{.TerminateConnection = terminateConnection});
}

void NetworkedConnection::Debug_CloseSocketToConnectingScreen() {
  // Auto-connect is left as it is, so if it is on, the next attempt follows from the landing
  // scene.
  ResetConnection(kLandingScene, eResetConnectionReason::DebugClose);
}

void NetworkedConnection::Debug_CloseSocketAndDisable() {
  // Disabled before the reset, so that the line already counts as Offline when listeners hear of
  // it. The loop may keep running, but its attempts end early.
  SetEnabled(false);
  ResetConnection("", eResetConnectionReason::DebugClose);
}

// The player's name.

std::string NetworkedConnection::ClientUserName() const {
  return GetService<AppState>()->GetStateVariable(StateKeys::kClientNameKey, "");
}

void NetworkedConnection::SetClientUserName(const std::string& name) {
  // Nothing is sent here; `Introduction` passes the name on when the next session starts.
  GetService<AppState>()->SetStateVariable(StateKeys::kClientNameKey, name);
  LogInfo("[NET] Changed user client name to : {}", name);
}
