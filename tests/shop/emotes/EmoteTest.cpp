/*
 * Equips, counts and sends emotes through the client's service, with the test server answering.
 * Some answers are dispatched by hand to give the service a certain number of owned emotes or an
 * incomplete response. The match test changes the server's data first, then sends the same emotes
 * before and during a match.
 */
#include "data/emotes/EmoteService.h"
#include "server/Matches.h"
#include "tests/progression/ProgressTest.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;

/// A player with eleven emotes, six of which lie in his eight slots.
class EmoteTest : public ProgressTest {
 protected:
  EmoteTest() {
    Listen<EmoteSlotUpdated>([this](const auto& event) { updated.push_back(event.Id); });
  }
  // An answer with 20 emotes, of which the first count are owned.
  static GetEmotesResponse Owned(uint32_t count) {
    GetEmotesResponse response;
    for (uint32_t id = 20; id > 0; --id) response.Emotes[id] = {.Id = id, .Owned = id <= count};
    return response;
  }

  EmoteService& emotes = Service<EmoteService>();
  std::vector<uint32_t> updated;
};

constexpr uint32_t kWow = 5;   // owned, in no slot
constexpr uint32_t kOuch = 6;  // not owned
constexpr uint32_t kFreeSlot = 7;

TEST_F(EmoteTest, SlotsTakeWhatThePlayerOwns) {
  EXPECT_EQ(emotes.NumberOfSlots(), 8);
  EXPECT_FALSE(emotes.IsEmoteEquipped(kWow));
  // Neither this one, which he doesn't own, nor the next, whose slot is beyond the eighth, leads
  // to an update.
  emotes.EquipEmote(kOuch, kFreeSlot);
  emotes.EquipEmote(kWow, 9);
  emotes.EquipEmote(kWow, kFreeSlot);
  emotes.EquipEmote(kWow, kFreeSlot + 1);  // it is there already
  ASSERT_TRUE(PlayUntil([this] { return Logged("EmoteAlreadyEquipped") == 1; }));
  EXPECT_THAT(updated, ElementsAre(kFreeSlot));
  EXPECT_TRUE(emotes.IsEmoteEquipped(kWow));

  emotes.RemoveEmote(1);
  ASSERT_TRUE(PlayUntil([this] { return updated.size() == 2; }));
  EXPECT_EQ(emotes.EmoteSlots().at(1).EmoteId, 0u);
  // After a refusal they are read anew.
  ASSERT_TRUE(PlayUntil([this] { return !Received("GetEmotesRequest").empty(); }));
  Play(0.1);
  EXPECT_EQ(emotes.EmoteSlots().at(kFreeSlot).EmoteId, kWow);

  // An answer without a slot is still announced, as 0, but must not create a slot 0.
  view.DispatchEvent(EquipEmoteResponse{});
  EXPECT_EQ(updated.back(), 0u);
  EXPECT_FALSE(emotes.EmoteSlots().contains(0));
}

TEST_F(EmoteTest, NewOnesAreCountedOnceThereIsSomethingToCountFrom) {
  // After unloading, the first answer only sets the starting point, so its 6 emotes aren't
  // counted.
  emotes.Unload();
  view.DispatchEvent(Owned(6));
  EXPECT_EQ(Logged("emotes_owned_"), 0);
  log.clear();
  view.DispatchEvent(Owned(9));
  // Going from 6 to 9 counts 9, 8 and 7. Falling to 3 counts nothing.
  view.DispatchEvent(Owned(3));
  std::vector<std::string> counted;
  for (const std::string& line : log) {
    const size_t at = line.find("stat=\"emotes_owned_");
    // The searched text is 19 characters long, so the number starts right after it. One character
    // is enough as long as the totals stay below 10.
    if (at != std::string::npos) counted.push_back(line.substr(at + 19, 1));
  }
  EXPECT_THAT(counted, ElementsAre("9", "8", "7"));
  EXPECT_EQ(emotes.GetOwnedEmotes().size(), 3u);
  EXPECT_EQ(emotes.GetOwnedEmotes().front().Id, 1u);

  // An answer with an error leaves the 20 emotes as they are, while the log out below removes
  // them.
  view.DispatchEvent(GetEmotesResponse{.Error = "closed"});
  EXPECT_EQ(emotes.Emotes().size(), 20u);
  view.DispatchEvent(PlayerLogOut{});
  EXPECT_FALSE(emotes.IsLoaded());
  EXPECT_THAT(emotes.Emotes(), IsEmpty());
  EXPECT_THAT(emotes.EmoteSlots(), IsEmpty());
  EXPECT_EQ(emotes.NumberOfSlots(), 0);
}

TEST_F(EmoteTest, WhatIsSaidInAMatchComesBack) {
  std::vector<std::string> heard;
  Listen<PlayEmote>([&](const auto& event) { heard.push_back(fmt::format("emote {}", event.Id)); });
  Listen<PlayTapEmote>(
      [&](const auto& event) { heard.push_back(fmt::format("card {}", event.CardInstanceId)); });
  Listen<PlayProTapEmote>([&](const auto&) { heard.push_back("pro"); });
  const auto sayAll = [this] {
    emotes.SendEmote(kWow);
    emotes.SendEmote(77);     // there is no such emote
    emotes.SendTapEmote(31);  // nor such a friend in the house
    emotes.SendProTapEmote();
  };
  auto pros = OnServer().Get<GetProfessionalDatabaseResponse>();
  // Every professional gets a tap emote on the server, so that the player has one to send.
  for (auto& [id, pro] : pros.ProfessionalUnlocks) pro.TapEmote = true;
  OnServer().Set(pros);
  // Outside a match the requests do reach the server but nothing comes back. The exact list at the
  // end proves it, as it holds only the second round.
  sayAll();
  ASSERT_TRUE(Asks("AskForProTapEmoteCommand"));
  EXPECT_TRUE(Asks("AskForEmoteCommandV2"));
  server::BeginMatch(OnServer(), GameMode::Constructed, GameType::Practice);
  Play(1.1);  // the server lets nobody shout
  sayAll();
  ASSERT_TRUE(PlayUntil([&] { return heard.size() == 2; }));
  EXPECT_THAT(heard, ElementsAre("emote 5", "pro"));
}
}  // namespace
