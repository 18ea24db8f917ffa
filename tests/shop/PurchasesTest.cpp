// Everything that costs something, in every kind of trouble: the player pays once at most, is told
// the truth, and can buy afterwards.
#include "data/currency/CurrencyService.h"
#include "server/Balances.h"
#include "server/GameServer.h"
#include "tests/harness/Flow.h"

namespace {
using Reply = server::GameServer::Reply;

struct Goods {
  const char* name;
  const char* request;
  Currency currency;
  int32_t price;
  const char* buy;          ///< the button
  const char* reach;        ///< lines of a flow: to the button, whenever it isn't seen
  const char* enter = "";   ///< and once before that, from the dashboard
  const char* before = "";  ///< what the server has of him
};

void PrintTo(const Goods& goods, std::ostream* out) {
  *out << goods.name;
}

const char* const kCards = "tap ShopTab\ntap CardsTab";
const char* const kExchange = "tap ShopTab\ntap ExchangeTab";
const char* const kMissions =
    "tap Missions\ntap \"Sunbathing\" > \"Claim\"\ntap \"Tap to continue\"";
// No prize of the currency that was paid.
const char* const kDullMachines = "";

const Goods kGoods[] = {
    {"Card", "ActivateCardRequest", Currency::Token, 60, "Activate > Buy[2]", "", kCards},
    {"Level", "PurchaseShopContentCardLevelRequest", Currency::Tavo, 200,
     "CardLevelUpConfirmationShop > Confirm", "tap \"Low Battery\"", kCards},
    {"ResearchPack", "PurchaseShopContentCardPackRequest", Currency::Token, 65,
     "ScreenCardPackDetails > Buy", "tap ScreenCardPacks > \"Unclaimed Hat\"",
     "tap ShopTab\ntap CardsTab\ntap More"},
    {"SkinPack", "PurchaseShopContentCardCosmeticsRequest", Currency::Premium, 1200,
     "CosmeticPackPayload > Buy", "tap banner1", "tap ShopTab\nscroll ShopScroll up to banner1"},
    {"FeaturedSkin", "PurchaseShopContentCardCosmeticsRequest", Currency::Premium, 240,
     "CosmeticPackPayload > Buy", "tap featured", "tap ShopTab\nscroll ShopScroll up to featured"},
    {"Emote", "PurchaseShopContentEmotesRequest", Currency::Premium, 120,
     "EmoteInspectorScreen > Buy", "tap \"Snack?\"",
     "tap ShopTab\nscroll ShopScroll up to \"Lucky!\""},
    {"OneTimeOffer", "PurchaseResourceOfferRequest", Currency::Tavo, 250, "ShopCurrencyView > Buy",
     "tap Offer2", kExchange},
    {"Exchange", "PurchaseCurrencyExchangeRequest", Currency::Premium, 70,
     "DivudaExchangeCurrencyView > Buy", "tap tokens2", kExchange},
    {"Bytes", "PurchaseCalculatedCurrencyExchangeRequest", Currency::WildByte, 3,
     "NotEnoughCurrencyPayload > Buy", "tap \"Add 3*\"", "tap CollectionTab\ndetails 2"},
    {"CardLevel", "IncrementCardLevelRequest", Currency::Tavo, 400,
     "CardLevelUpConfirmation > Confirm", "tap LevelUp > \"Level Up\"",
     "tap CollectionTab\ndetails 2", "data GetClientCardsResponse/PlayerCards/2/Bytes 200"},
    {"VendingMachine", "ActivateVendingMachineRequest", Currency::Token, 5, "Pull",
     "tap ByteZone\nsee \"Polite Pete\""},
    {"DailyMissions", "RefreshDailyMissionsRequest", Currency::Tavo, 100, "PopUp > \"REFRESH 100\"",
     "tap \"Daily Research\" > Reroll", kMissions},
    {"Tournament", "EnterPvpChallengeRequest", Currency::Premium, 40, "ButtonLayout > \"ENTER\"",
     "", "tap EventsTab"},
};
}  // namespace
