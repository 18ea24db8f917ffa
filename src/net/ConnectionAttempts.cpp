/*
 * Turns the outcomes of connection attempts into a pace and a verdict. Failures, refusals and
 * waiting time add up until `Succeeded` clears them, while the trouble itself can be cleared
 * earlier. An empty text is trouble without words; no value at all means no trouble.
 */
#include "net/ConnectionAttempts.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/Log.h"
#include "engine/device/Device.h"
#include "net/RPCService.h"

namespace {
constexpr Seconds kLongestRest = 60;
}  // namespace

void ConnectionAttempts::Unreachable(Seconds after) {
  _waited += after;
  SetTrouble("");
}

void ConnectionAttempts::Broken() {
  _skipsRest = false;
  // Trouble that is already known keeps its text, which may be the server's.
  if (++_failed >= kFailuresBeforeAlert && !_trouble) SetTrouble("");
}

void ConnectionAttempts::Refused(const std::string& serversReason) {
  _skipsRest = false;
  ++_failed;
  ++_refused;
  SetTrouble(serversReason);
}

void ConnectionAttempts::Succeeded() {
  _failed = _refused = 0;
  _waited = 0;
}

void ConnectionAttempts::BeginAnew(bool atOnce) {
  // The counts stay, so this skips one rest but doesn't shorten the later ones.
  _skipsRest = atOnce;
  SetTrouble({});
}

bool ConnectionAttempts::IsLasting(bool atStart) const {
  // Two tries of 8 seconds each make 16, which is enough at the start although only two have
  // failed.
  const bool hasWaited = atStart && _waited >= kWaitBeforeAlert;
  return _trouble && (_failed >= kFailuresBeforeAlert || hasWaited);
}

Seconds ConnectionAttempts::Rest() const {
  // No refusal gives 1 second, three give 8, five give 32; six would give 64 and are held at 60.
  return std::min(kLongestRest, std::exp2(_refused));
}

bool ConnectionAttempts::SkipsRest() {
  return std::exchange(_skipsRest, false);
}

Seconds ConnectionAttempts::Patience() const {
  return RPCService::kTimeout * (1 + _refused);
}

void ConnectionAttempts::SetTrouble(std::optional<std::string> trouble) {
  if (trouble.has_value() != _trouble.has_value()) {
    LogInfo("[NET] didFailToConnectToRemoteServer = {}, Application.internetReachability = {}",
            trouble ? "True" : "False", int(Device::Current().GetReachability()));
  }
  _trouble = std::move(trouble);
}
