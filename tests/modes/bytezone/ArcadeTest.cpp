/*
 * Pulls, refills and buys out the machines of the Byte Zone through ArcadeService and compares the
 * answers with the server's balances. The fixture gives the player 1000 tokens and counts in
 * `closed` the errors that the service reports. Steps that should lead to an answer go through
 * Try, which acts and then waits for either the event that tells of success or a new pop-up. The
 * last tests make the server fail or fall silent, or hand the client answers directly, to see what
 * it keeps.
 */
#include "data/currency/CurrencyService.h"
#include "data/missions/EventMissionService.h"
#include "data/modes/ArcadeService.h"
#include "protocol/session/ConnectionEvents.h"
#include "tests/progression/ProgressTest.h"
#include "ui/popups/PopUpScreen.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;
using Reply = server::GameServer::Reply;

int Sum(const std::vector<Reward>& rewards, std::string_view type) {
  int sum = 0;
  for (const Reward& each : rewards) sum += each.Type == type ? each.Amount : 0;
  return sum;
}
template <class M>
int PrizesLeft(const M& machine) {
  int left = 0;
  for (const auto& track : machine.Tracks) {
    left += int(std::ranges::count(track.Rewards, false, &ArcadeMachineReward::SoldOut));
  }
  return left;
}

/// A player in the Byte Zone who can pay.
class ArcadeTest : public ProgressTest {
 protected:
  ArcadeTest() {
    server::Earn(OnServer(), Currency::Token, 1000);
    Listen<ArcadeServiceError>([this](const auto&) { ++closed; });
  }

  /// What comes of it. None: a pop-up tells of a failure.
  template <class Event, class F>
  std::optional<Event> Try(F act) {
    std::optional<Event> told;
    auto& bus = Service<GameEventDispatcher>();
    const auto listener = bus.AddListener<Event>([&](const Event& event) { told = event; }, &view);
    // Counted before the action, because a pop-up may open while it runs. The listener must be
    // removed before `told` goes out of scope, since it writes to it.
    const size_t popups = around.popups.size();
    act();
    EXPECT_TRUE(PlayUntil([&] { return told || around.popups.size() > popups; }));
    bus.RemoveListener(listener);
    return told;
  }
  bool KnowsBalances() {
    // Polls until both balances known to the client equal the server's, so after a failed pull it
    // also shows that nothing is wrongly taken as spent.
    return PlayUntil([this] {
      const auto& known = Service<CurrencyService>();
      return known.TokenBalance() == Balance(Currency::Token) &&
             known.PremiumBalance() == Balance(Currency::Premium);
    });
  }

  ArcadeService& arcade = Service<ArcadeService>();
  int closed = 0;
};

TEST_F(ArcadeTest, AVendingMachineMultipliesPriceAndPrizes) {
  // A copy, so the pull is judged by what the machine offered before it.
  const VendingMachineInstance machine = arcade.Machines().VendingMachines.at(0);
  ASSERT_THAT(arcade.ActivationMultipliers(), ElementsAre(1, 2, 5));
  const int tokens = Balance(Currency::Token);
  const auto pull = Try<VendingMachineActivated>([&] {
    // The 2 is a place in the multipliers, not a factor: it picks 5. The second call comes before
    // an answer and must not send a request.
    arcade.ActivateVendingMachine(machine.Id, 2);
    arcade.ActivateVendingMachine(machine.Id, 2);  // a second tap
  });
  ASSERT_TRUE(pull);
  EXPECT_EQ(Received("ActivateVendingMachineRequest").size(), 1u);

  // What is lit where the indicator stops has been won.
  std::vector<Reward> expected;
  ASSERT_EQ(pull->ActivatedTrackLevels.size(), machine.Tracks.size());
  for (size_t i = 0; i < machine.Tracks.size(); ++i) {
    const VendingMachineTrack& track = machine.Tracks[i];
    // The roll is turned round: the basement is won in the upper part of the scale, the lobby and
    // the mezzanine in the lower. With chances of 60, 50 and 20, for example, a roll of 30 puts
    // the indicator at 70, above 100 - 60 = 40 but not within 50, so the basement alone is lit. A
    // roll of 90 puts it at 10 and lights the lobby and the mezzanine.
    const int indicator = 100 - pull->RolledProbabilities.at(i);
    std::vector<TrackLevelType> lit;
    if (indicator > 100 - track.ActivationProbabilities[0]) lit.push_back(TrackLevelBasement);
    if (indicator <= track.ActivationProbabilities[2]) lit.push_back(TrackLevelLobby);
    if (indicator <= track.ActivationProbabilities[3]) lit.push_back(TrackLevelMezzanine);
    EXPECT_EQ(pull->ActivatedTrackLevels[i], lit) << indicator;
    for (TrackLevelType floor : lit) {
      const ArcadeMachineReward& prize = track.Rewards[size_t(floor)];
      expected.push_back({.Id = prize.Identifier, .Type = prize.Type, .Amount = int(prize.Amount)});
    }
  }
  ASSERT_EQ(pull->Rewards.size(), expected.size());
  for (size_t i = 0; i < expected.size(); ++i) {
    EXPECT_EQ(pull->Rewards[i].Type, expected[i].Type);
    EXPECT_EQ(pull->Rewards[i].Id, expected[i].Id);
    EXPECT_EQ(pull->Rewards[i].Amount, expected[i].Amount * 5);
  }
  // The price of 5 is multiplied as the prizes are, so 25 tokens go and any tokens won come back.
  EXPECT_EQ(Balance(Currency::Token), tokens - 5 * 5 + Sum(pull->Rewards, "Tokens"));
  EXPECT_TRUE(KnowsBalances());

  // Places 0 to 2 are the valid ones, so 3 is refused.
  EXPECT_FALSE(Try<VendingMachineActivated>([&] { arcade.ActivateVendingMachine(1, 3); }));
  EXPECT_TRUE(KnowsBalances());
}

TEST_F(ArcadeTest, EveryPullCounts) {
  EXPECT_TRUE(Try<ClassVendingMachineActivated>([&] { arcade.ActivateClassVendingMachine(1, 0); }));
  EXPECT_TRUE(Try<ClassVendingMachineRefreshed>([&] { arcade.RefreshClassVendingMachine(1); }));
  EXPECT_TRUE(Try<SingleRandomMachineBoughtOut>([&] { arcade.BuyoutSingleRandomMachine(1); }));
  // Three actions make two pulls, in the log and in the mission's progress.
  EXPECT_EQ(Logged("arcade_machine_pulls_2"), 1);
  EXPECT_EQ(Logged("arcade_machine_pulls_3"), 0);
  EXPECT_TRUE(PlayUntil(
      [this] { return Service<EventMissionService>().EventMissions().at(4).Progress == 2; }));
}

TEST_F(ArcadeTest, WhatWasWonIsGone) {
  std::vector<int32_t> won;
  while (won.size() < 4) {
    const int tokens = Balance(Currency::Token);
    const auto pull = Try<BuyoutMachineActivated>([&] { arcade.ActivateBuyoutMachine(1, 1); });
    ASSERT_TRUE(pull);
    EXPECT_EQ(pull->TrackIndex, 1);
    // Exact without adding any winnings, so this column must pay out no tokens.
    EXPECT_EQ(Balance(Currency::Token), tokens - 12);
    ASSERT_EQ(pull->Rewards.size(), pull->RewardIndices.size());
    for (size_t i = 0; i < pull->Rewards.size(); ++i) {
      // The indices point into the answer's own machine, where the prizes are already marked as
      // sold out.
      const ArcadeMachineReward& prize =
          pull->Machine.Tracks[1].Rewards.at(size_t(pull->RewardIndices[i]));
      EXPECT_TRUE(prize.SoldOut);
      EXPECT_EQ(pull->Rewards[i].Amount, int(prize.Amount));
    }
    won.insert(won.end(), pull->RewardIndices.begin(), pull->RewardIndices.end());
  }
  // The big one comes along with the one below. No column is pulled without it, so they come last.
  EXPECT_THAT(won, testing::AnyOf(ElementsAre(0, 1, 2, 3), ElementsAre(1, 0, 2, 3)));
  EXPECT_EQ(PrizesLeft(arcade.Machines().BuyoutMachines[0]), 8);

  const int tokens = Balance(Currency::Token);
  EXPECT_FALSE(Try<BuyoutMachineActivated>([&] { arcade.ActivateBuyoutMachine(1, 1); }));
  EXPECT_EQ(Balance(Currency::Token), tokens);
}

TEST_F(ArcadeTest, ABuyOutTakesAllThatIsLeft) {
  const auto machine = [this] { return arcade.Machines().SingleRandomMachines.at(0); };
  EXPECT_EQ(machine().BuyoutCost, 75u);
  // A pull may take more than one prize, so fewer than five can be left; what follows uses the
  // real number.
  while (PrizesLeft(machine()) > 5) {
    const int before = PrizesLeft(machine());
    const auto pull =
        Try<SingleRandomMachineActivated>([&] { arcade.ActivateSingleRandomMachine(1); });
    ASSERT_TRUE(pull);
    EXPECT_EQ(PrizesLeft(machine()), before - int(pull->Rewards.size()));
  }
  const int left = PrizesLeft(machine());

  // With five left, for example, the rest costs 5 * 8 = 40 tokens instead of the 75 asked above.
  const int tokens = Balance(Currency::Token);
  const auto rest = Try<SingleRandomMachineBoughtOut>([&] { arcade.BuyoutSingleRandomMachine(1); });
  ASSERT_TRUE(rest);
  EXPECT_EQ(int(rest->Rewards.size()), left);
  EXPECT_EQ(PrizesLeft(machine()), 0);
  // No more than a pull for each.
  EXPECT_EQ(Balance(Currency::Token), tokens - 8 * left + Sum(rest->Rewards, "Tokens"));
  EXPECT_TRUE(KnowsBalances());

  EXPECT_FALSE(Try<SingleRandomMachineBoughtOut>([&] { arcade.BuyoutSingleRandomMachine(1); }));
  EXPECT_EQ(around.popups.back()->Title, "Machine Activation Error");
}

TEST_F(ArcadeTest, AMachineIsFilledAnew) {
  // Copied, since its first prize is compared with the new one after the refill.
  const VisibleRandomMachineInstance before = arcade.Machines().VisibleRandomMachines.at(0);
  EXPECT_TRUE(
      Try<VisibleRandomMachineActivated>([&] { arcade.ActivateVisibleRandomMachine(before.Id); }));
  const int credits = Balance(Currency::Premium);
  const auto filled =
      Try<VisibleRandomMachineRefreshed>([&] { arcade.RefreshVisibleRandomMachine(before.Id); });
  ASSERT_TRUE(filled);
  EXPECT_EQ(PrizesLeft(filled->Machine), 12);
  EXPECT_NE(filled->Machine.Tracks[0].Rewards[0].Identifier,
            before.Tracks[0].Rewards[0].Identifier);
  EXPECT_EQ(Balance(Currency::Premium), credits - 20);
  EXPECT_TRUE(KnowsBalances());

  // Takes the last credits away on the server, so the next refill can't be paid.
  server::Pay(OnServer(), Currency::Premium, Balance(Currency::Premium));
  EXPECT_FALSE(
      Try<VisibleRandomMachineRefreshed>([&] { arcade.RefreshVisibleRandomMachine(before.Id); }));
  EXPECT_EQ(around.popups.back()->Title, "Machine Refresh Error");
}

TEST_F(ArcadeTest, AnotherMachineComesWhenOneExpires) {
  const DateTime later = DateTime::UtcNow() + TimeSpan::FromDays(10);
  // The clock now stands still ten days ahead, past the latest expiration that the client knows.
  DateTime::SetClock([=] { return later; });
  EXPECT_LT(arcade.GetLatestExpiration(), later);
  const int tokens = Balance(Currency::Token);
  EXPECT_FALSE(Try<VendingMachineActivated>([&] { arcade.ActivateVendingMachine(1, 0); }));
  // A tournament that is over by then has given its prizes.
  EXPECT_GE(Balance(Currency::Token), tokens);
  // After the failure the machines are asked for.
  EXPECT_TRUE(PlayUntil([&] { return arcade.GetLatestExpiration() > later; }));
  EXPECT_TRUE(Try<VendingMachineActivated>([&] { arcade.ActivateVendingMachine(1, 0); }));
}

TEST_F(ArcadeTest, EveryFailureEndsInOnePopup) {
  for (Reply reply : {Reply::Error, Reply::Failure}) {
    const size_t known = around.popups.size();
    // Forgets earlier requests, so the one awaited below must be new.
    server->received.clear();
    server->replies["ActivateVendingMachineRequest"] = reply;
    arcade.ActivateVendingMachine(1, 0);
    ASSERT_TRUE(Asks("GetArcadeMachinesRequest")) << int(reply);
    ASSERT_EQ(around.popups.size(), known + 1);
    const Popup& popup = *around.popups.back();
    EXPECT_EQ(popup.Data.BodyText,
              "An error occurred during machine activation. Byte Zone will automatically close.");
    EXPECT_THAT(popup.Data.ButtonTexts, ElementsAre("OK"));
  }
  EXPECT_EQ(closed, 0);
  // Closing the pop-up reports the error once. Clearing the list then reports for the one never
  // closed, and not a second time for this one.
  around.popups.back()->Data.CloseAction(view.GetObject().Add<PopUp>());
  EXPECT_EQ(closed, 1);
  around.popups.clear();  // the other one is dropped unseen
  EXPECT_EQ(closed, 2);

  // The open room doesn't know what has become of a pull without an answer.
  server->replies["ActivateVendingMachineRequest"] = Reply::None;
  arcade.ActivateVendingMachine(1, 0);
  // Without an answer the error is reported as soon as time runs out, with the pop-up still in the
  // list.
  EXPECT_TRUE(PlayUntil([this] { return closed == 3; }));
  ASSERT_EQ(around.popups.size(), 1u);
  EXPECT_EQ(around.popups[0]->Title, "Connection Lost");

  server->replies.clear();
  EXPECT_TRUE(Try<VendingMachineActivated>([&] { arcade.ActivateVendingMachine(1, 0); }));
}

TEST_F(ArcadeTest, NothingIsLeftOfAPlayerWhoHasGone) {
  server->replies["ActivateVendingMachineRequest"] = Reply::None;
  arcade.ActivateVendingMachine(1, 0);
  view.DispatchEvent(PlayerLogOut{});
  EXPECT_FALSE(arcade.IsLoaded());
  EXPECT_EQ(arcade.GetMachineCount(), 0);
  EXPECT_EQ(arcade.GetLatestExpiration(), DateTime::Min());
  // Lets the time for the forgotten pull run out: neither that nor the late answers, with an error
  // or without, may open a pop-up or bring a machine back.
  Skip(11);
  ActivateVendingMachineResponse late;
  late.VendingMachine.Id = 1;
  view.DispatchEvent(late);
  late.Error = "too late";
  view.DispatchEvent(late);
  EXPECT_EQ(arcade.GetMachineCount(), 0);
  EXPECT_THAT(around.popups, IsEmpty());
}

TEST_F(ArcadeTest, TheLatestListIsTheWholeTruth) {
  GetArcadeMachinesResponse list;
  const auto add = [&](uint32_t id, const char* title) {
    VendingMachineInstance& machine = list.VendingMachines.emplace_back();
    machine.Id = id;
    machine.DisplayMetadata.Title = title;
  };
  // Id 7 comes twice: the later entry wins and stands first, so two machines remain.
  add(7, "old");
  add(3, "other");
  add(7, "new");
  view.DispatchEvent(list);
  ASSERT_EQ(arcade.GetMachineCount(), 2);
  EXPECT_EQ(arcade.Machines().VendingMachines[0].DisplayMetadata.Title, "new");
  // The answer gives no multipliers, which leaves the plain 1.
  EXPECT_THAT(arcade.ActivationMultipliers(), ElementsAre(1));
  EXPECT_TRUE(arcade.IsLoaded());

  // An answer with an error leaves the known machines alone.
  view.DispatchEvent(GetArcadeMachinesResponse{.Error = "closed"});
  EXPECT_EQ(arcade.GetMachineCount(), 2);
}
}  // namespace
