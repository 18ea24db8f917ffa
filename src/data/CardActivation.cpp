// Activating cards and levelling them up.

#include "core/AnalyticsWrapper.h"
#include "core/AudioManagerService.h"
#include "core/StateKeys.h"
#include "data/CardBytesPurchased.h"
#include "data/CardDatabaseService.h"
#include "data/CardEvents.h"
#include "data/CosmeticDatabaseService.h"
#include "data/PlayerInfoService.h"
#include "data/RefreshServices.h"
#include "data/ShowPopup.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "net/RPCService.h"
#include "shop/ShopDatabaseService.h"

namespace {
bool IsError(const OperationResult& result) {
  return result.Result != OperationResultType::OperationResultSuccess;
}
}  // namespace

void CardDatabaseService::PurchaseCard(uint32_t cardId, Currency currency) {
  // A Begin that succeeds needs an End on each way out: success ends it in OnActivateCardResponse;
  // refusal, failed sending and a missing answer end it in HandlePurchaseCardError.
  if (!_activating.Begin(cardId)) return;
  GetService<RPCService>()->Request<ActivateCardRequest, ActivateCardResponse>(
      {.CardTemplateId = cardId, .CurrencyType = EnumName(currency)},
      [this, cardId](const ActivateCardResponse& answer) {
        // Only the server's "I can't" has nothing in it. The listener takes all others.
        if (answer.Error.empty() && answer.PlayerCardData.CardId == 0) {
          HandlePurchaseCardError(cardId, "The server refused the purchase card request.");
        }
      },
      this,
      [cardId](const ActivateCardResponse& answer) {
        // An answer without a card id can't be told apart by card, so it is accepted as this
        // request's. With a request for card 7, answers with 7 or 0 match and one with 9 doesn't.
        const uint32_t answered = answer.PlayerCardData.CardId;
        return answered == cardId || answered == 0;
      },
      [this, cardId] { HandlePurchaseCardError(cardId, "Failed to send purchase card request."); },
      [this, cardId] {
        // It may have been activated all the same.
        RefreshServices(*this, {"CardDatabaseService", "CurrencyService"});
        HandlePurchaseCardError(cardId, "No answer to the purchase card request.");
      });
}

// Takes the answers that carry a card or an error; the empty refusal is left to the callback in
// PurchaseCard, which still knows the card it asked for. On success the card is stored before
// CardPurchased goes out and before the count, so that both listeners and CountActivatedCards work
// with the new data.
void CardDatabaseService::OnActivateCardResponse(const ActivateCardResponse& response) {
  uint32_t cardId = response.PlayerCardData.CardId;
  // It may also be for a player who has gone.
  if ((cardId == 0 && response.Error.empty()) || !_cards) return;
  // Comes before the error check, so that a failed purchase also brings cards and currency up to
  // date.
  RefreshServices(*this, {"CardDatabaseService", "CurrencyService", "MissionsService",
                          "ProfessionalDatabaseService"});
  if (!response.Error.empty()) {
    // The error names no card, so it is put down to the request that Oldest gives;
    // HandlePurchaseCardError needs an id to end.
    if (cardId == 0) cardId = _activating.Oldest();
    return HandlePurchaseCardError(cardId, response.Error);
  }
  // The result isn't checked: an answer that comes after the request was given up as unanswered
  // still puts the card in place.
  _activating.End(cardId);
  _playerCards[cardId] = response.PlayerCardData;
  if (_purchasedDateTimes) (*_purchasedDateTimes)[cardId] = DateTime::UtcNow();
  DispatchEvent(CardPurchased{.CardId = cardId});
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "card_unlocked", {{"card_id", int64_t(cardId)}});
  CountActivatedCards();
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
  GetService<AudioManagerService>()->PlaySfxUI("Card Activate");
}

void CardDatabaseService::CountActivatedCards() {
  // The map can hold cards that aren't activated, so its size won't do. With 12 activated ones the
  // event is named "cards_owned_12".
  const auto owned =
      std::ranges::count_if(_playerCards, [](const auto& each) { return each.second.Activated; });
  AnalyticsWrapper::PublishAnalyticsEvent(*this, fmt::format("cards_owned_{}", owned));
}

void CardDatabaseService::HandlePurchaseCardError(uint32_t cardId, std::string_view why) {
  // Whichever failure ends the request first reports it. A later one for the same request finds
  // nothing to end, so the player doesn't get a second popup.
  if (!_activating.End(cardId)) return;
  LogError("{}", why);
  DispatchEvent(CardPurchasedError{cardId});
  ShowPopup(*this, "Card Purchase Error",
            {.BodyText = "An error occured during the purchase.",
             .ButtonTexts = {"OK"},
             .ColorScheme = PopupData::ColorSchemeOptions::Warning});
}

void CardDatabaseService::LevelUpCard(uint32_t cardId) {
  // Follows the same course as PurchaseCard but is tracked in _levelling, so activating and
  // levelling don't end each other's requests.
  if (!_levelling.Begin(cardId)) return;
  GetService<RPCService>()->Request<IncrementCardLevelRequest, IncrementCardLevelResponse>(
      {.CardTemplateId = cardId},
      [this, cardId](const IncrementCardLevelResponse& answer) {
        // Here a refusal is an answer that reports success but brings no card. Reported errors are
        // left to OnCardLevelResponse, which has the server's text for them.
        if (!IsError(answer.Result) && answer.PlayerCardData.CardId == 0) {
          HandleLevelUpCardError(cardId, "The server refused the level card request.");
        }
      },
      this,
      [cardId](const IncrementCardLevelResponse& answer) {
        const uint32_t answered = answer.PlayerCardData.CardId;
        return answered == cardId || answered == 0;
      },
      [this, cardId] { HandleLevelUpCardError(cardId, "Failed to send level card request."); },
      [this, cardId] {
        // The level may have gone up although no answer came, so cards and currency are refreshed
        // before the failure is shown.
        RefreshServices(*this, {"CardDatabaseService", "CurrencyService"});
        HandleLevelUpCardError(cardId, "No answer to the level card request.");
      });
}

void CardDatabaseService::OnCardLevelResponse(const IncrementCardLevelResponse& response) {
  const PlayerCardData& card = response.PlayerCardData;
  if (IsError(response.Result)) {
    const uint32_t cardId = card.CardId != 0 ? card.CardId : _levelling.Oldest();
    return HandleLevelUpCardError(cardId, response.Result.Error);
  }
  // The callback in LevelUpCard deals with a success without a card, and without _cards there is
  // no collection to update.
  if (card.CardId == 0 || !_cards) return;
  _levelling.End(card.CardId);
  // Stored before the rewards and the event, so that a listener of CardLeveled who looks the card
  // up finds its new level and bytes.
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
  // Claims of other types are passed over. A theme calls for a refresh of its service, while a
  // cosmetic's ids come with the claim and are added directly.
  for (const RewardClaim& claim : claims) {
    const Reward& granted = claim.RewardResult;
    if (granted.Type == "CardLevelProfileTheme") {
      RefreshServices(*this, {"PlayerProfileCustomizationService"});
    } else if (granted.Type == "CardLevelCardCosmetic") {
      GetService<CosmeticDatabaseService>()->Cosmetics().AddNewCosmetics(*this, granted.Data.Ids);
    }
  }
}

void CardDatabaseService::HandleLevelUpCardError(uint32_t cardId, std::string_view why) {
  // Guards against a second report as in HandlePurchaseCardError, but dispatches no event: the
  // popup and the log are the notice.
  if (!_levelling.End(cardId)) return;
  LogError("{}", why);
  ShowPopup(*this, "Card Level Error",
            {.BodyText = "An error occured while trying to level this card.",
             .ButtonTexts = {"OK"},
             .ColorScheme = PopupData::ColorSchemeOptions::Warning});
}

void CardDatabaseService::SimulateCardLevelUp(uint32_t cardId, uint32_t newLevel) {
  // Sends the event alone, without a request: the card in _playerCards keeps its level, and the
  // event's bytes and unlocks keep their defaults.
  DispatchEvent(CardLeveled{.CardId = cardId, .Level = newLevel});
  GetService<AudioManagerService>()->PlaySfxUI("Card Level Up");
}

void CardDatabaseService::OnCardBytesPurchased(const CardBytesPurchased& event) {
  const auto copy = _playerCards.find(event.CardId);
  // Bytes for a card without an entry are ignored; no entry is made for it.
  if (copy == _playerCards.end()) return;
  copy->second.Bytes += event.Amount;
  // Announces the new total, not the gain: 40 bytes and an Amount of 10 give 50.
  DispatchEvent(CardBytesUpdated{event.CardId, copy->second.Bytes});
}
