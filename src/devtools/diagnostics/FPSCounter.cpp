/*
 * Measures the frame rate and shows it on three labels. EachFrame counts frames and notes the rate
 * of each one; once the update interval has passed, Refresh turns the count into an average, takes
 * the least and most of the noted rates, and starts both afresh.
 */
#include "devtools/diagnostics/FPSCounter.h"

#include <algorithm>
#include <cmath>

#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(FPSCounter);

namespace {
constexpr Color kRed{1, 0, 0, 1};
constexpr Color kYellow{1, 0.92156863f, 0.015686275f, 1};
constexpr Color kGreen{0, 1, 0, 1};
constexpr Color kWhite{1, 1, 1, 1};

/// Two frames may come at the same time: that is no number.
int Whole(double rate) {
  constexpr double kMost = 9999;
  // Converting infinity to int is undefined, so the cap comes first: a frame time of 0 gives 9999.
  return int(std::nearbyint(rate < kMost ? rate : kMost));
}

void Show(Text& label, float rate) {
  // The colour follows the unrounded rate: 59.6 reads "60" but is still green.
  label.SetColor(FPSCounter::GetColorForFPS(rate));
  label.SetText(std::to_string(Whole(rate)));
}
}  // namespace

Color FPSCounter::GetColorForFPS(float rate) {
  return rate < 20 ? kRed : rate < 40 ? kYellow : rate < 60 ? kGreen : kWhite;
}

void FPSCounter::Create(bool visible) {
  if (_instance) return;
  constexpr const char* kTemplate = "Diagnostics/FPSCounter";
  const Template<FPSCounter> source(kTemplate);
  if (!source) return LogWarning("there is no template {}", kTemplate);
  _instance = Instantiate(source, nullptr);
  _instance->SetVisible(visible);
}

void FPSCounter::SetVisible(bool visible) {
  _parentForLabels->SetActive(visible);
}

void FPSCounter::ToggleVisible() {
  SetVisible(!_parentForLabels->IsActive());
}

void FPSCounter::Started() {
  _lastInterval = GetWorld().Time().realNow;
}

void FPSCounter::EachFrame() {
  const Seconds now = GetWorld().Time().realNow;
  ++_frames;
  if (now > _lastInterval + _updateInterval) {
    Refresh(now - _lastInterval);
    _lastInterval = now;
  }
  // Comes after Refresh, so the frame that triggers a refresh counts in that average, but its own
  // rate goes into the next least and most.
  _frameFpsInterval.push_back(Whole(1 / (now - std::exchange(_lastFrameTime, now))));
}

void FPSCounter::Refresh(Seconds passed) {
  _framesPerSecond = float(std::exchange(_frames, 0) / passed);
  Show(*_cur, _framesPerSecond);
  // minmax must not be given an empty range.
  if (_frameFpsInterval.empty()) return;
  const auto [least, most] = std::ranges::minmax(_frameFpsInterval);
  Show(*_min, float(least));
  Show(*_max, float(most));
  _frameFpsInterval.clear();
}
