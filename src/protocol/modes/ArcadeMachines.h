#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/device/DateTime.h"
#include "protocol/shop/Currency.h"

// The machines of the Byte Zone, as the server has filled them.

/// A place in a column, with what can be won there. An empty type: nothing.
struct ArcadeMachineReward {
  std::string Type;  ///< as in `RewardType`
  uint32_t Amount = 0;
  uint32_t Identifier = 0;  ///< of "Bytes": the card
  bool Obscured = false;    ///< a mystery until it is won
  bool SoldOut = false;
};

/// A column whose places light up by chance.
struct VendingMachineTrack {
  int32_t TrackIndex = 0;                        ///< the view's column
  std::vector<int32_t> ActivationProbabilities;  ///< in percent, for each place
  std::vector<int32_t> LevelTypes;
  std::vector<ArcadeMachineReward> Rewards;
};
using ClassVendingMachineTrack = VendingMachineTrack;

/// A column whose prizes are won one by one.
struct SingleRandomMachineTrack {
  int32_t TrackIndex = 0;
  std::vector<ArcadeMachineReward> Rewards;
};
using VisibleRandomMachineTrack = SingleRandomMachineTrack;

struct ArcadeMachineMetadata {
  std::string Title;
  std::string ExteriorAssetKey;
  std::string InteriorAssetKey;
};

/// What all machines have in common. Pulls are paid in tokens.
struct ArcadeMachineInstance {
  uint32_t Id = 0;  ///< among those of its kind
  uint32_t PullCost = 0;
  Currency PullCurrency = Currency::Unknown;
  ArcadeMachineMetadata DisplayMetadata;
  DateTime Expiration;
  bool RefreshEnabled = false;  ///< the player can pay to have it filled anew
  uint32_t RefreshCost = 0;
  Currency RefreshCurrency = Currency::Unknown;
  uint32_t BuyoutCost = 0;  ///< of all that a single random machine still has
};

/// A pull takes every column at once, and the player can pay several times as much for several
/// times the prizes.
struct VendingMachineInstance : ArcadeMachineInstance {
  std::vector<VendingMachineTrack> Tracks;
};
/// The same with the cards of one class.
struct ClassVendingMachineInstance : ArcadeMachineInstance {
  std::vector<ClassVendingMachineTrack> Tracks;
};
/// Gives any one of its prizes, or all that are left at a price of their own.
struct SingleRandomMachineInstance : ArcadeMachineInstance {
  std::vector<SingleRandomMachineTrack> Tracks;
};
/// Gives a prize of the column that the player chooses.
struct BuyoutMachineInstance : ArcadeMachineInstance {
  std::vector<SingleRandomMachineTrack> Tracks;
};
/// Gives any one of its prizes, and can be filled anew.
struct VisibleRandomMachineInstance : ArcadeMachineInstance {
  std::vector<VisibleRandomMachineTrack> Tracks;
};

/// All of them, in the order in which they stand in the room.
struct ArcadeMachines {
  std::vector<VendingMachineInstance> VendingMachines;
  std::vector<ClassVendingMachineInstance> ClassVendingMachines;
  std::vector<SingleRandomMachineInstance> SingleRandomMachines;
  std::vector<BuyoutMachineInstance> BuyoutMachines;
  std::vector<VisibleRandomMachineInstance> VisibleRandomMachines;
};

/// Calls with the list of each kind.
template <class Machines, class F>
void ForEachKind(Machines& all, F call) {
  call(all.VendingMachines);
  call(all.ClassVendingMachines);
  call(all.SingleRandomMachines);
  call(all.BuyoutMachines);
  call(all.VisibleRandomMachines);
}

/// The list of one kind.
template <class M>
std::vector<M>& ListOf(ArcadeMachines& all) {
  std::vector<M>* found = nullptr;
  ForEachKind(all, [&](auto& machines) {
    if constexpr (std::is_same_v<decltype(machines), std::vector<M>&>) found = &machines;
  });
  return *found;
}
