#include "server/Service.h"

namespace server {
const Service pros{DataFile{"pros.json", "GetProfessionalDatabaseResponse"}};
}  // namespace server
