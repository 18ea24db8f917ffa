#include <boost/json/object.hpp>

#include "protocol/tutorial/Cutscene.h"
#include "server/Service.h"

namespace json = boost::json;

namespace server {
namespace {

/// Whoever has them already hears only that they are the same.
void GetCutscenes(Player& player, const GetCutscenesRequest& request) {
  json::object known = player.Find("GetCutscenesResponse")->as_object();
  const std::string version = std::to_string(std::hash<json::object>()(known));
  if (version == request.DataVersion) known.clear();
  known["DataVersion"] = version;
  player.Send("GetCutscenesResponse", known);
}

const Service cutscenes{DataFile{"cutscenes.json", "GetCutscenesResponse"}, GetCutscenes};
}  // namespace
}  // namespace server
