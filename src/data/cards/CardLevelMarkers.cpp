// What tells the player that something has become ready: cards for their next level, and pros.

#include "core/state/AppState.h"
#include "core/state/NewContent.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "engine/reflect/Json.h"

namespace {
constexpr std::string_view kBreadcrumbs = "CardLevelBreadcrumbs";
}  // namespace

CardLevelBreadcrumbs CardDatabaseService::LoadBreadcrumbs() const {
  const std::string stored = GetService<AppState>()->GetStateVariable(kBreadcrumbs, "");
  CardLevelBreadcrumbs breadcrumbs;
  if (!stored.empty() && !FromJson(stored, breadcrumbs)) return {};
  return breadcrumbs;
}

void CardDatabaseService::SaveBreadcrumbs(const CardLevelBreadcrumbs& breadcrumbs) {
  GetService<AppState>()->SetStateVariable(kBreadcrumbs, ToJson(breadcrumbs));
}

void CardDatabaseService::UpdateBreadcrumbs() {
  CardLevelBreadcrumbs breadcrumbs = LoadBreadcrumbs();
  bool anyUnseen = false;
  for (const auto& [id, copy] : _playerCards) {
    const bool isReady = copy.Level > 0 && copy.Level < _cardLevels.size() &&
                         copy.Bytes >= _cardLevels[copy.Level].BytesRequired;
    if (!isReady) {
      // Also at its last level: the shop may have brought it there before he has looked at it.
      breadcrumbs.MarkSeen(id);
      continue;
    }
    breadcrumbs.SetUnseen(id, copy.Level);
    anyUnseen |= breadcrumbs.IsUnseen(id);
  }
  SaveBreadcrumbs(breadcrumbs);
  if (anyUnseen) DispatchEvent(NewContentUpdatedEvent{eNewContentType::CardLevel});
}

bool CardDatabaseService::CardLevelUnseen(uint32_t cardId) const {
  return LoadBreadcrumbs().IsUnseen(cardId);
}

void CardDatabaseService::SetCardLevelSeen(uint32_t cardId) {
  CardLevelBreadcrumbs breadcrumbs = LoadBreadcrumbs();
  breadcrumbs.MarkSeen(cardId);
  SaveBreadcrumbs(breadcrumbs);
}

int CardDatabaseService::GetCardCountWithBreadcrumbs() const {
  return LoadBreadcrumbs().UnseenCount();
}

std::vector<uint32_t> CardDatabaseService::GetCardIdsWithBreadcrumbs() const {
  return LoadBreadcrumbs().GetUnseen();
}

void CardDatabaseService::TellRisenClass(const ClassLevels& before, const ClassLevels& now) {
  for (const auto& [cardClass, levelBefore] : before) {
    const auto level = now.find(cardClass);
    if (level == now.end() || level->second <= levelBefore) continue;
    DispatchEvent(CardClassLeveled{cardClass, levelBefore, level->second});
    return;  // one class at a time
  }
}
