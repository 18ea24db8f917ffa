/*
 * Registers the scene record and writes it out as text or as analytics data.
 */
#include "protocol/session/SceneInfo.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(SceneInfo, (), (Scene, Payload))
REGISTER_RECORD(SceneInfo);

std::string SceneInfo::ToString() const {
  return "scene: " + Scene + (Payload.empty() ? "" : ", payload: " + Payload);
}

// Unlike `ToString`, this keeps the `payload` key even when the payload is empty.
std::map<std::string, std::string> SceneInfo::ToAnalyticsData() const {
  return {{"scene", Scene}, {"payload", Payload}};
}
