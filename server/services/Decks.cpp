#include "server/Service.h"

namespace server {
const Service decks{DataFile{"decks.json", "GetPlayerDecksResponse"}};
}  // namespace server
