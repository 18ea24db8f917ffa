/*
 * Holds the server's last usable answer about the pros as a whole and looks everything up in it by
 * linear search or by pro id. Claimed rewards are settled in that same copy, and listeners then
 * get the event that a new answer would send. Until the first answer the lookups give empty lists
 * or an empty record, while the questions about discovery and purchase are answered with yes.
 */
#include "data/pros/ProfessionalDatabaseService.h"

#include "data/cards/CardDatabaseService.h"
#include "data/rewards/RewardService.h"
#include "engine/Log.h"

REGISTER_DATABASE_SERVICE(ProfessionalDatabaseService);

namespace {
CardList LegendaryFirst(const std::vector<int32_t>& ids, const Component& context) {
  const auto* cards = context.GetService<CardDatabaseService>();
  CardList records;
  // The list points to the card service's own records and copies none.
  for (int32_t id : ids) records.push_back(&cards->GetRecord(id));
  // Stable, so the order within both groups remains: common A, legendary B, common C, legendary D
  // becomes B, D, A, C.
  std::ranges::stable_partition(records, &CardDbRecord::is_legendary);
  return records;
}

template <class List, class T>
bool Contains(const List& list, const T& value) {
  return std::ranges::find(list, value) != list.end();
}

/// The first one, or the record that stands for none.
template <class Test>
const ProfessionalDbRecord& First(const std::vector<ProfessionalDbRecord>& pros, Test test) {
  static const ProfessionalDbRecord none;
  const auto found = std::ranges::find_if(pros, test);
  return found != pros.end() ? *found : none;
}

bool Grants(const Reward& reward, int32_t cardId) {
  // The type is compared as well, because an id in another kind of reward needn't be a card's.
  return reward.Type == RewardType::Card && reward.Data.FirstId() == cardId;
}
}  // namespace

void ProfessionalDatabaseService::Initialize() {
  Listen(&ProfessionalDatabaseService::OnPros);
  Listen(&ProfessionalDatabaseService::OnRewardsClaimed);
}

void ProfessionalDatabaseService::OnPros(const GetProfessionalDatabaseResponse& response) {
  if (!response.Error.empty()) LogError("{}", response.Error);
  // An answer without pros doesn't replace those that are known.
  if (!response.ProfessionalDb.professionals) return;
  // An answer with an error and pros is logged and still taken. It replaces levels, discoveries
  // and purchases together with the pros.
  _pros = response;
  ExecuteLoad(ProsReceived{});
}

void ProfessionalDatabaseService::OnRewardsClaimed(const RewardsClaimed& event) {
  if (!_pros) return;
  bool isConcerned = false;
  for (auto& [id, levels] : _pros->ProfessionalLevels) {
    for (ProfessionalLevel& level : levels) {
      // `|=` calls `Settle` for every entry. With `||` the first hit would keep the later ones
      // from being settled.
      for (RewardEntry& entry : level.RewardEntries) isConcerned |= event.Settle(entry);
    }
  }
  // Claims that touch no pro's level cause no event.
  if (isConcerned) ExecuteLoad(ProsReceived{});
}

void ProfessionalDatabaseService::Unload() {
  _pros.reset();
  DatabaseService::Unload();
}

const GetProfessionalDatabaseResponse& ProfessionalDatabaseService::Known() const {
  static const GetProfessionalDatabaseResponse nothing;
  return _pros ? *_pros : nothing;
}

const std::vector<ProfessionalDbRecord>& ProfessionalDatabaseService::Professionals() const {
  static const std::vector<ProfessionalDbRecord> none;
  // The list can be dereferenced because `OnPros` stores no answer without one.
  return IsLoaded() ? *_pros->ProfessionalDb.professionals : none;
}

const ProfessionalDbRecord& ProfessionalDatabaseService::GetRecord(int32_t proId) const {
  return First(Professionals(), [&](const auto& pro) { return pro.id == proId; });
}

bool ProfessionalDatabaseService::HasRecord(int32_t proId) const {
  return std::ranges::find(Professionals(), proId, &ProfessionalDbRecord::id) !=
         Professionals().end();
}

// Keeps the order of the ids and any duplicates. Before the pros are loaded, nothing passes.
std::vector<int32_t> ProfessionalDatabaseService::FilterActive(
    std::span<const int32_t> proIds) const {
  std::vector<int32_t> known;
  std::ranges::copy_if(proIds, std::back_inserter(known),
                       [this](int32_t id) { return HasRecord(id); });
  return known;
}

const ProfessionalDbRecord& ProfessionalDatabaseService::GetOwningPro(
    int32_t superpowerCardId) const {
  return First(Professionals(), [&](const auto& pro) {
    return Contains(pro.superpower_card_templates, superpowerCardId);
  });
}

const ProfessionalDbRecord& ProfessionalDatabaseService::GetProForClass(CardClass cardClass) const {
  return First(Professionals(), [&](const auto& pro) { return pro.CardClass == cardClass; });
}

bool ProfessionalDatabaseService::IsDiscovered(int32_t proId) const {
  // Without an answer nobody can tell, and the pro counts as discovered.
  return !_pros || Contains(_pros->Discovered, proId);
}

bool ProfessionalDatabaseService::IsPurchased(int32_t proId) const {
  return !_pros || Contains(_pros->Purchased, proId);
}

const std::vector<ProfessionalLevel>& ProfessionalDatabaseService::GetLevels(int32_t proId) const {
  static const std::vector<ProfessionalLevel> none;
  const auto found = ProfessionalLevels().find(proId);
  return found != ProfessionalLevels().end() ? found->second : none;
}

// Finds the card's pro first, then the first of his levels that grants it: if that one requires
// class level 5, the result is 5. It is 0 when no level does.
uint32_t ProfessionalDatabaseService::GetSuperPowerUnlockLevel(int32_t superpowerCardId) const {
  for (const ProfessionalLevel& level : GetLevels(GetOwningPro(superpowerCardId).id)) {
    if (std::ranges::any_of(level.Rewards, [&](const Reward& reward) {
          return Grants(reward, superpowerCardId);
        })) {
      return level.ClassLevelRequired;
    }
  }
  return 0;
}

// Without an id the entries of all pros are counted. Of three entries, one claimed, one granted
// but unclaimed and one not granted, only the second counts.
int ProfessionalDatabaseService::GetUnclaimedLevelRewardsCount(std::optional<int32_t> proId) const {
  int count = 0;
  for (const auto& [id, levels] : ProfessionalLevels()) {
    if (proId && id != *proId) continue;
    for (const ProfessionalLevel& level : levels) {
      count += int(std::ranges::count_if(level.RewardEntries, [](const RewardEntry& entry) {
        return entry.Granted() && !entry.Claimed;
      }));
    }
  }
  return count;
}

CardList ProfessionalDatabaseService::GetSortedSuperpowers(const ProfessionalDbRecord& pro) const {
  return LegendaryFirst(pro.superpower_card_templates, *this);
}

CardList ProfessionalDatabaseService::GetDefaultSuperpowers(const ProfessionalDbRecord& pro) const {
  return LegendaryFirst(pro.DefaultSuperpowers, *this);
}
