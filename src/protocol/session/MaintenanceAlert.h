#pragma once

#include <cstdint>

#include "protocol/Command.h"

/// When the server will be down for maintenance, and from when on players are told. The client
/// neither asks nor shows it yet.
struct GetMaintenanceAlertTimesRequest : ICommand {};
struct MaintenanceAlertTimesResponse : ICommand {
  int64_t MaintenanceStartTime = 0;
  int64_t MaintenanceEndTime = 0;
  int64_t AlertStartTime = 0;
};
struct SetMaintenanceAlertTimesRequest : ICommand {
  int64_t MaintenanceStartTime = 0;
  int64_t MaintenanceEndTime = 0;
  int64_t AlertStartTime = 0;
};
