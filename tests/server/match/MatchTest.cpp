/*
 * Runs a game server inside the test and drives it through scripted clients, to check what players
 * are told, what their accounts keep and what the match itself holds. A test sends commands from a
 * seat and moves the clock with Wait, which ticks the server once and lets the seats read; then it
 * looks at what was heard, at MatchFacts or at the account. Most scenes start from a position
 * written as text, which is handed to the account before the match is requested. Match time stands
 * still unless a test moves it, so the order of sends and waits is part of each scene.
 */
#include "protocol/board/BoardCards.h"
#include "protocol/board/CardAssist.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/collection/DeckCommands.h"
#include "protocol/collection/ProfessionalCommands.h"
#include "protocol/lobby/Draft.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/lobby/LiveMatches.h"
#include "protocol/lobby/MatchInvitation.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/lobby/PreMatchInfo.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/Turns.h"
#include "protocol/menu/Articles.h"
#include "protocol/modes/CentralCircuit.h"
#include "protocol/modes/DailyChallenge.h"
#include "protocol/modes/PvpChallenge.h"
#include "protocol/players/LeaderboardCommands.h"
#include "protocol/progression/Journey.h"
#include "protocol/progression/MissionCommands.h"
#include "protocol/shop/EmoteCommands.h"
#include "server/Balances.h"
#include "server/GameServer.h"
#include "server/Matches.h"
#include "server/People.h"
#include "server/Profile.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"
#include "server/match/Plans.h"
#include "server/match/Slots.h"
#include "tests/core/GameTest.h"
#include "tests/server/match/ScriptedSeat.h"

namespace server::match {
namespace {
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

// Belongs to the date on which the fixture's clock starts, 3 March 2027, a Wednesday. Whoever
// changes that date has to look at this number, too.
constexpr int32_t kWednesdaysHouse = 1003;
/// One pass from a win with 24 Tavos.
constexpr const char* kNearlyWon =
    "day 5; score 20; L1 Noggin 4; rolls 1; their passed; hand Mini Boost, Spike; coins 1";

/// A server with a port, and a clock that the test moves.
class MatchTest : public GameTest {
 protected:
  MatchTest() {
    // Set before the server starts, so that it never works with real time. The function reads a
    // member of this fixture, so it has to be taken away again before the fixture goes.
    DateTime::SetClock([this] { return DateTime{now, DateTime::Kind::Utc}; });
    // Must come before the first Join, since the account names are built from the signed-in user's
    // id.
    Await(device.identity->SignInAnonymously());
    server.emplace(GameServer::Options{.development = true});  // accounts by number
    me = &Join();
  }
  ~MatchTest() override {
    // The order matters: the clients go while their server still exists, and the clock goes last,
    // because the server may ask for the time until it is gone.
    seats.clear();
    server.reset();
    DateTime::SetClock({});
  }

  /// A client that has just started. Accounts go by number.
  ScriptedSeat& Join(int account = 0) {
    const auto user = device.identity->CurrentUser();
    // All seats share one signed-in user and his token; only the number at the end of the Uid
    // tells their accounts apart, which the development option allows.
    return *seats.emplace_back(std::make_unique<ScriptedSeat>(
        server->Url(), Uid(account), Await(device.identity->Token(user, true)).Value()));
  }
  std::string Uid(int account) const {
    return fmt::format("{}_EDITOR{}", device.identity->CurrentUser()->id, account);
  }
  server::Player& Account(int account = 0) { return server->GetPlayer(Uid(account)); }

  // However long the wait, the server ticks just once, after the clock has moved. Things that need
  // several ticks one after the other need several waits, and Wait(0) handles what was sent
  // without any time passing.
  void Wait(double seconds) {
    for (const auto& seat : seats) seat->CatchUp();
    now += TimeSpan::FromSeconds(seconds).ticks;
    server->Tick();
    for (const auto& seat : seats) seat->CatchUp();
  }
  void Do(ScriptedSeat& seat, const AnyCommand& command) {
    seat.Send(command);
    Wait(0);
  }
  void Step() {
    for (const auto& seat : seats) seat->Act();
    Wait(2);
  }
  /// All seats play by themselves.
  const GameOverCommandV2& PlayToResults() {
    // Two thousand steps of two seconds are more than an hour of match time, so a match that hangs
    // ends here. A failure elsewhere stops the loop at once.
    for (int steps = 0; steps < 2000 && !me->results && !HasFailure(); ++steps) Step();
    EXPECT_TRUE(me->results) << me->heard.back().Name()
                             << testing::PrintToString(MatchFacts(Account()));
    // The reference points into the seat's results and is good only until they are reset or the
    // seat is replaced. Without results, value() throws and ends the test.
    return me->results.value();
  }
  // Begins a match from a written position, which waits at the account for the next match that is
  // requested. An assertion that fails here leaves only this method, not the test that called it.
  void BeginFrom(const std::string& position,
                 const AnyCommand& request = MatchPlayPracticeRequest{}) {
    ASSERT_EQ(SetNextPosition(Account(), position), "");
    Do(*me, request);
    // Some requests don't begin a match at once; those get five more seconds. The wait after that
    // lets the opening go by.
    if (!Account().InMatch()) Wait(5);
    Wait(3);
  }
  // Wins at once: the opponent has already passed, so one pass from the player brings on the night
  // that decides. The returned reference lasts as long as the results it points into.
  const PlayerGameResult& Win(const AnyCommand& request) {
    BeginFrom(kNearlyWon, request);
    Do(*me, PassTurnCommand{.TurnIndex = me->turn});
    Wait(20);
    return me->results.value().WinnerResult;
  }
  // Makes both the invitation, with state None, and the guest's answer. The sender is player 1,
  // the first account, in either case, and the fixed Uuid ties the answer to the invitation.
  static AnyCommand Invitation(int32_t guest, InvitationState state, GameMode mode) {
    MatchInvitationUserMessage message;
    message.SenderPlayerId = 1;
    message.TargetPlayerId = guest;
    message.State = state;
    message.Uuid = "an invitation";
    message.Preferences.GameMode = mode;
    return message;
  }
  // Needs a seat that has heard at least one change of scene since its list was last cleared, as
  // back() may not be called on an empty list.
  ChangeSceneReason LastReason() const { return me->Heard<ChangeSceneCommand>().back().Reason; }

  // Atomic, so that another thread can read the time while a test moves it.
  std::atomic<int64_t> now = DateTime::From({2027, 3, 3, 12}).ticks;
  std::optional<GameServer> server;
  // Held by pointer, so that references from Join survive when the list grows. Clearing the list
  // destroys the seat behind `me`, which then has to be set anew.
  std::vector<std::unique_ptr<ScriptedSeat>> seats;
  ScriptedSeat* me;
};

TEST_F(MatchTest, EveryModeIsPlayedFromItsRequestToItsRewards) {
  auto challenges = Account().Get<GetActivePvpChallengesResponse>();
  // The second challenge is entered as paid, or its request in the table below would be refused.
  challenges.Challenges.at(1).Status = {.ChallengeId = 2, .PaidToEnter = true};
  Account().Set(challenges);
  const struct {
    AnyCommand request;
    GameType type;
    // Names of commands that must be heard on the way; others may come as well.
    std::vector<std::string> shows;
  } modes[] = {
      // First, while she is sure to be online.
      {Invitation(102, InvitationState::None, GameMode::Constructed),
       GameType::FriendMatch,
       {"MapOfferCommand"}},
      {MatchPlayPracticeRequest{.OpponentProId = 5}, GameType::Practice, {}},
      {MatchPlayPracticeRequest{.GameMode = GameMode::TeamBuilder, .TimerEnabled = true},
       GameType::Practice,
       {"OfferTeamBuilderDecksCommand", "SetDraftTimerCommand", "SetPlayerTurnTimerCommand"}},
      {MatchPlayRankedRequest{}, GameType::Ranked, {}},
      {MatchPlayTeamBuilderRequest{},
       GameType::TeamBuilder,
       {"OfferProfessionalsCommand", "SetTeamBuilderDraftShownCommand"}},
      {MatchPlayPvpChallengeRequest{.ChallengeId = 1},
       GameType::PvpChallenge,
       {"OfferProfessionalsCommand", "SetTeamBuilderDraftShownCommand",
        "RecordPvpChallengeProgressResponse"}},
      {MatchPlayPvpChallengeRequest{.ChallengeId = 2},
       GameType::PvpChallenge,
       {"OfferGameModesCommand", "MapOfferCommand"}},
      {MatchPlayDailyChallengeRequest{.ScenarioId = kWednesdaysHouse},
       GameType::DailyChallenge,
       {"MatchMetaDataCommand", "DailyChallengesDetailsRes"}},
      {MatchPlayJourneyRequest{.ScenarioId = 35, .NodeId = 35},
       GameType::Journey,
       {"MatchMetaDataCommand", "SpeechBubbleCommand"}},
      {CentralCircuitPlayRequest{},
       GameType::CentralCircuit,
       {"CentralCircuitShowButtonCommand", "CentralCircuitStatusResponseV3"}},
  };
  for (const auto& [request, type, shows] : modes) {
    SCOPED_TRACE(std::string(request.Name()) + request.ToJson());
    // Without this, commands of the mode before would count for this one, and PlayToResults would
    // find old results and return at once.
    me->heard.clear();
    me->results.reset();
    const int juice = Balance(Account(), Currency::Tavo);
    Do(*me, request);
    const GameOverCommandV2& over = PlayToResults();
    EXPECT_EQ(over.GameType, type);
    EXPECT_GE(over.WinnerResult.Tavos, 20);
    std::vector<std::string> names;
    for (const AnyCommand& each : me->heard) names.emplace_back(each.Name());
    EXPECT_THAT(names, testing::IsSupersetOf(shows));

    // The player is P0, and his results stand under the winner or the loser depending on how the
    // match went.
    const bool won = over.WinnerId == PlayerId::P0;
    const PlayerGameResult& own = won ? over.WinnerResult : over.LoserResult;
    EXPECT_EQ(own.TavoBalancePrev, juice);
    EXPECT_EQ(own.TavoBalanceCurr, Balance(Account(), Currency::Tavo));
    // A win pays the Tavos twice: 24 raise the balance by 48, but only by 24 after a loss.
    EXPECT_EQ(own.TavoBalanceCurr - juice, own.Tavos * (won ? 2 : 1));
    // Both ways: ranked has to change the rating, and no other type may.
    EXPECT_EQ(own.StatsCurr.Rating != own.StatsPrev.Rating, type == GameType::Ranked);
    EXPECT_EQ(Profile(Account()).Presence.CurrentMatch.Id, "");
  }
  // The nights of all these matches together. The middle one after sorting is the median, so a
  // single very short or very long match doesn't decide.
  std::ranges::sort(me->nights);
  EXPECT_THAT(me->nights[me->nights.size() / 2], testing::AllOf(testing::Ge(5), testing::Le(8)));
}

TEST_F(MatchTest, AWinCountsWhereverItShould) {
  PlayerInfoAndStats before = Profile(Account());
  // One short of 1300, so that this win also reaches the next rank and its reward.
  before.Details.Stats.Rating = before.Details.HighestRating = 1299;
  SetProfile(Account(), before);
  BeginFrom(kNearlyWon, MatchPlayRankedRequest{});
  const int tokens = Balance(Account(), Currency::Token);
  // Looks through every group of missions. One that isn't there gives -1 before and after, so the
  // expected increase fails instead of passing unseen.
  const auto progress = [this](int32_t kind) {
    for (const auto& [group, missions] : Account().Get<GetActiveMissionsResponse>().Missions) {
      const auto found = std::ranges::find(missions, kind, &Mission::GameDataId);
      if (found != missions.end()) return found->Progress;
    }
    return -1;
  };
  const auto counted = [&] {  // Energy cards, wins, wins with Noggin, its Tavos
    return std::array{progress(802), progress(251), progress(1003), progress(1005)};
  };
  const std::array missions = counted();
  // Lifts Noggin from 4 to 5 before the night. The score of 20 thus becomes 25, where kNearlyWon
  // alone ends at 24, and Noggin's own mission grows by 5.
  Do(*me,
     MoveCardCommand{{.TurnIndex = me->turn}, me->CardId("Mini Boost"), SlotIdOf(RoomNamed("L1"))});
  Do(*me, PassTurnCommand{.TurnIndex = me->turn});
  Wait(20);

  const PlayerDetails after = Profile(Account()).Details;
  EXPECT_GT(after.Stats.Rating, 1300);
  EXPECT_EQ(after.HighestRating, after.Stats.Rating);
  EXPECT_EQ(after.Stats.Wins, before.Details.Stats.Wins + 1);
  EXPECT_EQ(after.TavosToday, before.Details.TavosToday + 25);
  EXPECT_THAT(counted(),
              ElementsAre(missions[0] + 1, missions[1] + 1, missions[2] + 1, missions[3] + 5));
  const GameOverCommandV2 over = me->results.value();
  // 3 for the win and 150 for the rank, counted from the balance taken after the match had begun.
  EXPECT_EQ(Balance(Account(), Currency::Token), tokens + 3 + 150) << "the win's and the rank's";
  EXPECT_THAT(over.WinnerResult.MatchRewards.back().Data.Ids, ElementsAre(85));
  EXPECT_EQ(Account().Get<Circle>().RecentOpponents.at(0), over.LoserResult.PlayerInfo.PlayerId);

  EXPECT_TRUE(
      Win(MatchPlayDailyChallengeRequest{.ScenarioId = kWednesdaysHouse}).RewardEntry.Granted());
  Win(CentralCircuitPlayRequest{});
  EXPECT_EQ(Account().Get<CentralCircuitStatusResponseV3>().Status.Wins, 1);
  EXPECT_EQ(Profile(Account()).Details.Stats.Wins, after.Stats.Wins) << "which wasn't ranked";
  Win(MatchPlayJourneyRequest{.ScenarioId = 35, .NodeId = 35});
  const std::vector nodes = *Account().Get<GetJourneyDataResponse>().PlayerNodes;
  EXPECT_TRUE(std::ranges::find(nodes, 35, &PlayerJourneyNode::Id)->Complete);

  // The next day's Tavos are counted from nothing.
  Wait(24 * 3600);
  // Nothing was won since midnight, so yesterday's sum must not show. The practice win that
  // follows is then the whole of the new day, in the profile as on the leaderboard.
  EXPECT_EQ(Profile(Account()).Details.TavosToday, 0);
  Win(MatchPlayPracticeRequest{});
  Do(*me, GetPlayerRankAndScoreRequest{.LeaderboardKey = "TavosToday"});
  EXPECT_EQ(me->Heard<GetPlayerRankAndScoreResponse>()
                .at(0)
                .PlayerLeaderboardDetails.at("TavosToday")
                .Score,
            24);
  EXPECT_EQ(Profile(Account()).Details.TavosToday, 24);
}

TEST_F(MatchTest, ANewcomerHasSomethingToPlayInHisFirstRound) {
  PlayerInfoAndStats newcomer = Profile(Account());
  newcomer.Details.Stats.Wins = newcomer.Details.Stats.Losses = 0;
  // By chance, two of five hands wouldn't.
  for (int match = 0; match < 12; ++match) {
    // The profile is put back each time, so that every round is a first one whatever the round
    // before has counted. If two of five hands lacked such a card, twelve good ones in a row would
    // come by luck only about twice in a thousand runs (0.6 to the power of 12).
    SetProfile(Account(), newcomer);
    me->heard.clear();
    Do(*me, MatchPlayRankedRequest{});
    Wait(30);
    std::set<int32_t> friends;
    for (const auto& came : me->Heard<InstantiateCardCommand>()) {
      const CardData& card = came.card_data;
      // Something to play means a Friend of the player's own that costs 1.
      if (card.owner_id == PlayerId::P0 && card.card_db_record.cost == 1 &&
          card.card_db_record.card_type == CardType::Friend)
        friends.insert(card.id);
    }
    EXPECT_THAT(friends, testing::Not(IsEmpty()));
    Do(*me, MatchQuitCommand{.TerminateConnection = true});
    Wait(1);
  }
}

TEST_F(MatchTest, WhatMayNotBeginIsRefused) {
  // A refusal needs two things: no match begins even after ten seconds, and the player learns why,
  // from a popup or from a reason other than the default. The popup is asked about first, because
  // LastReason needs a change of scene to have been heard.
  const auto isRefused = [this](const AnyCommand& request) {
    me->heard.clear();
    Do(*me, request);
    Wait(10);
    const bool isExplained = !me->Heard<DirectPopupCommandV2>().empty();  // what the deck lacks
    return !Account().InMatch() &&
           (isExplained || LastReason() != ChangeSceneReason::DefaultToMenu);
  };
  EXPECT_TRUE(isRefused(MatchPlayDailyChallengeRequest{.ScenarioId = kWednesdaysHouse - 1}));
  EXPECT_EQ(LastReason(), ChangeSceneReason::ChangeSceneReasonDailyChallengeScenarioMismatch);
  EXPECT_TRUE(isRefused(MatchPlayJourneyRequest{.ScenarioId = 58, .NodeId = 58})) << "it is locked";
  // Each number exists, but the scenario doesn't belong to that node.
  EXPECT_TRUE(isRefused(MatchPlayJourneyRequest{.ScenarioId = 1, .NodeId = 35}));
  EXPECT_TRUE(isRefused(MatchPlayPvpChallengeRequest{.ChallengeId = 3})) << "he hasn't paid";

  Do(*me, MatchPlayRankedRequest{});
  // Sent before any time passes. The ten seconds then show that the search has really stopped and
  // no match comes late.
  Do(*me, CancelMatchmakingRequest{});
  Wait(10);
  EXPECT_FALSE(Account().InMatch());

  DeckModel deck = Account().Get<GetPlayerDecksResponse>().SelectedDeck;
  DeckModel thrice = deck;
  thrice.SuperpowerIds = std::vector(3, deck.ChosenSuperpowers()[0]);
  Do(*me, UpdateDeckRequest{.Deck = thrice});
  EXPECT_TRUE(isRefused(MatchPlayRankedRequest{})) << "one superpower three times";
  for (int32_t wrong : {deck.CardIds[0], 999, 75}) {  // twice, unknown, a superpower
    // Each round overwrites the same last card, so the deck has exactly one thing wrong with it at
    // a time.
    deck.CardIds.back() = wrong;
    Do(*me, UpdateDeckRequest{.Deck = deck});
    EXPECT_TRUE(isRefused(MatchPlayRankedRequest{})) << wrong;
    EXPECT_TRUE(isRefused(MatchPlayPracticeRequest{})) << wrong;
  }
}

TEST_F(MatchTest, ABadMoveChangesNothingAndTheCardGoesBack) {
  BeginFrom(
      "hand Spike, Noggin, Duke; coins 4; L1 Volt; their hand Fil; their coins 1; their moves Fil "
      "B1");
  const int32_t spike = me->CardId("Spike"), open = SlotIdOf(RoomNamed("L2"));
  // Relies on ids being counted up in the order of the text: Spike, Noggin, Duke, Volt, Fil, which
  // puts Fil four after Spike.
  const int32_t theirs = spike + 4;
  // Taken once before all the bad moves, so each of them is compared with the untouched position.
  const std::vector<std::string> facts = MatchFacts(Account());
  const struct {
    MoveCardCommand move;
    // Only a card in the player's own hand is sent back, since his screen has already moved it.
    // For a card that lies in a room, belongs to the opponent or doesn't exist, there is no
    // answer.
    bool goesBack;
  } cases[] = {
      {{{.TurnIndex = me->turn + 1}, spike, open}, true},
      {{{.TurnIndex = me->turn}, spike, SlotIdOf(RoomNamed("L1"))}, true},
      {{{.TurnIndex = me->turn}, spike, SlotIdOf(RoomNamed("P1"))}, true},
      {{{.TurnIndex = me->turn}, spike, 2}, true},  // between Basement and Lobby
      {{{.TurnIndex = me->turn}, spike, 999}, true},
      {{{.TurnIndex = me->turn}, me->CardId("Noggin"), open}, true},
      {{{.TurnIndex = me->turn}, me->CardId("Volt"), open}, false},
      {{{.TurnIndex = me->turn}, theirs, open}, false},
      {{{.TurnIndex = me->turn}, 0, open}, false},
  };
  for (const auto& [move, goesBack] : cases) {
    me->heard.clear();
    Do(*me, move);
    EXPECT_EQ(MatchFacts(Account()), facts) << ToJson(move);
    EXPECT_EQ(me->Heard<MoveCardCommand>().size(), size_t(goesBack)) << ToJson(move);
  }
  const MoveCardCommand good{{.TurnIndex = me->turn}, spike, open};
  // The first one counts and hands the turn to the opponent. The repeated move, Duke and the pass
  // come too late: the 4 coins less 1 for Spike leave 3, and Duke is still in hand.
  Do(*me, good);
  Do(*me, good);
  Do(*me, MoveCardCommand{{.TurnIndex = me->turn}, me->CardId("Duke"), SlotIdOf(RoomNamed("L3"))});
  Do(*me, PassTurnCommand{.TurnIndex = me->turn});
  EXPECT_THAT(MatchFacts(Account()),
              testing::IsSupersetOf({"L2 Spike 1", "hand Noggin, Duke", "coins 3", "their turn"}));
  // Gives the opponent the time to make the move that the position wrote down for him.
  Wait(10);
  EXPECT_THAT(MatchFacts(Account()), Contains("their B1 Fil 1"));
}

TEST_F(MatchTest, TheDayCanEndWhileTheLastCardIsStillAtWork) {
  BeginFrom("their passed; hand Spike, Duke; coins 1");
  // Kept in a variable, so that both commands name the same turn. As the opponent has passed, the
  // turn stays with the player after his card.
  const int turn = me->turn;
  Do(*me, MoveCardCommand{{.TurnIndex = turn}, me->CardId("Spike"), SlotIdOf(RoomNamed("L2"))});
  Do(*me, PassTurnCommand{.TurnIndex = turn});
  // No time has passed since Spike was played, and still the pass has to be taken and the day has
  // to end.
  EXPECT_THAT(MatchFacts(Account()), Contains("day 2"));
}

TEST_F(MatchTest, ADraggedCardTellsWhereItGoesAndWhomItHits) {
  BeginFrom(
      "hand Boss's Pet, Noise Complaint, Pizza Party, Zapper, Zapling Gun; coins 3;"
      "L2 Volt; their L3 Duke; their B1 Duke");
  const auto slot = [](const char* room) { return SlotIdOf(RoomNamed(room)); };
  const int32_t pet = me->CardId("Boss's Pet");
  // Three questions about the same card: where it may go, what it does to others from there, and
  // what it aims at.
  Do(*me, GetPlayableCardSlotsCommand{{.TurnIndex = me->turn}, pet});
  Do(*me, GetAffectedCardSlotsCommand{{.TurnIndex = me->turn}, pet});
  Do(*me, GetTargetedLocationCardSlotsCommand{{.TurnIndex = me->turn}, pet});
  for (const char* card : {"Noise Complaint", "Pizza Party", "Zapper", "Zapling Gun"}) {
    Do(*me, GetTargetedLocationCardSlotsCommand{{.TurnIndex = me->turn}, me->CardId(card)});
  }
  // Volt in L2 is the only Friend on the player's side, so that is the only place for the Pet.
  EXPECT_THAT(me->Heard<SendPlayableCardSlotsCommand>().at(0).card_slot_ids,
              ElementsAre(slot("L2")));
  // The first entry belongs to a drop on L2: good for Volt there and bad for the Duke next to him
  // in L3. The Duke in B1 isn't touched.
  const CardSlotAffectedIds drop =
      me->Heard<SendAffectedCardSlotsForAllSlotsCommand>().at(0).affected_slot_map.at(0);
  EXPECT_THAT(drop.affected_slots,
              ElementsAre(testing::FieldsAre(slot("L2"), SlotEffectPreview::PositiveEffect),
                          testing::FieldsAre(slot("L3"), SlotEffectPreview::NegativeEffect)));
  // The answers come in the order of the questions: 0 is the Pet, then Noise Complaint, Pizza
  // Party, Zapper and Zapling Gun.
  const std::vector targets = me->Heard<SendTargetedLocationCardSlotCommand>();
  EXPECT_TRUE(targets.at(0).show_singular_slot);
  EXPECT_TRUE(targets.at(1).target_row && !targets.at(1).show_singular_slot);
  EXPECT_THAT(targets.at(2).card_slot_ids,
              ElementsAre(slot("L1"), slot("L2"), slot("L3"), slot("L4")));
  EXPECT_THAT(targets.at(3).card_slot_ids, IsEmpty()) << "it is about Tavos";
  EXPECT_TRUE(targets.at(4).show_singular_slot) << "though it zaps first";
}

TEST_F(MatchTest, ATurnThatGoesOnAndAPackThatStaysAreNotToldAgain) {
  BeginFrom("hand DC, Spike; coins 9; their passed");
  // Forgets the opening, in which phase and pack are rightly told, so that only what follows from
  // playing DC is looked at.
  me->heard.clear();
  Do(*me, MoveCardCommand{{.TurnIndex = me->turn}, me->CardId("DC"), SlotIdOf(RoomNamed("B2"))});
  Wait(3);
  EXPECT_THAT(me->Heard<SetMatchPhaseCommand>(), IsEmpty());
  EXPECT_THAT(me->Heard<SetPackTrackerWidgetCommand>(), IsEmpty());
  // Later messages overwrite earlier ones, so this ends up with the last chance told for each
  // slot.
  std::map<int32_t, int32_t> chances;
  for (const auto& told : me->Heard<PopulateOrInstantiateCardSlotCommand>()) {
    chances[told.card_slot_data.id] = told.card_slot_data.probability;
  }
  EXPECT_EQ(chances[SlotIdOf(RoomNamed("B2"))], 100);
  EXPECT_EQ(chances[SlotIdOf(RoomNamed("L2"))], 0);
}

TEST_F(MatchTest, EveryCardIsToldSoThatAScreenCanFollow) {
  const RuleBook& book = Account().GetHall().GetCatalogue().book;
  for (const PrintedCard& card : book.Cards()) {
    SCOPED_TRACE(card.record.name);
    // It is played among Friends who react, by the opponent, and then lives through a night.
    const bool copies = card.Has(When::InHand);
    // A card that isn't a Friend and whose first ability is for its owner's side needs one of the
    // opponent's Friends as its target; then Popup in L3 becomes his.
    const bool needsAlly = !card.IsFriend() && card.abilities[0].whose == Whose::Own;
    // The player has passed, so only the opponent acts. The card is put into his hand by its id
    // but played by its name. One that copies goes by the name of the last card played, Duke, and
    // is put into L2 like a Friend, while the others aim at L3.
    BeginFrom(fmt::format(
        "L1 Poof; {}L3 Popup; B2 Deja Lou 1; M2 Blanche Mange; their M1 Bossy Bun; their M3 Fern;"
        "their B4 Auntie Hex; passed; hand Copycat; last Duke; rolls 1 1 1 1;"
        "their coins 10; their hand {}; their moves {} {}, pass",
        needsAlly ? "their " : "", card.Id(), copies ? "Duke" : card.record.name,
        card.IsFriend() || copies ? "L2" : "L3"));
    // Three waits, because each is a single tick, and the play, the pass and the night come one
    // after the other.
    for (int steps = 0; steps < 3; ++steps) Wait(30);
    ASSERT_THAT(MatchFacts(Account()), Contains("day 2"));
    ASSERT_EQ(me->Heard<AnimatePlayedCard>().at(0).Card.card_db_record.name,
              copies ? "Duke" : card.record.name);
    // What the seat has pieced together from single messages. After the rejoin it is told
    // everything afresh, and any difference means that one of the messages left something out.
    const std::set<std::string> picture = me->Picture();
    Do(*me, MatchRejoinRequest{});
    ASSERT_EQ(me->Picture(), picture);
    me->heard.clear();
  }
}

TEST_F(MatchTest, TwoPeopleMeetAndAThirdWatchesWithoutSeeingAHand) {
  ScriptedSeat& other = Join(1);
  ScriptedSeat& watcher = Join(2);
  Do(*me, MatchPlayTeamBuilderRequest{});
  Do(other, MatchPlayTeamBuilderRequest{});
  // Both have asked for the same mode, so they must have been put into one match.
  const std::string id = me->Heard<MatchIdCommand>().at(0).MatchId;
  EXPECT_EQ(other.Heard<MatchIdCommand>().at(0).MatchId, id);
  // Few enough steps that the draft is still going on when the watcher joins, which is why he must
  // be shown it.
  for (int steps = 0; steps < 4; ++steps) Step();

  Do(watcher, MatchJoinRequest{.matchId = id});
  EXPECT_THAT(other.Heard<InGameSpectatorUpdateCommand>().at(0).spectator_names,
              ElementsAre("Momo 3"));
  EXPECT_TRUE(watcher.Heard<SetTeamBuilderDraftShownCommand>().at(0).Visible);
  while (me->turn < 6 && !HasFailure()) Step();
  // Joins in the middle of the match and must see the same as the one who has followed it since
  // the draft.
  ScriptedSeat& late = Join(3);
  Do(late, MatchJoinRequest{.matchId = id});
  EXPECT_EQ(late.Picture(), watcher.Picture());
  // A screen has room for three of each.
  for (int faces = 0; faces < 5; ++faces) Do(other, AskForEmoteCommandV2{.EmoteId = 1});
  Do(watcher, AskForEmoteCommandV2{.EmoteId = 2});
  std::vector<PlayerId> speakers;
  for (const auto& said : me->Heard<PlayEmoteCommandV2>()) speakers.push_back(said.PlayerId);
  // Of the opponent's five only three get through. The watcher's comes after them and is still
  // shown, so he is counted separately.
  EXPECT_THAT(speakers, ElementsAre(PlayerId::P1, PlayerId::P1, PlayerId::P1, PlayerId::Spectator));

  const PlayerId winner = PlayToResults().WinnerId;
  EXPECT_EQ(other.results.value().WinnerId, winner);
  EXPECT_EQ(watcher.results.value().WinnerId, winner);
}

TEST_F(MatchTest, TheComputerReturnsAGreeting) {
  Do(*me, MatchPlayPracticeRequest{});
  Wait(20);
  // The first greeting is heard twice, as the player's own and as the answer. The second brings
  // only the player's own, since the computer answers once.
  for (bool isFirst : {true, false}) {
    me->heard.clear();
    Do(*me, AskForEmoteCommandV2{.EmoteId = 1});
    Wait(5);
    EXPECT_EQ(me->Heard<PlayEmoteCommandV2>().size(), isFirst ? 2u : 1u);
  }
}

TEST_F(MatchTest, APlayerWhoseClockIsPutBackCanStillSaySomething) {
  Do(*me, MatchPlayPracticeRequest{});
  Wait(20);
  for (int i = 0; i < 3; ++i) Do(*me, AskForEmoteCommandV2{.EmoteId = 2});
  me->heard.clear();
  Do(*me, AskForEmoteCommandV2{.EmoteId = 2});
  EXPECT_EQ(me->Heard<PlayEmoteCommandV2>().size(), 0u) << "the screens show three at once";
  // An hour backwards. The three emotes from before now lie in the future, and must not keep the
  // player silent until the clock gets there again.
  Wait(-3600);
  for (int i = 0; i < 2; ++i) Do(*me, AskForEmoteCommandV2{.EmoteId = 2});
  EXPECT_EQ(me->Heard<PlayEmoteCommandV2>().size(), 2u);
}

TEST_F(MatchTest, ATrickIsShownByHisOwnWhoHaveLearntIt) {
  BeginFrom("L1 Spike; L2 Zip; their M2 Volt");
  // Zip is his own but has no trick to show, Volt is the opponent's and 0 is no card at all, so
  // only Spike may answer.
  for (int32_t card : {me->CardId("Spike"), me->CardId("Zip"), me->CardId("Volt"), 0}) {
    Do(*me, AskForTapEmoteCommand{.CardInstanceId = card});
  }
  ASSERT_EQ(me->Heard<PlayTapEmoteCommand>().size(), 1u);
  EXPECT_EQ(me->Heard<PlayTapEmoteCommand>()[0].CardInstanceId, me->CardId("Spike"));

  const int32_t pro =
      Account().GetHall().MatchOf(Account())->GetPlan().seats[0].deck.ProfessionalId;
  // False comes first, so the count of everything heard is 0 and then 1 without clearing the list
  // in between.
  for (bool hasLearnt : {false, true}) {
    auto pros = Account().Get<GetProfessionalDatabaseResponse>();
    pros.ProfessionalUnlocks[pro].TapEmote = hasLearnt;
    Account().Set(pros);
    Do(*me, AskForProTapEmoteCommand{});
    EXPECT_EQ(me->Heard<PlayProTapEmoteCommand>().size(), size_t(hasLearnt));
  }
}

TEST_F(MatchTest, OnlyAnInvitationThatWasMadeCanBeAccepted) {
  ScriptedSeat& guest = Join(1);
  const AnyCommand yes = Invitation(2, InvitationState::Accepted, GameMode::Constructed);
  // Nobody has invited anyone yet, so this very answer, which works further down, must do nothing
  // here.
  Do(guest, yes);
  EXPECT_FALSE(Account().InMatch());

  // The two become friends first, each naming the other by player number: the first account is 1
  // and the guest 2.
  Do(*me, SendFriendRequestRequestV2{.PlayerId = 2});
  Do(guest, AcceptFriendRequestRequestV2{.PlayerId = 1});
  Do(*me, Invitation(2, InvitationState::None, GameMode::Constructed));
  // An invitation has to outlast a dropped connection; on his return the sender is brought back to
  // it.
  me->Disconnect();
  me->Connect();
  EXPECT_EQ(LastReason(), ChangeSceneReason::RejoinInvitation);
  EXPECT_EQ(me->Heard<RestoreInvitationCommand>().at(0).Invitation.Uuid, "an invitation");
  Do(guest, yes);
  EXPECT_THAT(guest.Heard<MapOfferCommand>().at(0).mapDb.maps, IsEmpty()) << "he only waits";
  // Just over two minutes in which nobody chooses a map; after that one is selected without them.
  Wait(121);
  EXPECT_EQ(guest.Heard<MapSelectedCommand>().size(), 1u) << "but not for ever";
  EXPECT_EQ(PlayToResults().GameType, GameType::FriendMatch);
}

TEST_F(MatchTest, WhoeverComesBackSeesWhatHeWouldHaveSeen) {
  for (const AnyCommand& request : std::vector<AnyCommand>{
           MatchPlayPracticeRequest{.GameMode = GameMode::TeamBuilder, .OpponentProId = 5},
           MatchPlayPracticeRequest{.OpponentProId = 8, .Difficulty = 2}}) {
    Do(*me, request);
    for (int steps = 0; !me->results && !HasFailure(); ++steps) {
      // In turn: the connection drops for a moment, and the client is started again.
      me->Act();
      // Reads whatever is still on its way before the line is cut, so that the seat starts its
      // absence with a complete picture.
      me->CatchUp();
      me->Disconnect();
      Wait(4);
      me->Connect();
      // On even steps the same seat simply connects again. On odd ones it is also replaced by a
      // new client, which knows nothing but what the server tells it on joining.
      if (steps % 2 == 0) continue;
      // Taken before the old seat is destroyed, for the new one to be measured against.
      const std::set<std::string> picture = me->Picture();
      seats.clear();
      me = &Join();
      EXPECT_EQ(LastReason(), ChangeSceneReason::RejoinMatchReloadForSyncBatch);
      EXPECT_EQ(me->Picture(), picture) << "step " << steps;
      me->Act();
      Wait(0);
    }
  }
}

TEST_F(MatchTest, TheTimerPassesForWhoThinksTooLongAndWhoIsGoneLoses) {
  BeginFrom("timer; hand Spike; coins 1; day 3", MatchPlayRankedRequest{});
  const SetPlayerTurnTimerCommand timer = me->Heard<SetPlayerTurnTimerCommand>().at(0);
  // The timer is told in milliseconds. Exactly at its end the turn is still the player's; a second
  // and a half later he has passed.
  Wait((timer.TimeGrace + timer.TimeBank) / 1000.0);
  EXPECT_THAT(MatchFacts(Account()), Contains("turn"));
  Wait(1.5);
  EXPECT_THAT(MatchFacts(Account()), Contains("passed"));

  me->Disconnect();
  // The server notices a closed connection in real time, not by the test's clock, so this has to
  // wait for it before the clock moves on.
  ASSERT_TRUE(WaitUntil([this] { return !Account().IsConnected(); }));
  // Separate waits, as each is one tick: the first lets the server see him gone, the next takes it
  // past a minute, and the long one leaves room for whatever follows.
  Wait(1);
  Wait(61);
  Wait(600);
  me->Connect();
  const PlayerGameResult lost = me->results.value().LoserResult;
  EXPECT_EQ(lost.TerminationReason, TerminationPlayerLostConnection);
  EXPECT_LT(lost.StatsCurr.Rating, lost.StatsPrev.Rating);
  Wait(300);  // without a word from him: he is in another application
  EXPECT_TRUE(Account().InMatch());
  // The player is back and has his results, but hasn't left. The match has to stay until he quits,
  // however long he looks.
  for (int i = 0; i < 4; ++i) Wait(20);
  EXPECT_TRUE(Account().InMatch()) << "he still looks at them";
  Do(*me, MatchQuitCommand{.TerminateConnection = true});
  EXPECT_FALSE(Account().InMatch());
}

TEST_F(MatchTest, WhoeverResignsAtOnceLosesRatingButEarnsNothing) {
  BeginFrom("score 5", MatchPlayRankedRequest{});
  // Gives up but stays to see the results. The quit further down, with the connection to end, is
  // how he leaves, and must not cost him rating again.
  Do(*me, MatchQuitCommand{.TerminateConnection = false});
  const PlayerGameResult lost = me->results.value().LoserResult;
  EXPECT_EQ(lost.TerminationReason, TerminationPlayerQuit);
  EXPECT_EQ(lost.TerminatorId, PlayerId::P0);
  EXPECT_THAT(lost.MatchRewards, IsEmpty());
  // The rating falls although the loss isn't counted among his losses.
  EXPECT_EQ(lost.StatsCurr.Losses, lost.StatsPrev.Losses);
  Do(*me, MatchQuitCommand{.TerminateConnection = true});
  EXPECT_LT(Profile(Account()).Details.Stats.Rating, lost.StatsPrev.Rating);
  EXPECT_EQ(Profile(Account()).Details.Stats.Rating, lost.StatsCurr.Rating) << "only once";
  EXPECT_FALSE(Account().InMatch());
}

TEST_F(MatchTest, AMatchTakesFourToSevenMinutes) {
  constexpr int kMatches = 30;
  // Seconds for each turn that a person would take. They are added by hand, because here both
  // seats are computers.
  constexpr double kHumanThought = 7;
  Hall& hall = Account().GetHall();
  const int64_t began = now;
  double thoughts = 0;
  for (int i = 0; i < kMatches; ++i) {
    const Catalogue& catalogue = hall.GetCatalogue();
    // Eight pros against seven: in the first seven matches a pro meets himself, then the pairs
    // shift, so that pro 9 meets pro 2 in the eighth.
    const std::string id =
        hall.Begin({.map = catalogue.Map(1 + i % 8),
                    .seats = {SeatOfPro(2 + i % 8, Difficulty::Normal, catalogue),
                              SeatOfPro(2 + i % 7, Difficulty::Normal, catalogue)}})
            .Id();
    int turns = 0;
    // Goes on until the hall no longer knows the match. The number of turns is therefore noted on
    // every round, as it can't be asked for afterwards.
    while (const Match* match = hall.Find(id)) {
      turns = match->TrueState().turn;
      // Moves the clock and the hall directly, in steps of a fifth of a second, without the seats
      // and the rest of the server.
      now += Milliseconds(200).ticks;
      hall.Tick();
    }
    // Only every other turn is the person's: 40 turns add 20 times 7, or 140 seconds.
    thoughts += turns / 2 * kHumanThought;  // one of the two would be a person
  }
  // The time on the clock and the added thoughts, in minutes, shared among the thirty matches.
  const double minutes = (TimeSpan{now - began}.TotalSeconds() + thoughts) / 60 / kMatches;
  EXPECT_THAT(minutes, testing::AllOf(testing::Ge(4), testing::Le(7)));
}

TEST_F(MatchTest, TheLobbysMatchesCanBeWatchedToTheirEnd) {
  Do(*me, LobbyUpdateRequest{});
  const std::vector live = me->Heard<LobbyUpdateResponse>().at(0).match_info_list;
  ASSERT_EQ(live.size(), 5u);
  for (const MatchInfo& each : live) {
    // The others go on meanwhile, and may be over by now.
    Do(*me, MatchJoinRequest{.matchId = each.id});
    // Too late for this one. That at least one could be watched to its end is checked after the
    // loop.
    if (!me->Heard<MatchJoinResponse>().back().ErrorMsg.empty()) continue;
    const GameOverCommandV2& over = PlayToResults();
    EXPECT_THAT(each.names, Contains(over.WinnerResult.PlayerName));
  }
  EXPECT_THAT(me->Heard<GameOverCommandV2>(), testing::Not(IsEmpty()));
  // What was played before anybody watched has left its pack, too.
  EXPECT_THAT(me->Heard<SetPackTrackerWidgetCommand>().at(0).cards_drawn_from_pack,
              Contains(testing::Gt(0)));
}

TEST_F(MatchTest, AMatchGivenUpAtOnceIsNobodysWin) {
  Do(*me, MatchPlayRankedRequest{});
  Wait(30);
  Do(*me, MatchQuitCommand{.TerminateConnection = true});
  const GameOverCommandV2 over = me->results.value();
  EXPECT_EQ(over.LoserResult.StatsCurr.Losses, over.LoserResult.StatsPrev.Losses);
  // The opponent of someone who leaves this early gets no win counted, just as the one who left
  // gets no loss.
  EXPECT_EQ(over.WinnerResult.StatsCurr.Wins, over.WinnerResult.StatsPrev.Wins);
}
}  // namespace
}  // namespace server::match
