#include "server/Service.h"

namespace server {
const Service arcade{DataFile{"arcade.json", "GetArcadeMachinesResponse"}};
}  // namespace server
