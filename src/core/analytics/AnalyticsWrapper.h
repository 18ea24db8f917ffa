#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/analytics/AnalyticsEvents.h"
#include "core/analytics/AnalyticsValue.h"
#include "protocol/shop/Currency.h"

class Component;

/// What was bought in the shop.
struct ShopPurchase {
  std::string ProductType;  ///< "CardCosmeticPack", "CardCosmeticSkin", "Emote" and others
  int32_t Cost = 0;
  Currency PaidWith = Currency::Unknown;
  std::string DisplayName;
  int32_t ItemId = 0;  ///< of the pack, the skin or the emote
};

/// Reports what the player does. All of the client's reports pass through here: they are logged and
/// go to the analytics of players, with `--dev` to the developers' own, and some to the service
/// that finds out which advertisement brought a player.
class AnalyticsWrapper : public AnalyticsEvents {
 public:
  using EventData = std::vector<std::pair<std::string, AnalyticsValue>>;

  /// An event in which a value is none is dropped, with a line in the log.
  static void PublishAnalyticsEvent(const Component& context, const std::string& eventName,
                                    const EventData& eventData = {});
  /// Something that is counted has happened once more: "cards_leveled_3". How often is remembered
  /// under the key.
  static void PublishNextCount(const Component& context, std::string_view eventPrefix,
                               std::string_view countKey);
  /// Whether nothing is remembered under this key, such as "unique_card_unlocked".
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
