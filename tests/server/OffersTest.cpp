#include <gmock/gmock.h>

#include "server/services/Offers.h"

namespace {
using testing::ElementsAre;
using testing::Pair;

/// What lies in each slot, and how many.
std::vector<std::pair<int32_t, uint32_t>> On(const std::vector<EmoteShopProduct>& shelf) {
  std::vector<std::pair<int32_t, uint32_t>> offers;
  for (const EmoteShopProduct& each : shelf) {
    EXPECT_EQ(each.IsAvailableForPurchase, each.ShopSlot.Stock > 0);
    offers.emplace_back(each.EmoteId, each.ShopSlot.Stock);
  }
  return offers;
}

TEST(Offers, MakeRoomForWhatThePlayerCanUse) {
  std::vector<EmoteShopProduct> shelf(4);
  const DateTime end = server::NextMidnight();
  for (int i = 0; i < 4; ++i) {
    shelf[i].EmoteId = i + 1;
    shelf[i].ShopSlot.Stock = 1;
    shelf[i].ShopSlot.RefreshTime = end;
  }
  const auto fill = [&](server::Supply supply) {
    server::FillShelf(shelf, &EmoteShopProduct::EmoteId, supply, server::kWeek);
    return On(shelf);
  };
  // He can't buy 3 and 4; he has got 2 elsewhere.
  EXPECT_THAT(fill({.wanted = {1, 8}, .owned = {2}}),
              ElementsAre(Pair(1, 1), Pair(2, 0), Pair(8, 1), Pair(0, 0)));
  // The last slot is filled as soon as there is something for it.
  EXPECT_THAT(fill({.wanted = {1, 8, 9}, .owned = {2}}),
              ElementsAre(Pair(1, 1), Pair(2, 0), Pair(8, 1), Pair(9, 1)));
  EXPECT_EQ(shelf[3].ShopSlot.RefreshTime, end);

  shelf[0].ShopSlot.RefreshTime = end - TimeSpan::FromDays(15);
  EXPECT_THAT(fill({.wanted = {1, 5, 8, 9}, .owned = {2}})[0], Pair(5, 1));
  EXPECT_EQ(shelf[0].ShopSlot.RefreshTime, end + TimeSpan::FromDays(6));
}
}  // namespace
