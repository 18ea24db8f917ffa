/*
 * Gives rewards to players made from the server's own data files and checks that something comes
 * of each. Answers lists the names in the data, and Visit walks through all that lies below one.
 * The fixture writes every plain answer once as a service would and keeps that as own; a test then
 * makes a Newcomer, gives him something and compares what he keeps with own. The last test needs
 * no player: it compares the sizes of the lists that newcomers and seasoned players get.
 */
#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>
#include <set>

#include "engine/device/Files.h"
#include "protocol/collection/CardCommands.h"
#include "protocol/modes/DailyDrip.h"
#include "protocol/progression/Milestone.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "tests/core/GameTest.h"

namespace {
namespace json = boost::json;
using server::Player;

std::unique_ptr<server::GameData> Load(bool newcomers) {
  auto data = std::make_unique<server::GameData>("server/data", DateTime::UtcNow());
  for (const server::DataFile& each : server::Service::Files()) data->Read(each.file, each.answer);
  // Read last, on top of the files that both kinds of player share.
  if (newcomers) data->Read("newcomer.json");
  return data;
}

/// Every name that the data have something under.
std::set<std::string> Answers() {
  std::set<std::string> names;
  json::parse_options handWritten;
  handWritten.allow_comments = true;
  for (const auto& [file, answer] : server::Service::Files()) {
    // A file with an answer's name holds that one answer. One without is an object whose keys are
    // the names, so it has to be opened to learn them.
    if (!answer.empty()) {
      names.insert(answer);
      continue;
    }
    const std::string text = ReadWholeFile("server/data/" + file).value();
    const json::value answers = json::parse(text, {}, handWritten);
    for (const auto& each : answers.as_object()) names.insert(each.key());
  }
  return names;
}

/// Calls with everything that is below, and with its place: "/List/*/Field".
template <class F>
void Visit(const json::value& in, const std::string& place, F visit) {
  // A value comes before what lies in it. The visitor is passed on by value, so it must keep its
  // results by reference, as the lambdas below do.
  visit(in, place);
  if (const json::array* list = in.if_array()) {
    for (const json::value& each : *list) Visit(each, place + "/*", visit);
  } else if (const json::object* object = in.if_object()) {
    for (const auto& [name, value] : *object) {
      const bool isNumber = name.find_first_not_of("0123456789") == std::string_view::npos;
      Visit(value, place + "/" + (isNumber ? "*" : std::string(name)), visit);
    }
  }
}

class RewardsTest : public GameTest {
 protected:
  RewardsTest() {
    // As services write it, so that only what a reward has changed differs.
    for (const std::string& name : Answers()) {
      const TypeInfo* type = FindRecord(name);
      const json::value& known = *data.Find(name);
      // Left out are names without a record type, values that aren't objects, and answers of which
      // a request chooses one part.
      if (!type || !known.is_object() ||
          std::ranges::count(server::Service::Choices(), name, &server::ChosenBy::answer) != 0) {
        continue;
      }
      // The record is made by its type description, so the same description has to free it.
      const std::shared_ptr<void> record(type->make(), type->free);
      ReadJson(JsonDocument(json::serialize(known)).Root(), *type, record.get());
      own.as_object()[name] = json::parse(AnyCommand(record, *type).ToJson());
    }
  }
  // Tests compare Kept() with own afterwards, so own must stay as the constructor left it.
  Player Newcomer() { return Player("new", data, everybody, hall, &own); }

  // The order of these members matters: data refers to what is loaded here, and the hall is built
  // with data.
  const std::unique_ptr<server::GameData> loaded = Load(true);
  server::GameData& data = *loaded;
  const server::Players everybody{};
  server::match::Hall hall{data, DateTime::UtcNow};
  json::value own = json::object();
};

TEST_F(RewardsTest, EachOneInTheDataChangesSomethingForANewcomerAndNamesIt) {
  std::map<std::string, Reward> rewards;
  for (const std::string& name : Answers()) {
    Visit(*data.Find(name), name, [&](const json::value& in, const std::string&) {
      const json::object* found = in.if_object();
      if (!found || !found->contains("Type") || !found->contains("Amount")) return;
      Reward reward;
      // Rewards come in two forms. One with Metadata is a complete Reward; one with SoldOut has
      // just a type, an amount and an identifier, and is put together by hand. An empty type there
      // means no reward.
      if (found->contains("Metadata")) {
        FromJson(json::serialize(in), reward);
      } else if (found->contains("SoldOut") && found->at("Type") != "") {
        reward = {.Type = found->at("Type").as_string().c_str(),
                  .Amount = found->at("Amount").to_number<int32_t>(),
                  .Data = {.Ids = {found->at("Identifier").to_number<int32_t>()}}};
      } else {
        return;
      }
      // The key leaves the amount out, so the same thing in other amounts is tried once, with the
      // one found last.
      rewards[reward.Type + ToJson(reward.Data)] = reward;
    });
  }
  // Guards against a search that finds nothing, for which the loop below would pass without a
  // check.
  EXPECT_GT(rewards.size(), 50u);

  for (const auto& [what, reward] : rewards) {
    // A new player for each, since an earlier reward could turn a later one into credits.
    Player player = Newcomer();
    const Reward given = Give(player, reward, {.CardId = 1, .ProfessionalId = 3}).RewardResult;
    EXPECT_EQ(given.Type, reward.Type) << what;
    // Clients know those from the card's level.
    if (reward.Type != RewardType::CardLevelFlavorText) {
      EXPECT_TRUE(player.Kept() != own.as_object()) << what;
    }
    if (reward.Type.ends_with("CardCosmetic")) {
      // Even a surprise has to be settled by now: the answer names the one skin that he got.
      EXPECT_EQ(given.Data.Ids.size(), 1u) << what;
      EXPECT_NE(given.Metadata.AlternativeText, "") << what;
      EXPECT_FALSE(given.Metadata.IsGrandPrize) << "its name is hidden";
    }
  }
  // Has to be asked before the Biscuit, whose message contains the same words. The Biscuit then
  // shows that such a message would have been counted.
  EXPECT_EQ(Logged("nobody knows the type"), 0);

  Player player = Newcomer();
  Give(player, {.Type = "Biscuit", .Amount = 1});
  EXPECT_EQ(Logged("nobody knows the type \"Biscuit\""), 1);
}

TEST_F(RewardsTest, SurprisesAreSkinsUntilHeHasAll) {
  Player player = Newcomer();
  const auto friends = player.Get<GetClientCardsResponse>().PlayerCards;
  const Reward surprise = player.Get<GetDailyDripResponse>("6").Reward;
  std::set<int32_t> skins;
  bool isForFriends = true;
  Reward given;
  // Each round gives the same surprise to the same player. The first answer that isn't a skin ends
  // the loop and stays in given for the check after it.
  while ((given = Give(player, surprise).RewardResult).Type == RewardType::CardCosmetic) {
    EXPECT_TRUE(skins.insert(given.Data.FirstId()).second);
    const bool isForFriend = friends.contains(uint32_t(given.Data.FirstId() / 10));
    // For bools this fails only if a skin for a friend comes after one for somebody else: true <=
    // false. Skin 12 belongs to card 12 / 10 = 1.
    EXPECT_LE(isForFriend, isForFriends) << "those for his friends come first";
    isForFriends = isForFriend;
  }
  EXPECT_EQ(skins.size(), 80u);
  EXPECT_EQ(given.Type, RewardType::Credits);
}

TEST_F(RewardsTest, WhoeverHasItAlreadyIsToldWhyHeGetsCredits) {
  const Reward rewards[] = {
      {.Type = std::string(RewardType::CardCosmetic), .Data = {.Ids = {12}}},
      {.Type = std::string(RewardType::Emote), .Data = {.Ids = {17}}},
      {.Type = std::string(RewardType::ProfileTheme), .Data = {.Ids = {14}}},
      {.Type = std::string(RewardType::Title), .Data = {.Ids = {26}}},
  };
  Player player = Newcomer();
  for (const Reward& reward : rewards) {
    // The first time he gets the thing itself, so the second time he has it already.
    EXPECT_EQ(Give(player, reward).RewardResult.Type, reward.Type);
    const Reward instead = Give(player, reward).RewardResult;
    EXPECT_EQ(instead.Type, RewardType::Credits) << reward.Type;
    EXPECT_NE(instead.Metadata.SubDescription, "") << reward.Type;
  }
}

TEST_F(RewardsTest, EachStopOfTheRoadChangesSomething) {
  const server::Service::Handler& check =
      *server::Service::Find(*FindRecord("CheckPlayerMilestonesRequest"), false);
  const auto road = Newcomer().Get<CheckPlayerMilestonesResponse>();
  for (const PlayerMilestone& stop : road.AllMilestones) {
    if (stop.IsFreeMilestone()) continue;
    Player player = Newcomer();
    CheckPlayerMilestonesResponse before = road;
    // Sets him exactly at this stop, with all others up to here achieved. With stops at 100, 200
    // and 300 and the one at 200 in question, he has 200 points, 100 is achieved, 200 isn't yet,
    // and 300 is out of reach. So the service can pay only this one.
    before.CurrentResearchPoints = stop.Quotas.ResearchPoints;
    for (PlayerMilestone& each : before.AllMilestones) {
      each.Achieved =
          each.Id != stop.Id && each.Quotas.ResearchPoints <= stop.Quotas.ResearchPoints;
    }
    player.Set(before);
    check(player, CheckPlayerMilestonesRequest());
    json::object after = player.Kept();
    // The road itself differs from own in any case, because the test has changed it. With it put
    // back, a difference can only come from the reward.
    after["CheckPlayerMilestonesResponse"] = own.at("CheckPlayerMilestonesResponse");
    EXPECT_TRUE(after != own.as_object()) << stop.Name;
  }
  EXPECT_EQ(Logged("nobody knows the type"), 0);
}

TEST(Newcomer, HasEveryCatalogueOfTheSeasonedPlayer) {
  // What he has to earn, to meet or to choose himself.
  const std::set<std::string> own{
      "Circle/Friends",
      "Circle/PendingReceived",
      "Circle/PendingSent",
      "Circle/RecentOpponents",
      "DailyChallengesDetailsRes/Data",
      "GetActiveMissionsResponse/Missions/Card",
      "GetActivePvpChallengesResponse/Challenges/*/Status",
      "GetAllCardCosmeticsResponse/Cosmetics/GlobalCardCosmetics",
      "GetClientCardsResponse/PlayerCards",
      "GetEmotesResponse/EmoteSlots",
      "GetFeatureUnlocksResponse/Features",
      "GetJourneyDataResponse/PlayerNodes",
      "GetPlayerDecksResponse/Decks",
      "GetPlayerDecksResponse/SelectedDeck/Metadata/DeckCosmetics",
      "GetPlayerThemesResponse/Themes",
      "GetPlayerTitlesResponse/Titles",
      "GetProfessionalDatabaseResponse/Discovered",
      "GetProfessionalDatabaseResponse/Purchased",
      "PlayerCardListResponse/Discovered",
      "PlayerCardListResponse/Purchased",
      "PlayerCardListResponse/PurchasedDateTimes",
  };
  const auto seasoned = Load(false), newcomers = Load(true);
  const auto sizes = [](const server::GameData& data, const std::string& name) {
    std::map<std::string, size_t> sizes;
    Visit(*data.Find(name), name, [&](const json::value& in, const std::string& place) {
      // Sums over all that share a place: two lists of 2 and 3 entries under one "*" count as 5.
      if (in.is_array()) sizes[place] += in.as_array().size();
      if (in.is_object()) sizes[place] += in.as_object().size();
    });
    return sizes;
  };
  for (const std::string& name : Answers()) {
    const auto has = sizes(*newcomers, name);
    for (const auto& [place, size] : sizes(*seasoned, name)) {
      // A beginning is enough, so an entry also covers everything that lies below it.
      const bool isOwn = std::ranges::any_of(
          own, [&](const std::string& each) { return place.starts_with(each); });
      if (isOwn) continue;
      // Goes through the seasoned player's places only, so what newcomers have in addition isn't
      // noticed. A place that they lack has to be caught first, as at() would throw.
      EXPECT_TRUE(has.contains(place) && has.at(place) == size) << place;
    }
  }
}
}  // namespace
