#include "server/Service.h"

namespace server {
const Service cosmetics{DataFile{"cosmetics.json", "GetAllCardCosmeticsResponse"}};
}  // namespace server
