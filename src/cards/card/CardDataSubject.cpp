/*
 * Keeps what is known of one card as elements, found by their type and partly by a name, and
 * replaces them when something changes. `ParseCardData` fills it, and several methods need the
 * card's element to be there before they are called. Events and services then keep progress, price
 * and missions current, but only while `respondToServerUpdates` is set. A card with a match
 * controller takes no progress from the services.
 */
#include "cards/card/CardDataSubject.h"

#include "cards/card/CardSubjectData.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/currency/CurrencyService.h"
#include "data/filters/Filter.h"
#include "data/missions/MissionsService.h"
#include "data/progression/MilestoneService.h"
#include "engine/reflect/Register.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ProgressElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(CardDataSubject);

namespace {
constexpr Seconds kCostDelay = 0.7;
}  // namespace

void CardDataSubject::Created() {
  // One handler serves all three services, since a change in any of them may alter what is drawn
  // of the progress.
  Follow<CardDatabaseService, CurrencyService, MilestoneService>(*this,
                                                                 &CardDataSubject::ShowProgress);
  Listen(&CardDataSubject::OnPurchaseError);
  Listen(&CardDataSubject::OnMissions);
  // It may have been filled long before it is first switched on.
  ShowProgress();
}

void CardDataSubject::ParseCardData(const CardData& data) {
  DataSubjectExtensions::ParseCardDataToSubject(*this, data, *this);
  // Only an object that also has an `IMatchCard` passes the data on to it.
  if (auto* match = GetObject().Get<IMatchCard>()) match->SetMatchStateValues(data);
}

CardMatchController* CardDataSubject::MatchController() const {
  auto* match = GetObject().Get<IMatchCard>();
  return match ? &match->Controller() : nullptr;
}

int32_t CardDataSubject::CardTemplateId() const {
  const auto card = CardDataElement();
  // 0 stands for no card.
  return card ? card->CardTemplateID() : 0;
}

int32_t CardDataSubject::GetCardId() const {
  // Has no fallback, unlike `GetHealth`: the element must have been set.
  return Need<IntDataElement>("InstanceID").Value();
}

const CardDbRecord& CardDataSubject::GetCardDbRecord() const {
  return Need<::CardDataElement>().CardData().card_db_record;
}

PlayerId CardDataSubject::GetOwner() const {
  return Need<::CardDataElement>().OwnerID();
}

void CardDataSubject::SetOwner(PlayerId newOwner) {
  // Changes a copy and sets it as a whole. The other setters of the card's data work the same way,
  // so the rest of the card stays as it was.
  CardData card = Need<::CardDataElement>().CardData();
  card.owner_id = newOwner;
  Set(::CardDataElement(std::move(card)));
}

CardSlotData CardDataSubject::GetCardSlotData() const {
  return Need<CardSlotDataElement>().CardSlotData();
}
void CardDataSubject::SetCardSlotData(const CardSlotData& cardSlotData) {
  Set(CardSlotDataElement(cardSlotData));
}

int32_t CardDataSubject::GetHealth() const {
  const auto health = Get<IntDataElement>("Health");
  return health ? health->Value() : 0;
}
void CardDataSubject::SetHealth(int32_t health) {
  Set(IntDataElement(health), "Health");
}

bool CardDataSubject::IsWounded() const {
  const auto card = CardDataElement();
  // Down to its last Health from more than that: 1 left of 3 is wounded, 1 of 1 is not.
  return card && GetHealth() == 1 && card->StartingHealth() > 1;
}

int32_t CardDataSubject::GetCoinCost() const {
  return Need<IntDataElement>("Cost").Value();
}

void CardDataSubject::AnimateReduceCost(int32_t coinCost) {
  Run(ReduceCost(coinCost));
}

Task CardDataSubject::ReduceCost(int32_t coinCost) {
  // "Cost" names two elements of different types. The number changes at once, so `GetCoinCost` is
  // right from now on, while the text follows after the delay.
  Set(IntDataElement(coinCost), "Cost");
  co_await Pause(kCostDelay);
  Set(StringDataElement(DataSubjectExtensions::CostText(coinCost)), "Cost");
}

PurchaseState CardDataSubject::SetPurchasedState(const CardDbRecord& record, int32_t originalPrice,
                                                 int32_t discountPrice, Currency currency,
                                                 bool purchasable) {
  // Asked only when the card can't be purchased, as the service isn't needed otherwise.
  const auto owned = [&] {
    return GetService<CardDatabaseService>()->IsCardPurchased(uint32_t(record.card_template_id));
  };
  // Purchasable comes first, even for a card that is owned.
  const PurchaseState state = purchasable ? PurchaseState::Purchasable
                              : owned()   ? PurchaseState::Owned
                                          : PurchaseState::NotPurchasable;
  Set(ProductPriceDataElement({.PurchaseId = record.card_template_id,
                               .State = state,
                               .CurrencyType = currency,
                               .FullPrice = originalPrice,
                               .Discount = discountPrice}));
  return state;
}

void CardDataSubject::UpdatePurchasedState(PurchaseState state) {
  // Prices and currency stay; only the state is replaced. The price must have been set before.
  PurchaseParams price = Need<ProductPriceDataElement>().PurchaseParams();
  price.State = state;
  Set(ProductPriceDataElement(price));
}

void CardDataSubject::SetActivationState(bool activated) {
  Set(BoolDataElement(activated), "Activated");
}
void CardDataSubject::SetTimeRemainingState(int32_t timeRemainingSeconds) {
  // Stored as a point in time, not as a duration: 90 becomes the moment 90 seconds from now, in
  // UTC.
  Set(TimeDataElement(DateTime::UtcNow() + TimeSpan::FromSeconds(timeRemainingSeconds)));
}
void CardDataSubject::ClearDescription() {
  Set(StringDataElement(""), "Description");
}

void CardDataSubject::SetCosmeticId(int32_t cosmeticId, bool globalDefault) {
  globalSkinEquipped = globalDefault;
  CardData card = Need<::CardDataElement>().CardData();
  card.Cosmetic.CosmeticId = cosmeticId;
  Set(::CardDataElement(std::move(card)));
  // Those who show the card by its id draw it anew, too.
  Set(IntDataElement(CardTemplateId()), "CardTemplateID");
}

FilterValue CardDataSubject::FilterStage(FilterType stageType) const {
  return FilterValueOf(GetCardDbRecord(), stageType, *GetService<CardDatabaseService>());
}

// What the player does with the card.

void CardDataSubject::ShowProgress() {
  const auto shown = Get<PlayerCardDataElement>();
  // A simulated card of the tutorial keeps the progress it was given, and a card in a match isn't
  // touched either.
  if (!respondToServerUpdates || !shown || shown->TutorialSimulation() || MatchController()) return;
  // Read before the new element takes its place below, or there would be nothing to compare with.
  const PlayerCardData before = shown->PlayerCardData();
  const auto& cards = *GetService<CardDatabaseService>();
  const PlayerCardData now = cards.GetPlayerCardData(uint32_t(CardTemplateId()));
  // Even when the card has stayed as it was: what its next level needs and brings is drawn with it.
  Set(PlayerCardDataElement(now, GetService<CurrencyService>()->WildByteBalance(), false));
  Set(IntDataElement(cards.GetResearchRequirement(CardTemplateId())), "ResearchRequirement");
  SetActivationState(now.Activated);
  Set(BoolDataElement(now.Researched), "Researched");
  Set(BoolDataElement(now.Unlocks.TapEmote), "TapEmote");
  // Activation is asked first: if the card was both researched and activated since the last time,
  // it ends as owned, not as purchasable. Without a price no state is set.
  if (Get<ProductPriceDataElement>() && now.Activated != before.Activated) {
    UpdatePurchasedState(PurchaseState::Owned);
  } else if (Get<ProductPriceDataElement>() && now.Researched != before.Researched) {
    UpdatePurchasedState(PurchaseState::Purchasable);
  }
  // The card's own element is replaced only when the level of its effects has changed, not with
  // each update.
  if (now.Unlocks.GetShaderLevel() != before.Unlocks.GetShaderLevel()) {
    CardData card = Need<::CardDataElement>().CardData();
    card.CardFXLevel = now.Unlocks.GetShaderLevel();
    Set(::CardDataElement(std::move(card)));
  }
}

void CardDataSubject::OnPurchaseError(const CardPurchasedError& event) {
  // The event reaches each subject, so those that show another card must let it pass.
  const bool isMeant = respondToServerUpdates && int32_t(event.CardId) == CardTemplateId();
  if (!isMeant || !Get<ProductPriceDataElement>()) return;
  // Refused, because he has it already.
  const bool isOwned = GetService<CardDatabaseService>()->IsCardPurchased(event.CardId);
  UpdatePurchasedState(isOwned ? PurchaseState::Owned : PurchaseState::Purchasable);
}

void CardDataSubject::OnMissions(const MissionsReceived&) {
  if (!respondToServerUpdates) return;
  // Fetched anew from the service, for this card alone; the event itself isn't read.
  Set(MissionsDataElement(GetService<MissionsService>()->GetCardMissions(CardTemplateId())));
}
