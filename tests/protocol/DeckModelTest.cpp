/*
 * Changes a DeckModel and checks its skins, its two kinds of comparison and its sort order. Each
 * test gets a fresh deck of three cards with one skin, and the log lines are collected because a
 * refused change shows itself only there and in the unchanged deck.
 */
#include "engine/Log.h"
#include "protocol/collection/DeckModel.h"

namespace {
using testing::ElementsAre;
using testing::StartsWith;

class DeckModelTest : public testing::Test {
 protected:
  void SetUp() override {
    SetLogSink([this](LogLevel, std::string_view line) { lines.emplace_back(line); });
  }
  void TearDown() override { SetLogSink({}); }

  // Metadata holds the favourite flag first, then the skins: here cosmetic 822 on card 82.
  DeckModel deck{
      .Id = 5, .Name = "Good Deck", .CardIds = {1, 2, 3}, .Metadata = {false, {{822, 82}}}};
  std::vector<std::string> lines;
};

TEST_F(DeckModelTest, SkinsAreChangedByUnequippingFirst) {
  EXPECT_EQ(deck.GetDeckCosmetic(82), (DeckCosmetic{822, 82}));
  // A card without a skin answers -1, because 0 is a cosmetic that can be equipped, as below.
  EXPECT_EQ(deck.GetDeckCosmetic(3), (DeckCosmetic{-1, 3}));

  // Card 82 still wears 822, so this is refused until UnequipCosmetics frees the card.
  deck.EquipCosmetic({823, 82});
  EXPECT_EQ(deck.GetDeckCosmetic(82).CosmeticId, 822);
  deck.EquipCosmetic({0, 3});
  deck.UnequipCosmetics(82);
  EXPECT_THAT(deck.Metadata.DeckCosmetics, ElementsAre(DeckCosmetic{0, 3}));
  deck.UnequipCosmetics(-1);
  EXPECT_THAT(
      lines,
      ElementsAre(
          "Cosmetic already equipped for card 82.",
          "Equipped DeckCosmetic (CardId: 3, CosmeticId: 0) cosmetic. New cosmetics list: "
          "DeckCosmetic (CardId: 82, CosmeticId: 822),DeckCosmetic (CardId: 3, CosmeticId: 0)",
          "Removed 1 cosmetics. Cosmetics prior to call: DeckCosmetic (CardId: 82, CosmeticId: "
          "822),DeckCosmetic (CardId: 3, CosmeticId: 0), request was to remove cosmetics "
          "affiliated with card: 82. New cosmetics list: DeckCosmetic (CardId: 3, CosmeticId: 0)",
          "Attempting to unequip deck cosmetic with invalid card id?"));
}

TEST_F(DeckModelTest, ChangesThatThePlayerWouldFind) {
  const struct {
    const char* what;
    void (*change)(DeckModel&);
    // What Equals and DoesMatchPlayerFeaturewise should answer. Neither implies the other: a new
    // name keeps decks equal but looks different, a new owner does the opposite.
    bool same, looksTheSame;
  } cases[] = {
      {"favourite", [](DeckModel& d) { d.Metadata.IsFavorite = true; }, true, true},
      {"superpowers", [](DeckModel& d) { d.SuperpowerIds = {75}; }, true, true},
      {"time", [](DeckModel& d) { d.Timestamp = {1}; }, true, true},
      {"order", [](DeckModel& d) { std::swap(d.CardIds[0], d.CardIds[1]); }, true, false},
      {"name", [](DeckModel& d) { d.Name = "good deck"; }, true, false},
      {"skin", [](DeckModel& d) { d.Metadata.DeckCosmetics[0].CosmeticId = 0; }, true, false},
      {"owner", [](DeckModel& d) { d.PlayerId = 2; }, false, true},
      {"type", [](DeckModel& d) { d.DeckType = DeckType::Pro; }, false, true},
      {"id", [](DeckModel& d) { d.Id = 6; }, false, false},
  };
  for (const auto& each : cases) {
    // A fresh copy for each case keeps the changes from adding up.
    DeckModel changed = deck;
    each.change(changed);
    EXPECT_EQ(deck.Equals(changed), each.same) << each.what;
    EXPECT_EQ(deck.DoesMatchPlayerFeaturewise(changed), each.looksTheSame) << each.what;
  }
}

TEST_F(DeckModelTest, TheNewestComesFirst) {
  std::vector<DeckModel> decks(3);
  for (int i = 0; i < 3; ++i) decks[size_t(i)].Timestamp = {std::array{10, 12, 11}[size_t(i)]};
  // CompareTo is negative for the newer deck, so the ticks 10, 12, 11 end up as 12, 11, 10.
  std::sort(decks.begin(), decks.end(), [](auto& a, auto& b) { return a.CompareTo(b) < 0; });
  EXPECT_EQ(decks[0].Timestamp.ticks, 12);
  EXPECT_EQ(decks[2].Timestamp.ticks, 10);
}
}  // namespace
