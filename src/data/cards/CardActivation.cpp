// Activating cards and levelling them up.

#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/StateKeys.h"
#include "data/RefreshServices.h"
#include "data/cards/CardBytesPurchased.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/player/PlayerInfoService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "shop/ShopDatabaseService.h"

void CardDatabaseService::PurchaseCard(uint32_t cardId, Currency currency) {
  _activating.Ask<ActivateCardResponse>(
      *this, cardId,
      ActivateCardRequest{.CardTemplateId = cardId, .CurrencyType = EnumName(currency)},
      [this, cardId] { HandlePurchaseCardError(cardId); },
      [](const ActivateCardResponse& answer) { return answer.PlayerCardData.CardId; });
}

void CardDatabaseService::OnActivateCardResponse(const ActivateCardResponse& response) {
  const uint32_t cardId = response.PlayerCardData.CardId;
  if (!response.Error.empty()) return LogError("{}", response.Error);
  if (cardId == 0 || !_cards) return;
  _activating.End(cardId);
  RefreshAfterActivation();
  _playerCards[cardId] = response.PlayerCardData;
  if (_purchasedDateTimes) (*_purchasedDateTimes)[cardId] = DateTime::UtcNow();
  DispatchEvent(CardPurchased{.CardId = cardId});
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "card_unlocked", {{"card_id", int64_t(cardId)}});
  CountActivatedCards();
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
  GetService<AudioManagerService>()->PlaySfxUI("Card Activate");
}

void CardDatabaseService::RefreshAfterActivation() const {
  RefreshServices(*this, {"CardDatabaseService", "CurrencyService", "MissionsService",
                          "ProfessionalDatabaseService"});
}

void CardDatabaseService::CountActivatedCards() {
  const auto owned =
      std::ranges::count_if(_playerCards, [](const auto& each) { return each.second.Activated; });
  AnalyticsWrapper::PublishAnalyticsEvent(*this, fmt::format("cards_owned_{}", owned));
}

void CardDatabaseService::HandlePurchaseCardError(uint32_t cardId) {
  LogError("Failed to send purchase card request.");
  RefreshAfterActivation();  // it may have been activated all the same
  DispatchEvent(CardPurchasedError{cardId});
  ShowFailure(*this, "Card Purchase Error", "An error occured during the purchase.", "OK");
}

void CardDatabaseService::LevelUpCard(uint32_t cardId) {
  _levelling.Ask<IncrementCardLevelResponse>(
      *this, cardId, IncrementCardLevelRequest{.CardTemplateId = cardId},
      [this] { HandleLevelUpCardError(); },
      [](const IncrementCardLevelResponse& answer) { return answer.PlayerCardData.CardId; });
}

void CardDatabaseService::OnCardLevelResponse(const IncrementCardLevelResponse& response) {
  const PlayerCardData& card = response.PlayerCardData;
  if (response.Result.Result != OperationResultType::OperationResultSuccess) {
    return LogError("{}", response.Result.Error);
  }
  if (card.CardId == 0 || !_cards) return;
  _levelling.End(card.CardId);
  _playerCards[card.CardId] = card;
  GrantLevelRewards(response.RewardClaims);
  DispatchEvent(CardLeveled{.CardId = card.CardId,
                            .Level = card.Level,
                            .NewBytes = card.Bytes,
                            .CardUnlocks = card.Unlocks});
  RefreshServices(*this, {"CardDatabaseService", "CurrencyService"});
  GetService<ShopDatabaseService>()->RefreshCardLevelShop();
  RefreshServices(*this, {"MissionsService", "CosmeticDatabaseService",
                          "ProfessionalDatabaseService", "MilestoneService"});
  AnalyticsWrapper::PublishNextCount(*this, "cards_leveled_", StateKeys::kCardsLeveled);
}

void CardDatabaseService::GrantLevelRewards(const std::vector<RewardClaim>& claims) {
  for (const RewardClaim& claim : claims) {
    const Reward& granted = claim.RewardResult;
    if (granted.Type == "CardLevelProfileTheme") {
      RefreshServices(*this, {"PlayerProfileCustomizationService"});
    } else if (granted.Type == "CardLevelCardCosmetic") {
      GetService<CosmeticDatabaseService>()->Cosmetics().AddNewCosmetics(*this, granted.Data.Ids);
    }
  }
}

void CardDatabaseService::HandleLevelUpCardError() {
  LogError("Failed to send level card request.");
  RefreshServices(*this, {"CardDatabaseService", "CurrencyService"});  // it may have risen
  ShowFailure(*this, "Card Level Error", "An error occured while trying to level this card.", "OK");
}

void CardDatabaseService::SimulateCardLevelUp(uint32_t cardId, uint32_t newLevel) {
  DispatchEvent(CardLeveled{.CardId = cardId, .Level = newLevel});
  GetService<AudioManagerService>()->PlaySfxUI("Card Level Up");
}

void CardDatabaseService::OnCardBytesPurchased(const CardBytesPurchased& event) {
  const auto copy = _playerCards.find(event.CardId);
  if (copy == _playerCards.end()) return;
  copy->second.Bytes += event.Amount;
  DispatchEvent(CardBytesUpdated{event.CardId, copy->second.Bytes});
}
