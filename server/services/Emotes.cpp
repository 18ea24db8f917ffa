#include "server/Service.h"

namespace server {
const Service emotes{DataFile{"emotes.json", "GetEmotesResponse"}};
}  // namespace server
