/*
 * Checks which rolls a range of 30 takes: 71 to 100 on floor 0, and 1 to 30 on floor 2.
 */
#include "ui/binding/RollObservers.h"

TEST(HitRange, IsTheLowestRollsButInTheBasementTheHighest) {
  const struct {
    int floor, roll;
    bool hits;
  } cases[] = {{0, 70, false}, {0, 71, true}, {0, 100, true}, {2, 0, false},
               {2, 1, true},   {2, 30, true}, {2, 31, false}};
  for (const auto& each : cases) {
    EXPECT_EQ(HitRange(each.floor, 30).Contains(float(each.roll)), each.hits) << each.roll;
  }
  EXPECT_FALSE(HitRange().Contains(0));
}
