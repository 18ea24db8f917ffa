#pragma once

#include <map>
#include <string>

#include "core/ServiceLocator.h"
#include "engine/device/DateTime.h"
#include "protocol/Command.h"
#include "protocol/session/Metrics.h"

struct ScreenLoadBegan;
struct ScreenLoadEnded;

/// The frame counter on the screen.
class IFrameCounter {
 public:
  virtual ~IFrameCounter() = default;
  virtual float FramesPerSecond() const = 0;
};

/// Tells the server how well the client runs: how long scenes and screens take to load, and the
/// frame rate every half minute.
class ClientMetricService : public Component, public IContainerService {
 public:
  static constexpr const char* LoadTypeScene = "scene";
  static constexpr const char* LoadTypeScreen = "screen";

  void Initialize() override;

  void LogMetricGauge(std::string inName, double inValue,
                      std::map<std::string, std::string> inLabels = {});

  void StartLoadTracking(const std::string& inType, const std::string& inTo,
                         const std::string& inFrom);
  void EndLoadTracking(const std::string& inType, const std::string& inTo);
  void CancelLoadTracking(const std::string& inType, const std::string& inTo);
  /// Time in the background would count as loading.
  void Paused(bool paused) override;

  /// Reports at once, and from then on.
  void StartTrackingFPS();

 private:
  struct LoadData {
    std::string Type;
    std::string To;
    std::string From;
    DateTime Start;
  };

  void OnScreenLoadBegan(const ScreenLoadBegan& event);
  void OnScreenLoadEnded(const ScreenLoadEnded& event);
  Task TrackFPS();

  std::map<std::string, LoadData> _loadData;
  TaskHandle _fpsRoutine;
};
