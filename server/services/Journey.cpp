#include "server/Service.h"

namespace server {
const Service journey{DataFile{"journey.json"}};
}  // namespace server
