/*
 * Waits for data to expire, then asks for new ones, with growing pauses while what arrives has
 * already expired.
 */
#include "progression/missions/ExpiryTimer.h"

#include "engine/Log.h"

namespace {
constexpr TimeSpan kFirstPause{30 * TimeSpan::kTicksPerSecond};
constexpr TimeSpan kLongestPause = TimeSpan::FromHours(1);

/// By the clock: a game that was put aside for the night has slept through its frames.
Task CallAt(Component&, DateTime moment, std::function<void()> call) {
  co_await Until([moment] { return DateTime::UtcNow() >= moment; });
  call();
}
}  // namespace

void ExpiryTimer::Start(Component& owner, DateTime expiration, std::function<void()> refresh) {
  _waiting.Stop();
  const bool isAhead = expiration > DateTime::UtcNow();
  // A date still ahead shows that the clock fits, so the pauses start over.
  if (isAhead) Stop();
  _waiting = owner.Run(CallAt(owner, isAhead ? expiration + TimeSpan::FromSeconds(1) : _next,
                              [this, refresh = std::move(refresh)] { Refresh(refresh); }));
}

void ExpiryTimer::Refresh(const std::function<void()>& refresh) {
  // From zero this gives 30 seconds, then 60, 120 and so on; 1920 doubled is 3840, cut to 3600.
  _pause = std::clamp(_pause + _pause, kFirstPause, kLongestPause);
  _next = DateTime::UtcNow() + _pause;
  LogInfo("Refresh timer expired, refreshing {}", _what);
  // Comes last, as it may call Start, which reads _next.
  refresh();
}

void ExpiryTimer::Stop() {
  _waiting.Stop();
  _next = DateTime::Min();
  _pause = {};
}
