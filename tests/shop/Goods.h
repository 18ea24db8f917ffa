/*
 * Lists what can be bought, one row for each case, as data for tests that run the same troubles on
 * each row. A row joins the steps to reach and press a button with the request, currency and price
 * that the server should see. The steps are text, put together from shared pieces below, so a
 * changed screen is usually mended in one piece. Those pieces are built at startup in the order
 * they are written, and each must stand above what uses it.
 */
#pragma once

#include <fmt/format.h>

#include <ostream>
#include <string>

#include "protocol/shop/Currency.h"

/// The ways are lines of a flow.
struct Goods {
  // Also becomes part of the test's name, so it must be unique and hold only letters, digits and
  // underscores.
  const char* name;
  // The name under which the tests count requests and set the server's replies and delays, so it
  // must match the request exactly.
  const char* request;
  Currency currency;
  // Compared with the fall in the balance, so it has to be the exact amount taken, and no more
  // than the wealth that the tests hand out.
  int32_t price;
  // Played again after a restart, so it has to work from a fresh start each time.
  std::string enter;     ///< from the dashboard to where it is sold
  // May be played several times in one test, after each trouble that has taken the button away.
  std::string reach;     ///< on to the button, whenever that isn't seen
  const char* buy;       ///< the button
  std::string had = "";  ///< what the player has, before his game starts
  /// The button works again, and that is all.
  bool isRefusedInSilence = false;
};

// GoogleTest finds this by its name and prints the row's name in messages; without it, the raw
// bytes of the struct would be shown.
inline void PrintTo(const Goods& goods, std::ostream* out) {
  *out << goods.name;
}

// Ends with a line break, like the other pieces, so that more steps can be added straight after
// it.
inline const std::string kCards = "tap ShopTab\ntap CardsTab\n";
inline const std::string kSkins = "tap ShopTab\ntap SkinsTab\n";
inline const std::string kExchange = "tap ShopTab\ntap ExchangeTab\n";
inline const std::string kArcade = "tap ByteZone\nsee \"Polite Pete\"\nwait 1\n";
inline const std::string kNext = "swipe Glass left\nwait 0.5\n";
// Each swipe moves on by one machine: the window is two swipes from the start of the arcade, the
// handbag three, the doors four and the hat five. A machine put in between shifts those after it.
inline const std::string kWindow = kArcade + kNext + kNext;
inline const std::string kHandbag = kWindow + kNext;
inline const std::string kDoors = kHandbag + kNext;
inline const std::string kHat = kDoors + kNext;
/// Nothing waits to be claimed, which would have to be done first.
inline const std::string kMissions = "data GetActiveMissionsResponse/Missions/Daily/0/Progress 1";

/// Machines give no tokens, or the price couldn't be told from the balance.
inline std::string NoTokens(const char* place) {
  // The line break at the end lets two of these be joined, as the handbag rows do. With a price of
  // 8 and a prize of 5 tokens, the balance would fall by only 3 and the check of the price would
  // fail.
  return fmt::format("data GetArcadeMachinesResponse/{}/Type \"WildBytes\"\n", place);
}

// Fields are given by position, and those left off the end take their defaults, so a row that sets
// isRefusedInSilence has to write out had as well, even when empty. Arcade rows keep their whole
// way in reach and leave enter empty. One machine can have several rows with different prices:
// VendingTimesFive taps Insert twice before pulling and costs 25 instead of 5.
inline const Goods kGoods[] = {
    {"Card", "ActivateCardRequest", Currency::Token, 60,
     kCards + "scroll ShopScroll up to \"One-time offers\"", "", "Clipboard > Buy"},
    {"CardOfDetails", "ActivateCardRequest", Currency::Token, 60, "details 24", "",
     "CardDetailsLevelFriend > Activate",
     "data GetClientCardsResponse/PlayerCards/24/Activated false"},
    {"ShopLevel", "PurchaseShopContentCardLevelRequest", Currency::Tavo, 100, kCards,
     "tap \"Low Battery\"", "CardLevelUpConfirmationShop > Confirm"},
    {"ResearchPack", "PurchaseShopContentCardPackRequest", Currency::Token, 65, kCards + "tap More",
     "tap ScreenCardPacks > \"Unclaimed Hat\"", "ScreenCardPackDetails > Buy"},
    {"SkinPack", "PurchaseShopContentCardCosmeticsRequest", Currency::Premium, 1200, kSkins,
     "tap banner1", "CosmeticPackPayload > Buy"},
    {"FeaturedSkin", "PurchaseShopContentCardCosmeticsRequest", Currency::Premium, 240, kSkins,
     "tap featured", "CosmeticPackPayload > Buy"},
    {"SkinOfCard", "PurchaseCosmeticRequest", Currency::Premium, 150,
     "details 27\nswipe Description up 500", "tap Skins > \"Shade Only\"",
     "TapToBuyCosmeticPayload > Buy"},
    {"SkinOfShelf", "PurchaseShopContentCardCosmeticsRequest", Currency::Premium, 240, kSkins,
     "offer skin", "CardCosmeticInspectorScreen > Buy"},
    {"Emote", "PurchaseShopContentEmotesRequest", Currency::Premium, 120,
     kSkins + "scroll ShopScroll up to \"Lucky!\"", "tap \"Snack?\"", "EmoteInspectorScreen > Buy"},
    {"OneTimeOffer", "PurchaseResourceOfferRequest", Currency::Tavo, 250, kExchange, "tap Offer2",
     "ShopCurrencyView > Buy"},
    {"Tokens", "PurchaseCurrencyExchangeRequest", Currency::Premium, 70, kExchange, "tap tokens2",
     "DivudaExchangeCurrencyView > Buy"},
    {"Bytes", "PurchaseCalculatedCurrencyExchangeRequest", Currency::WildByte, 3, "details 2",
     "tap \"Add 3*\"", "NotEnoughCurrencyPayload > Buy"},
    {"Level", "IncrementCardLevelRequest", Currency::Tavo, 400, "details 2",
     "tap LevelUp > \"Level Up\"", "CardLevelUpConfirmation > Confirm",
     "data GetClientCardsResponse/PlayerCards/2/Bytes 200"},
    {"VendingMachine", "ActivateVendingMachineRequest", Currency::Token, 5, "", kArcade, "Pull",
     NoTokens("VendingMachines/0/Tracks/2/Rewards/3")},
    {"VendingTimesFive", "ActivateVendingMachineRequest", Currency::Token, 25, "",
     kArcade + "tap Insert\ntap Insert", "Pull", NoTokens("VendingMachines/0/Tracks/2/Rewards/3")},
    {"Window", "ActivateVisibleRandomMachineRequest", Currency::Token, 7, "", kWindow, "Pull"},
    {"WindowRefilled", "RefreshVisibleRandomMachineRequest", Currency::Premium, 20, "",
     kWindow + "tap Refresh", "PopUp > 20"},
    {"Handbag", "ActivateSingleRandomMachineRequest", Currency::Token, 8, "", kHandbag, "Pull",
     NoTokens("SingleRandomMachines/0/Tracks/0/Rewards/0") +
         NoTokens("SingleRandomMachines/0/Tracks/2/Rewards/0")},
    {"WholeHandbag", "BuyoutSingleRandomMachineRequest", Currency::Token, 75, "",
     kHandbag + "tap AllPrizes", "Pull",
     NoTokens("SingleRandomMachines/0/Tracks/0/Rewards/0") +
         NoTokens("SingleRandomMachines/0/Tracks/2/Rewards/0")},
    {"Door", "ActivateBuyoutMachineRequest", Currency::Token, 12, "", kDoors + "tap Door1", "Pull"},
    {"Hat", "ActivateClassVendingMachineRequest", Currency::Token, 8, "", kHat, "Pull"},
    {"HatRefilled", "RefreshClassVendingMachineRequest", Currency::Premium, 15, "",
     kHat + "tap Refresh", "PopUp > 15"},
    {"DailyMissions", "RefreshDailyMissionsRequest", Currency::Tavo, 100, "tap Missions",
     "tap \"Daily Research\" > Reroll", "PopUp > REFRESH 100", kMissions, true},
    {"WeeklyMissions", "RefreshWeeklyMissionsRequest", Currency::Premium, 20, "tap Missions",
     "tap \"Weekly Research\" > Reroll", "PopUp > REFRESH 20", kMissions, true},
    {"Tournament", "EnterPvpChallengeRequest", Currency::Premium, 40,
     "tap EventsTab\nscroll EventsScroll up to \"No Second Chance\"\ntap \"No Second Chance\"", "",
     "ENTER", "", true},
};
