#include <boost/json/object.hpp>

#include "protocol/tutorial/Cutscene.h"
#include "server/Service.h"

namespace json = boost::json;

namespace server {
namespace {

/// Who has them already hears only that they are the same.
void GetCutscenes(Player& player, const GetCutscenesRequest& request) {
  const json::value& known = *player.Find("GetCutscenesResponse");
  const json::value& version = known.at("DataVersion");
  if (version.as_string() == request.DataVersion) {
    player.Send("GetCutscenesResponse", json::object{{"DataVersion", version}});
  } else {
    player.Send("GetCutscenesResponse", known);
  }
}

const Service cutscenes{DataFile{"cutscenes.json", "GetCutscenesResponse"}, GetCutscenes};
}  // namespace
}  // namespace server
