/*
 * Delivers loads one after the other at a given rate. While it lives, `DirectListener` hands its
 * loads to `Bring`, and `Step` shares out the bytes of each frame.
 */
#include "tests/harness/Line.h"

#include "engine/net/DirectListener.h"

namespace harness {

Line::Line() {
  DirectListener::carrier = [this](double bytes, std::function<void()> arrive) {
    Bring(bytes, std::move(arrive));
  };
}

Line::~Line() {
  DirectListener::carrier = {};
}

void Line::Bring(double bytes, std::function<void()> arrive) {
  // Behind a load that still waits, even an unlimited line queues, which keeps the order.
  if (_loads.empty() && std::isinf(bytesPerSecond)) return arrive();
  _loads.push_back({bytes, std::move(arrive)});
}

void Line::Step(Seconds length) {
  for (double given = bytesPerSecond * length; !_loads.empty();) {
    const double part = std::min(given, _loads.front().left);
    given -= part;
    _loads.front().left -= part;
    if (_loads.front().left > 0) return;
    // Taken out before the call, since `arrive` may bring more. With 100 bytes for loads of 60 and
    // 70, the first arrives and the second has 30 left.
    const Load whole = std::move(_loads.front());
    _loads.pop_front();
    whole.arrive();
  }
}

}  // namespace harness
