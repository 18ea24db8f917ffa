/*
 * Returns the id stored for the signed-in player; when there is none, asks the device and stores
 * its answer, so later calls keep it even if the device's changes.
 */
#include "core/state/DeviceIdentifier.h"

#include "core/state/AppState.h"
#include "engine/Log.h"
#include "engine/device/Device.h"

std::string DeviceIdentifier::GetUUID(bool inLog) const {
  AppState& state = *GetService<AppState>();
  std::string id = state.GetStateVariable(kAppStateDeviceId, "");
  if (id.empty()) {
    id = Device::Current().UniqueId();
    state.SetStateVariable(kAppStateDeviceId, id);
    LogInfo("[DeviceIdentifier] cache MISS: {}, {}", kAppStateDeviceId, id);
  } else if (inLog) {
    LogInfo("[DeviceIdentifier] cache HIT: {}, {}", kAppStateDeviceId, id);
  }
  return id;
}
