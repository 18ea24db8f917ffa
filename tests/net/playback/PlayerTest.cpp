/*
 * Checks how Player maps seats to sides, and which professional and colors each seat gets. A test
 * dispatches who the local player is, then ChoosePros dispatches the professionals in the order of
 * the seats, and Player answers with a SetPlayerProfessionalsAndColor that the fixture keeps in
 * shown. Colors depend on the local player, so his id has to come before the professionals.
 */
#include "net/playback/Player.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/MatchPlayers.h"
#include "protocol/match/ProsAndColors.h"
#include "tests/net/OfflineTest.h"

namespace {
constexpr PlayerId P0 = PlayerId::P0, P1 = PlayerId::P1;
constexpr PlayerSide Mine = PlayerSide::Player, Theirs = PlayerSide::Opponent;

class PlayerTest : public OfflineTest {
 protected:
  PlayerTest() {
    Listen<SetPlayerProfessionalsAndColor>([this](const auto& both) { shown = both; });
  }
  void ChoosePros(std::vector<int> ids) {
    ShowSelectedProfessionalsCommand command;
    for (const int id : ids) {
      ProfessionalDbRecord pro;
      pro.id = id;
      // Home is pure red and away pure blue, so the red channel alone tells WearsHomeColors which
      // of the two is worn.
      pro.ColorHomeA = {255, 0, 0, 0};
      pro.ColorAwayA = {0, 0, 255, 0};
      command.selected_professionals.push_back(pro);
    }
    view.DispatchEvent(command);
  }
  bool WearsHomeColors(PlayerId id) { return player.GetColor(id, true).r == 1; }

  Player& player = Service<Player>();
  SetPlayerProfessionalsAndColor shown;
};

TEST_F(PlayerTest, KnowsWhoSitsWhere) {
  const struct {
    PlayerId local;
    PlayerId mine;
    PlayerId theirs;
    PlayerSide sideOfP0;
  } cases[] = {
      {PlayerId::Null, PlayerId::Null, P1, Theirs},
      {P0, P0, P1, Mine},
      {P1, P1, P0, Theirs},
      {PlayerId::Spectator, P0, P1, Theirs},
  };
  for (const auto& each : cases) {
    if (each.local != PlayerId::Null)
      view.DispatchEvent(SetCurrentPlayerIdCommand{.value = each.local});
    EXPECT_EQ(player.GetIdFromOwner(Mine), each.mine);
    EXPECT_EQ(player.GetIdFromOwner(Theirs), each.theirs);
    EXPECT_EQ(player.GetOwnerFromId(P0), each.sideOfP0);
  }
}

TEST_F(PlayerTest, OnlyTheOpponentChangesClothes) {
  const struct {
    PlayerId local;
    std::vector<int> pros;
    bool p0AtHome;
    bool p1AtHome;
    int playerPro;
  } cases[] = {
      {P0, {3, 4}, true, true, 3},
      {P0, {3, 3}, true, false, 3},
      {P1, {3, 3}, false, true, 3},
      {P1, {3, 4}, true, true, 4},
      {PlayerId::Spectator, {3, 3}, true, false, 3},
  };
  for (const auto& each : cases) {
    view.DispatchEvent(SetCurrentPlayerIdCommand{.value = each.local});
    ChoosePros(each.pros);
    EXPECT_EQ(WearsHomeColors(P0), each.p0AtHome);
    EXPECT_EQ(WearsHomeColors(P1), each.p1AtHome);
    EXPECT_EQ(shown.playerPro.id, each.playerPro);
  }
}

TEST_F(PlayerTest, StrangePlayersAndMissingProsGetAStandIn) {
  EXPECT_EQ(player.GetProfessionalRecordFromId(P0).Name, "FakePro");
  ChoosePros({3, 4});
  // A list that is too short for P1 leaves him the 4 he had.
  ChoosePros({5});
  EXPECT_EQ(player.GetProfessionalRecordFromId(P1).id, 4);
  view.DispatchEvent(SetCurrentPlayerIdCommand{.value = PlayerId(-7)});
  ChoosePros({3, 4});
  EXPECT_EQ(shown.playerPro.Name, "FakePro");
  EXPECT_EQ(player.GetProfessionalRecordFromId(PlayerId(2)).Name, "FakePro");
}
}  // namespace
