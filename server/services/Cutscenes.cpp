#include "server/Service.h"

namespace server {
const Service cutscenes{DataFile{"cutscenes.json", "GetCutscenesResponse"}};
}  // namespace server
