#include "server/Service.h"

namespace server {
const Service progression{DataFile{"progression.json"}};
}  // namespace server
