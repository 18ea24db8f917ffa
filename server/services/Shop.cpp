#include "server/Service.h"

namespace server {
const Service shop{DataFile{"shop.json"}};
}  // namespace server
