/*
 * Checks match commands against the JSON that they travel in: the defaults a request is sent with,
 * a command nested in another, and results and colours read from the server. Some go through
 * CommandConverter with an envelope, others straight through FromJson, which takes the bare data.
 */
#include "engine/reflect/Json.h"
#include "protocol/CommandConverter.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/Turns.h"
#include "protocol/session/SequencedCommand.h"

namespace {
TEST(MatchCommands, APracticeMatchIsSetUpBeforeThePlayerChooses) {
  // Nothing is set, so the text pins the defaults, among them game mode 1 and opponent 3.
  EXPECT_EQ(CommandConverter::MarshalCommand(MatchPlayPracticeRequest{}),
            R"({"command_type":"MatchPlayPracticeRequest","command_data":)"
            R"({"GameMode":1,"TimerEnabled":false,"OpponentProId":3,"Difficulty":0}})");
}

TEST(MatchCommands, TimedCommandsComeInAWrapper) {
  ServerOriginatingHeader header;
  const AnyCommand command = CommandConverter::UnmarshalCommand(
      R"({"command_type":"SequencedCommand","syncId":9,"command_data":{
          "command_sequence_data":{"delay":200,"duration":1500},
          "command_header":{"command_type":"SetRoundNumCommand","command_data":{"value":3}}}})",
      header);
  const auto* sequenced = command.As<SequencedCommand>();
  ASSERT_TRUE(sequenced);
  EXPECT_EQ(sequenced->command_sequence_data->duration, 1500);
  // The inner command has an envelope of its own, so its type is looked up separately from the
  // wrapper's.
  ASSERT_TRUE(sequenced->command_header.As<SetRoundNumCommand>());
  EXPECT_EQ(sequenced->command_header.As<SetRoundNumCommand>()->value, 3);
}

TEST(MatchCommands, TheEndOfAMatchTellsWhatChanged) {
  GameOverCommandV2 over;
  // Null is accepted for a record, a list and an optional date alike. Weekly stays in the map as
  // an empty list, so at() finds it below.
  ASSERT_TRUE(FromJson(R"({"WinnerId":1,"GameType":2,"LoserResult":null,"WinnerResult":{
      "Id":1,"Tavos":12,"StatsPrev":{"Rating":980},"StatsCurr":{"Rating":1004},
      "ActivationBalanceCurr":7,"ActivationBalancePrev":5,"EventMissions":null,
      "Missions":{"Daily":[{"Name":"Win twice","Goal":2,"Progress":1,"Expiration":null}],"Weekly":null}}})",
                       over));
  // They are shown unless the server says otherwise.
  EXPECT_TRUE(over.ShowResults && over.ShowStats);
  const PlayerGameResult& winner = over.WinnerResult;
  EXPECT_EQ(winner.StatsCurr.Rating - winner.StatsPrev.Rating, 24);
  EXPECT_EQ(winner.ActivationBalanceCurr - winner.ActivationBalancePrev, 2);
  ASSERT_EQ(winner.Missions.at("Daily").size(), 1u);
  EXPECT_FALSE(winner.Missions.at("Daily")[0].Expiration);
  EXPECT_TRUE(winner.Missions.at("Weekly").empty());
}

TEST(MatchCommands, ProsBringTheirColours) {
  OfferProfessionalsCommand offer;
  ASSERT_TRUE(FromJson(R"({"professionals":[{"id":3,
      "ColorHomeA":{"r":255,"g":51,"b":0,"a":17},"ColorAwayB":{"r":0,"g":0,"b":255,"a":0}}]})",
                       offer));
  ASSERT_EQ(offer.professionals.size(), 1u);
  // Channels are divided by 255, so 51 becomes 0.2. Alpha is not taken over: 17 here and 0 below
  // both come out as 1.
  EXPECT_EQ(offer.professionals[0].GetColor(true, true), (Color{1, 0.2f, 0, 1}));
  EXPECT_EQ(offer.professionals[0].GetColor(false, false), (Color{0, 0, 1, 1}));
}
}  // namespace
