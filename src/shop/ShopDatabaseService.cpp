/*
 * Keeps what the shop has on sale and carries purchases through. Inventory answers replace the
 * stored offers, tell listeners and try to finish loading. A purchase starts in Purchase, which
 * hands the request to the Counter of its kind under the offer's id; the answer comes to a
 * handler, where Finish settles success and lack of currency. After that, currency and the
 * matching inventory are requested again, so the shop shows the server's numbers instead of local
 * guesses. The four counters share this code and differ in their inventory request and failure
 * notice.
 */
#include "shop/ShopDatabaseService.h"

#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/state/StateKeys.h"
#include "data/RefreshServices.h"
#include "data/cards/CardEvents.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/player/PlayerInfoService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "net/NetworkedConnection.h"
#include "shop/currency/PurchaseService.h"

REGISTER_DATABASE_SERVICE(ShopDatabaseService);

namespace {
GetShopInventoryCosmeticsRequest AskForCosmetics() {
  return {.Positions = ShopDatabaseService::ShopDescriptors().at(ShopType::CosmeticShop).Positions};
}

/// False: the inventory stays as it was.
bool Succeeded(const GetShopInventoryResponse& answer, const char* name) {
  // Error text alone doesn't reject an answer: it is logged, and Result decides.
  if (!answer.Error.empty()) {
    LogWarning("{} with result {} included error: {}", name, EnumName(answer.Result), answer.Error);
  }
  return answer.Result == GetShopInventoryResult::GetShopInventorySuccess;
}

uint32_t IdOf(const PurchaseShopContentResponse& answer) {
  return answer.ProductId;
}
// Overload resolution prefers this exact match for card packs, while the other answers convert to
// their base and use ProductId. Purchase and Finish must read the same id, or an answer wouldn't
// end the purchase it belongs to.
uint32_t IdOf(const PurchaseShopContentCardPackResponse& answer) {
  return answer.ResearchPack.Id;
}
}  // namespace

const std::map<ShopType, ShopDescriptor>& ShopDatabaseService::ShopDescriptors() {
  // Built on the first call and kept until the program ends, so the returned reference stays
  // valid.
  static const std::map<ShopType, ShopDescriptor> descriptors = {
      {ShopType::CosmeticShop,
       {ShopType::CosmeticShop,
        {"default1", "default2", "default3", "class1", "class2", "class3", "banner1", "banner2",
         "featured", "skin1", "skin2", "skin3"}}}};
  return descriptors;
}

void ShopDatabaseService::Initialize() {
  Listen(&ShopDatabaseService::OnCards);
  Listen(&ShopDatabaseService::OnCosmetics);
  Listen(&ShopDatabaseService::OnEmotes);
  Listen(&ShopDatabaseService::OnCardLevelsRefreshed);
  Listen(&ShopDatabaseService::OnCosmeticPurchased);
  Listen(&ShopDatabaseService::OnEmotePurchased);
  Listen(&ShopDatabaseService::OnCardLevelPurchased);
  Listen(&ShopDatabaseService::OnCardPackPurchased);
}

// Three requests are enough for five stores, because the cards answer brings activations,
// level-ups and research packs together.
std::vector<AnyCommand> ShopDatabaseService::GetStartupCommands() {
  return {GetShopInventoryCardsRequest{}, AskForCosmetics(), GetShopInventoryEmotesRequest{}};
}

// Asks whether the inventories have arrived, not whether they hold anything: one without offers
// counts as loaded.
bool ShopDatabaseService::IsLoaded() const {
  return _inventoryCardCosmetics && _inventoryCardShopActivate && _inventoryCardShopLevelUp &&
         _inventoryEmoteShop && _cardShopResearchPacks;
}

void ShopDatabaseService::Unload() {
  _inventoryCardCosmetics.reset();
  _inventoryCardShopActivate.reset();
  _inventoryCardShopLevelUp.reset();
  _inventoryEmoteShop.reset();
  _cardShopResearchPacks.reset();
  for (Counter* each : {&_cosmetics, &_emotes, &_cardLevels, &_cardPacks}) each->purchases.Clear();
  DatabaseService::Unload();
}

void ShopDatabaseService::RequestCardShop() {
  GetService<NetworkedConnection>()->SendCommand(GetShopInventoryCardsRequest{});
}
void ShopDatabaseService::RequestCosmeticShop() {
  GetService<NetworkedConnection>()->SendCommand(AskForCosmetics());
}
void ShopDatabaseService::RequestEmoteShop() {
  GetService<NetworkedConnection>()->SendCommand(GetShopInventoryEmotesRequest{});
}
void ShopDatabaseService::RefreshCardLevelShop() {
  GetService<NetworkedConnection>()->SendCommand(RefreshCardLevelShopRequest{});
}

void ShopDatabaseService::OnCards(const GetShopInventoryCardsResponse& response) {
  if (!Succeeded(response, "GetShopInventoryCardsResponse")) return;
  _inventoryCardShopActivate.emplace(response.FeaturedCardsActivate);
  _inventoryCardShopLevelUp.emplace(response.FeaturedCardsLevelUp);
  Receive(_cardShopResearchPacks, response.CardPacks);
  DispatchEvent(CardShopInventoryUpdated{});
  // Any of the three inventory answers can be the one that completes IsLoaded, so their handlers
  // all end with this call.
  ExecuteLoad();
}

void ShopDatabaseService::OnCosmetics(const GetShopInventoryCosmeticsResponse& response) {
  if (!Succeeded(response, "GetShopInventoryCardCosmeticsResponse")) return;
  _inventoryCardCosmetics.emplace(response.Packs, response.Skins);
  DispatchEvent(CosmeticShopInventoryUpdated{});
  ExecuteLoad();
}

void ShopDatabaseService::OnEmotes(const GetShopInventoryEmotesResponse& response) {
  if (!Succeeded(response, "GetShopInventoryEmotesResponse")) return;
  _inventoryEmoteShop.emplace(response.Emotes);
  DispatchEvent(EmoteShopInventoryUpdated{});
  ExecuteLoad();
}

// Replaces the level-up offers and leaves activations and packs alone. The answer has no Result,
// so a non-empty Error is the sign of failure.
void ShopDatabaseService::OnCardLevelsRefreshed(const RefreshCardLevelShopResponse& response) {
  if (!response.Error.empty()) {
    return LogWarning("RefreshCardLevelShopResponse Error:  {}", response.Error);
  }
  _inventoryCardShopLevelUp.emplace(response.RefreshedCardsLevelUp);
  DispatchEvent(CardShopInventoryUpdated{});
}

// Packs come first and duplicates stay: a pack with skins 7 and 9 beside the single skin 7 gives
// 7, 9, 7. Before the cosmetics have arrived the result is empty.
std::vector<int32_t> ShopDatabaseService::GetCalculatedIdsFromCardCosmeticShop() const {
  std::vector<int32_t> all;
  if (!_inventoryCardCosmetics) return all;
  for (const auto& offer : _inventoryCardCosmetics->GetShopProducts()) {
    const std::vector<int32_t> ids = offer->CosmeticIds();
    all.insert(all.end(), ids.begin(), ids.end());
  }
  return all;
}

void ShopDatabaseService::PurchaseCardCosmetic(const ShopProduct& packOrSkin) {
  PurchaseOffer<PurchaseShopContentCardCosmeticsResponse, PurchaseShopContentCardCosmeticsRequest>(
      _cosmetics, packOrSkin);
}
void ShopDatabaseService::PurchaseEmote(const ShopProduct& emote) {
  PurchaseOffer<PurchaseShopContentEmotesResponse, PurchaseShopContentEmotesRequest>(_emotes,
                                                                                     emote);
}
void ShopDatabaseService::PurchaseCardLevel(const ShopProduct& cardLevel) {
  PurchaseOffer<PurchaseShopContentCardLevelResponse, PurchaseShopContentCardLevelRequest>(
      _cardLevels, cardLevel);
}
// The request for a research pack has no slot or Uuid, so it goes past PurchaseOffer, with the id
// alone.
void ShopDatabaseService::PurchaseCardPack(const ResearchPack& pack) {
  Purchase<PurchaseShopContentCardPackResponse>(
      _cardPacks, pack.Id, PurchaseShopContentCardPackRequest{.PackId = pack.Id});
}

template <Command Answer, Command Request>
void ShopDatabaseService::PurchaseOffer(Counter& counter, const ShopProduct& offer) {
  // The innermost braces are the empty ICommand; slot, product and Uuid then fill
  // PurchaseShopContentRequest by position. An offer with Id 40 in slot 3 thus gives SlotId 3 and
  // ProductId 40.
  Purchase<Answer>(counter, offer.Id, Request{{{}, offer.ShopSlot.Id, offer.Id, offer.Uuid}});
}

template <Command Answer, Command Request>
void ShopDatabaseService::Purchase(Counter& counter, uint32_t id, const Request& request) {
  // The id is copied because the lambda may run after this call has returned; counter refers to a
  // member of the service, not to a local.
  const auto fail = [this, &counter, id] {
    ReadAgain(counter);  // it may have gone through all the same
    ShowPurchaseFailed(*this);
    (this->*counter.tellFailure)(id);
  };
  counter.purchases.Ask<Answer>(*this, id, request, fail,
                                [](const Answer& answer) { return IdOf(answer); });
}

// Used after failures as well as successes, since balance and stock may have changed on the server
// either way.
void ShopDatabaseService::ReadAgain(const Counter& counter) {
  GetService<CurrencyService>()->Request();
  (this->*counter.requestInventory)();
}

// True means bought, and the handler may go on. Lack of currency is settled here with a popup and
// the counter's failure notice. Other answers return false before End is reached: Success with id
// 0, for example, passes neither test.
template <Command Answer>
bool ShopDatabaseService::Finish(Counter& counter, const Answer& answer) {
  const std::string result = EnumName(answer.Result);
  LogInfo("[Shop] Purchase request for {}{} result: {}",
          &counter == &_cardPacks ? "research pack " : "", IdOf(answer), result);
  if (!answer.Error.empty()) {
    LogWarning("{} with result {} included error: {}", FindType(typeid(Answer))->name, result,
               answer.Error);
  }
  const uint32_t id = IdOf(answer);
  // An error that doesn't say what it is about isn't a success, whatever its result.
  const bool isBought = answer.Result == PurchaseShopContentResultSuccess && id != 0;
  const bool lacksCurrency = answer.Result == PurchaseShopContentResultInsufficientCurrency;
  // All other failures are told where the purchase began.
  if (!isBought && !lacksCurrency) return false;
  counter.purchases.End(id);
  ReadAgain(counter);
  if (isBought) return true;
  GetService<PurchaseService>()->ShowDefaultNotEnoughPopUp(answer.Currency, int32_t(answer.Cost));
  (this->*counter.tellFailure)(id);
  return false;
}

void ShopDatabaseService::OnCosmeticPurchased(
    const PurchaseShopContentCardCosmeticsResponse& response) {
  if (!Finish(_cosmetics, response)) return;
  // Without a cosmetic inventory to look in, the purchase is reported as a skin.
  const bool isPack =
      _inventoryCardCosmetics && _inventoryCardCosmetics->IsProductIdPack(response.ProductId);
  AnalyticsWrapper::PublishAnalyticsEvent(*this, isPack ? AnalyticsWrapper::CosmeticPackPurchase
                                                        : AnalyticsWrapper::CosmeticSkinPurchase);
  std::vector<int32_t> added;
  for (const ShopPurchaseResultCardCosmetics& each : response.PackPurchaseResults) {
    // A skin with overflow isn't passed on as new: of skin 5 with overflow 0 and skin 8 with
    // overflow 3, added gets 5. The event below still carries both.
    if (each.PackOverflowCount == 0) added.push_back(each.Cosmetic.Record.CosmeticId);
  }
  GetService<CosmeticDatabaseService>()->Cosmetics().AddNewCosmetics(*this, added);
  DispatchEvent(CosmeticProductPurchased{response.ProductId, response.PackPurchaseResults});
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
}

void ShopDatabaseService::OnEmotePurchased(const PurchaseShopContentEmotesResponse& response) {
  if (!Finish(_emotes, response)) return;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::EmotePurchase);
  DispatchEvent(EmoteProductPurchased{response.ProductId, response.EmoteId});
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
  RefreshServices(*this, {"EmoteService"});
}

void ShopDatabaseService::OnCardLevelPurchased(
    const PurchaseShopContentCardLevelResponse& response) {
  if (!Finish(_cardLevels, response)) return;
  AnalyticsWrapper::PublishNextCount(*this, AnalyticsWrapper::CardsLeveled,
                                     StateKeys::kCardsLeveled);
  DispatchEvent(CardLevelProductPurchased{response.ProductId, response.CardId});
  ReadCardsAgain();
  // Carries the new level, bytes and unlocks itself, so listeners needn't wait for the data that
  // ReadCardsAgain has requested.
  DispatchEvent(CardLeveled{.CardId = response.CardId,
                            .Level = response.Level,
                            .NewBytes = response.Bytes,
                            .CardUnlocks = response.Unlocks});
}

void ShopDatabaseService::OnCardPackPurchased(const PurchaseShopContentCardPackResponse& response) {
  if (!Finish(_cardPacks, response)) {
    // Finish has already told of missing currency through tellFailure, so it is left out here.
    // Other failures, including Success with a pack id of 0, are announced by this event.
    if (response.Result != PurchaseShopContentResultInsufficientCurrency) {
      DispatchEvent(CardPackProductPurchased{false, response.ResearchPack});
    }
    return;
  }
  DispatchEvent(CardPackProductPurchased{true, response.ResearchPack});
  const uint32_t card = response.ResearchPack.Result.CardId;
  if (card != 0) DispatchEvent(CardPurchased{.CardId = card, .ShowCardActivation = false});
  ReadCardsAgain();
}

// Shared by level and pack purchases, both of which can change the player's cards. The services
// are addressed by name, so these strings must follow a rename.
void ShopDatabaseService::ReadCardsAgain() {
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
  RefreshServices(*this,
                  {"CardDatabaseService", "ProfessionalDatabaseService", "MilestoneService"});
}
