#pragma once

#include <vector>

#include "net/ClientMetricService.h"

class Text;

/// Shows developers how many frames a second the game makes: now, and the fewest and most since the
/// last refresh.
class FPSCounter : public Component, public IFrameCounter {
 public:
  /// The first call makes the one there is; later ones change nothing.
  static void Create(bool visible);
  static FPSCounter* Instance() { return _instance.Get(); }

  void SetVisible(bool visible);
  void ToggleVisible();
  float FramesPerSecond() const override { return _framesPerSecond; }
  static Color GetColorForFPS(float rate);

  void Started() override;
  void EachFrame() override;

 private:
  void Refresh(Seconds passed);

  static inline Ref<FPSCounter> _instance;

  // Set in the template.
  Ref<Text> _cur;
  Ref<Text> _min;
  Ref<Text> _max;
  Ref<Object> _parentForLabels;
  Seconds _updateInterval = 0.5;

  Seconds _lastInterval = 0;
  Seconds _lastFrameTime = 0;
  int _frames = 0;
  std::vector<int> _frameFpsInterval;
  float _framesPerSecond = 0;

  BOOST_DESCRIBE_CLASS(FPSCounter, (Component), (ToggleVisible), (),
                       (_cur, _min, _max, _parentForLabels, _updateInterval))
};
