/*
 * Checks what the game reports to its analytics services and what it keeps out of the log. The
 * fixture replaces the device's three services with recorders and sets tokens for the development
 * build; the tests then publish events or let controls and the device cause them. One published
 * event can reach the app and product analytics with values of different types, and attribution as
 * a bare token. Log lines are counted through the base fixture, which also puts the settings back.
 */
#include "core/ConnectionTracker.h"
#include "core/analytics/AnalyticsInitializers.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/assets/LowMemoryService.h"
#include "core/state/DeviceIdentifier.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"
#include "protocol/session/ConnectionEvents.h"
#include "tests/core/GameTest.h"
#include "ui/EmitAnalyticsOnInteraction.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;

/// The analytics services' far ends.
struct Received : AppAnalytics {
  std::vector<std::pair<std::string, Parameters>> events;
  void SetCollection(bool) override {}
  void Track(std::string_view event, const Parameters& parameters) override {
    events.emplace_back(event, parameters);
  }
};
struct Developers : ProductAnalytics {
  // Only the last event's parameters are kept.
  Parameters latest;
  void SetEndpoint(std::string) override {}
  void TrackSessions(bool) override {}
  void Start(std::string) override {}
  void Track(std::string_view, const Parameters& parameters) override { latest = parameters; }
};
struct Attributed : Attribution {
  std::string appToken;
  // Starts as the value that isn't expected, so Sandbox can only come from Start.
  Environment environment = Environment::Production;
  std::vector<std::string> tokens;
  void Start(std::string token, Environment where, LogLevel) override {
    appToken = token;
    environment = where;
  }
  void Track(const Event& event) override { tokens.push_back(event.token); }
};

class AnalyticsTest : public GameTest {
 protected:
  AnalyticsTest() {
    // The device owns the recorders; the plain pointers are for reading them and are good for as
    // long as the device keeps them.
    device.appAnalytics.reset(reports = new Received);
    device.productAnalytics.reset(developers = new Developers);
    device.attribution.reset(attribution = new Attributed);
    Settings& settings = Settings::Current();
    // Each token contains the word secret, so one search of the log shows whether any has slipped
    // in.
    settings.AttributionAppTokens[BuildKind::Development] = "secretapp";
    settings.AttributionEventTokens[BuildKind::Development] = {{"card_unlocked", "secret1"},
                                                               {"unique_card_unlocked", "secret2"},
                                                               {"edit_profile", "secret3"}};
  }
  std::vector<std::string> Names() const {
    std::vector<std::string> names;
    for (const auto& [name, parameters] : reports->events) names.push_back(name);
    return names;
  }

  Received* reports;
  Developers* developers;
  Attributed* attribution;
};

TEST_F(AnalyticsTest, TellsValuesAsThoseWhoReadThemExpect) {
  // The same four values arrive in two forms. App analytics gets the short number and the flag as
  // the texts 5 and True, while product analytics gets a 64-bit number and a real bool.
  AnalyticsWrapper::PublishAnalyticsEvent(
      view, "opened", {{"short", 5}, {"long", int64_t(5)}, {"share", 0.5}, {"on", true}});
  EXPECT_THAT(reports->events,
              ElementsAre(std::pair(
                  std::string("opened"),
                  AppAnalytics::Parameters{
                      {"short", "5"}, {"long", int64_t(5)}, {"share", 0.5}, {"on", "True"}})));
  EXPECT_EQ(developers->latest,
            (AppAnalytics::Parameters{
                {"short", int64_t(5)}, {"long", int64_t(5)}, {"share", 0.5}, {"on", true}}));
  EXPECT_EQ(Logged(R"([STAT]: stat="opened" short="5" long="5" share="0.5" on="True")"), 1);

  device.identity->SignInAnonymously();
  AnalyticsWrapper::LogSpendVirtualCurrency(view, 30, "Tavo", "Pack");
  // Once somebody is signed in, the user's id leads the parameters.
  EXPECT_EQ(
      reports->events.back().second.front(),
      (std::pair<std::string, AppAnalytics::Value>("userId", device.identity->CurrentUser()->id)));

  // An optional without a value can't be written, so the whole event is dropped: neither its name
  // nor its token arrives, and one error is logged.
  AnalyticsWrapper::PublishAnalyticsEvent(view, "card_unlocked",
                                          {{"card", std::optional<std::string>()}});
  EXPECT_THAT(Names(), ElementsAre("opened", "spend_virtual_currency"));
  EXPECT_THAT(attribution->tokens, IsEmpty());
  EXPECT_EQ(Logged("[AnalyticsWrapper] error parsing eventData, err="), 1);
}

TEST_F(AnalyticsTest, AdvertisersHearOfFirstTimesOnce) {
  for (const char* event : {"card_unlocked", "card_unlocked", "opened", "trailer_start"}) {
    AnalyticsWrapper::PublishAnalyticsEvent(view, event);
  }
  // The first card_unlocked sends its own token and that of its unique twin, the second only its
  // own. The other two events have no tokens.
  EXPECT_THAT(attribution->tokens, ElementsAre("secret1", "secret2", "secret1"));
  // The first time is remembered in the device's preferences, which is what stops the twin from
  // being sent again.
  EXPECT_EQ(device.preferences.GetInt("unique_card_unlocked"), 1);
  EXPECT_EQ(Logged("Invalid EventKeyMapping for eventKey=trailer_start on AppId=tavodivuda.client"),
            1);
  // A missing token holds back attribution only; all four events reach app analytics.
  EXPECT_EQ(Names().size(), 4);

  // A first time that wasn't sent comes again.
  AnalyticsWrapper::PublishAnalyticsEvent(view, "edit_profile");
  // The event itself has a token but its unique twin has none. The twin therefore isn't marked as
  // sent and can be tried again another time.
  EXPECT_EQ(Logged("Invalid FTUEEventKeyMapping for eventKey=unique_edit_profile on AppId="), 1);
  EXPECT_TRUE(AnalyticsWrapper::HasNeverLoggedEvent("unique_edit_profile"));
  EXPECT_EQ(Logged("secret"), 0);
}

TEST_F(AnalyticsTest, AttributionNeedsATokenAndAKnownBuild) {
  // Adding the component is enough to start attribution.
  Object::Create("boot").Add<AttributionInitializer>();
  EXPECT_EQ(attribution->appToken, "secretapp");
  EXPECT_EQ(attribution->environment, Attribution::Environment::Sandbox);

  // The app's identifier no longer matches the one set for the build. Attribution then isn't
  // started, and even an event with a token sends nothing.
  Settings::Current().BuildIdentifiers[BuildKind::Development] = "another";
  // Emptied so that the token of the first start can't be taken for a second one.
  attribution->appToken.clear();
  Object::Create("boot").Add<AttributionInitializer>();
  AnalyticsWrapper::PublishAnalyticsEvent(view, "card_unlocked");
  EXPECT_EQ(attribution->appToken, "");
  EXPECT_THAT(attribution->tokens, IsEmpty());
  EXPECT_EQ(Logged("tavodivuda.client is none of our builds"), 1);
  EXPECT_EQ(Logged("secret"), 0);
}

TEST_F(AnalyticsTest, ShopPurchasesTellWhatWasBought) {
  AnalyticsWrapper::LogPurchasesFromShopSlot(
      view, {"Emote", 40, Currency::Premium, "Wave", /*ItemId=*/7});
  // A pack is reported as spending only, whereas an emote also gets a purchase event of its own.
  AnalyticsWrapper::LogPurchasesFromShopSlot(view, {"CardPack", 10, Currency::Tavo, "Pack", 1});
  EXPECT_THAT(Names(),
              ElementsAre("spend_virtual_currency", "emote_purchase", "spend_virtual_currency"));
  // The second event is the emote's purchase. Its price and item id are sent as text.
  EXPECT_EQ(reports->events[1].second,
            (AppAnalytics::Parameters{{"value", "40"},
                                      {"virtual_currency_name", "Premium"},
                                      {"item_id", "7"},
                                      {"product_name", "Wave"}}));
}

TEST_F(AnalyticsTest, ControlsReportTheirUse) {
  Object& object = Object::Create("PlayButton", &container);
  Button& button = object.Add<Button>();
  Toggle& toggle = object.Add<Toggle>();
  InputField& field = object.Add<InputField>();
  // Added last, when the controls it reports on are already on the object. The object's name ends
  // each event name, and for the toggle the new value goes in too.
  object.Add<EmitAnalyticsOnInteraction>();
  button.clicked.Raise();
  toggle.SetOn(true);
  field.submitted.Raise("text");
  EXPECT_THAT(Names(),
              ElementsAre("button_onClick_PlayButton", "toggle_onValueChanged_true_PlayButton",
                          "inputfield_onSubmit_PlayButton"));
}

TEST_F(AnalyticsTest, TheDeviceTellsWhatHappensToIt) {
  // Set before the tracker exists, so the first frame finds nothing changed.
  device.assumedReachability = Reachability::LocalNetwork;
  // Asked for only to bring the services into being; their results aren't used.
  Service<ConnectionTracker>();
  Service<LowMemoryService>();
  std::vector<NetworkReachabilityChanged> changes;
  Service<GameEventDispatcher>().AddListener<NetworkReachabilityChanged>(
      [&](const NetworkReachabilityChanged& change) { changes.push_back(change); });
  Frame();
  EXPECT_THAT(changes, IsEmpty());
  device.assumedReachability = Reachability::None;
  Frame();
  // A second frame in the same state must not report the change again.
  Frame();
  ASSERT_EQ(changes.size(), 1);
  EXPECT_EQ(changes[0].currentReachability, Reachability::None);
  EXPECT_EQ(changes[0].previousReachability, Reachability::LocalNetwork);

  world.LowMemory();
  EXPECT_THAT(Names(), ElementsAre("low_memory_warning"));

  const std::string id = Service<DeviceIdentifier>().GetUUID(false);
  EXPECT_FALSE(id.empty());
  // Signing in must not change the id that was given out before.
  device.identity->SignInAnonymously();
  EXPECT_EQ(Service<DeviceIdentifier>().GetUUID(true), id);
  EXPECT_EQ(Service<DeviceIdentifier>().GetUUID(true), id);
  // Of the three calls two miss the cache and one hits it, yet they all return the same id.
  EXPECT_EQ(Logged("cache MISS"), 2);
  EXPECT_EQ(Logged("cache HIT"), 1);
}
}  // namespace
