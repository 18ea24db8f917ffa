#pragma once

#include <vector>

#include "protocol/Command.h"
#include "protocol/board/CardPlaces.h"
#include "protocol/modes/ArcadeMachines.h"
#include "protocol/progression/Reward.h"

struct GetArcadeMachinesRequest : ICommand {};
struct GetArcadeMachinesResponse : IImmediateCommand, ArcadeMachines {
  /// What the price and the prizes of a pull at a vending machine can be multiplied by; the first
  /// is the plain pull.
  std::vector<int32_t> VendingMultipliers;
  std::string Error;
};

// What the player does at a machine. An answer has the machine as it is afterwards, and is at the
// same time the event that tells the machine's view to play it.

/// What a pull at a vending machine has brought. The first two have an entry for each column.
struct VendingPull {
  std::vector<std::vector<TrackLevelType>> ActivatedTrackLevels;  ///< the floors that were won
  std::vector<int32_t> RolledProbabilities;  ///< how far below 100 the indicator stops
  std::vector<Reward> Rewards;
  std::string Error;
};

struct VendingMachineActivated : VendingPull {
  VendingMachineInstance VendingMachine;
};
struct ActivateVendingMachineRequest : ICommand {
  uint32_t VendingMachineId = 0;
  int32_t Boost = 0;  ///< which of the multipliers
};
struct ActivateVendingMachineResponse : ICommand, VendingMachineActivated {};

struct ClassVendingMachineActivated : VendingPull {
  ClassVendingMachineInstance ClassVendingMachine;
};
struct ActivateClassVendingMachineRequest : ICommand {
  uint32_t ClassVendingMachineId = 0;
  int32_t Boost = 0;
};
struct ActivateClassVendingMachineResponse : ICommand, ClassVendingMachineActivated {};

/// What a pull at one of the other machines has brought.
struct RandomPull {
  int32_t TrackIndex = 0;              ///< the view's column
  std::vector<int32_t> RewardIndices;  ///< the places in it, in the order in which they are shown
  std::vector<Reward> Rewards;         ///< one for each
  std::string Error;
};

struct SingleRandomMachineActivated : RandomPull {
  SingleRandomMachineInstance Machine;
};
struct ActivateSingleRandomMachineRequest : ICommand {
  uint32_t MachineId = 0;
};
struct ActivateSingleRandomMachineResponse : ICommand, SingleRandomMachineActivated {};

/// The rewards are all that was left, whatever the column.
struct SingleRandomMachineBoughtOut : SingleRandomMachineActivated {};
struct BuyoutSingleRandomMachineRequest : ICommand {
  uint32_t MachineId = 0;
};
struct BuyoutSingleRandomMachineResponse : ICommand, SingleRandomMachineBoughtOut {};

struct BuyoutMachineActivated : RandomPull {
  BuyoutMachineInstance Machine;
};
struct ActivateBuyoutMachineRequest : ICommand {
  uint32_t MachineId = 0;
  int32_t SelectedTrackIndex = 0;
};
struct ActivateBuyoutMachineResponse : ICommand, BuyoutMachineActivated {};

struct VisibleRandomMachineActivated : RandomPull {
  VisibleRandomMachineInstance Machine;
};
struct ActivateVisibleRandomMachineRequest : ICommand {
  uint32_t MachineId = 0;
};
struct ActivateVisibleRandomMachineResponse : ICommand, VisibleRandomMachineActivated {};

struct ClassVendingMachineRefreshed {
  ClassVendingMachineInstance Machine;
  std::string Error;
};
struct RefreshClassVendingMachineRequest : ICommand {
  uint32_t MachineId = 0;
};
struct RefreshClassVendingMachineResponse : ICommand, ClassVendingMachineRefreshed {};

struct VisibleRandomMachineRefreshed {
  VisibleRandomMachineInstance Machine;
  std::string Error;
};
struct RefreshVisibleRandomMachineRequest : ICommand {
  uint32_t MachineId = 0;
};
struct RefreshVisibleRandomMachineResponse : ICommand, VisibleRandomMachineRefreshed {};

/// Answers call it differently.
template <class Answer>
auto& MachineOf(Answer& answer) {
  if constexpr (requires { answer.VendingMachine; }) {
    return answer.VendingMachine;
  } else if constexpr (requires { answer.ClassVendingMachine; }) {
    return answer.ClassVendingMachine;
  } else {
    return answer.Machine;
  }
}
