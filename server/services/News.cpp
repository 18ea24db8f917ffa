#include "server/Service.h"

namespace server {
const Service news{DataFile{"news.json"}};
}  // namespace server
