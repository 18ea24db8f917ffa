#include <fstream>
#include <regex>

#include "engine/device/Files.h"
#include "protocol/collection/CardCommands.h"
#include "protocol/collection/CosmeticCommands.h"
#include "protocol/collection/DeckCommands.h"
#include "protocol/progression/Milestone.h"
#include "server/Balances.h"
#include "tests/harness/Board.h"

namespace {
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
  std::ofstream(game.Folder() / "players.json")
      << std::regex_replace(saved, std::regex("SOMEBODY"), uid);
  game.StartServer();
  harness::Phone& phone = game.Begin();

  EXPECT_EQ(server::Balance(phone.OnServer(), Currency::Premium), 3660);
  EXPECT_EQ(phone.OnServer().Get<GetPlayerDecksResponse>().Decks->back().Name, "Old friends");
  const auto wardrobe = phone.OnServer().Get<GetAllCardCosmeticsResponse>();
  EXPECT_TRUE(Skin(wardrobe, 422).IsUnlocked);
  EXPECT_TRUE(Skin(wardrobe, 1413).IsUnlocked) << "he had bought a piece of it";
  EXPECT_FALSE(Skin(wardrobe, 12).IsUnlocked) << "everybody has that piece";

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

TEST(OldPlayers, SeeTheBackgroundsThatTheRoadHolds) {
  harness::Game game;
  const auto thumbnails = [&] {
    std::set<std::string> keys;
    for (const auto& stop :
         game.InHand().OnServer().Get<CheckPlayerMilestonesResponse>().AllMilestones) {
      for (const auto& reward : stop.Rewards.BackgroundRewards) keys.insert(reward.Thumbnail);
    }
    return keys;
  };
  const std::set<std::string> wallpapers = thumbnails();
  auto road = game.InHand().OnServer().Get<CheckPlayerMilestonesResponse>();
  for (auto& stop : road.AllMilestones) {
    for (auto& reward : stop.Rewards.BackgroundRewards) {
      reward.Thumbnail = "GameBG" + reward.Thumbnail.substr(reward.Thumbnail.find('/'));
    }
  }
  game.InHand().OnServer().Set(road);
  game.Play(1);
  game.StartServer();
  EXPECT_FALSE(wallpapers.empty());
  EXPECT_EQ(thumbnails(), wallpapers);
}
