/*
 * Provides the hint records from a data file, without any handlers.
 */
#include "server/Service.h"

namespace server {
const Service hints{DataFile{"hints.json", "GetFtueRecordsResponse"}};
}  // namespace server
