#include "server/Service.h"

namespace server {
const Service exchange{DataFile{"exchange.json"}};
}  // namespace server
