/*
 * Measures how long loads take and samples the frame rate, and sends each value to the server as a
 * labelled gauge. Screen loads arrive as events, while callers can also start, end or cancel a
 * load by hand; both ways meet in `_loadData`, where a start time waits for its end. The frame
 * rate comes from a routine that runs once `StartTrackingFPS` has been called.
 */
#include "net/ClientMetricService.h"

#include "core/GameEventDispatcher.h"
#include "core/scenes/ScreenManager.h"
#include "engine/device/Device.h"
#include "engine/scene/World.h"
#include "net/NetworkedConnection.h"

namespace {
constexpr Seconds FPSLogSeconds = 30;
constexpr const char* ClientLoadDurationSeconds = "client/load/duration_seconds";
constexpr const char* ClientAverageFPS = "client/average_fps";
}  // namespace

void ClientMetricService::Initialize() {
  Listen(&ClientMetricService::OnScreenLoadBegan);
  Listen(&ClientMetricService::OnScreenLoadEnded);
}

void ClientMetricService::OnScreenLoadBegan(const ScreenLoadBegan& event) {
  StartLoadTracking(LoadTypeScreen, event.Name, "");
}

void ClientMetricService::OnScreenLoadEnded(const ScreenLoadEnded& event) {
  EndLoadTracking(LoadTypeScreen, event.Name);
}

void ClientMetricService::LogMetricGauge(std::string inName, double inValue,
                                         std::map<std::string, std::string> inLabels) {
  const Device& device = Device::Current();
  if (device.application.inEditor || !IsEnabled()) return;
  // These four replace labels of the same name that the caller has passed.
  inLabels["operating_system"] = device.OperatingSystem();
  inLabels["device_model"] = device.Model();
  inLabels["application_identifier"] = device.application.identifier;
  inLabels["application_version"] = device.application.version;
  LogMetricGaugeRequest request;
  request.Name = std::move(inName);
  request.Value = inValue;
  request.Labels = std::move(inLabels);
  GetService<NetworkedConnection>()->SendCommand(request);
}

void ClientMetricService::StartLoadTracking(const std::string& inType, const std::string& inTo,
                                            const std::string& inFrom) {
  // A second start under the same key overwrites the first and restarts its clock.
  _loadData[inType + inTo] = {inType, inTo, inFrom, DateTime::UtcNow()};
}

void ClientMetricService::EndLoadTracking(const std::string& inType, const std::string& inTo) {
  const auto load = _loadData.find(inType + inTo);
  // An end whose start was cancelled, cleared by a pause or never made reports nothing.
  if (load == _loadData.end()) return;
  const auto& [type, to, from, start] = load->second;
  LogMetricGauge(ClientLoadDurationSeconds, (DateTime::UtcNow() - start).TotalSeconds(),
                 {{"type", type}, {"to", to}, {"from", from}});
}

void ClientMetricService::CancelLoadTracking(const std::string& inType, const std::string& inTo) {
  _loadData.erase(inType + inTo);
}

void ClientMetricService::Paused(bool paused) {
  if (paused) _loadData.clear();
}

void ClientMetricService::StartTrackingFPS() {
  // `ConnectAttempt` calls this after each connection, so the old loop has to stop or two would
  // report side by side.
  _fpsRoutine.Stop();
  _fpsRoutine = Run(TrackFPS());
}

Task ClientMetricService::TrackFPS() {
  while (true) {
    // Without a counter in the world this round is skipped, but the loop goes on looking.
    if (const auto* counter = GetWorld().Find<IFrameCounter>()) {
      LogMetricGauge(ClientAverageFPS, counter->FramesPerSecond());
    }
    co_await Pause(FPSLogSeconds);
  }
}
