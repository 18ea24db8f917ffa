/*
 * Checks how rooms show their chance to be energized and which of them light up after a roll.
 * Rooms are made with a level and a chance; their pips are then read one by one, or a roll is sent
 * and the rooms' state compared. A roll may be played or skipped, and both ways must end in the
 * same kind of state, which lasts until the board is told to stop.
 */
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/hud/night/CardSlotProbabilityWidget.h"
#include "match/hud/night/EnergizeColumn.h"
#include "tests/match/hud/HudTest.h"

namespace {
class NightTest : public HudTest {
 protected:
  CardSlot& Room(int id) { return *phone.Service<CardManager>().GetCardSlotById(id); }
};

TEST_F(NightTest, PipsShowTheChanceFromTheEndAtWhichItsRollsLie) {
  // A pip stands for 5 percent: 55 lights 11 of 20. The basement fills from the first pip and the
  // lobby from the last, and 999 stops at 20. Both lobby rows use the same room id, so the second
  // must replace the chance of the first.
  const struct {
    TrackLevelType level;
    int chance;
    const char* pips;
  } rooms[] = {{TrackLevelBasement, 55, "ooooooooooo........."},
               {TrackLevelLobby, 45, "...........ooooooooo"},
               {TrackLevelMezzanine, 0, "...................."},
               {TrackLevelLobby, 999, "oooooooooooooooooooo"}};
  for (const auto& room : rooms) {
    const int id = MakeRoom(1 + int(room.level), room.level, room.chance).id;
    const auto& widget = *Room(id).Find<CardSlotProbabilityWidget>();
    std::string pips;
    for (int pip = 0; pip < 20; ++pip) pips += ".o"[widget.IsPipEnergizable(pip)];
    EXPECT_EQ(pips, room.pips) << room.chance;
  }
}

TEST_F(NightTest, ARollLightsItsRoomAndTheLobbyOnTheWayUp) {
  MakeRoom(1, TrackLevelBasement, 50);
  MakeRoom(2, TrackLevelLobby, 50);
  MakeRoom(3, TrackLevelMezzanine, 20);
  const auto& column = *phone.GetWorld().Find<EnergizeRollController>();
  // The characters stand for basement, lobby and mezzanine. The level sent decides what lights up,
  // not the number: -7 with the mezzanine gives the same as 100. A new roll also puts out rooms
  // that the last one lit.
  const struct {
    int roll;
    TrackLevelType level;
    bool isSkipped;
    const char* lit;
  } rolls[] = {{0, TrackLevelBasement, false, "o.."},
               {100, TrackLevelMezzanine, false, ".oo"},
               {60, TrackLevelLobby, true, ".o."},
               {-7, TrackLevelMezzanine, true, ".oo"}};
  for (const auto& each : rolls) {
    Tell(PlayProbabilityAnimationCommandV2{.probability = each.roll,
                                           .is_anim_skipped = each.isSkipped,
                                           .ActivationTrackLevel = each.level});
    // A skipped roll is complete at once, a played one after its second.
    EXPECT_EQ(column.GetRollCompleted(), each.isSkipped);
    if (!each.isSkipped) game.Play(1);
    EXPECT_TRUE(column.GetRollCompleted());
    std::string lit;
    for (int id : {1, 2, 3}) lit += ".o"[Room(id).Energized()];
    EXPECT_EQ(lit, each.lit) << each.roll;
  }
  Tell(PlayBoardAnimationCommand{.animation = AnimBoardStopEnergizing});
  EXPECT_FALSE(column.GetRollCompleted());
  for (int id : {1, 2, 3}) EXPECT_FALSE(Room(id).Energized());
}
}  // namespace
