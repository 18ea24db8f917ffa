/*
 * Keeps the shelves of the shop and sells what lies on them. Requests at startup and later bring
 * the shelves; the handlers replace them whole and announce it with an event. Purchases go through
 * `Purchase`, which sends the request and tells the player of a failure, while the answer also
 * reaches the listener for its kind, where `Finish` decides whether it goes on to hand out what
 * was bought. A `Counter` for each kind of product names what to read again and how to tell a
 * failure. Success and refusal both have balance and shelf read again.
 */
#include "data/shop/ShopDatabaseService.h"

#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/emotes/EmoteService.h"
#include "data/missions/MissionsService.h"
#include "data/player/PlayerInfoService.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "data/shop/PurchaseService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"

REGISTER_DATABASE_SERVICE(ShopDatabaseService);

namespace {
// The startup command and `RequestCosmeticShop` share this, so both ask for the same positions.
// `at` throws if the shop has no descriptor.
GetShopInventoryCosmeticsRequest AskForCosmetics() {
  return {.Positions = ShopDatabaseService::ShopDescriptors().at(ShopType::CosmeticShop).Positions};
}

/// Whether the answer holds an inventory. If not, the caller keeps the one that it has.
bool Succeeded(const GetShopInventoryResponse& answer, const char* name) {
  // An error text is only logged. The result alone decides, so an answer with a text may still
  // succeed.
  if (!answer.Error.empty()) {
    LogWarning("{} with result {} included error: {}", name, EnumName(answer.Result), answer.Error);
  }
  return answer.Result == GetShopInventoryResult::GetShopInventorySuccess;
}

uint32_t IdOf(const PurchaseShopContentResponse& answer) {
  return answer.ProductId;
}
// For a card pack the id lies inside the pack. With this overload `Purchase` and `Finish` can
// treat all answers alike.
uint32_t IdOf(const PurchaseShopContentCardPackResponse& answer) {
  return answer.ResearchPack.Id;
}

/// Whether or not the answer names the product.
bool IsBought(const PurchaseShopContentResponse& answer) {
  return answer.Result == PurchaseShopContentResultSuccess;
}

/// What is sold out now isn't what he could buy.
template <class Offer>
std::shared_ptr<const Offer> FindSame(const Offers<Offer>& offers, const Offer& offer) {
  // Uuid, id and availability must all agree. An offer that could be bought when the screen took
  // it, and is sold out now, gives null.
  const auto same = std::ranges::find_if(offers, [&offer](const auto& each) {
    return each->Uuid == offer.Uuid && each->Id == offer.Id &&
           each->IsAvailableForPurchase == offer.IsAvailableForPurchase;
  });
  return same == offers.end() ? nullptr : *same;
}

/// Some levels bring the card's golden skin, which the answer doesn't name.
void OwnSkinOf(const Component& shop, const PurchaseShopContentCardLevelResponse& bought) {
  const auto* cards = shop.GetService<CardDatabaseService>();
  const auto cardId = int32_t(bought.CardId);
  // The rewards of a level depend on the card's type, so both the level and the card's record are
  // needed to find them.
  const std::vector<Reward>& rewards =
      cards->GetCardLevel(bought.Level)
          .CardLevelRewards.GetRewards(cards->GetRecord(cardId).card_type);
  // Most of the work below is for levels with a `CardLevelCardCosmetic` reward; for others the
  // answer has told all there is.
  if (std::ranges::count(rewards, RewardType::CardLevelCardCosmetic, &Reward::Type) == 0) return;
  auto* skins = shop.GetService<CosmeticDatabaseService>();
  skins->Own(skins->GetGoldenSkin(cardId).Record.CosmeticId);
}
}  // namespace

// Built at the first call and kept, so the reference stays good. The positions go to the server
// with each request for the cosmetic shelf.
const std::map<ShopType, ShopDescriptor>& ShopDatabaseService::ShopDescriptors() {
  static const std::map<ShopType, ShopDescriptor> descriptors = {
      {ShopType::CosmeticShop,
       {ShopType::CosmeticShop,
        {"default1", "default2", "default3", "class1", "class2", "class3", "banner1", "banner2",
         "featured", "skin1", "skin2", "skin3"}}}};
  return descriptors;
}

// The answers to purchases are listened to here as well, so what was bought is handed out even if
// the screen that asked has gone.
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

// The level-up offers have no request of their own here, since they come with the cards.
// `RefreshCardLevelShop` later renews them alone.
std::vector<AnyCommand> ShopDatabaseService::GetStartupCommands() {
  return {GetShopInventoryCardsRequest{}, AskForCosmetics(), GetShopInventoryEmotesRequest{}};
}

// True needs all three startup answers: `OnCards` fills the shelf of cards to activate, and
// cosmetics and emotes come with their own. The research packs aren't asked about.
bool ShopDatabaseService::HasShelves() const {
  return _inventoryCardCosmetics && _inventoryCardShopActivate && _inventoryCardShopLevelUp &&
         _inventoryEmoteShop;
}

// One time for each offer, unsorted and with repeats where offers share a slot's time. A shelf
// that isn't there adds nothing.
std::vector<DateTime> ShopDatabaseService::Ends() const {
  std::vector<DateTime> ends;
  const auto look = [&ends](const auto& offers) {
    for (const auto& offer : offers) ends.push_back(offer->ShopSlot.RefreshTime);
  };
  if (_inventoryCardCosmetics) look(_inventoryCardCosmetics->GetShopProducts());
  if (_inventoryCardShopActivate) look(_inventoryCardShopActivate->FeaturedCards);
  if (_inventoryCardShopLevelUp) look(_inventoryCardShopLevelUp->FeaturedCards);
  if (_inventoryEmoteShop) look(_inventoryEmoteShop->Emotes);
  return ends;
}

void ShopDatabaseService::Unload() {
  _inventoryCardCosmetics.reset();
  _inventoryCardShopActivate.reset();
  _inventoryCardShopLevelUp.reset();
  _inventoryEmoteShop.reset();
  _cardShopResearchPacks.reset();
  DatabaseService::Unload();
}

void ShopDatabaseService::RequestCardShop() {
  Read(GetShopInventoryCardsRequest{});
}
void ShopDatabaseService::RequestCosmeticShop() {
  Read(AskForCosmetics());
}
void ShopDatabaseService::RequestEmoteShop() {
  Read(GetShopInventoryEmotesRequest{});
}
void ShopDatabaseService::RefreshCardLevelShop() {
  Read(RefreshCardLevelShopRequest{});
}

void ShopDatabaseService::OnCards(const GetShopInventoryCardsResponse& response) {
  if (!Succeeded(response, "GetShopInventoryCardsResponse")) return;
  // The new shelf takes the place of the old one. A screen that still holds an offer by its shared
  // pointer keeps it alive, and finds its successor with `Latest`.
  _inventoryCardShopActivate.emplace(response.FeaturedCardsActivate);
  _inventoryCardShopLevelUp.emplace(response.FeaturedCardsLevelUp);
  Receive(_cardShopResearchPacks, response.CardPacks);
  ExecuteLoad(CardShopInventoryUpdated{});
}

void ShopDatabaseService::OnCosmetics(const GetShopInventoryCosmeticsResponse& response) {
  if (!Succeeded(response, "GetShopInventoryCardCosmeticsResponse")) return;
  _inventoryCardCosmetics.emplace(response.Packs, response.Skins);
  ExecuteLoad(CosmeticShopInventoryUpdated{});
}

void ShopDatabaseService::OnEmotes(const GetShopInventoryEmotesResponse& response) {
  if (!Succeeded(response, "GetShopInventoryEmotesResponse")) return;
  _inventoryEmoteShop.emplace(response.Emotes);
  const auto& known = GetService<EmoteService>()->Emotes();
  // One offered emote that the service doesn't know is enough to have its list read again; an id
  // of 0 doesn't count. The event below doesn't wait for that reading, so a listener may still
  // meet an unknown emote.
  const auto isNew = [&known](const EmoteShopProduct& offer) {
    return offer.EmoteId != 0 && !known.contains(uint32_t(offer.EmoteId));
  };
  if (std::ranges::any_of(response.Emotes, isNew)) ReadAgain<EmoteService>(*this);
  ExecuteLoad(EmoteShopInventoryUpdated{});
}

void ShopDatabaseService::OnCardLevelsRefreshed(const RefreshCardLevelShopResponse& response) {
  const bool hasFailed = !response.Error.empty();
  // Without an error an empty list is a valid answer and clears the shelf. With an error the shelf
  // changes only if offers came along; otherwise the old ones stay.
  if (!hasFailed || !response.RefreshedCardsLevelUp.empty()) {
    _inventoryCardShopLevelUp.emplace(response.RefreshedCardsLevelUp);
    ExecuteLoad(CardShopInventoryUpdated{});
  }
  if (hasFailed) LogWarning("RefreshCardLevelShopResponse Error:  {}", response.Error);
}

std::shared_ptr<const CardCosmeticProduct> ShopDatabaseService::FindOffer(
    int32_t cosmeticId) const {
  if (!_inventoryCardCosmetics) return nullptr;
  auto offers = _inventoryCardCosmetics->GetShopProducts();
  // Works on a copy of the list, so the shelf keeps its offers. An offer remains if the cosmetic
  // is among its own ids or among the contents that it displays.
  std::erase_if(offers, [cosmeticId](const auto& offer) {
    return !offer->ContainsCosmeticId(cosmeticId) &&
           std::ranges::count(offer->DisplayData.ContentIds, cosmeticId) == 0;
  });
  // False sorts before true, so what can be bought comes first, and among equals a single skin
  // before a pack. A pack on sale, (false, true), thus beats a sold-out skin, (true, false). On a
  // tie the first offer wins.
  const auto best = std::ranges::min_element(offers, {}, [this](const auto& offer) {
    return std::pair(!offer->IsAvailableForPurchase,
                     _inventoryCardCosmetics->IsProductIdPack(offer->Id));
  });
  return best == offers.end() ? nullptr : *best;
}

std::shared_ptr<const CardCosmeticProduct> ShopDatabaseService::Latest(
    const CardCosmeticProduct& offer) const {
  return _inventoryCardCosmetics ? FindSame(_inventoryCardCosmetics->GetShopProducts(), offer)
                                 : nullptr;
}
std::shared_ptr<const CardShopProduct> ShopDatabaseService::Latest(
    const CardShopProduct& offer) const {
  // Looks through the level-up shelf before the cards to activate, and passes over a shelf that
  // isn't loaded.
  for (const auto* cards : {&_inventoryCardShopLevelUp, &_inventoryCardShopActivate}) {
    const auto same = *cards ? FindSame((*cards)->FeaturedCards, offer) : nullptr;
    if (same) return same;
  }
  return nullptr;
}
std::shared_ptr<const EmoteShopProduct> ShopDatabaseService::Latest(
    const EmoteShopProduct& offer) const {
  return _inventoryEmoteShop ? FindSame(_inventoryEmoteShop->Emotes, offer) : nullptr;
}

// The pointer leads into the kept list, so it must not be held beyond the next answer with cards
// or an `Unload`.
const ResearchPack* ShopDatabaseService::FindPack(uint32_t id) const {
  if (!_cardShopResearchPacks) return nullptr;
  const auto pack = std::ranges::find(*_cardShopResearchPacks, id, &ResearchPack::Id);
  return pack == _cardShopResearchPacks->end() ? nullptr : &*pack;
}

std::vector<int32_t> ShopDatabaseService::GetCalculatedIdsFromCardCosmeticShop() const {
  std::vector<int32_t> all;
  if (!_inventoryCardCosmetics) return all;
  // Ids aren't made unique: a cosmetic that two offers name appears twice.
  for (const auto& offer : _inventoryCardCosmetics->GetShopProducts()) {
    const std::vector<int32_t> ids = offer->CosmeticIds();
    all.insert(all.end(), ids.begin(), ids.end());
  }
  return all;
}

Asked<PurchaseShopContentCardCosmeticsResponse> ShopDatabaseService::PurchaseCardCosmetic(
    const CardCosmeticProduct& packOrSkin) {
  // Where skins are drawn by lot, doubles show only in what he has spent and got back.
  const auto pays = [skins = GetService<CosmeticDatabaseService>(), ids = packOrSkin.CosmeticIds(),
                     balance = GetService<CurrencyService>()->PaysWith(packOrSkin.Currency)] {
    // The number must change when the purchase goes through. The count of pieces stands above the
    // lower 32 bits, which are left for the balance: one more piece adds 4294967296. The balance
    // takes part only if the offer names no ids, as it can also change for other reasons.
    return (skins->CountPieces(ids) << 32) + (ids.empty() ? balance() : 0);
  };
  return PurchaseOffer<PurchaseShopContentCardCosmeticsResponse,
                       PurchaseShopContentCardCosmeticsRequest>(_cosmetics, packOrSkin, pays);
}
Asked<PurchaseShopContentEmotesResponse> ShopDatabaseService::PurchaseEmote(
    const EmoteShopProduct& emote) {
  const auto pays = [emotes = GetService<EmoteService>(), id = uint32_t(emote.EmoteId)] {
    // Gives 0 until the emote is owned and 1 from then on. An emote that isn't in the list counts
    // as not owned.
    const auto known = emotes->Emotes().find(id);
    return known != emotes->Emotes().end() && known->second.Owned;
  };
  return PurchaseOffer<PurchaseShopContentEmotesResponse, PurchaseShopContentEmotesRequest>(
      _emotes, emote, pays);
}
Asked<PurchaseShopContentCardLevelResponse> ShopDatabaseService::PurchaseCardLevel(
    const CardShopProduct& cardLevel) {
  auto* cards = GetService<CardDatabaseService>();
  const auto id = uint32_t(cardLevel.CardId);
  const auto pays = [=] { return cards->GetPlayerCardData(id).Level; };
  return PurchaseOffer<PurchaseShopContentCardLevelResponse, PurchaseShopContentCardLevelRequest>(
             _cardLevels, cardLevel, pays)
      .ThenOnce(*this, [=](const auto& reply) {
        // Normally `OnCardLevelPurchased` passes on the level with the values of the answer. For
        // `Unheard` the card is passed on as the card service knows it now.
        if (reply.How == Ending::Unheard) cards->ReceiveLevelUp(cards->GetPlayerCardData(id));
      });
}
Asked<PurchaseShopContentCardPackResponse> ShopDatabaseService::PurchaseCardPack(
    const ResearchPack& pack) {
  // A pack is no `ShopProduct` and has no slot, so this goes past `PurchaseOffer`. The price is in
  // tokens, and the token balance is the number that shows whether it was paid.
  return Purchase<PurchaseShopContentCardPackResponse>(
      _cardPacks, pack.Id, {Currency::Token, pack.Cost},
      PurchaseShopContentCardPackRequest{.PackId = pack.Id},
      GetService<CurrencyService>()->PaysWith(Currency::Token));
}

template <Command Answer, Command Request>
Asked<Answer> ShopDatabaseService::PurchaseOffer(Counter& counter, const ShopProduct& offer,
                                                 std::function<int64_t()> pays) {
  // The request is filled by position: an empty base, then slot, product and uuid. Request types
  // used here must keep their fields in this order.
  return Purchase<Answer>(counter, offer.Id, {offer.Currency, offer.Cost},
                          Request{{{}, offer.ShopSlot.Id, offer.Id, offer.Uuid}}, std::move(pays));
}

template <Command Answer, Command Request>
Asked<Answer> ShopDatabaseService::Purchase(Counter& counter, uint32_t id, Price seen,
                                            const Request& request, std::function<int64_t()> pays) {
  // Runs when the answer comes, long after this call may have returned. So `id` and `seen` are
  // copied, while `counter` is a reference and must live as long as the service, as its own
  // members do. Whatever the ending, unless the reply is done, `tellFailure` is called last.
  const auto fail = [this, &counter, id, seen](const Reply<Answer>& reply) {
    if (reply.IsDone()) return;
    const Answer& answer = reply.Answer;
    if (answer.Result == PurchaseShopContentResultInsufficientCurrency) {
      // The price in the answer goes before the one that he saw, which may be out of date. If the
      // answer names no currency with a balance, `seen` is used.
      const bool isTold = CurrencyService::HasBalance(answer.Currency);
      const auto [currency, cost] = isTold ? Price{answer.Currency, answer.Cost} : seen;
      GetService<PurchaseService>()->ShowDefaultNotEnoughPopUp(currency, int32_t(cost));
    } else if (reply.How == Ending::Refused) {
      ShowPurchaseFailed(*this);
    }
    if (reply.How == Ending::Refused) Restock(counter);  // what he saw may have been out of date
    (this->*counter.tellFailure)(id);
  };
  // Answers are matched by product id, so purchases of different products don't take each other's.
  // A result other than success counts as a refusal even if the error text is empty.
  return Ask<Answer>(*this, request,
                     {.Pays = std::move(pays),
                      .Subject = fmt::format("product {}", id),
                      .IsMine = [id](const Answer& answer) { return IsAbout(IdOf(answer), id); },
                      .IsRefusal = [](const Answer& answer) { return !IsBought(answer); },
                      .OnFailure = fail});
}

// The balance is read along with the shelf, since a purchase changes both, and a refusal may mean
// that either was out of date.
void ShopDatabaseService::Restock(const Counter& counter) {
  GetService<CurrencyService>()->Request();
  (this->*counter.requestInventory)();
}

// The common start of the four purchase handlers: it logs the result and, after a success,
// restocks. On false the handler must not hand out anything.
template <Command Answer>
bool ShopDatabaseService::Finish(Counter& counter, const Answer& answer) {
  const std::string result = EnumName(answer.Result);
  LogInfo("[Shop] Purchase request for {}{} result: {}",
          &counter == &_cardPacks ? "research pack " : "", IdOf(answer), result);
  if (!answer.Error.empty()) {
    LogWarning("{} with result {} included error: {}", TypeOf<Answer>().name, result, answer.Error);
  }
  // Failures are told where the purchase began.
  if (IsBought(answer)) Restock(counter);
  return IsBought(answer);
}

void ShopDatabaseService::OnCosmeticPurchased(
    const PurchaseShopContentCardCosmeticsResponse& response) {
  if (!Finish(_cosmetics, response)) return;
  // The answer doesn't say whether it was a pack, so the shelf is asked. Without a loaded shelf it
  // counts as a skin.
  const bool isPack =
      _inventoryCardCosmetics && _inventoryCardCosmetics->IsProductIdPack(response.ProductId);
  AnalyticsWrapper::PublishAnalyticsEvent(*this, isPack ? AnalyticsWrapper::CosmeticPackPurchase
                                                        : AnalyticsWrapper::CosmeticSkinPurchase);
  std::vector<CosmeticPlayerInfo> skins;
  for (const auto& each : response.PackPurchaseResults) skins.push_back(each.Cosmetic);
  // The skins in the answer are passed on first, so that the service needn't wait for the reading
  // asked for in the next line.
  GetService<CosmeticDatabaseService>()->Receive(skins);
  ReadAgain<CosmeticDatabaseService>(*this);
  DispatchEvent(CosmeticProductPurchased{response.ProductId, response.PackPurchaseResults});
}

void ShopDatabaseService::OnEmotePurchased(const PurchaseShopContentEmotesResponse& response) {
  if (!Finish(_emotes, response)) return;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::EmotePurchase);
  // Listeners hear of the purchase before the profile and the emotes are read again, so they
  // should rely on the ids in the event.
  DispatchEvent(EmoteProductPurchased{response.ProductId, response.EmoteId});
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
  ReadAgain<EmoteService>(*this);
}

void ShopDatabaseService::OnCardLevelPurchased(
    const PurchaseShopContentCardLevelResponse& response) {
  if (!Finish(_cardLevels, response)) return;
  DispatchEvent(CardLevelProductPurchased{response.ProductId, response.CardId});
  OwnSkinOf(*this, response);
  auto* cards = GetService<CardDatabaseService>();
  // Starts from a copy of the known card and changes just the three values that the answer brings,
  // so the others are kept.
  PlayerCardData card = cards->GetPlayerCardData(response.CardId);
  card.Level = response.Level;
  card.Bytes = response.Bytes;
  card.Unlocks = response.Unlocks;
  cards->ReceiveLevelUp(card);
}

void ShopDatabaseService::OnCardPackPurchased(const PurchaseShopContentCardPackResponse& response) {
  if (!Finish(_cardPacks, response)) {
    // Too little currency is left to the pop-up from `Purchase`. Other failures also send the
    // event, with false, so that whoever waits for the pack's contents can stop.
    if (response.Result != PurchaseShopContentResultInsufficientCurrency) {
      DispatchEvent(CardPackProductPurchased{false, response.ResearchPack});
    }
    return;
  }
  if (_cardShopResearchPacks) {
    // Nobody buys another one while the shop is being read again.
    for (ResearchPack& pack : *_cardShopResearchPacks) {
      if (pack.Id == response.ResearchPack.Id)
        pack.AllContentsOwned = response.ResearchPack.AllContentsOwned;
    }
  }
  DispatchEvent(CardPackProductPurchased{true, response.ResearchPack});
  const uint32_t card = response.ResearchPack.Result.CardId;
  // A pack may bring something other than a card; then the id is 0 and this event stays away.
  if (card != 0) DispatchEvent(CardPurchased{.CardId = card, .ShowCardActivation = false});
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
  // Comes after the events and covers the services that a pack's contents can touch, whether it
  // brought a card or not.
  ReadAgain<CardDatabaseService, ProfessionalDatabaseService, MilestoneService, MissionsService>(
      *this);
}

// The caller passes `itemId` because the kinds of offer name their item differently: an emote by
// `EmoteId`, a card by `CardId`, and a cosmetic offer by a list of ids.
void ReportShopPurchase(const Component& screen, const ShopProduct& offer, int32_t itemId) {
  AnalyticsWrapper::LogPurchasesFromShopSlot(
      screen,
      {offer.ProductType, int32_t(offer.Cost), offer.Currency, offer.DisplayData.Name, itemId});
}
