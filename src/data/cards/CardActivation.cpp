// Activating cards and levelling them up.

#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardBytesPurchased.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/missions/MissionsService.h"
#include "data/player/PlayerInfoService.h"
#include "data/player/PlayerProfileCustomizationService.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "data/shop/PurchaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"

// Success and failure take different ways: an accepted answer is handled in
// `OnActivateCardResponse`, while `OnFailure` here sorts the remaining endings. Unheard goes on as
// an activation, refused gets an explanation and the error event, and the rest get the error event
// alone.
Asked<ActivateCardResponse> CardDatabaseService::PurchaseCard(uint32_t cardId, Currency currency) {
  return Ask<ActivateCardResponse>(
      *this, ActivateCardRequest{.CardTemplateId = cardId, .CurrencyType = EnumName(currency)},
      {.Pays = [this, cardId] { return IsCardPurchased(cardId); },
       .Subject = fmt::format("card {}", cardId),
       .IsMine =
           [cardId](const auto& answer) { return IsAbout(answer.PlayerCardData.CardId, cardId); },
       .IsRefusal =
           [](const auto& answer) {
             // An answer without an error text but with card 0 is a refusal as well, because
             // `ReceiveActivation` would drop such a card and nobody would be told anything.
             return !answer.Error.empty() || answer.PlayerCardData.CardId == 0;
           },
       .OnFailure =
           [this, cardId, currency](const auto& reply) {
             // There is no answer to take the card from, so the copy held here stands in for it
             // and the usual announcements follow. If there is no copy, the default one has id 0
             // and `ReceiveActivation` returns at once.
             if (reply.How == Ending::Unheard) return ReceiveActivation(GetPlayerCardData(cardId));
             if (reply.How == Ending::Refused) {
               RefreshAfterActivation();  // he may have it already
               GetService<PurchaseService>()->ExplainRefusal(
                   currency,
                   [this, cardId] {
                     // Works out the price when it is called, not when the request is made. A card
                     // that is owned by then costs 0; otherwise it is the catalogue's activation
                     // cost.
                     return IsCardPurchased(cardId) ? 0 : GetRecord(int32_t(cardId)).ActivationCost;
                   },
                   {"Card Purchase Error", "An error occurred during the purchase."});
             }
             HandlePurchaseCardError(cardId);
           }});
}

// With an error set, the player's cards stay as they are. `CardPurchasedError` doesn't come from
// here but from the failure handler in `PurchaseCard`.
void CardDatabaseService::OnActivateCardResponse(const ActivateCardResponse& response) {
  if (!response.Error.empty()) return LogError("{}", response.Error);
  ReceiveActivation(response.PlayerCardData);
}

void CardDatabaseService::ReceiveActivation(const PlayerCardData& card) {
  // Without a catalogue, as after `Unload`, the card is dropped, so a late answer can't put an
  // entry into the emptied `_playerCards`.
  if (card.CardId == 0 || !_cards) return;
  RefreshAfterActivation();
  _playerCards[card.CardId] = card;
  // The device's time serves until the next `PlayerCardListResponse` replaces the whole map. If
  // the map isn't there yet it must not be created here: `IsLoaded` would become true without the
  // server's dates.
  if (_purchasedDateTimes) (*_purchasedDateTimes)[card.CardId] = DateTime::UtcNow();
  ExecuteLoad();
  // Sent after the card has been stored, so that whoever handles it and asks `GetPlayerCardData`
  // gets the activated copy.
  DispatchEvent(CardPurchased{.CardId = card.CardId});
  AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::CardUnlocked,
                                          {{"card_id", int32_t(card.CardId)}});
  CountActivatedCards();
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
  GetService<AudioManagerService>()->PlaySfxUI("Card Activate");
}

void CardDatabaseService::RefreshAfterActivation() const {
  ReadAgain<CardDatabaseService, CurrencyService, MissionsService, ProfessionalDatabaseService,
            MilestoneService>(*this);
  GetService<ShopDatabaseService>()->RequestCardShop();  // it may have been the last of a pack
}

// The count is part of the event's name, not a parameter: with 12 activated cards the name is
// `CardsOwned` followed by 12. Entries that aren't activated don't count. Call it after the new
// card has been stored, or the number is one too low.
void CardDatabaseService::CountActivatedCards() {
  const auto owned =
      std::ranges::count_if(_playerCards, [](const auto& each) { return each.second.Activated; });
  AnalyticsWrapper::PublishAnalyticsEvent(*this,
                                          AnalyticsWrapper::CardsOwned + std::to_string(owned));
}

void CardDatabaseService::HandlePurchaseCardError(uint32_t cardId) {
  LogError("Failed to send purchase card request.");
  DispatchEvent(CardPurchasedError{cardId});
}

Asked<IncrementCardLevelResponse> CardDatabaseService::LevelUpCard(uint32_t cardId) {
  // Success alone isn't enough: with card 0 `ReceiveLevelUp` would do nothing, so that answer is
  // treated as a refusal.
  const auto isRefusal = [](const IncrementCardLevelResponse& answer) {
    return answer.Result.Result != OperationResultType::OperationResultSuccess ||
           answer.PlayerCardData.CardId == 0;
  };
  return Ask<IncrementCardLevelResponse>(
      *this, IncrementCardLevelRequest{.CardTemplateId = cardId},
      {.Pays = [this, cardId] { return GetPlayerCardData(cardId).Level; },
       .IsMine =
           [cardId](const auto& answer) { return IsAbout(answer.PlayerCardData.CardId, cardId); },
       .IsRefusal = isRefusal,
       .OnFailure =
           [this, cardId, level = GetPlayerCardData(cardId).Level](const auto& reply) {
             // As with activation, the copy held here replaces the missing answer, and a card
             // without a copy is ignored through its id 0.
             if (reply.How == Ending::Unheard) return ReceiveLevelUp(GetPlayerCardData(cardId));
             // Comes before the check for a refusal, so the cards and the currency are read again
             // after other failures too.
             HandleLevelUpCardError();
             if (reply.How != Ending::Refused) return;
             GetService<PurchaseService>()->ExplainRefusal(
                 Currency::Tavo,
                 [=, this] {
                   // `level` was captured when the request was made, so a higher one now means
                   // that the card has risen since, and there is nothing left to pay. Otherwise
                   // the price is that of the next level: a card that was at 3 takes
                   // `JuiceRequired` from the record of level 4.
                   const bool hasRisen = GetPlayerCardData(cardId).Level > level;
                   return hasRisen ? 0 : GetCardLevel(int64_t(level) + 1).JuiceRequired;
                 },
                 {"Card Level Error", "An error occurred while trying to level this card."});
           }});
}

void CardDatabaseService::OnCardLevelResponse(const IncrementCardLevelResponse& response) {
  if (response.Result.Result != OperationResultType::OperationResultSuccess) {
    return LogError("{}", response.Result.Error);
  }
  // Cosmetics are marked as owned before `ReceiveLevelUp` sends `CardLeveled`, so that whoever
  // shows the level-up already finds them. Claims of other types are passed over here.
  for (const RewardClaim& claim : response.RewardClaims) {
    const Reward& given = claim.RewardResult;
    if (given.Type == RewardType::CardLevelCardCosmetic)
      GetService<CosmeticDatabaseService>()->Own(given.Data.FirstId());
  }
  ReceiveLevelUp(response.PlayerCardData);
}

void CardDatabaseService::ReceiveLevelUp(const PlayerCardData& card) {
  if (card.CardId == 0 || !_cards) return;
  // Replaces the whole entry, so level, bytes and unlocks change together. The markers aren't
  // worked out again here; that happens in `UpdateMarkers` with the next catalogue answer.
  _playerCards[card.CardId] = card;
  ExecuteLoad();
  DispatchEvent(CardLeveled{.CardId = card.CardId,
                            .Level = card.Level,
                            .NewBytes = card.Bytes,
                            .CardUnlocks = card.Unlocks});
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
  ReadAgain<PlayerProfileCustomizationService, CardDatabaseService, CurrencyService>(*this);
  GetService<ShopDatabaseService>()->RefreshCardLevelShop();
  ReadAgain<MissionsService, CosmeticDatabaseService, ProfessionalDatabaseService,
            MilestoneService>(*this);
  AnalyticsWrapper::PublishNextCount(*this, AnalyticsWrapper::CardsLeveled,
                                     StateKeys::kCardsLeveled);
}

void CardDatabaseService::HandleLevelUpCardError() {
  LogError("Failed to send level card request.");
  ReadAgain<CardDatabaseService, CurrencyService>(*this);  // it may have risen
}

// Sends the event and plays the sound but leaves `_playerCards` alone, so `GetPlayerCardData`
// still gives the old level. The event's bytes are 0 and its unlocks are the default ones.
void CardDatabaseService::SimulateCardLevelUp(uint32_t cardId, uint32_t newLevel) {
  DispatchEvent(CardLeveled{.CardId = cardId, .Level = newLevel});
  GetService<AudioManagerService>()->PlaySfxUI("Card Level Up");
}

void TellCardBytes(const Component& teller, int32_t cardId, int32_t more) {
  if (cardId <= 0) return;
  const auto id = uint32_t(cardId);
  // The event carries a total, not an increase, so the bytes held are added first: 30 held and 5
  // more are sent as 35. A card that the player has no copy of counts from 0.
  const uint32_t held = teller.GetService<CardDatabaseService>()->GetPlayerCardData(id).Bytes;
  teller.DispatchEvent(CardBytesUpdated{.CardId = id, .TotalBytes = held + uint32_t(more)});
}

// Stores nothing itself. It turns the amount into a total, 40 held and 10 bought giving 50, and
// leaves the storing to `OnCardBytesUpdated`, which handles the totals of other senders as well. A
// card without a copy is ignored.
void CardDatabaseService::OnCardBytesPurchased(const CardBytesPurchased& event) {
  const PlayerCardData* copy = FindPlayerCard(event.CardId);
  if (copy) DispatchEvent(CardBytesUpdated{event.CardId, copy->Bytes + event.Amount});
}

// Sets the total instead of adding to it, so hearing the same event twice changes nothing. No
// entry is made for a card that isn't there, since bytes alone don't say whether it is discovered
// or activated.
void CardDatabaseService::OnCardBytesUpdated(const CardBytesUpdated& event) {
  const auto copy = _playerCards.find(event.CardId);
  if (copy == _playerCards.end()) return;
  copy->second.Bytes = event.TotalBytes;
  ExecuteLoad();
}
