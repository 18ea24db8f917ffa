#include "engine/net/DownloadPace.h"

#include <algorithm>

namespace {
// A line that becomes slow still has to bring all that was asked for.
constexpr int64_t kMost = 1 << 20;
constexpr Seconds kShort = 0.3, kLong = 0.8;
}  // namespace

void DownloadPace::Ask(Wish wish) {
  _wishes.push_back(std::move(wish));
  BeginNext();
}

void DownloadPace::End(int64_t bytes, std::optional<Seconds> duration, Seconds journey) {
  const bool wasFull = _underWay >= _most / 2;
  _underWay -= bytes;
  const bool waitsForNone = _most == kLeast && _askedBefore == 0;
  if (duration) _journey = waitsForNone ? journey : std::min(_journey, journey);
  const Seconds wait = duration.value_or(0) - _journey;
  if (_askedBefore > 0) {
    _askedBefore -= bytes;
  } else if (wait > kLong) {
    Change(kLong / wait);
  } else if (duration && wasFull) {
    // What was asked for at once comes in a row, of which the first has hardly waited.
    _cameSoon = wait < kShort ? _cameSoon + bytes : 0;
    if (_cameSoon >= _most) Change(2);
  }
  BeginNext();
}

void DownloadPace::Change(double times) {
  _most = std::clamp(int64_t(double(_most) * times), kLeast, kMost);
  _askedBefore = _underWay;
  _cameSoon = 0;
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
