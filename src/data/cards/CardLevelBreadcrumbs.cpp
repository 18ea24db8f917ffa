/*
 * Keeps the markers in a list in which `SetUnseen` searches before it adds, so that a card doesn't
 * get a second one.
 */
#include "data/cards/CardLevelBreadcrumbs.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(CardLevelBreadcrumb, (), (CardId, Level, Seen))
BOOST_DESCRIBE_STRUCT(CardLevelBreadcrumbs, (), (Crumbs))
REGISTER_RECORD(CardLevelBreadcrumb);
REGISTER_RECORD(CardLevelBreadcrumbs);

const CardLevelBreadcrumb* CardLevelBreadcrumbs::GetCrumb(uint32_t cardId) const {
  const auto found = std::ranges::find(Crumbs, cardId, &CardLevelBreadcrumb::CardId);
  return found != Crumbs.end() ? &*found : nullptr;
}

bool CardLevelBreadcrumbs::IsUnseen(uint32_t cardId) const {
  const CardLevelBreadcrumb* crumb = GetCrumb(cardId);
  return crumb && !crumb->Seen;
}

// Can be called again and again for a card that stays ready: after a marker was seen at level 3,
// another call with 3 changes nothing, while 4 stores the new level and makes it unseen.
void CardLevelBreadcrumbs::SetUnseen(uint32_t cardId, uint32_t level) {
  const auto found = std::ranges::find(Crumbs, cardId, &CardLevelBreadcrumb::CardId);
  if (found == Crumbs.end()) {
    Crumbs.push_back({cardId, level, false});
  } else if (found->Level < level) {
    found->Level = level;
    found->Seen = false;
  }
}

// The marker stays in the list, since its level is what keeps `SetUnseen` from raising it again.
void CardLevelBreadcrumbs::MarkSeen(uint32_t cardId) {
  const auto found = std::ranges::find(Crumbs, cardId, &CardLevelBreadcrumb::CardId);
  if (found != Crumbs.end()) found->Seen = true;
}

std::vector<uint32_t> CardLevelBreadcrumbs::GetUnseen() const {
  std::vector<uint32_t> unseen;
  for (const CardLevelBreadcrumb& each : Crumbs) {
    if (!each.Seen) unseen.push_back(each.CardId);
  }
  return unseen;
}
