/*
 * Answers what a player does at the arcade's machines, of which each player has his own stored
 * set. GetMachines renews the expired ones and hands out the list. The other requests go through
 * Use, which finds the machine in a copy of the set, runs the action on it and stores the copy
 * only if no error came back; Pull does the same and counts the deed for missions. The actions
 * check first, then take payment, then give prizes. Prices shown for a buyout are worked out for
 * the answer and not stored.
 */
#include "engine/Random.h"
#include "protocol/collection/CardCommands.h"
#include "protocol/devtools/DeveloperCommands.h"
#include "protocol/modes/ArcadeCommands.h"
#include "protocol/progression/MissionCommands.h"
#include "server/Balances.h"
#include "server/Days.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/services/Cards.h"
#include "server/services/Missions.h"

namespace server {
namespace {
/// How long a machine stands in for one that has expired.
constexpr TimeSpan kStay = TimeSpan::FromDays(2);
constexpr const char* kNotEnough = "Not enough.";
constexpr const char* kNothingLeft = "There is nothing left.";

// A prize without a type is a place with nothing in it.
bool IsThere(const ArcadeMachineReward& prize) {
  return !prize.Type.empty() && !prize.SoldOut;
}

// `times` is the boost: an amount of 5 at 3 times gives 15. An identifier of 0 means that the
// reward names no particular thing, so no id goes along.
Reward Win(Player& player, const ArcadeMachineReward& prize, int32_t times = 1) {
  Reward reward{.Type = prize.Type, .Amount = int32_t(prize.Amount) * times};
  if (prize.Identifier != 0) reward.Data.Ids = {int32_t(prize.Identifier)};
  return Give(player, reward).RewardResult;
}
/// There is only one of it.
Reward WinLast(Player& player, ArcadeMachineReward& prize) {
  // This marks Use's copy of the machine, and lasts because Use stores that copy afterwards.
  prize.SoldOut = true;
  return Win(player, prize);
}

/// The machine as the player gets it: what is left in it costs no more than a pull for each.
template <class M>
M Priced(M machine) {
  // With a pull at 100 and a buyout at 500, three prizes left cost 300, but six still cost 500. An
  // emptied machine keeps its full price instead of falling to 0. The machine is taken by value,
  // so the stored price stays whole for the next refill.
  uint32_t left = 0;
  for (const auto& track : machine.Tracks) {
    left += uint32_t(std::ranges::count_if(track.Rewards, IsThere));
  }
  if (left > 0) machine.BuyoutCost = std::min(machine.BuyoutCost, left * machine.PullCost);
  return machine;
}

/// The next card of the same class that can use bytes.
uint32_t CardAfter(const GetClientCardsResponse& known, uint32_t cardId) {
  // Walks on from the card's place and around the end of the list: from place 3 of 5 it tries 4,
  // 0, 1 and 2. If none fits, or the card isn't in the list, the card stays as it is; the check
  // against the end also keeps `old` from being read when nothing was found.
  const std::vector<CardDbRecord>& cards = *known.Cards;
  const auto old = std::ranges::find(cards, int32_t(cardId), &CardDbRecord::card_template_id);
  const size_t place = size_t(old - cards.begin());
  for (size_t i = 1; i < cards.size() && old != cards.end(); ++i) {
    const CardDbRecord& next = cards[(place + i) % cards.size()];
    const auto id = uint32_t(next.card_template_id);
    if (next.active && next.card_class == old->card_class &&
        next.card_type != CardType::Superpower && NextLevel(known, id)) {
      return id;
    }
  }
  return cardId;
}

/// All places have a prize again, and the bytes are those of other cards.
template <class M>
void Refill(const Player& player, M& machine) {
  const auto cards = player.Get<GetClientCardsResponse>();
  for (auto& track : machine.Tracks) {
    for (ArcadeMachineReward& prize : track.Rewards) {
      prize.SoldOut = false;
      // Every other kind of prize comes back just as it was.
      if (prize.Type == RewardType::CardBytes) {
        prize.Identifier = CardAfter(cards, prize.Identifier);
      }
    }
  }
}

GetArcadeMachinesResponse GetMachines(Player& player, const GetArcadeMachinesRequest&) {
  auto arcade = player.Get<GetArcadeMachinesResponse>();
  const DateTime now = DateTime::UtcNow();
  bool hasNew = false;
  ForEachKind(arcade, [&](auto& machines) {
    for (auto& machine : machines) {
      if (!IsOver(machine.Expiration, kWeek)) continue;
      Refill(player, machine);
      machine.Expiration = now + kStay;
      hasNew = true;
    }
  });
  // Stored before the prices are worked out below, so that a lowered buyout price never gets into
  // the player's own set.
  if (hasNew) player.Set(arcade);
  for (auto& machine : arcade.SingleRandomMachines) machine = Priced(machine);
  return arcade;
}

/// What the player does at a machine. `use` fills in the answer; when it says what is wrong,
/// nothing has happened.
template <class Answer, class F>
Answer Use(Player& player, uint32_t id, F use) {
  // The type of the answer tells which kind of machine is meant, and so which list is searched. An
  // empty error means success. Payments and rewards go straight to the player and aren't undone by
  // an error, so an action must have made all its checks before it pays, and must not fail after
  // that.
  Answer answer;
  using Machine = std::decay_t<decltype(MachineOf(answer))>;
  auto arcade = player.Get<GetArcadeMachinesResponse>();
  std::vector<Machine>& machines = ListOf<Machine>(arcade);
  const auto machine = std::ranges::find(machines, id, &Machine::Id);
  // An expired machine is refused until GetMachines has renewed it.
  if (machine == machines.end() || machine->Expiration <= DateTime::UtcNow()) {
    answer.Error = "There is no such machine.";
  } else {
    answer.Error = use(*machine, answer);
  }
  if (!answer.Error.empty()) return answer;
  player.Set(arcade);
  MachineOf(answer) = Priced(*machine);
  return answer;
}

/// The same, and his missions hear of it.
template <class Answer, class F>
Answer Pull(Player& player, uint32_t id, F pull) {
  // A buyout counts as one pull, however many prizes it brings. Refills call Use directly and
  // don't count.
  const auto answer = Use<Answer>(player, id, pull);
  if (answer.Error.empty()) CountForMissions(player, Deed::MachinePull);
  return answer;
}

/// Like a house's lights: the ground floor has the upper end of the scale, all others the lower.
bool IsLit(TrackLevelType floor, int32_t probability, int indicator) {
  // The indicator runs from 1 to 100. A basement at 60 is lit by 41 to 100 and a floor at 30 by 1
  // to 30, so 35 lights neither. When two such chances add up to more than 100, some indicators
  // light both.
  return floor == TrackLevelBasement ? indicator > 100 - probability : indicator <= probability;
}

template <class M>
std::string PullColumns(Player& player, M& machine, int32_t boost, VendingPull& pull) {
  const auto multipliers = player.Get<GetArcadeMachinesResponse>().VendingMultipliers;
  // The boost is an index into the multipliers, which scale the price and the prizes alike.
  if (boost < 0 || size_t(boost) >= multipliers.size()) return "There is no such boost.";
  const int32_t times = multipliers[size_t(boost)];
  if (!Pay(player, Currency::Token, int32_t(machine.PullCost) * times)) return kNotEnough;
  for (VendingMachineTrack& track : machine.Tracks) {
    // Rolled once for the column, and only after the payment, so a refused pull uses up no luck.
    // The upper bound itself is never drawn.
    const int indicator = player.luck.Int(1, 101);
    pull.RolledProbabilities.push_back(100 - indicator);
    // Added even if nothing gets lit, so that the lists in the answer stay in step with the
    // columns.
    std::vector<TrackLevelType>& floors = pull.ActivatedTrackLevels.emplace_back();
    for (size_t i = 0; i < track.Rewards.size(); ++i) {
      const auto floor = TrackLevelType(i);
      if (IsThere(track.Rewards[i]) && IsLit(floor, track.ActivationProbabilities[i], indicator)) {
        floors.push_back(floor);
        // These prizes aren't used up: the same place can win again at the next pull.
        pull.Rewards.push_back(Win(player, track.Rewards[i], times));
      }
    }
  }
  return {};
}

/// One prize of the column, or of any when that is null. The big one on top comes along with the
/// one below; only without that can it be drawn by itself.
template <class M>
std::string DrawPrize(Player& player, M& machine, const int32_t* column, RandomPull& pull) {
  // With four prizes left in a column, places 0, 1 and 2 can be drawn, and 3 only comes along with
  // 2. Once 2 is gone, 3 stands for itself.
  std::vector<std::pair<SingleRandomMachineTrack*, size_t>> choice;
  for (SingleRandomMachineTrack& track : machine.Tracks) {
    if (column && track.TrackIndex != *column) continue;
    const std::vector<ArcadeMachineReward>& prizes = track.Rewards;
    for (size_t i = 0; i < prizes.size(); ++i) {
      const bool comesAlong = i > 0 && i + 1 == prizes.size() && IsThere(prizes[i - 1]);
      if (IsThere(prizes[i]) && !comesAlong) choice.emplace_back(&track, i);
    }
  }
  // Asked before the payment, so an empty machine or an unknown column costs nothing.
  if (choice.empty()) return kNothingLeft;
  if (!Pay(player, Currency::Token, int32_t(machine.PullCost))) return kNotEnough;
  // A column can't be pulled any more once its big prize is gone: that one is the last.
  const auto takesBigOne = [](const auto& each) {
    const std::vector<ArcadeMachineReward>& prizes = each.first->Rewards;
    return each.second + 2 >= prizes.size() && IsThere(prizes.back());
  };
  // In the example above, place 2 waits until 0 and 1 are gone. When all that is left would take
  // the big prize, nothing is removed, or there would be nothing to draw. Pulls from the whole
  // machine skip this, so there the big prize can come at any time.
  if (column && !std::ranges::all_of(choice, takesBigOne)) std::erase_if(choice, takesBigOne);

  const auto [track, drawn] = choice[size_t(player.luck.Int(0, int(choice.size())))];
  pull.TrackIndex = track->TrackIndex;
  std::vector<ArcadeMachineReward>& prizes = track->Rewards;
  // Has to be settled before the loop, which marks prizes as sold out. As a number it is 0 or 1,
  // so the loop gives one prize or two, for the price of a single pull.
  const bool withBigOne = drawn + 2 == prizes.size() && IsThere(prizes.back());
  for (size_t i = drawn; i <= drawn + withBigOne; ++i) {
    pull.RewardIndices.push_back(int32_t(i));
    pull.Rewards.push_back(WinLast(player, prizes[i]));
  }
  return {};
}

// Collects the prizes before any is marked, because the price depends on how many are left. It is
// the same price that the player was shown.
std::string BuyAll(Player& player, SingleRandomMachineInstance& machine, RandomPull& pull) {
  std::vector<ArcadeMachineReward*> left;
  for (SingleRandomMachineTrack& track : machine.Tracks) {
    for (ArcadeMachineReward& prize : track.Rewards) {
      if (IsThere(prize)) left.push_back(&prize);
    }
  }
  if (left.empty()) return kNothingLeft;
  if (!Pay(player, Currency::Token, int32_t(Priced(machine).BuyoutCost))) return kNotEnough;
  for (ArcadeMachineReward* prize : left) pull.Rewards.push_back(WinLast(player, *prize));
  return {};
}

// The expiration stays as it was: a paid refill brings new prizes but no more time.
template <class M>
std::string BuyRefill(Player& player, M& machine) {
  if (!machine.RefreshEnabled) return "It isn't filled anew.";
  if (!Pay(player, machine.RefreshCurrency, int32_t(machine.RefreshCost))) return kNotEnough;
  Refill(player, machine);
  return {};
}

ActivateVendingMachineResponse PullVending(Player& player,
                                           const ActivateVendingMachineRequest& request) {
  return Pull<ActivateVendingMachineResponse>(
      player, request.VendingMachineId, [&](auto& machine, VendingPull& pull) {
        return PullColumns(player, machine, request.Boost, pull);
      });
}
ActivateClassVendingMachineResponse PullClassVending(
    Player& player, const ActivateClassVendingMachineRequest& request) {
  return Pull<ActivateClassVendingMachineResponse>(
      player, request.ClassVendingMachineId, [&](auto& machine, VendingPull& pull) {
        return PullColumns(player, machine, request.Boost, pull);
      });
}
ActivateSingleRandomMachineResponse PullSingleRandom(
    Player& player, const ActivateSingleRandomMachineRequest& request) {
  return Pull<ActivateSingleRandomMachineResponse>(
      player, request.MachineId,
      [&](auto& machine, RandomPull& pull) { return DrawPrize(player, machine, nullptr, pull); });
}
BuyoutSingleRandomMachineResponse BuyOut(Player& player,
                                         const BuyoutSingleRandomMachineRequest& request) {
  return Pull<BuyoutSingleRandomMachineResponse>(
      player, request.MachineId,
      [&](auto& machine, RandomPull& pull) { return BuyAll(player, machine, pull); });
}
// The only pull that names its column; the others leave it to chance.
ActivateBuyoutMachineResponse PullColumn(Player& player,
                                         const ActivateBuyoutMachineRequest& request) {
  return Pull<ActivateBuyoutMachineResponse>(
      player, request.MachineId, [&](auto& machine, RandomPull& pull) {
        return DrawPrize(player, machine, &request.SelectedTrackIndex, pull);
      });
}
ActivateVisibleRandomMachineResponse PullVisibleRandom(
    Player& player, const ActivateVisibleRandomMachineRequest& request) {
  return Pull<ActivateVisibleRandomMachineResponse>(
      player, request.MachineId,
      [&](auto& machine, RandomPull& pull) { return DrawPrize(player, machine, nullptr, pull); });
}
RefreshClassVendingMachineResponse RefillClassVending(
    Player& player, const RefreshClassVendingMachineRequest& request) {
  return Use<RefreshClassVendingMachineResponse>(
      player, request.MachineId, [&](auto& machine, auto&) { return BuyRefill(player, machine); });
}
RefreshVisibleRandomMachineResponse RefillVisibleRandom(
    Player& player, const RefreshVisibleRandomMachineRequest& request) {
  return Use<RefreshVisibleRandomMachineResponse>(
      player, request.MachineId, [&](auto& machine, auto&) { return BuyRefill(player, machine); });
}

// Only takes the remaining time away. Prizes and new expirations are left to GetMachines.
void ReassignMachines(Player& player, const ForceReassignArcadeMachinesRequest&) {
  auto arcade = player.Get<GetArcadeMachinesResponse>();
  ForEachKind(arcade, [](auto& machines) {
    for (auto& machine : machines) machine.Expiration = {};
  });
  player.Set(arcade);
}

const Service arcadeTools{ForDevelopers{}, ReassignMachines};
const Service arcade{DataFile{"arcade.json", "GetArcadeMachinesResponse"},
                     GetMachines,
                     PullVending,
                     PullClassVending,
                     PullSingleRandom,
                     BuyOut,
                     PullColumn,
                     PullVisibleRandom,
                     RefillClassVending,
                     RefillVisibleRandom};
}  // namespace

// Models the new machine on the last vending machine, so there has to be one. The id is one
// higher, which stays unique as long as the last machine has the highest; Use takes the first
// match. The refill clears sold-out marks that came with the copy and moves its bytes on to other
// cards.
void AddMachine(Player& player, const RewardMetadata& looks) {
  auto arcade = player.Get<GetArcadeMachinesResponse>();
  VendingMachineInstance machine = arcade.VendingMachines.back();
  ++machine.Id;
  machine.DisplayMetadata = {.Title = looks.Description, .ExteriorAssetKey = looks.AssetKeyArt};
  machine.Expiration = DateTime::UtcNow() + kStay;
  Refill(player, machine);
  arcade.VendingMachines.push_back(std::move(machine));
  player.Set(arcade);
}

}  // namespace server
