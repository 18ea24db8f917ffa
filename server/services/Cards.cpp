#include "server/Service.h"

namespace server {
const Service cards{DataFile{"cards.json", "GetClientCardsResponse"},
                    DataFile{"card-list.json", "PlayerCardListResponse"}};
}  // namespace server
