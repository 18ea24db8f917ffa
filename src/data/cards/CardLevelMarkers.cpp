// What tells the player that something has become ready: cards for their next level, and pros.

#include "core/state/AppState.h"
#include "core/state/NewContent.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "engine/reflect/Json.h"

namespace {
constexpr std::string_view kBreadcrumbs = "CardLevelBreadcrumbs";
}  // namespace

void CardDatabaseService::LoadBreadcrumbs() {
  const std::string stored = GetService<AppState>()->GetStateVariable(kBreadcrumbs, "");
  _breadcrumbs = {};
  // A text that can't be read may have filled the markers in part, so they are emptied again and
  // the player starts without any.
  if (!stored.empty() && !FromJson(stored, _breadcrumbs)) _breadcrumbs = {};
}

void CardDatabaseService::SaveBreadcrumbs() {
  GetService<AppState>()->SetStateVariable(kBreadcrumbs, ToJson(_breadcrumbs));
}

void CardDatabaseService::UpdateMarkers() {
  // He could never look at what no grid shows.
  const auto isShown = [](const CardDbRecord* card) {
    return card && card->card_type != CardType::Superpower;
  };
  // A card's level is the index of the record for its next one, given a list that runs from level
  // 1 without gaps: at level 3 the bytes are compared with `_cardLevels[3]`, the record of level
  // 4. At the last level the index equals the size, so the card isn't ready.
  const auto isReady = [&](uint32_t id) {
    const PlayerCardData* copy = isShown(TryGetRecord(id)) ? FindPlayerCard(id) : nullptr;
    return copy && copy->Level > 0 && copy->Level < _cardLevels.size() &&
           copy->Bytes >= _cardLevels[copy->Level].BytesRequired;
  };
  LoadBreadcrumbs();
  // The shop may have brought it to its last level before he has looked at it.
  for (CardLevelBreadcrumb& each : _breadcrumbs.Crumbs) each.Seen |= !isReady(each.CardId);
  // A marker that was seen at the card's present level stays seen, because `SetUnseen` reacts to a
  // higher level only.
  for (const auto& [id, copy] : _playerCards) {
    if (isReady(id)) _breadcrumbs.SetUnseen(id, copy.Level);
  }
  SaveBreadcrumbs();
  // Sent after each update that leaves something unseen, not just when a marker is new.
  if (_breadcrumbs.UnseenCount() > 0)
    DispatchEvent(NewContentUpdatedEvent{eNewContentType::CardLevel});

  std::vector<int> shown;
  for (const CardDbRecord& card : Cards()) {
    if (isShown(&card)) shown.push_back(card.card_template_id);
  }
  GetService<NewContentPlayerPreference>()->RemoveAllRecordsOfTypeExcept(eNewContentType::Card,
                                                                         shown);
}

bool CardDatabaseService::CardLevelUnseen(uint32_t cardId) const {
  return _breadcrumbs.IsUnseen(cardId);
}

// Must be saved at once: the next `UpdateMarkers` loads the stored markers over these, and an
// unsaved change would be lost.
void CardDatabaseService::SetCardLevelSeen(uint32_t cardId) {
  _breadcrumbs.MarkSeen(cardId);
  SaveBreadcrumbs();
}

int CardDatabaseService::GetCardCountWithBreadcrumbs() const {
  return _breadcrumbs.UnseenCount();
}

std::vector<uint32_t> CardDatabaseService::GetCardIdsWithBreadcrumbs() const {
  return _breadcrumbs.GetUnseen();
}

// Goes through the old levels, so a class that wasn't among them isn't announced, nor is one that
// stayed equal or fell. If one class goes from 2 to 3 and a later one from 4 to 5, only the first
// is told.
void CardDatabaseService::TellRisenClass(const ClassLevels& before, const ClassLevels& now) {
  for (const auto& [cardClass, levelBefore] : before) {
    const auto level = now.find(cardClass);
    if (level == now.end() || level->second <= levelBefore) continue;
    DispatchEvent(CardClassLeveled{cardClass, levelBefore, level->second});
    return;  // one class at a time
  }
}
