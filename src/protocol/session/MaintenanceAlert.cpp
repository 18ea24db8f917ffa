/*
 * Registers the query for the maintenance times, its answer and the command that sets them.
 */
#include "protocol/session/MaintenanceAlert.h"

#include "engine/reflect/Register.h"

// The answer derives from `ICommand` here, not from `IImmediateCommand`; the base named must be
// one that the struct really has.
BOOST_DESCRIBE_STRUCT(GetMaintenanceAlertTimesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(MaintenanceAlertTimesResponse, (ICommand),
                      (MaintenanceStartTime, MaintenanceEndTime, AlertStartTime))
BOOST_DESCRIBE_STRUCT(SetMaintenanceAlertTimesRequest, (ICommand),
                      (MaintenanceStartTime, MaintenanceEndTime, AlertStartTime))
REGISTER_RECORD(GetMaintenanceAlertTimesRequest);
REGISTER_RECORD(MaintenanceAlertTimesResponse);
REGISTER_RECORD(SetMaintenanceAlertTimesRequest);
