/*
 * Checks the services that keep what the server knows about a player: balances, profile, feature
 * levers, game modes, tips, looks and creator codes. The fixture signs in and plays until
 * connected. A test then either loads everything from the test server or dispatches single
 * responses on view, to choose their content itself. Requests are answered only while the game is
 * played on, so the tests wait with PlayUntil before they look, and use a short Play to show that
 * nothing more happens.
 */
#include "data/DatabaseLoader.h"
#include "data/currency/CreatorCodeService.h"
#include "data/currency/CurrencyService.h"
#include "data/game/FeatureService.h"
#include "data/game/GameModeDatabaseService.h"
#include "data/game/GameTipsService.h"
#include "data/player/PlayerInfoService.h"
#include "data/player/PlayerProfileCustomizationService.h"
#include "data/rewards/RewardService.h"
#include "engine/device/Texts.h"
#include "protocol/match/GameOver.h"
#include "server/Balances.h"
#include "server/Profile.h"
#include "tests/net/OnlineTest.h"

namespace {
using testing::ElementsAre;
using testing::Pair;

/// A player who has come to the menu, with the services that know about him.
class PlayerDataTest : public OnlineTest {
 protected:
  // The services are fetched by the member initializers, so they exist before the sign-in starts.
  // EXPECT is used because ASSERT can't return from a constructor.
  PlayerDataTest() {
    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
  }
  bool Load() {
    loader.RequestDatabases();
    return PlayUntil([this] { return !loader.DatabasesLoading(); });
  }
  // Whether each service is loaded, as one list, so that a test can demand the same of all six.
  std::vector<bool> Loaded() {
    return {currencies.IsLoaded(), player.IsLoaded(), levers.IsLoaded(),
            modes.IsLoaded(),      tips.IsLoaded(),   looks.IsLoaded()};
  }
  // The server's own record of the player, to compare with what the services say. The result is
  // dereferenced unchecked, so a player must have connected, which the constructor waits for.
  server::Player& OnServer() { return *server->LatestPlayer(); }

  DatabaseLoader& loader = Service<DatabaseLoader>();
  CurrencyService& currencies = Service<CurrencyService>();
  PlayerInfoService& player = Service<PlayerInfoService>();
  FeatureService& levers = Service<FeatureService>();
  GameModeDatabaseService& modes = Service<GameModeDatabaseService>();
  GameTipsService& tips = Service<GameTipsService>();
  PlayerProfileCustomizationService& looks = Service<PlayerProfileCustomizationService>();
};

TEST_F(PlayerDataTest, OneBatchFillsEveryServiceAndALogOutEmptiesThem) {
  EXPECT_THAT(Loaded(), testing::Each(false));
  ASSERT_TRUE(Load());
  EXPECT_THAT(Loaded(), testing::Each(true));
  EXPECT_EQ(currencies.GetCurrencyBalance("Premium"), 1480);
  // Being loaded doesn't mean that each balance is known: this one still has the marker for
  // unknown.
  EXPECT_EQ(currencies.ActivationBalance(), CurrencyService::kNotKnown);
  EXPECT_EQ(player.LocalPlayerInfo().NameAndHash.Name, "Momo");
  EXPECT_TRUE(player.IsFeatureUnlocked("ByteZone"));
  EXPECT_TRUE(levers.FeatureEnabled(FeatureLevers::FullDetailProfile));
  // Lever names are compared with case, and a name that isn't known counts as off.
  EXPECT_FALSE(levers.FeatureEnabled("fulldetailprofile"));
  EXPECT_EQ(modes.GetRecord(GameMode::Constructed).name, "Deck Duel");
  // A mode without a record gives one with the id None instead of an exception, so callers have to
  // look at the id.
  EXPECT_EQ(modes.GetRecord(GameMode(77)).id, GameMode::None);
  EXPECT_FALSE(modes.CarouselMessages()->empty());
  EXPECT_FALSE(tips.Tips()->empty());
  EXPECT_GT(tips.ShowCount(), 0);
  EXPECT_LT(looks.PlayerThemes()->size(), looks.ActiveThemes()->size());
  EXPECT_FALSE(looks.Titles()->empty());

  view.DispatchEvent(PlayerLogOut{});
  EXPECT_THAT(Loaded(), testing::Each(false));
  // After a log out the balance is unknown again, which is not the same as 0.
  EXPECT_EQ(currencies.PremiumBalance(), CurrencyService::kNotKnown);
  EXPECT_EQ(player.LocalPlayerInfo().NameAndHash.Name, "");
  EXPECT_FALSE(player.IsFeatureUnlocked("ByteZone"));
  EXPECT_FALSE(levers.FeatureEnabled(FeatureLevers::FullDetailProfile));
}

TEST_F(PlayerDataTest, BalancesAreToldAsTheServerHasThem) {
  std::vector<std::pair<Currency, int>> told;
  Listen<PlayerBalanceUpdated>(
      [&](const auto& event) { told.emplace_back(event.Currency, event.Balance); });
  const auto answer = [&](const char* currency, int balance, const char* error = "") {
    view.DispatchEvent(
        PlayerBalanceResponse{.Currency = currency, .Balance = balance, .Error = error});
  };
  answer("Token", 40);
  answer("Tavo", 3);
  // This and the next two are not told: CardByte is no balance that the service keeps, "premium"
  // is not spelled like "Premium", and the 9 comes with an error, so Tavo stays at 3.
  answer("CardByte", 5);
  answer("premium", 5);
  answer("Tavo", 9, "no such player");
  EXPECT_THAT(told, ElementsAre(Pair(Currency::Token, 40), Pair(Currency::Tavo, 3)));
  EXPECT_EQ(currencies.TavoBalance(), 3);
  EXPECT_FALSE(currencies.IsLoaded());
  // More tokens may have opened something.
  ASSERT_TRUE(PlayUntil([this] { return Received("GetFeatureUnlocksRequest").size() == 1; }));

  // The end of a match makes the service ask for its balances, four requests in all. Their answers
  // complete what the single ones above left open.
  view.DispatchEvent(GameOverCommandV2{});
  EXPECT_TRUE(PlayUntil([this] { return currencies.IsLoaded(); }));
  EXPECT_EQ(Received("PlayerBalanceRequest").size(), 4u);
  EXPECT_THROW(currencies.GetCurrencyBalance(Currency::CardByte), std::invalid_argument);
  EXPECT_THROW(currencies.GetCurrencyBalance("Juice"), std::invalid_argument);
}

TEST(CurrencyNames, AreTextsStylesAndSprites) {
  using C = CurrencyService;
  EXPECT_EQ(C::GetNameFromCurrency("Tavo"), "Tavo Juice");
  EXPECT_EQ(C::GetIconFromCurrency(Currency::WildByte), "CurrencyWildByte");
  EXPECT_EQ(C::GetIconNameStyleFromCurrency(Currency::Tavo), "SoftCurrency");
  EXPECT_EQ(C::GetIconStyleFromCurrency(Currency::Premium), "CreditsCost");
  // CardByte has no style of its own and gets the one without an icon. The size is added at the
  // end.
  EXPECT_EQ(C::GetIconStyleFromCurrency("CardByte", "Small"), "NoIconCostSmall");
  // A number outside the enum is answered, not met with an exception.
  EXPECT_EQ(C::GetNameFromCurrency(Currency(99)), "");
  // Each of the two has a name of its own for the same juice.
  EXPECT_EQ(C::GetCurrencyFromMissionRewardType("Tavos"), Currency::Tavo);
  EXPECT_EQ(C::GetCurrencyFromMissionRewardType("Juice"), Currency::Unknown);
  EXPECT_EQ(C::GetCurrencyFromVendingRewardType("Juice"), Currency::Tavo);
  EXPECT_EQ(C::GetCurrencyFromVendingRewardType("Tavos"), Currency::Unknown);
  EXPECT_EQ(C::GetCurrencyFromVendingRewardType("WildBytes"), Currency::WildByte);
}

TEST_F(PlayerDataTest, ProfilesOfOthersAreToldAndNotKept) {
  std::vector<uint32_t> others;
  // Profiles of others go out as an event only; the service doesn't keep them.
  Listen<OtherPlayerInfoReceived>(
      [&](const auto& event) { others.push_back(event.PlayerInfoAndStats.PlayerId); });
  // Asked for before the player's own has come.
  player.RequestPlayerInfo(122);
  ASSERT_TRUE(PlayUntil([&] { return others.size() == 1; }));
  // The first profile to arrive belongs to someone else and must not be taken for the player's
  // own.
  EXPECT_FALSE(player.HasLocalPlayerInfo());
  player.RequestLocalPlayerInfo();
  ASSERT_TRUE(PlayUntil([this] { return player.HasLocalPlayerInfo(); }));
  EXPECT_EQ(player.LocalPlayerInfo().PlayerId, 1u);
  player.RequestPlayerInfo(101);  // a friend
  ASSERT_TRUE(PlayUntil([&] { return others.size() == 2; }));
  EXPECT_THAT(others, ElementsAre(122, 101));
  // A response left at its defaults must not replace the profile that is held.
  view.DispatchEvent(GetPlayerStatsResponse{});
  EXPECT_EQ(player.LocalPlayerInfo().PlayerId, 1u);
  // The connection follows the profile's name.
  EXPECT_EQ(Connection().ClientUserName(), "Momo");
}

TEST_F(PlayerDataTest, GameTypesOpenWithTheirFeatures) {
  // DivudaRun is open below although no feature here has its name: the names of game types and
  // features need not agree.
  view.DispatchEvent(GetFeatureUnlocksResponse{.Features = {"CentralCircuit", "TheGauntlet"}});
  EXPECT_TRUE(player.IsGameTypeUnlocked(GameType::CentralCircuit).IsUnlocked);
  EXPECT_TRUE(player.IsGameTypeUnlocked(GameType::DivudaRun).IsUnlocked);
  EXPECT_FALSE(player.IsGameTypeUnlocked(GameType::Ranked).IsUnlocked);
  const auto practice = player.IsGameTypeUnlocked(GameType::Practice);
  EXPECT_FALSE(practice.IsUnlocked);
  EXPECT_EQ(practice.Label, "CLOSED FOR NOW");  // no level brings it
}

TEST_F(PlayerDataTest, ARefusedAnswerChangesNoLever) {
  ASSERT_TRUE(Load());
  // The empty map would switch every lever off, but the error makes the service ignore it. The
  // same map without an error, further down, is a real answer and does switch the lever off.
  view.DispatchEvent(GetFeatureLeversResponse{.Result = GetFeatureLeversResultError,
                                              .Error = "asleep",
                                              .Levers = std::map<std::string, bool>()});
  EXPECT_TRUE(levers.FeatureEnabled(FeatureLevers::FullDetailProfile));
  EXPECT_EQ(Logged("[FeatureLeverService] Updating FeatureLevers failed, error=asleep"), 1);
  view.DispatchEvent(GetFeatureLeversResponse{.Levers = std::map<std::string, bool>()});
  EXPECT_FALSE(levers.FeatureEnabled(FeatureLevers::FullDetailProfile));
}

TEST_F(PlayerDataTest, TheProfileShowsWhatThePlayerChooses) {
  // The other three aren't known yet, and would be lost.
  looks.SetFavorite(FavoriteType::Skin, 55);
  ASSERT_TRUE(Load());
  // The early choice was dropped, not saved up: loading the profile afterwards sends nothing.
  EXPECT_TRUE(Received("SetPlayerFavoritesRequest").empty());

  // A reference into the service's own profile, so the checks below see each change. The favorites
  // on the next line are a copy, to remember how they were.
  const PlayerCustomProfile& shown = player.LocalPlayerInfo().Details.CustomProfile;
  const CustomProfileFavorites before = shown.Favorites;
  // The second before the server has answered the first.
  looks.SetFavorite(FavoriteType::Skin, 55);
  // A request carries all four favorites. This one has to include the Skin 55 still under way, or
  // it would put the old skin back.
  looks.SetFavorite(FavoriteType::Pro, 9);
  looks.SetTheme(7);
  looks.SetTitle(9);
  ASSERT_TRUE(PlayUntil([&] {
    return shown.Favorites.Pro == 9 && shown.Theme.ID == 7 && shown.Title.title_id == 9;
  }));
  EXPECT_EQ(shown.Favorites.Skin, 55);
  EXPECT_EQ(shown.Favorites.Friend, before.Friend);
  EXPECT_EQ(shown.Favorites.Power, before.Power);
  // A theme that he doesn't own.
  looks.SetTheme(14);
  // Leaves time for an answer, so that a theme wrongly accepted would show.
  Play(0.1);
  EXPECT_EQ(shown.Theme.ID, 7u);

  // After silence the server's profile counts.
  server->replies["SetPlayerFavoritesRequest"] = server::GameServer::Reply::None;
  looks.SetFavorite(FavoriteType::Friend, 1);
  // The choice shows at once, before any answer; here the server will never give one.
  EXPECT_EQ(shown.Favorites.Friend, 1);
  // Lets the wait for the answer run out, after which the unconfirmed friend no longer counts.
  Skip(10.1);
  Play(0.1);
  server->replies.clear();
  // This request is built on the server's last known favorites, so when Power 2 arrives, Friend is
  // back at its old value.
  looks.SetFavorite(FavoriteType::Power, 2);
  ASSERT_TRUE(PlayUntil([&] { return shown.Favorites.Power == 2; }));
  EXPECT_EQ(shown.Favorites.Friend, before.Friend);
}

TEST_F(PlayerDataTest, NewThemesAreCountedDown) {
  const auto own = [this](size_t count) {
    view.DispatchEvent(GetPlayerThemesResponse{.Themes = std::vector<PlayerThemeRecord>(count)});
  };
  // The first answer only sets the starting point and logs nothing. Going from 7 to 10 makes three
  // new themes, counted down from 10 to 8; the later fall to 8 brings nothing new.
  own(7);
  EXPECT_EQ(Logged("profiles_owned_"), 0);
  own(10);
  own(8);
  std::vector<std::string> counts;
  for (const std::string& line : log) {
    const size_t at = line.find("profiles_owned_");
    // 15 is the length of "profiles_owned_". Two characters are taken for the 10; after a
    // one-digit count the second may be something else, which is why only the first is compared
    // for the 8.
    if (at != std::string::npos) counts.push_back(line.substr(at + 15, 2));
  }
  ASSERT_EQ(counts.size(), 3u);
  EXPECT_EQ(counts[0], "10");
  EXPECT_EQ(counts[2][0], '8');
}

TEST_F(PlayerDataTest, ACodeBringsItsRewardsOnce) {
  std::vector<std::string> rewards;
  Listen<RewardsClaimed>([&](const RewardsClaimed& event) {
    for (const RewardClaim& claim : event.RewardClaims) rewards.push_back(claim.RewardResult.Type);
  });
  auto& codes = Service<CreatorCodeService>();
  const int before = server::Balance(OnServer(), Currency::Tavo);
  codes.SubmitCreatorCode("Sunnyside ");
  // Sent again before the first is answered, like a double click. The rewards must come once, and
  // the space at the end doesn't spoil the code.
  codes.SubmitCreatorCode("Sunnyside ");
  ASSERT_TRUE(PlayUntil([&] { return !rewards.empty(); }));
  // Time for a second reward or a refusal to arrive, if the repeated code had been sent on.
  Play(0.1);
  EXPECT_TRUE(around.popups.empty());
  EXPECT_THAT(rewards, ElementsAre("Tavos", "Credits"));
  EXPECT_EQ(server::Balance(OnServer(), Currency::Tavo), before + 500);

  constexpr std::pair<const char*, const char*> kRefused[] = {
      {"SUNNYSIDE", "No sunshine"}, {"nonsense", "No sunshine"}, {" ", "Type a code"}};
  for (const auto& [refused, words] : kRefused) {
    // The popup of the code before has to go, or the wait below would end at once and the checks
    // would read the old one.
    around.popups.clear();
    codes.SubmitCreatorCode(refused);
    ASSERT_TRUE(PlayUntil([this] { return !around.popups.empty(); })) << refused;
    EXPECT_EQ(around.popups[0]->Title, "Creator Code");
    EXPECT_THAT(around.popups[0]->Data.BodyText, testing::StartsWith(words));
    EXPECT_THAT(around.popups[0]->Data.ButtonTexts, ElementsAre("Dismiss"));
  }
  // Counted on the server: the 500 from the first code are there once, and the refused ones added
  // nothing.
  EXPECT_EQ(server::Balance(OnServer(), Currency::Tavo), before + 500);
}
}  // namespace
