/*
 * Pulls the machines on the arcade's screen and compares what lights up, drops and is shown with
 * the server's answer. Enter refills the machines and opens a page, Pull does a single pull from
 * the tap to the last prize, and Leave closes the screen. Listeners fill `won` and `rewards` when
 * the answer comes, and Pull waits for them before it reads the slots and tiles. The parameterised
 * tests give Pull the price and, where a machine shows something other than its won slots, a rule
 * that changes the expectation.
 */
#include <gtest/gtest.h>

#include "cards/card/CardDataSubject.h"
#include "cards/rewards/RewardWidget.h"
#include "core/GameEventDispatcher.h"
#include "data/currency/CurrencyService.h"
#include "data/modes/ArcadeService.h"
#include "engine/assets/Assets.h"
#include "engine/draw/Sprite.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/EnumName.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/controls/PageScrollView.h"
#include "engine/ui/controls/Toggle.h"
#include "modes/bytezone/BuyoutMachine.h"
#include "modes/bytezone/ByteZoneScreen.h"
#include "progression/rewards/RevealWidgets.h"
#include "server/Balances.h"
#include "server/Player.h"
#include "tests/harness/Game.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/PriceElements.h"

namespace {
/// Column and floor.
using Places = std::set<std::pair<int, TrackLevelType>>;
/// By currency, and of bytes by card.
using Amounts = std::map<std::pair<Currency, uint32_t>, int32_t>;

void AddTo(Amounts& amounts, const Reward& reward) {
  const Currency currency = RewardType::ToCurrency(reward.Type);
  // Prizes of one currency are added together, so the sums agree however the tiles divide them.
  // Bytes keep an entry for each card.
  amounts[{currency, currency == Currency::CardByte ? reward.Id : 0}] += reward.Amount;
}

/// A player in the arcade, who compares what he sees of each pull with the server's answer.
class ByteZone : public testing::Test {
 protected:
  ByteZone() {
    server::Earn(phone.OnServer(), Currency::Token, 50000);
    game.Begin();
    Hear<VendingMachineActivated>();
    Hear<ClassVendingMachineActivated>();
    Hear<SingleRandomMachineActivated>();
    Hear<VisibleRandomMachineActivated>();
    Hear<BuyoutMachineActivated>();
    machinesAtFirst = phone.OnServer().Get<GetArcadeMachinesResponse>();
  }

  template <class Event>
  void Hear() {
    phone.Service<GameEventDispatcher>().AddListener<Event>([this](const Event& pull) {
      won = WonPlaces(pull);
      // An empty map counts as an answer too: Pull waits for the mere presence of a value, so a
      // pull that wins nothing still ends the wait.
      rewards.emplace();
      for (const Reward& reward : pull.Rewards) AddTo(*rewards, reward);
    });
  }
  static Places WonPlaces(const VendingPull& pull) {
    Places places;
    for (int column = 0; const auto& floors : pull.ActivatedTrackLevels) {
      for (const TrackLevelType floor : floors) places.emplace(column, floor);
      ++column;
    }
    return places;
  }
  static Places WonPlaces(const RandomPull& pull) {
    // An index of 0 means the basement and 3 the penthouse, in the one column that was pulled. The
    // indices must lie within 0 to 3.
    constexpr TrackLevelType floors[] = {TrackLevelBasement, TrackLevelLobby, TrackLevelMezzanine,
                                         TrackLevelPenthouse};
    Places places;
    for (const int32_t position : pull.RewardIndices)
      places.emplace(pull.TrackIndex, floors[position]);
    return places;
  }

  /// With all machines as full as at first.
  void Enter(int page) {
    // The client must ask again after the server's list is put back, or it would go on with the
    // machines of the last visit.
    phone.OnServer().Set(machinesAtFirst);
    phone.Service<ArcadeService>().Request();
    phone.Tap("ByteZone");
    zone = phone.See("ByteZoneScreen").Get<ByteZoneScreen>();
    game.WaitFor("the arcade", [&] { return zone->IsOpen(); });
    PageScrollView& pages = *zone->Find<PageScrollView>();
    pages.GoToPage(page);
    pages.EndChange();
    machine = pages.Page(page);
  }
  void Leave() {
    phone.Tap("ByteZoneScreen > Close");
    // The reference goes empty once the screen is destroyed.
    game.WaitFor("the arcade's end", [&] { return !zone; });
  }

  /// The slots for which this is true.
  Places Slots(const std::function<bool(Object& slot)>& holds) const {
    Places places;
    for (int column = 0; const SlotTrack* track : machine->FindAll<SlotTrack>()) {
      for (const VendingSlot* slot : track->GetAllSlots()) {
        TrackLevelType floor{};
        // The object's name completes that of the enumerator: "Lobby" gives TrackLevelLobby.
        EnumFromName("TrackLevel" + slot->GetObject().Name(), floor);
        if (holds(slot->GetObject())) places.emplace(column, floor);
      }
      ++column;
    }
    return places;
  }
  static bool IsLit(Object& slot) {
    // A glow that is more than half faded in counts as lit.
    return slot.FindByName("Glow")->Get<GroupFade>()->Alpha() > 0.5f;
  }
  static bool HasDropped(Object& slot) {
    const Animator& prize = *slot.FindByName("Prize")->Get<Animator>();
    return prize.IsIn("Drop") || prize.IsIn("GrandDrop") || prize.IsIn("Gone");
  }

  /// Adds what its tiles show. Bytes must come to what the server has by now, and not more.
  void ReadPrizes(Object& screen, Amounts& shown) {
    for (const RewardWidget* tile : screen.FindAll<RewardWidget>()) AddTo(shown, tile->GetReward());
    for (RevealWidget* tile : screen.FindAll<RevealWidget>()) {
      std::shared_ptr<CurrencyDataElement> prize;
      // Keeps the first currency element found among the tile's subjects. The assertion below
      // leaves just this method, so Pull goes on after a failure.
      for (const DataSubject* subject : tile->GetObject().FindAll<DataSubject>(Search::All)) {
        if (!prize) subject->TryGet(prize);
      }
      ASSERT_TRUE(prize);
      shown[{prize->Type(), uint32_t(prize->SubtypeId())}] += prize->Amount();
      if (prize->Type() != Currency::CardByte) continue;
      // The tile's count may still be changing, so it is awaited; it must come to equal the
      // client's record of the card.
      game.WaitFor("the bytes that the player has now", [&] {
        const auto card = tile->Find<CardDataSubject>()->Get<PlayerCardDataElement>();
        return card->PlayerCardData().Bytes == phone.Service<CardDatabaseService>()
                                                   .GetPlayerCardData(uint32_t(prize->SubtypeId()))
                                                   .Bytes;
      });
    }
  }

  /// At the end the won slots must be lit and dropped, unless `change` says otherwise.
  void Pull(int32_t cost, bool skips,
            const std::function<void(Places& lit, Places& dropped)>& change = {}) {
    const CurrencyService& balances = phone.Service<CurrencyService>();
    const int32_t tokens = balances.TokenBalance(), credits = balances.PremiumBalance();
    // Forgets the last answer; otherwise the wait below would end at once.
    rewards.reset();
    phone.Tap("Pull");
    game.WaitFor("the answer", [&] { return rewards.has_value(); });
    if (skips) phone.Tap("ByteZoneScreen > Skip");

    Amounts shown;
    Places lit, dropped;
    const auto isOver = [&] { return !machine->FindByName("ClickShield")->IsActive(); };
    // A pull can bring several screens one after another. The loop ends when none is active and
    // the click shield has gone.
    for (;;) {
      Object* screen = nullptr;
      game.WaitFor("a prize, or the pull's end", [&] {
        for (const char* name : {"VendingMachineRewardRevealScreen", "ScreenRewardsCollected",
                                 "ScreenCardBytesCollected"}) {
          Object* found = zone->GetObject().Parent()->FindByName(name);
          if (found && found->IsActive()) screen = found;
        }
        return screen || isOver();
      });
      if (!screen) break;
      // Goes empty when the screen is destroyed, which a plain pointer couldn't tell.
      const Ref<Object> presenting = screen;
      const bool hasButton = screen->Name() == "VendingMachineRewardRevealScreen";
      const Vec2 wayOut = phone.Reach(hasButton ? "Back" : "Tap to continue");
      // Read while the prizes are shown, before the way out is pressed. A later screen overwrites
      // the slots but adds to `shown`, so the slots as they were at the last screen are compared,
      // and the prizes of all screens together.
      lit = Slots(IsLit);
      dropped = Slots(HasDropped);
      ReadPrizes(*screen, shown);
      phone.Press(wayOut);
      phone.Release();
      game.WaitFor("the prizes to go", [&] { return !presenting; });
    }

    Places toBeLit = won, toBeDropped = won;
    if (change) change(toBeLit, toBeDropped);
    EXPECT_EQ(lit, toBeLit);
    EXPECT_EQ(dropped, toBeDropped);
    // Must come before the balances: looking up a missing currency there adds an entry of zero to
    // `rewards`, and the maps would differ.
    EXPECT_EQ(shown, *rewards);
    EXPECT_EQ(balances.TokenBalance(), (tokens - cost + (*rewards)[{Currency::Token, 0}]));
    EXPECT_EQ(balances.PremiumBalance(), (credits + (*rewards)[{Currency::Premium, 0}]));
    grandPrizes += std::ranges::count(won, TrackLevelPenthouse, &Places::value_type::second);
  }

  harness::Game game;
  harness::Phone& phone = game.InHand();
  GetArcadeMachinesResponse machinesAtFirst;
  Ref<ByteZoneScreen> zone;
  Ref<Object> machine;
  Places won;
  std::optional<Amounts> rewards;
  ptrdiff_t grandPrizes = 0;
};

/// A machine's page in the arcade, and the tokens that a pull of it takes.
using PageAndCost = std::pair<int, int32_t>;

/// With the place of a multiplier among x1, x2 and x5.
class VendingPulls : public ByteZone,
                     public testing::WithParamInterface<std::tuple<PageAndCost, int>> {};
INSTANTIATE_TEST_SUITE_P(ByteZone, VendingPulls,
                         testing::Combine(testing::Values(PageAndCost(0, 5), PageAndCost(5, 8)),
                                          testing::Range(0, 3)));

TEST_P(VendingPulls, ShowWhatTheServerHasRolled) {
  constexpr int32_t multipliers[] = {1, 2, 5};
  const auto [pageAndCost, boost] = GetParam();
  const auto [page, cost] = pageAndCost;
  Enter(page);
  // Each coin moves the multiplier one place on: two coins give 5, so a pull at 8 costs 40.
  for (int coin = 0; coin < boost; ++coin) phone.Tap("Insert");
  // The first pull is watched to its end and the rest are skipped. A failure stops the series.
  for (int pull = 0; pull < 12 && !HasFailure(); ++pull) Pull(cost * multipliers[boost], pull > 0);
}

/// With whether the player skips.
class RandomPulls : public ByteZone,
                    public testing::WithParamInterface<std::tuple<PageAndCost, bool>> {};
INSTANTIATE_TEST_SUITE_P(ByteZone, RandomPulls,
                         testing::Combine(testing::Values(PageAndCost(2, 7), PageAndCost(3, 8)),
                                          testing::Bool()));

TEST_P(RandomPulls, StopTheLightOnWhatTheServerHasDrawnUntilNothingIsLeft) {
  const auto [pageAndCost, skips] = GetParam();
  const auto [page, cost] = pageAndCost;
  const int visits = skips ? 4 : 1;
  constexpr int kWindow = 2;
  const auto look = [&](Places& lit, Places& dropped) {
    // The set is sorted by column and then by floor, so its last entry is the highest floor won.
    const auto [column, highest] = *won.rbegin();
    if (page == kWindow) {
      // Of several prizes won here, just the lowest drops, though all of their slots are lit.
      dropped = {*won.begin()};
    } else if (highest == TrackLevelPenthouse) {
      // The light climbs up to a grand prize that follows another; one that comes alone stays dark.
      lit.clear();
      if (won.size() == 1) return;
      for (const auto floor : {TrackLevelBasement, TrackLevelLobby, TrackLevelMezzanine, highest})
        lit.emplace(column, floor);
    }
  };
  for (int visit = 0; visit < visits; ++visit) {
    Enter(page);
    const Button& button = *machine->FindByName("Pull")->Get<Button>();
    while (button.IsInteractable() && !HasFailure()) Pull(cost, skips, look);
    // Once the button refuses, nothing may be left: the search for slots that aren't sold out must
    // come back empty.
    EXPECT_EQ(Slots([](Object& slot) { return !slot.Get<VendingSlot>()->IsSoldOut(); }), Places());
    Leave();
  }
  // The count runs over all visits: a single visit needs at least three grand prizes, four visits
  // at least nine.
  EXPECT_GT(grandPrizes, 2 * visits);
}

/// With the column that is played.
class BuyoutPulls : public ByteZone, public testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(ByteZone, BuyoutPulls, testing::Range(0, 3));

TEST_P(BuyoutPulls, LightTheirColumnUntilItsGrandPrizeIsGone) {
  // Doors are numbered from 1, columns from 0.
  const std::string door = "Door" + std::to_string(GetParam() + 1);
  for (int visit = 0; visit < 8; ++visit) {
    Enter(4);
    // Pulls until the count kept by Pull has risen.
    for (const ptrdiff_t before = grandPrizes; grandPrizes == before && !HasFailure();) {
      // This machine lights all that the column openly offers below its grand prize, won or not.
      Places offered = Slots([](Object& object) {
        const VendingSlot& slot = *object.Get<VendingSlot>();
        return !slot.IsSoldOut() && !slot.IsObscured() && object.Name() != "Penthouse";
      });
      std::erase_if(offered, [](const auto& place) { return place.first != GetParam(); });
      phone.Tap(door);
      // `offered` was read before the pull, which changes the slots. What drops is still what was
      // won.
      Pull(12, visit > 0, [&](Places& lit, Places&) { lit = offered; });
      for (const auto& [column, floor] : won) EXPECT_EQ(column, GetParam());
    }
    // Either the door is locked by now, or choosing it must leave the pull button off.
    if (machine->FindByName(door)->Get<Toggle>()->IsInteractable()) phone.Tap(door);
    EXPECT_FALSE(machine->FindByName("Pull")->Get<Button>()->IsInteractable());
    Leave();
  }
}

TEST_F(ByteZone, ItsPicturesLeaveMemoryWithIt) {
  const auto loaded = [] {
    return std::ranges::count_if(
        std::array{"Posters/Arcade", "VM_Standard[VM_StandardVariant1_shell]",
                   "VM_Magic[VM_Magic_shell]", "VM_SingleRandom[VM_SingleRandom_shell]"},
        [](const char* key) { return Assets::Find<Sprite>(key) != nullptr; });
  };
  Enter(0);
  EXPECT_EQ(loaded(), 4);
  Leave();
  // The pictures may go a moment after the screen, so a second is played before they are looked
  // for.
  game.Play(1);
  EXPECT_EQ(loaded(), 0);
}
}  // namespace
