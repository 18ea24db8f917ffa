#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "data/DatabaseService.h"
#include "protocol/shop/Balances.h"
#include "protocol/shop/Currency.h"

struct FlyCurrencyToBank;
struct GameOverCommandV2;
struct Reward;

/// The server has said what the player has of a currency, which may be as much as before.
struct PlayerBalanceUpdated {
  ::Currency Currency = ::Currency::Unknown;
  int32_t Balance = 0;
};

/// What the player has of each currency, as the server said it last. Whoever has done something
/// that costs or earns asks for the balances anew; counters follow `PlayerBalanceUpdated`.
class CurrencyService : public DatabaseService {
 public:
  static constexpr int32_t kNotKnown = -1;

  void Initialize() override;

  using DatabaseService::Request;
  void RefreshBalances(const std::vector<Currency>& currencies);
  /// It came with the answer to a purchase.
  void SetBalance(Currency currency, int32_t balance);

  /// `kNotKnown` until the server has sent it. Throws for what has no balance: bytes belong to
  /// cards.
  int32_t GetCurrencyBalance(Currency currency) const;
  int32_t GetCurrencyBalance(std::string_view name) const;
  static bool HasBalance(Currency currency) { return ::HasBalance(currency); }
  /// A counter leaves out what the player has won and not seen yet: a prize is counted when it
  /// flies there, not while the machine still draws it.
  int32_t Unseen(Currency currency) const;
  void HoldBack(const std::vector<Reward>& prizes);
  /// Those that have never flown are counted, too.
  void ShowAll();
  /// For what is paid with it and can't be recognised by what it brings.
  std::function<int64_t()> PaysWith(Currency currency) const {
    return [this, currency] { return HasBalance(currency) ? GetCurrencyBalance(currency) : 0; };
  }

  const std::map<Currency, int32_t>& Balances() const { return _balances; }
  int32_t TavoBalance() const { return GetCurrencyBalance(Currency::Tavo); }
  int32_t PremiumBalance() const { return GetCurrencyBalance(Currency::Premium); }
  /// Only known once somebody has asked for it.
  int32_t ActivationBalance() const { return GetCurrencyBalance(Currency::Activation); }
  int32_t TokenBalance() const { return GetCurrencyBalance(Currency::Token); }
  int32_t WildByteBalance() const { return GetCurrencyBalance(Currency::WildByte); }

  std::vector<AnyCommand> GetStartupCommands() override;
  bool IsLoaded() const override;
  void Unload() override;

  // What a currency is called, and how it is drawn. What isn't one has empty texts.

  static Currency ParseCurrency(std::string_view name) { return ::ParseCurrency(name); }
  /// "Credits"
  static std::string GetNameFromCurrency(Currency currency);
  static std::string GetNameFromCurrency(std::string_view name);
  /// The sprite "CurrencyPremium".
  static std::string GetIconFromCurrency(Currency currency);
  /// The text style that draws icon and name: `<style=Credits></style>`.
  static std::string GetIconNameStyleFromCurrency(Currency currency);
  static std::string GetIconNameStyleFromCurrency(std::string_view name);
  /// The text style of a price: "CreditsCost", and what the caller puts after it.
  static std::string GetIconStyleFromCurrency(Currency currency, std::string_view suffix = {});
  static std::string GetIconStyleFromCurrency(std::string_view name, std::string_view suffix = {});

  // Rewards name their currencies in their own way, and machines of the Byte Zone in another.
  static Currency GetCurrencyFromMissionRewardType(std::string_view type);
  static Currency GetCurrencyFromVendingRewardType(std::string_view type);

 private:
  bool IsAnswered(const AnyCommand& question, const void* answer) const override;
  void OnBalance(const PlayerBalanceResponse& response);
  void OnGameOver(const GameOverCommandV2& command);
  void OnFly(const FlyCurrencyToBank& event);

  /// Won, but not seen yet. The balance has it once that has been read again.
  struct Held {
    int32_t amount = 0;
    bool isInBalance = false;
  };

  std::map<Currency, int32_t> _balances;  // those that the server has sent
  std::map<Currency, Held> _unseen;
};
