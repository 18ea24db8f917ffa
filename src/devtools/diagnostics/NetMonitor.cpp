/*
 * Shows the median ping and the downloaded amount, refreshed once more than the update interval
 * has passed. Create makes the single instance; EachFrame then reads the static figures of
 * NetworkedConnection, so nothing has to report to this component.
 */
#include "devtools/diagnostics/NetMonitor.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/device/Format.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/Text.h"
#include "net/NetworkedConnection.h"

REGISTER_COMPONENT(NetMonitor);

Color NetMonitor::GetColorForMs(float milliseconds) {
  // The bounds themselves belong to the milder colour: 250 is yellow, 100 is green.
  if (milliseconds > 250) return {1, 0, 0, 1};
  if (milliseconds > 100) return {1, 0.92156863f, 0.015686275f, 1};
  return {0, 1, 0, 1};
}

Color NetMonitor::GetColorForBytes(int) {
  return {1, 1, 1, 1};
}

void NetMonitor::Create(bool visible) {
  if (_instance) return;
  constexpr const char* kTemplate = "Diagnostics/NetMonitor";
  const Template<NetMonitor> source(kTemplate);
  if (!source) return LogWarning("there is no template {}", kTemplate);
  _instance = Instantiate(source, nullptr);
  _instance->SetVisible(visible);
}

void NetMonitor::SetVisible(bool visible) {
  _parentForLabels->SetActive(visible);
}

void NetMonitor::EachFrame() {
  const Seconds now = GetWorld().Time().realNow;
  if (now <= _lastInterval + _updateInterval) return;
  _lastInterval = now;
  const float ping = NetworkedConnection::medianPing();
  _ping->SetColor(GetColorForMs(ping));
  _ping->SetText(Format::Text("{0:N0}ms", {ping}));
  constexpr double kMost = 2'147'483'520;  // that fits into an int
  // Capped while still a double, as converting a number too big for an int is undefined.
  const int bytes = int(std::min(double(NetworkedConnection::DownNetTrafficSizeBytes), kMost));
  _totalDownloadBytes->SetColor(GetColorForBytes(bytes));
  // Whole thousands, rounded down: 1,234,567 bytes read "1234kB", and 999 read "0kB".
  _totalDownloadBytes->SetText(Format::Text("{0}kB", {bytes / 1000}));
}
