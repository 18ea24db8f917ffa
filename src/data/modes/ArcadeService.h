#pragma once

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/modes/ArcadeCommands.h"

/// The server has said which machines there are.
struct VendingMachinesReceived {};
/// The player has read that a machine has failed: the Byte Zone closes.
struct ArcadeServiceError {};

/// The arcade of the Byte Zone. The server fills the machines and draws the prizes; this holds the
/// machines as they are now and sends what the player does at them. An event tells the machine's
/// view each time what has come of it; when the player has left the arcade, and no view listens,
/// his prizes are shown like any other reward. A failure is explained in a pop-up, even when the
/// server is silent, and `ArcadeServiceError` follows.
class ArcadeService : public DatabaseService {
 public:
  /// None until they are loaded.
  const ArcadeMachines& Machines() const { return _machines; }
  /// How much a pull at a vending machine can be multiplied by; the first is the plain pull.
  const std::vector<int32_t>& ActivationMultipliers() const { return _activationMultipliers; }
  /// `DateTime::Min()`: there are no machines.
  DateTime GetLatestExpiration() const;
  std::string_view WhatExpires() const override { return "arcade"; }
  int GetMachineCount() const;

  // The caller knows that the player can pay. What a machine is still busy with isn't asked for
  // again.

  /// `boost`: which of the multipliers.
  Asked<ActivateVendingMachineResponse> ActivateVendingMachine(uint32_t machineId, int32_t boost);
  Asked<ActivateClassVendingMachineResponse> ActivateClassVendingMachine(uint32_t machineId,
                                                                         int32_t boost);
  Asked<ActivateSingleRandomMachineResponse> ActivateSingleRandomMachine(uint32_t machineId);
  Asked<BuyoutSingleRandomMachineResponse> BuyoutSingleRandomMachine(uint32_t machineId);
  Asked<ActivateBuyoutMachineResponse> ActivateBuyoutMachine(uint32_t machineId,
                                                             int32_t selectedTrackIndex);
  Asked<ActivateVisibleRandomMachineResponse> ActivateVisibleRandomMachine(uint32_t machineId);
  Asked<RefreshClassVendingMachineResponse> RefreshClassVendingMachine(uint32_t machineId);
  Asked<RefreshVisibleRandomMachineResponse> RefreshVisibleRandomMachine(uint32_t machineId);

  /// To a player who has left the machine before he saw them.
  void ShowElsewhere(const std::vector<Reward>& prizes);

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetArcadeMachinesRequest{}}; }
  bool IsLoaded() const override { return !_activationMultipliers.empty(); }
  void Unload() override;

 private:
  std::string Contents() const override;
  std::vector<DateTime> Ends() const override;
  void OnMachines(const GetArcadeMachinesResponse& response);
  template <class Event, Command Answer>
  void OnAnswer(const Answer& answer);

  template <Command Answer, Command Request>
  Asked<Answer> Operate(uint32_t machineId, const Request& request);
  template <Command Answer>
  void Fail(Ending how);
  void RefreshWhatPlayerHas();

  ArcadeMachines _machines;
  std::vector<int32_t> _activationMultipliers;  ///< never empty once the machines are there
};
