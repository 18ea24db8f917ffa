#pragma once

#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/AnalyticsEvents.h"
#include "data/Currency.h"
#include "engine/device/Reporting.h"

class Component;

/// What is told along with an event: a number, a text, a switch, or none. Only 64-bit whole numbers
/// and doubles are told as numbers; those who read the reports rely on all others being texts.
class AnalyticsValue {
 public:
  AnalyticsValue(std::nullptr_t) {}                                     // NOLINT
  AnalyticsValue(std::string text) : _value(std::move(text)) {}         // NOLINT
  AnalyticsValue(std::string_view text) : _value(std::string(text)) {}  // NOLINT
  AnalyticsValue(const char* text) {
    if (text) _value = std::string(text);
  }  // NOLINT
  template <class T>
  requires std::is_arithmetic_v<T> AnalyticsValue(T number) {  // NOLINT
    if constexpr (std::is_same_v<T, bool>) {
      _value = std::string(number ? "True" : "False");
    } else if constexpr (std::is_same_v<T, double>) {
      _value = number;
    } else if constexpr (std::is_integral_v<T> && std::is_signed_v<T> && sizeof(T) == 8) {
      _value = int64_t(number);
    } else {
      _value = fmt::format("{}", number);
    }
  }
  template <class T>
  AnalyticsValue(const std::optional<T>& value) {  // NOLINT
    if (value) *this = AnalyticsValue(*value);
  }

  const std::optional<AppAnalytics::Value>& Typed() const { return _value; }

 private:
  std::optional<AppAnalytics::Value> _value;
};

/// What was bought in the shop.
struct ShopPurchase {
  std::string ProductType;  ///< "CardCosmeticPack", "CardCosmeticSkin", "Emote" and others
  int32_t Cost = 0;
  Currency PaidWith = Currency::Unknown;
  std::string DisplayName;
  int32_t ItemId = 0;  ///< of the pack, the skin or the emote
};

/// Reports what the player does. All of the client's reports pass here: they are logged and go to
/// the analytics of players, in development builds to the developers' own, and some to the service
/// that finds out which advertisement brought a player.
class AnalyticsWrapper : public AnalyticsEvents {
 public:
  using EventData = std::vector<std::pair<std::string, AnalyticsValue>>;

  /// An event with a value that is none is dropped, with a line in the log.
  static void PublishAnalyticsEvent(const Component& context, const std::string& eventName,
                                    const EventData& eventData = {});
  /// Whether nothing is remembered under this key, as "unique_card_unlocked".
  static bool HasNeverLoggedEvent(std::string_view key);

  static void LogEarnedVirtualCurrency(const Component& context, Currency currency, int32_t amount,
                                       const std::string& earnMethod);
  static void LogSpendVirtualCurrency(const Component& context, int32_t cost,
                                      const std::string& currencyName, const std::string& itemName);
  static void LogPurchasesFromShopSlot(const Component& context, const ShopPurchase& purchase);
  static void LogKnownPurchasedProduct(const Component& context, const std::string& eventName,
                                       int32_t cost, const std::string& currencyName,
                                       int32_t itemId, const std::string& productName);
  static void LogPerDeckSkinChange(const Component& context, const std::string& card,
                                   const std::string& cosmetic);
  static void LogGlobalSkinChange(const Component& context, const std::string& card,
                                  const std::string& cosmetic);
};
