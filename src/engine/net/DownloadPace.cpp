#include "engine/net/DownloadPace.h"

#include <algorithm>

namespace {
// A line that becomes slow still has to bring all that was asked for.
constexpr int64_t kMost = 1 << 20;
constexpr Seconds kShort = 0.5, kLong = 1;
}  // namespace

void DownloadPace::Ask(Wish wish) {
  _wishes.push_back(std::move(wish));
  BeginNext();
}

void DownloadPace::End(int64_t bytes, std::optional<Seconds> duration) {
  const bool wasFull = _underWay >= _most / 2;
  _underWay -= bytes;
  if (_askedBefore > 0) {
    _askedBefore -= bytes;
  } else if (duration && (*duration > kLong || (*duration < kShort && wasFull))) {
    const double change = *duration > kLong ? 1 / *duration : 2;
    _most = std::clamp(int64_t(double(_most) * change), kLeast, kMost);
    _askedBefore = _underWay;
  }
  BeginNext();
}

void DownloadPace::BeginNext() {
  while (!_wishes.empty()) {
    auto next = std::ranges::find_if(_wishes, [](const Wish& each) { return each.isUrgent(); });
    const bool isUrgent = next != _wishes.end();
    if (!isUrgent) next = _wishes.begin();
    const int64_t least = std::min(next->bytes, kLeast), room = _most - _underWay;
    if (room < least && !isUrgent) return;
    const Wish wish = std::move(*next);
    _wishes.erase(next);
    const int64_t bytes = std::clamp(room, least, wish.bytes);
    _underWay += bytes;
    wish.begin(bytes);
  }
}
