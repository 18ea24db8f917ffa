/*
 * Checks that a player whom an earlier server has saved can go on: what the city offers comes from
 * today's data, and what he has done stays his. Tests take an answer with Get, change the copy and
 * put it back with Set, then play a little so that it is saved, restart the server and compare.
 * The first test puts a whole saved file in place instead, and the last one calls the services
 * directly. After StartServer a player has to be fetched anew, as the earlier one belonged to the
 * old server.
 */
#include <boost/json.hpp>
#include <fstream>
#include <regex>

#include "engine/device/Files.h"
#include "protocol/collection/CardCommands.h"
#include "protocol/collection/CosmeticCommands.h"
#include "protocol/collection/DeckCommands.h"
#include "protocol/collection/ProfessionalCommands.h"
#include "protocol/menu/Articles.h"
#include "protocol/progression/Journey.h"
#include "protocol/progression/Milestone.h"
#include "server/Balances.h"
#include "server/Service.h"
#include "tests/harness/Board.h"

namespace json = boost::json;

namespace {
// Ids are built from the card's number and one more digit, so 422 is looked up under card 42 and
// 1413 under card 141. The id must exist in the wardrobe, and the wardrobe must outlive the
// reference that is returned.
const CosmeticPlayerInfo& Skin(const GetAllCardCosmeticsResponse& wardrobe, int32_t id) {
  const std::vector<CosmeticPlayerInfo>& ofCard =
      wardrobe.Cosmetics->PlayerCardCosmetics.at(id / 10);
  return *std::ranges::find_if(
      ofCard, [&](const CosmeticPlayerInfo& each) { return each.Record.CosmeticId == id; });
}
}  // namespace

// He has bought two packs, begun a deck and played. Version 0 kept him.
TEST(OldPlayers, PlayOnWithWhatTheyHave) {
  harness::Game game;
  const std::string uid = game.InHand().OnServer().Uid();
  game.StopServer();
  const std::string saved = ReadWholeFile(SOURCE_DIR "/tests/server/players-0.json").value();
  // The server has to be stopped before this, or it could save over the file. The saved player is
  // called SOMEBODY; only with the uid of the phone's user, asked for before the stop, will the
  // server take him for this one.
  std::ofstream(game.Folder() / "players.json")
      << std::regex_replace(saved, std::regex("SOMEBODY"), uid);
  game.StartServer();
  harness::Phone& phone = game.Begin();

  EXPECT_EQ(server::Balance(phone.OnServer(), Currency::Premium), 3660);
  EXPECT_TRUE(phone.OnServer().Get<GetDashboardArticlesResponse>().Popups.at(982).HasBeenRead);
  EXPECT_EQ(phone.OnServer().Get<GetPlayerDecksResponse>().Decks->back().Name, "Old friends");
  const auto wardrobe = phone.OnServer().Get<GetAllCardCosmeticsResponse>();
  EXPECT_TRUE(Skin(wardrobe, 422).IsUnlocked);
  EXPECT_TRUE(Skin(wardrobe, 1413).IsUnlocked) << "he had bought a piece of it";
  EXPECT_FALSE(Skin(wardrobe, 12).IsUnlocked) << "everybody has that piece";

  // Being read correctly isn't enough: what was restored must also carry him through a move in a
  // match.
  phone.Tap("Play");
  harness::Board board(game, phone);
  ASSERT_TRUE(board.AwaitTurn());
  board.Play(board.GoodMove());
  board.ExpectTruth();
}

TEST(OldPlayers, GetNewCardsAndKeepTheirLevels) {
  harness::Game game;
  const auto today = game.InHand().OnServer().Get<GetClientCardsResponse>();
  auto old = today;
  // Makes the copy look like one from older data: a card with another name, one card missing from
  // the catalogue, card 1 missing among his own. Level 9 is the one change that is his doing and
  // has to survive.
  old.Cards->front().name = "Before the balance patch";
  old.Cards->pop_back();
  old.PlayerCards.erase(1);
  old.PlayerCards.at(2).Level = 9;
  game.InHand().OnServer().Set(old);
  game.Play(1);  // saved with the next tick
  game.StartServer();
  const auto now = game.InHand().OnServer().Get<GetClientCardsResponse>();
  EXPECT_EQ(now.Cards->size(), today.Cards->size());
  EXPECT_EQ(now.Cards->front().name, today.Cards->front().name);
  EXPECT_TRUE(now.PlayerCards.contains(1));
  EXPECT_EQ(now.PlayerCards.at(2).Level, 9);
}

/// Something else than the value.
json::value Other(const json::value& value) {
  // The same value always gives the same result, so the test can work out later what it had put
  // there: true becomes false, 5 becomes 8. Null, lists and objects make to_number throw, so the
  // places in the table must hold a bool, a text or a whole number.
  if (const bool* is = value.if_bool()) return !*is;
  if (value.is_string()) return json::string("Once: " + std::string(value.get_string()));
  return value.to_number<int64_t>() + 3;
}

// A service keeps an answer whole, with all that the city sells in it.
TEST(OldPlayers, GetWhatTheDataSayNowAndKeepWhatTheyHaveDone) {
  struct Case {
    const char* answer;
    const char* ofTheCity;
    const char* own;
  };
  // Each case names one place that must return to the data and one that must stay changed. The
  // same field can be either: the name of deck 7 is the city's, that of deck 0 the player's own.
  constexpr Case kCases[] = {
      {"GetShopInventoryCardsResponse", "/CardPacks/0/Cost", "/FeaturedCardsLevelUp/0/CardId"},
      {"GetShopInventoryEmotesResponse", "/Emotes/1/Cost", "/Emotes/1/ShopSlot/Stock"},
      {"GetResourceOffersResponse", "/Offers/0/CurrencyExchangeProduct/Price", "/Offers/0/Claimed"},
      {"GetArcadeMachinesResponse", "/BuyoutMachines/0/PullCost",
       "/BuyoutMachines/0/Tracks/0/Rewards/1/SoldOut"},
      {"GetProfessionalDatabaseResponse", "/ProfessionalLevels/2/9/Rewards/0/Amount",
       "/ProfessionalLevels/2/9/RewardEntries/0/Claimed"},
      {"GetPlayerDecksResponse", "/Decks/7/Name", "/Decks/7/Unlocked"},
      {"GetPlayerDecksResponse", "/Decks/6/CardIds/0", "/Decks/0/Name"},
      {"CheckPlayerMilestonesResponse", "/AllMilestones/20/Quotas/ResearchPoints",
       "/CurrentResearchPoints"},
      {"GetJourneyDataResponse", "/Nodes/3/Rewards/0/Amount", "/PlayerNodes/0/Complete"},
      {"GetActivePvpChallengesResponse", "/Challenges/0/EntryCost/Amount",
       "/Challenges/0/Status/Wins"},
      {"GetActiveEventMissionsResponse", "/EventMissions/0/Goal", "/EventMissions/0/Progress"},
      {"OtherPlayers", "/People/101/NameAndHash/Name", "/People/101/Details/TavosAllTime"},
      {"OtherPlayers", "/People/101/Presence/CurrentMatch/Id", "/People/101/Details/Stats/Wins"},
      {"GetLeaderboardsResponse", "/Leaderboards/TavosToday/Title",
       "/Leaderboards/TavosToday/UnixExpireTime"},
      {"GetFeedArticlesResponse", "/NewsArticles/901/Title", "/NewsArticles/901/HasBeenRead"},
      {"SubmitCreatorCodeResponse", "/SOUPFIRST/RewardClaims/0/Reward/Amount", "/PASSWORD/Error"},
  };
  harness::Game game;
  for (const Case& each : kCases) {
    server::Player& player = game.InHand().OnServer();
    // A copy of what he has now. Some answers come in two cases, and the second builds on the
    // changes of the first, so no place may appear twice, or Other would be applied twice.
    json::value answer = *player.Find(each.answer);
    for (const char* place : {each.ofTheCity, each.own}) {
      json::value& value = answer.at_pointer(place);
      value = Other(value);
    }
    player.Set(each.answer, answer);
  }
  game.Play(1);  // saved with the next tick
  game.StartServer();
  for (const Case& each : kCases) {
    SCOPED_TRACE(each.answer + std::string(each.ofTheCity));
    const server::Player& player = game.InHand().OnServer();
    const json::value& now = *player.Find(each.answer);
    const json::value& data = *player.Data().Find(each.answer);
    EXPECT_EQ(now.at_pointer(each.ofTheCity), data.at_pointer(each.ofTheCity));
    // Works because the player started out with the value from the data, so applying Other to it
    // gives what was saved.
    EXPECT_EQ(now.at_pointer(each.own), Other(data.at_pointer(each.own)));
  }
}

TEST(OldPlayers, CanGetWhatALevelGivesInPlaceOfSomethingElse) {
  harness::Game game;
  // Gives a reference into the answer passed in, so assigning to it changes that copy, which then
  // has to be Set.
  const auto entry = [](GetProfessionalDatabaseResponse& pros, size_t level) -> RewardEntry& {
    return pros.ProfessionalLevels.at(2).at(level).RewardEntries.at(0);
  };
  auto pros = game.InHand().OnServer().Get<GetProfessionalDatabaseResponse>();
  const uint32_t id = pros.ProfessionalLevels.at(2).at(6).Rewards.at(0).Id;
  // The data give something else at this level now, so the claim to the old reward must not count
  // for the new one.
  entry(pros, 5) = {.Id = 60206, .RewardId = 50206, .Claimed = true};  // omnibytes, once
  // Here the RewardId is that of today's reward, so the claim stays.
  entry(pros, 6) = {.Id = id + 10000, .RewardId = id, .Claimed = true};
  game.InHand().OnServer().Set(pros);
  game.Play(1);  // saved with the next tick
  game.StartServer();
  pros = game.InHand().OnServer().Get<GetProfessionalDatabaseResponse>();
  EXPECT_FALSE(entry(pros, 5).Claimed);
  EXPECT_TRUE(entry(pros, 6).Claimed);
}

TEST(OldPlayers, FindWhatIsNewOnTheirWays) {
  harness::Game game;
  server::Player& player = game.InHand().OnServer();
  // Calls the handler of the request's service directly, without a connection or a restart.
  const auto ask = [&](const AnyCommand& request) {
    (*server::Service::Find(*FindRecord(request.Name()), false))(player, request);
  };
  // A challenge has been added at a place that he had completed.
  auto journey = player.Get<GetJourneyDataResponse>();
  const auto isNew = [](const PlayerJourneyNode& node) { return node.Id == 3; };
  // Makes sure that the node was there once, or its return below would prove nothing.
  ASSERT_EQ(std::erase_if(*journey.PlayerNodes, isNew), 1u);
  player.Set(journey);
  ask(GetJourneyDataRequest());
  EXPECT_TRUE(std::ranges::any_of(*player.Get<GetJourneyDataResponse>().PlayerNodes, isNew));

  // What a stop of the road has given comes once, though the stop lies further on now.
  auto road = player.Get<CheckPlayerMilestonesResponse>();
  // With no points every stop that costs some lies ahead of him again, while the record of those
  // he has reached stays in the answer.
  const uint32_t points = std::exchange(road.CurrentResearchPoints, 0);
  player.Set(road);
  ask(CheckPlayerMilestonesRequest());
  const int32_t before = server::Balance(player, Currency::Tavo);
  road = player.Get<CheckPlayerMilestonesResponse>();
  road.CurrentResearchPoints = points;
  player.Set(road);
  ask(CheckPlayerMilestonesRequest());
  // The points are back and pass the same stops. Had the request at 0 points forgotten what was
  // reached, their rewards would be paid a second time.
  EXPECT_EQ(server::Balance(player, Currency::Tavo), before);
}
