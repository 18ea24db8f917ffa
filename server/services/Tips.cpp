/*
 * Registers a service of data alone, from tips.json, without a handler.
 */
#include "server/Service.h"

namespace server {
const Service tips{DataFile{"tips.json", "GetGameTipsResponse"}};
}  // namespace server
