/*
 * Holds the card catalogue and the player's cards as the server sends them, and answers lookups in
 * them. Two answers fill it, in either order: one replaces the catalogue, the levels and the
 * player's cards, the other brings the purchase dates. It counts as loaded when both have come.
 * Lookups by id go through `_places`, which holds positions in `_cards`, so the two must change
 * together. A lookup that finds nothing gives null, zero or a default value.
 */
#include "data/cards/CardDatabaseService.h"

#include "core/settings/ServerEnvironment.h"
#include "data/cards/CardBytesPurchased.h"
#include "data/cards/CardEvents.h"
#include "engine/Log.h"

REGISTER_DATABASE_SERVICE(CardDatabaseService);

namespace {
// `values` is a pointer to the filter's member that holds the value. The sort is stable, so groups
// with the same name keep the server's order.
template <class Groups, class Filters, class Values>
void SetGroups(Groups& groups, const Filters& filters, Values values) {
  groups.clear();
  for (const auto& each : filters) groups.push_back({each.*values, each.Name});
  std::ranges::stable_sort(groups, {}, [](const auto& group) { return group.Name; });
}

// The pointer leads into the map itself: it is good until the entry is erased or the map is
// replaced, and the map must not be a temporary.
template <class Map>
auto ValueOf(const Map& map, const typename Map::key_type& key) {
  const auto found = map.find(key);
  return found != map.end() ? &found->second : nullptr;
}
}  // namespace

void CardDatabaseService::Initialize() {
  Listen(&CardDatabaseService::OnCardDbResponse);
  Listen(&CardDatabaseService::OnPlayerCardListResponse);
  Listen(&CardDatabaseService::OnActivateCardResponse);
  Listen(&CardDatabaseService::OnCardLevelResponse);
  Listen(&CardDatabaseService::OnCardBytesPurchased);
  Listen(&CardDatabaseService::OnCardBytesUpdated);
}

std::vector<AnyCommand> CardDatabaseService::GetStartupCommands() {
  return {GetClientCardsRequest{.IncludeInactiveCards = IncludeInactive(),
                                .IncludeNonDiscoveredCards = IncludeNonDiscovered},
          PlayerCardListRequest{}};
}

void CardDatabaseService::Unload() {
  StopTasks();
  _cards.reset();
  _places.clear();
  // Without this, the first catalogue of the next session would be compared with the levels of the
  // last one and could announce a rise that didn't happen.
  _cardClassLevels.reset();
  _purchasedDateTimes.reset();
  _playerCards.clear();
  DatabaseService::Unload();
}

bool CardDatabaseService::IncludeInactive() const {
  return _includeInactive && !ServerEnvironment::IsServerRemoteProd();
}

void CardDatabaseService::OnCardDbResponse(const GetClientCardsResponse& response) {
  if (!response.Error.empty()) return LogError("{}", response.Error);
  // An answer without cards changes nothing, and what was there stays in use.
  if (!response.Cards) return;

  _cards.emplace();
  _places.clear();
  for (const CardDbRecord& card : *response.Cards) {
    // The next free position is offered as the place. When an id comes again, the later record
    // overwrites the earlier one where it stands: ids 7, 9, 7 give two records, with the last one
    // at position 0.
    const auto [place, isNew] =
        _places.try_emplace(uint32_t(card.card_template_id), _cards->size());
    if (isNew) {
      _cards->push_back(card);
    } else {
      (*_cards)[place->second] = card;
    }
    _availableClasses.insert(card.card_class);
  }
  _cardLevels = response.CardLevels;
  // `UpdateMarkers` uses a card's level as an index into this list, so it has to be in ascending
  // order.
  std::ranges::stable_sort(_cardLevels, {}, &CardLevelData::Level);
  // Has to run before the old levels are overwritten. With the first catalogue there is nothing to
  // compare, so nothing is announced.
  if (_cardClassLevels) TellRisenClass(*_cardClassLevels, response.CardClassLevels);
  _cardClassLevels = response.CardClassLevels;
  _playerCards = response.PlayerCards;
  _quotas = response.Quotas;
  SetGroups(_keywords, response.Keywords, &CardKeywordFilter::Keywords);
  SetGroups(_triggers, response.Triggers, &CardTriggerFilter::Triggers);
  // Reads the catalogue, the card levels and the player's cards, so all three must have been
  // replaced by now.
  UpdateMarkers();

  ExecuteLoad(PlayerCardsUpated{});
}

void CardDatabaseService::OnPlayerCardListResponse(const PlayerCardListResponse& response) {
  // If these dates complete the loading, `IsCardPurchased` and `IsCardDiscovered` have answered
  // false so far, and everyone must look again. If the catalogue is still to come, its own answer
  // announces the cards.
  const bool wasLoaded = IsLoaded();
  _purchasedDateTimes = response.PurchasedDateTimes;
  // Until now every card has been shown as locked.
  if (!wasLoaded && IsLoaded()) return ExecuteLoad(PlayerCardsUpated{});
  ExecuteLoad();
}

const std::vector<CardDbRecord>& CardDatabaseService::Cards() const {
  static const std::vector<CardDbRecord> none;
  return _cards ? *_cards : none;
}

// A place exists only while `_cards` has a value, because both are emptied and filled together;
// hence no check before the dereference.
const CardDbRecord* CardDatabaseService::TryGetRecord(uint32_t id) const {
  const size_t* place = ValueOf(_places, id);
  return place ? &(*_cards)[*place] : nullptr;
}

const CardDbRecord& CardDatabaseService::GetRecord(int32_t id) const {
  static const CardDbRecord none;
  const CardDbRecord* found = TryGetRecord(uint32_t(id));
  return found ? *found : none;
}

const CardDbRecord& CardDatabaseService::GetRecord(std::string_view name) const {
  const auto found = std::ranges::find(Cards(), name, &CardDbRecord::name);
  return found != Cards().end() ? *found : GetRecord(0);
}

// Goes through the catalogue and not through `ids`, which is what gives the order and drops
// repeated and unknown ids.
CardList CardDatabaseService::GetRecords(std::span<const int32_t> ids) const {
  CardList records;
  for (const CardDbRecord& card : Cards()) {
    if (std::ranges::find(ids, card.card_template_id) != ids.end()) records.push_back(&card);
  }
  return records;
}

// Unlike `GetRecords`, this keeps the caller's order and any repeats.
std::vector<int32_t> CardDatabaseService::FilterActive(std::span<const int32_t> cardIds) const {
  std::vector<int32_t> known;
  std::ranges::copy_if(cardIds, std::back_inserter(known),
                       [this](int32_t id) { return TryGetRecord(uint32_t(id)) != nullptr; });
  return known;
}

const CardLevelData& CardDatabaseService::GetCardLevel(int64_t level) const {
  static const CardLevelData none;
  const auto found = std::ranges::find(_cardLevels, level, &CardLevelData::Level);
  return found != _cardLevels.end() ? *found : none;
}

uint32_t CardDatabaseService::GetCardClassLevel(CardClass cardClass) const {
  const uint32_t* level = _cardClassLevels ? ValueOf(*_cardClassLevels, cardClass) : nullptr;
  return level ? *level : 0;
}

uint32_t CardDatabaseService::GetResearchRequirement(int32_t cardId) const {
  const MilestoneQuotas* quota = ValueOf(_quotas, uint32_t(cardId));
  return quota ? quota->ResearchPoints : 0;
}

// Doesn't wait for the purchase dates, so it can list cards for which `IsCardPurchased` still says
// false. Cards that the catalogue lacks are left out.
CardList CardDatabaseService::ActivatedCards() const {
  CardList activated;
  for (const CardDbRecord& card : Cards()) {
    const PlayerCardData* copy = FindPlayerCard(uint32_t(card.card_template_id));
    if (copy && copy->Activated) activated.push_back(&card);
  }
  return activated;
}

const PlayerCardData* CardDatabaseService::FindPlayerCard(uint32_t inCardTemplateId) const {
  return ValueOf(_playerCards, inCardTemplateId);
}

// Returns a copy, which stays good when the player's cards are replaced; the pointer from
// `FindPlayerCard` doesn't.
PlayerCardData CardDatabaseService::GetPlayerCardData(uint32_t inCardTemplateId) const {
  const PlayerCardData* copy = FindPlayerCard(inCardTemplateId);
  return copy ? *copy : PlayerCardData();
}

bool CardDatabaseService::IsCardDiscovered(uint32_t inCardTemplateId) const {
  const PlayerCardData* copy = IsLoaded() ? FindPlayerCard(inCardTemplateId) : nullptr;
  return copy && copy->Researched;
}

bool CardDatabaseService::IsCardPurchased(uint32_t inCardTemplateId) const {
  const PlayerCardData* copy = IsLoaded() ? FindPlayerCard(inCardTemplateId) : nullptr;
  return copy && copy->Activated;
}

DateTime CardDatabaseService::GetPurchasedDateTime(uint32_t inCardTemplateId) const {
  // `IsLoaded` also guarantees that the map of dates is there to be dereferenced.
  const DateTime* date = IsLoaded() ? ValueOf(*_purchasedDateTimes, inCardTemplateId) : nullptr;
  return date ? *date : DateTime::Min();
}
