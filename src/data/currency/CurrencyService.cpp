/*
 * Keeps the balances that the server sends, and turns currencies into names, icons and text
 * styles. Each answer goes through OnBalance into SetBalance, which stores it and announces
 * PlayerBalanceUpdated. Beside the balances runs _unseen: HoldBack notes prizes there, OnBalance
 * marks them as contained in the balance, and OnFly or ShowAll lets them go, so that a counter can
 * subtract Unseen until then. The static lookups touch none of this state.
 */
#include "data/currency/CurrencyService.h"

#include <stdexcept>

#include "data/player/PlayerInfoService.h"
#include "engine/reflect/EnumName.h"
#include "protocol/match/GameOver.h"
#include "protocol/progression/Reward.h"
#include "protocol/shop/CurrencyWidgets.h"

REGISTER_DATABASE_SERVICE(CurrencyService);

namespace {
struct Look {
  const char* name = "";
  const char* iconNameStyle = "";
  // LookOf's default case leaves this in place: an unknown currency has no name, but its price
  // still gets a style.
  const char* costStyle = "NoIconCost";
};

Look LookOf(Currency currency) {
  switch (currency) {
    case Currency::Tavo:
      return {"Tavo Juice", "SoftCurrency", "SoftCurrencyCost"};
    case Currency::Premium:
      return {"Credits", "Credits", "CreditsCost"};
    case Currency::Activation:
      return {"Tavium", "Activation", "ActivationCost"};
    case Currency::Token:
      return {"Tokens", "Token", "TokenCost"};
    case Currency::WildByte:
      return {"Omnibytes", "WildByte", "WildByteCost"};
    default:
      return {};
  }
}
}  // namespace

void CurrencyService::Initialize() {
  Listen(&CurrencyService::OnBalance);
  Listen(&CurrencyService::OnGameOver);
  Listen(&CurrencyService::OnFly);
}

std::vector<AnyCommand> CurrencyService::GetStartupCommands() {
  // IsLoaded waits for these same four, so the two lists have to change together. Activation is in
  // neither.
  return {PlayerBalanceRequest{.Currency = "Tavo"}, PlayerBalanceRequest{.Currency = "Premium"},
          PlayerBalanceRequest{.Currency = "Token"}, PlayerBalanceRequest{.Currency = "WildByte"}};
}

void CurrencyService::RefreshBalances(const std::vector<Currency>& currencies) {
  for (const Currency currency : currencies) {
    Read(PlayerBalanceRequest{.Currency = EnumName(currency)});
  }
}

bool CurrencyService::IsAnswered(const AnyCommand& question, const void* answer) const {
  // Requests for several currencies can be open at once and share one response type, so the
  // currency's name tells which of them is answered. Both casts rely on getting nothing but
  // balance requests and their responses.
  return static_cast<const PlayerBalanceResponse*>(answer)->Currency ==
         question.As<PlayerBalanceRequest>()->Currency;
}

bool CurrencyService::IsLoaded() const {
  // An unknown balance is kNotKnown, -1, so a balance of 0 counts as loaded.
  return TavoBalance() >= 0 && PremiumBalance() >= 0 && TokenBalance() >= 0 &&
         WildByteBalance() >= 0;
}

void CurrencyService::Unload() {
  _balances.clear();
  _unseen.clear();
  DatabaseService::Unload();
}

void CurrencyService::OnBalance(const PlayerBalanceResponse& response) {
  if (!response.Error.empty()) return;
  const Currency currency = ParseCurrency(response.Currency);
  // Marked before SetBalance tells the listeners, so that they already find the prize in Unseen.
  // With a balance of 100 and a prize of 50 held back, Unseen is 0 until the server says 150; from
  // then on it is 50, and the counter stays at 100.
  if (const auto held = _unseen.find(currency); held != _unseen.end())
    held->second.isInBalance = true;
  SetBalance(currency, response.Balance);
  // Holding enough tokens opens features.
  if (currency == Currency::Token) GetService<PlayerInfoService>()->RequestUnlockedFeatures();
}

void CurrencyService::SetBalance(Currency currency, int32_t balance) {
  // What has no balance is dropped here, which keeps _balances free of keys that
  // GetCurrencyBalance would throw for.
  if (!HasBalance(currency)) return;
  _balances[currency] = balance;
  ExecuteLoad(PlayerBalanceUpdated{currency, balance});
}

void CurrencyService::OnGameOver(const GameOverCommandV2&) {
  Request();
}

int32_t CurrencyService::Unseen(Currency currency) const {
  const auto unseen = _unseen.find(currency);
  return unseen == _unseen.end() || !unseen->second.isInBalance ? 0 : unseen->second.amount;
}

void CurrencyService::HoldBack(const std::vector<Reward>& prizes) {
  for (const Reward& prize : prizes) {
    const Currency currency = RewardType::ToCurrency(prize.Type);
    // Prizes of one currency add up. Those without a balance stay out, or OnFly and ShowAll would
    // throw when they look it up.
    if (HasBalance(currency)) _unseen[currency].amount += prize.Amount;
  }
}

void CurrencyService::OnFly(const FlyCurrencyToBank& event) {
  const auto unseen = _unseen.find(event.CurrencyType);
  if (unseen == _unseen.end()) return;
  unseen->second.amount -= event.AmountGained;
  // Of 50 held back, a flight of 20 leaves 30. Once nothing is left the entry goes, so that the
  // next prize starts with isInBalance false.
  if (unseen->second.amount <= 0) _unseen.erase(unseen);
  DispatchEvent(PlayerBalanceUpdated{event.CurrencyType, GetCurrencyBalance(event.CurrencyType)});
}

void CurrencyService::ShowAll() {
  // The map is emptied before the first event, so a listener that asks for Unseen gets 0 for each
  // of these currencies.
  for (const auto& [currency, held] : std::exchange(_unseen, {}))
    DispatchEvent(PlayerBalanceUpdated{currency, GetCurrencyBalance(currency)});
}

int32_t CurrencyService::GetCurrencyBalance(Currency currency) const {
  if (!HasBalance(currency)) throw std::invalid_argument("Requested currency has no balance");
  const auto balance = _balances.find(currency);
  return balance == _balances.end() ? kNotKnown : balance->second;
}
int32_t CurrencyService::GetCurrencyBalance(std::string_view name) const {
  Currency currency;
  if (!EnumFromName(name, currency)) {
    throw std::invalid_argument("Requested currency is not a valid CurrencyType");
  }
  return GetCurrencyBalance(currency);
}

std::string CurrencyService::GetNameFromCurrency(Currency currency) {
  return LookOf(currency).name;
}
std::string CurrencyService::GetNameFromCurrency(std::string_view name) {
  return GetNameFromCurrency(ParseCurrency(name));
}
std::string CurrencyService::GetIconFromCurrency(Currency currency) {
  return IconOf(currency);
}
std::string CurrencyService::GetIconNameStyleFromCurrency(Currency currency) {
  return LookOf(currency).iconNameStyle;
}
std::string CurrencyService::GetIconNameStyleFromCurrency(std::string_view name) {
  return GetIconNameStyleFromCurrency(ParseCurrency(name));
}
std::string CurrencyService::GetIconStyleFromCurrency(Currency currency, std::string_view suffix) {
  return LookOf(currency).costStyle + std::string(suffix);
}
std::string CurrencyService::GetIconStyleFromCurrency(std::string_view name,
                                                      std::string_view suffix) {
  return GetIconStyleFromCurrency(ParseCurrency(name), suffix);
}

Currency CurrencyService::GetCurrencyFromMissionRewardType(std::string_view type) {
  if (type == "Bytes") return Currency::CardByte;
  if (type == "Credits") return Currency::Premium;
  if (type == "Tavos") return Currency::Tavo;
  if (type == "Activation") return Currency::Activation;
  if (type == "Tokens") return Currency::Token;
  if (type == "WildBytes") return Currency::WildByte;
  return Currency::Unknown;
}
Currency CurrencyService::GetCurrencyFromVendingRewardType(std::string_view type) {
  // Vending machines say "Juice" for Tavo; their "Tavos" is turned away before the mission names
  // could accept it.
  if (type == "Juice") return Currency::Tavo;
  return type == "Tavos" ? Currency::Unknown : GetCurrencyFromMissionRewardType(type);
}
