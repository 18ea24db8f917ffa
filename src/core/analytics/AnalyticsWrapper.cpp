/*
 * Sends an event to up to three services: the analytics of players, the developers' own in a
 * development build, and the attribution service for the names in the two lists below. The Log
 * functions and PublishNextCount only put together a name and parameters; PublishAnalyticsEvent
 * then checks the values, writes the log line and does the sending. Attribution also needs a token
 * in the settings for the current build. What it is told once for each device is remembered in the
 * device's preferences, while the counts behind names such as "cards_leveled_3" are kept in
 * AppState.
 */
#include "core/analytics/AnalyticsWrapper.h"

#include <set>
#include <sstream>

#include "core/IdentityClient.h"
#include "core/settings/Settings.h"
#include "core/state/AppState.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/reflect/EnumName.h"

namespace {
using EventData = AnalyticsWrapper::EventData;

using Names = std::set<std::string, std::less<>>;

// Splits at any white space, so the line breaks and blank lines in the lists below only group the
// names. A name listed twice counts once.
Names Words(const char* text) {
  std::istringstream words(text);
  return {std::istream_iterator<std::string>(words), {}};
}

// What the attribution service is told each time. The settings hold its token for each event and
// build; an event without one isn't sent.
const Names EventKeyMappings = Words(R"(
  bootstrap_start bootstrap_load_done session_start_request session_start_response
  trailer_start trailer_finish trailer_skip

  card_unlocked create_new_deck edit_profile skipped_cutscene
  cosmetic_pack_purchase cosmetic_skin_purchase currency_exchange_purchase
  matchBegin_DailyChallenge matchBegin_Ranked
  central_circuit_run_start central_circuit_run_end turbo_draft_start turbo_draft_end

  research_road_level_4 research_road_level_9 research_road_level_15 research_road_level_30
  research_road_level_50 research_road_level_75 research_road_level_100
  cards_owned_30 cards_owned_50 cards_owned_100 cards_owned_150 cards_owned_200
  skins_owned_5 skins_owned_25 skins_owned_100 skins_owned_200 skins_owned_500 skins_owned_1000
  emotes_owned_8 emotes_owned_12 emotes_owned_20 emotes_owned_30 emotes_owned_50
  profiles_owned_8 profiles_owned_10 profiles_owned_15 profiles_owned_20
  arcade_machine_pulls_1 arcade_machine_pulls_3 arcade_machine_pulls_5 arcade_machine_pulls_10
  arcade_machine_pulls_25 arcade_machine_pulls_50 arcade_machine_pulls_100
  cards_leveled_4 cards_leveled_8 cards_leveled_15 cards_leveled_30 cards_leveled_50
  rr_watched_cutscene_to_end_1 rr_watched_cutscene_to_end_2 rr_watched_cutscene_to_end_3
  rr_watched_cutscene_to_end_10
  journey_watched_cutscene_to_end_1 journey_watched_cutscene_to_end_3
  journey_watched_cutscene_to_end_5 journey_watched_cutscene_to_end_10
  journey_challenges_completed_1 journey_challenges_completed_3 journey_challenges_completed_5
  journey_challenges_completed_10 journey_challenges_completed_20 journey_challenges_completed_50
  missions_completed_1 missions_completed_3 missions_completed_10
)");

// What it is told once for each device, by these names.
const Names FTUEEventKeyMappings = Words(R"(
  unique_tutorial_begin unique_tutorial_complete
  unique_tutorial_start_match_1 unique_tutorial_finish_match_1
  unique_tutorial_start_match_2 unique_tutorial_finish_match_2
  unique_tutorial_start_match_3 unique_tutorial_finish_match_3
  unique_tutorial_start_dashboard_1 unique_tutorial_finish_dashboard_1
  unique_tutorial_start_dashboard_2 unique_tutorial_finish_dashboard_2

  unique_card_unlocked unique_create_new_deck unique_edit_profile unique_skipped_cutscene
  unique_cosmetic_equipped_3 unique_cosmetic_pack_purchase unique_cosmetic_skin_purchase
  unique_emote_purchase unique_matchBegin_Ranked unique_matchBegin_DailyChallenge
  unique_central_circuit_run_start unique_central_circuit_run_end
  unique_turbo_draft_start unique_turbo_draft_end
)");

std::string TextOf(const AppAnalytics::Value& value) {
  return std::visit([](const auto& plain) { return fmt::format("{}", plain); }, value);
}

/// False when this build has no token for the event.
bool SendAttribution(const std::string& name, const EventData& data) {
  const Settings& settings = Settings::Current();
  // Tokens are grouped by build first and by event name second. A missing build, a missing name
  // and an empty token all give false, and nothing is sent.
  const auto tokens = settings.AttributionEventTokens.find(settings.CurrentBuild());
  if (tokens == settings.AttributionEventTokens.end()) return false;
  const auto token = tokens->second.find(name);
  if (token == tokens->second.end() || token->second.empty()) return false;

  Attribution::Event event{.token = token->second};
  for (const auto& [key, value] : data) {
    // Typed() is read without a check here, because PublishAnalyticsEvent has already dropped
    // events in which a value is none. A new caller has to keep to that.
    event.callbackParameters.emplace_back(key, TextOf(*value.Typed()));
  }
  // Partners get the same list as the callbacks, so a parameter added to an event reaches both.
  event.partnerParameters = event.callbackParameters;
  Device::Current().attribution->Track(event);
  LogInfo("[AnalyticsWrapper] attribution event {}", name);
  return true;
}

void WarnOfMissingToken(std::string_view mapping, const std::string& name) {
  LogWarning("[AnalyticsWrapper] Invalid {} for eventKey={} on AppId={}", mapping, name,
             Device::Current().application.identifier);
}
}  // namespace

void AnalyticsWrapper::PublishAnalyticsEvent(const Component& context, const std::string& eventName,
                                             const EventData& eventData) {
  std::string line = fmt::format("stat=\"{}\"", eventName);
  AppAnalytics::Parameters parameters, plain;
  for (const auto& [name, value] : eventData) {
    // Returns before anything is sent, so an event reaches the services with all of its parameters
    // or not at all. The STAT line isn't written either.
    if (!value.Typed()) {
      return LogError("[AnalyticsWrapper] error parsing eventData, err={} of {} has no value", name,
                      eventName);
    }
    parameters.emplace_back(name, *value.Typed());
    // Plain() needs no check of its own: each constructor of AnalyticsValue sets both forms or
    // neither.
    plain.emplace_back(name, *value.Plain());
    line += fmt::format(" {}=\"{}\"", name, TextOf(*value.Typed()));
  }
  LogInfo("[STAT]: {}", line);

  Device& device = Device::Current();
  const Settings& settings = Settings::Current();
  const BuildKind build = settings.CurrentBuild();
  // The developers' analytics get the values as they are in the game, and no userId.
  if (build == BuildKind::Development) device.productAnalytics->Track(eventName, plain);
  const auto* identity = context.GetService<IdentityClient>();
  if (identity && identity->User()) {
    // Added after the log line was written and to this list alone, so the id of the player appears
    // neither in the STAT line nor in what attribution gets. Before there is a user, the event
    // goes out without it.
    parameters.insert(parameters.begin(), {"userId", identity->User()->id});
  }
  device.appAnalytics->Track(eventName, parameters);

  // Switched off for one of our builds: nothing to warn about.
  if (build != BuildKind::Unrecognised && settings.AttributionAppToken().empty()) return;
  // A name outside the list is no reason to warn; only a listed name without a token is.
  if (EventKeyMappings.contains(eventName) && !SendAttribution(eventName, eventData)) {
    WarnOfMissingToken("EventKeyMapping", eventName);
  }

  // The prefixed name serves three purposes: it is looked up in the list, it is the event name for
  // which a token is needed, and it is the key in the preferences.
  const std::string firstTime = FTUEPrefix + eventName;
  if (!FTUEEventKeyMappings.contains(firstTime) || !HasNeverLoggedEvent(firstTime)) return;
  if (SendAttribution(firstTime, eventData)) {
    // Remembered only once the event was passed on. In a build without a token the key stays
    // unset, so the first time is still open when a later build has one.
    device.preferences.SetInt(firstTime, 1);
  } else {
    WarnOfMissingToken("FTUEEventKeyMapping", firstTime);
  }
}

// With 3 remembered under the key and the prefix "cards_leveled_", this publishes
// "cards_leveled_4" and remembers 4. The next one, "cards_leveled_5", still goes to the analytics
// of players, but not to attribution, whose list goes on with 8. The context must have an AppState
// among its services.
void AnalyticsWrapper::PublishNextCount(const Component& context, std::string_view eventPrefix,
                                        std::string_view countKey) {
  auto* state = context.GetService<AppState>();
  const int count = state->GetStateVariable(countKey, 0) + 1;
  PublishAnalyticsEvent(context, fmt::format("{}{}", eventPrefix, count));
  state->SetStateVariable(countKey, count);
}

// Looks in the preferences of the device and not in AppState, so the answer holds for the device,
// whichever user is signed in.
bool AnalyticsWrapper::HasNeverLoggedEvent(std::string_view key) {
  return !Device::Current().preferences.Has(key);
}

// The amount is a 32-bit number, so 50 reaches the analytics of players as the text "50" and the
// developers' own as the number 50. Making the parameter 64 bits wide would change the type in the
// players' reports.
void AnalyticsWrapper::LogEarnedVirtualCurrency(const Component& context, Currency currency,
                                                int32_t amount, const std::string& earnMethod) {
  PublishAnalyticsEvent(context, "earn_virtual_currency",
                        {{"virtual_currency_name", EnumName(currency)},
                         {"value", amount},
                         {"earn_method", earnMethod}});
}

void AnalyticsWrapper::LogSpendVirtualCurrency(const Component& context, int32_t cost,
                                               const std::string& currencyName,
                                               const std::string& itemName) {
  PublishAnalyticsEvent(
      context, "spend_virtual_currency",
      {{"value", cost}, {"virtual_currency_name", currencyName}, {"item_name", itemName}});
}

// A purchase gives one event for the currency spent and, for the three product types in the table,
// a second one for the product. Other types are reported as spending only.
void AnalyticsWrapper::LogPurchasesFromShopSlot(const Component& context,
                                                const ShopPurchase& purchase) {
  const std::string currency = EnumName(purchase.PaidWith);
  LogSpendVirtualCurrency(context, purchase.Cost, currency, purchase.DisplayName);
  static constexpr std::pair<std::string_view, Name> kEvents[] = {
      {"CardCosmeticPack", CosmeticPackPurchase},
      {"CardCosmeticSkin", CosmeticSkinPurchase},
      {"Emote", EmotePurchase}};
  for (const auto& [type, event] : kEvents) {
    // The types in the table differ from each other, so at most one row matches and no purchase is
    // reported twice under a product event.
    if (type != purchase.ProductType) continue;
    LogKnownPurchasedProduct(context, event, purchase.Cost, currency, purchase.ItemId,
                             purchase.DisplayName);
  }
}

// The event name decides whether attribution hears of it as well: the lists above hold
// "cosmetic_pack_purchase" both for each time and for the first time, but an emote purchase only
// for the first.
void AnalyticsWrapper::LogKnownPurchasedProduct(const Component& context,
                                                const std::string& eventName, int32_t cost,
                                                const std::string& currencyName, int32_t itemId,
                                                const std::string& productName) {
  PublishAnalyticsEvent(context, eventName,
                        {{"value", cost},
                         {"virtual_currency_name", currencyName},
                         {"item_id", itemId},
                         {"product_name", productName}});
}

// The card is sent under the parameter name "friend", here and in LogGlobalSkinChange. The two
// events differ in their name only, so reports can compare them.
void AnalyticsWrapper::LogPerDeckSkinChange(const Component& context, const std::string& card,
                                            const std::string& cosmetic) {
  PublishAnalyticsEvent(context, "deck_skin_change", {{"friend", card}, {"cosmetic", cosmetic}});
}

void AnalyticsWrapper::LogGlobalSkinChange(const Component& context, const std::string& card,
                                           const std::string& cosmetic) {
  PublishAnalyticsEvent(context, "global_skin_change", {{"friend", card}, {"cosmetic", cosmetic}});
}
