#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string_view>
#include <unordered_map>

#include "core/ComparableList.h"
#include "data/DatabaseService.h"
#include "data/cards/CardLevelBreadcrumbs.h"
#include "data/filters/CardCollection.h"
#include "data/filters/CardGroupingControl.h"
#include "net/Ask.h"
#include "protocol/collection/CardCommands.h"
#include "protocol/shop/Currency.h"

struct CardBytesPurchased;
struct CardBytesUpdated;

/// Puts card classes in the order in which players see them.
struct CardClassComparer {
  bool operator()(CardClass a, CardClass b) const {
    return CardGroupingControl::DesignedCardClassFunction(int32_t(a)) <
           CardGroupingControl::DesignedCardClassFunction(int32_t(b));
  }
};

/// All cards of the game, which of them the player has, and how far they have got. Through it the
/// player activates cards and levels them up:
///
///     auto* cards = GetService<CardDatabaseService>();
///     cards->LevelUpCard(id);  // then `CardLeveled`, or a pop-up that says that it failed
///
/// It keeps a marker on each card that has become ready for its next level, and says when the
/// level of a class has risen.
///
/// A card that isn't there is the default record, with id 0. References are good until the next
/// `PlayerCardsUpated`: keep ids.
class CardDatabaseService : public DatabaseService, public CardCollection {
 public:
  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override;
  bool IsLoaded() const override { return _cards && _purchasedDateTimes; }
  void Unload() override;

  // Take effect with the next request. On the production server nobody sees inactive cards.
  bool IncludeInactive() const;
  void SetIncludeInactive(bool include) { _includeInactive = include; }
  bool IncludeNonDiscovered = false;

  // The catalogue.

  const std::vector<CardDbRecord>& Cards() const;
  const CardDbRecord& GetRecord(int32_t id) const;
  const CardDbRecord& GetRecord(std::string_view name) const;
  /// Null when the catalogue doesn't have it.
  const CardDbRecord* TryGetRecord(uint32_t id) const;
  /// In the catalogue's order, each once.
  CardList GetRecords(std::span<const int32_t> ids) const;
  /// The ids that are in the catalogue.
  std::vector<int32_t> FilterActive(std::span<const int32_t> cardIds) const;
  /// All that there have been since the game started.
  const std::set<CardClass, CardClassComparer>& AvailableClasses() const {
    return _availableClasses;
  }
  // Sorted by name.
  const std::vector<ComparableList<CardAbilities>>& Keywords() const { return _keywords; }
  const std::vector<ComparableList<AbilityTrigger>>& Triggers() const { return _triggers; }

  // Levels.

  const std::vector<CardLevelData>& CardLevels() const { return _cardLevels; }
  const std::vector<CardLevelData>& GetCardLevels() const override { return _cardLevels; }
  /// The default one when there is no such level.
  const CardLevelData& GetCardLevel(int64_t level) const;
  /// The player's level in a class.
  uint32_t GetCardClassLevel(CardClass cardClass) const;
  const std::map<uint32_t, MilestoneQuotas>& Quotas() const { return _quotas; }
  /// The research points that it takes to discover a card.
  uint32_t GetResearchRequirement(int32_t cardId) const;

  // What the player has.

  const std::map<uint32_t, PlayerCardData>& PlayerCards() const { return _playerCards; }
  CardList ActivatedCards() const;
  /// The default one when the player has none.
  PlayerCardData GetPlayerCardData(uint32_t inCardTemplateId) const;
  const PlayerCardData* FindPlayerCard(uint32_t inCardTemplateId) const override;
  bool IsCardDiscovered(uint32_t inCardTemplateId) const override;
  bool IsCardPurchased(uint32_t inCardTemplateId) const override;
  DateTime GetPurchasedDateTime(uint32_t inCardTemplateId) const override;

  // What the player does.

  /// Activates a card. Then comes `CardPurchased`, or `CardPurchasedError` with a pop-up.
  Asked<ActivateCardResponse> PurchaseCard(uint32_t cardId, Currency currency);
  Asked<IncrementCardLevelResponse> LevelUpCard(uint32_t cardId);
  /// The player has bought this card its level, here or in the shop: announces it, and has all that
  /// it changes read again. If the answer got lost, the next session's data bring the card.
  void ReceiveLevelUp(const PlayerCardData& card);
  /// Shows a level-up that hasn't happened, for the tutorial.
  void SimulateCardLevelUp(uint32_t cardId, uint32_t newLevel);

  // The markers of cards that are ready for their next level.

  bool CardLevelUnseen(uint32_t cardId) const;
  void SetCardLevelSeen(uint32_t cardId);
  int GetCardCountWithBreadcrumbs() const;
  std::vector<uint32_t> GetCardIdsWithBreadcrumbs() const;

 private:
  using ClassLevels = std::map<CardClass, uint32_t>;

  void OnCardDbResponse(const GetClientCardsResponse& response);
  void OnPlayerCardListResponse(const PlayerCardListResponse& response);
  void OnActivateCardResponse(const ActivateCardResponse& response);
  void OnCardLevelResponse(const IncrementCardLevelResponse& response);
  void OnCardBytesPurchased(const CardBytesPurchased& event);
  /// Missions send it, too.
  void OnCardBytesUpdated(const CardBytesUpdated& event);

  void ReceiveActivation(const PlayerCardData& card);
  void RefreshAfterActivation() const;
  void HandlePurchaseCardError(uint32_t cardId);
  void HandleLevelUpCardError();
  void CountActivatedCards();

  void LoadBreadcrumbs();
  void SaveBreadcrumbs();
  void UpdateMarkers();

  void TellRisenClass(const ClassLevels& before, const ClassLevels& now);

  std::optional<std::vector<CardDbRecord>> _cards;  // none until the server has sent them
  std::unordered_map<uint32_t, size_t> _places;     // of ids among them
  std::vector<ComparableList<CardAbilities>> _keywords;
  std::vector<ComparableList<AbilityTrigger>> _triggers;
  std::vector<CardLevelData> _cardLevels;
  std::optional<ClassLevels> _cardClassLevels;
  std::optional<std::map<uint32_t, DateTime>> _purchasedDateTimes;
  std::map<uint32_t, PlayerCardData> _playerCards;
  std::map<uint32_t, MilestoneQuotas> _quotas;
  CardLevelBreadcrumbs _breadcrumbs;  // as the device keeps them for the next start
  std::set<CardClass, CardClassComparer> _availableClasses;
  bool _includeInactive = false;
};
