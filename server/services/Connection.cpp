/*
 * Answers two session messages: a heartbeat, whose time is noted on the player, and a metric,
 * which is acknowledged and not kept.
 */
#include "protocol/session/Metrics.h"
#include "protocol/session/Session.h"
#include "server/Service.h"

namespace server {
namespace {
HeartbeatResponse KeepAlive(Player& player, const HeartbeatRequest&) {
  player.lastHeartbeat = DateTime::UtcNow();
  return {};
}
LogMetricGaugeResponse TakeMeasure(Player&, const LogMetricGaugeRequest&) {
  return {};
}

const Service connection{KeepAlive, TakeMeasure};
}  // namespace
}  // namespace server
