/*
 * Describes what the arcade's machines are asked and what they answer. The result of a pull is
 * built in layers: VendingPull or RandomPull holds the prizes, an Activated type adds the machine,
 * and the Response joins that with ICommand. Requests to a machine name it by id; MachineOf finds
 * the machine in an answer by its member name, whether VendingMachine, ClassVendingMachine or
 * Machine.
 */
#include "protocol/modes/ArcadeCommands.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(GetArcadeMachinesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetArcadeMachinesResponse, (IImmediateCommand, ArcadeMachines),
                      (VendingMultipliers, Error))
REGISTER_RECORD(GetArcadeMachinesRequest);
// Takes the machines from its ArcadeMachines base and, unlike the later answers, is an
// IImmediateCommand.
REGISTER_RECORD(GetArcadeMachinesResponse);

// A RolledProbabilities entry of 30 stops that column's indicator at 70.
BOOST_DESCRIBE_STRUCT(VendingPull, (), (ActivatedTrackLevels, RolledProbabilities, Rewards, Error))
BOOST_DESCRIBE_STRUCT(VendingMachineActivated, (VendingPull), (VendingMachine))
BOOST_DESCRIBE_STRUCT(ActivateVendingMachineRequest, (ICommand), (VendingMachineId, Boost))
BOOST_DESCRIBE_STRUCT(ActivateVendingMachineResponse, (ICommand, VendingMachineActivated), ())
BOOST_DESCRIBE_STRUCT(ClassVendingMachineActivated, (VendingPull), (ClassVendingMachine))
BOOST_DESCRIBE_STRUCT(ActivateClassVendingMachineRequest, (ICommand),
                      (ClassVendingMachineId, Boost))
BOOST_DESCRIBE_STRUCT(ActivateClassVendingMachineResponse, (ICommand, ClassVendingMachineActivated),
                      ())
REGISTER_RECORD(VendingPull);
REGISTER_RECORD(VendingMachineActivated);
// Boost is a place in VendingMultipliers, not the factor itself: 0 stands for the first one, the
// plain pull.
REGISTER_RECORD(ActivateVendingMachineRequest);
// Its own member list is empty because the fields come through the described bases; a field added
// to VendingPull has to be listed only there.
REGISTER_RECORD(ActivateVendingMachineResponse);
REGISTER_RECORD(ClassVendingMachineActivated);
REGISTER_RECORD(ActivateClassVendingMachineRequest);
REGISTER_RECORD(ActivateClassVendingMachineResponse);

// Rewards and RewardIndices run in parallel: with indices 4 and 1, Rewards[0] lies at place 4 of
// the column and Rewards[1] at place 1.
BOOST_DESCRIBE_STRUCT(RandomPull, (), (TrackIndex, RewardIndices, Rewards, Error))
BOOST_DESCRIBE_STRUCT(SingleRandomMachineActivated, (RandomPull), (Machine))
BOOST_DESCRIBE_STRUCT(ActivateSingleRandomMachineRequest, (ICommand), (MachineId))
BOOST_DESCRIBE_STRUCT(ActivateSingleRandomMachineResponse, (ICommand, SingleRandomMachineActivated),
                      ())
BOOST_DESCRIBE_STRUCT(SingleRandomMachineBoughtOut, (SingleRandomMachineActivated), ())
BOOST_DESCRIBE_STRUCT(BuyoutSingleRandomMachineRequest, (ICommand), (MachineId))
BOOST_DESCRIBE_STRUCT(BuyoutSingleRandomMachineResponse, (ICommand, SingleRandomMachineBoughtOut),
                      ())
BOOST_DESCRIBE_STRUCT(BuyoutMachineActivated, (RandomPull), (Machine))
BOOST_DESCRIBE_STRUCT(ActivateBuyoutMachineRequest, (ICommand), (MachineId, SelectedTrackIndex))
BOOST_DESCRIBE_STRUCT(ActivateBuyoutMachineResponse, (ICommand, BuyoutMachineActivated), ())
BOOST_DESCRIBE_STRUCT(VisibleRandomMachineActivated, (RandomPull), (Machine))
BOOST_DESCRIBE_STRUCT(ActivateVisibleRandomMachineRequest, (ICommand), (MachineId))
BOOST_DESCRIBE_STRUCT(ActivateVisibleRandomMachineResponse,
                      (ICommand, VisibleRandomMachineActivated), ())
REGISTER_RECORD(RandomPull);
REGISTER_RECORD(SingleRandomMachineActivated);
REGISTER_RECORD(ActivateSingleRandomMachineRequest);
REGISTER_RECORD(ActivateSingleRandomMachineResponse);
// Adds no field to the activation; the type alone tells a buyout from an ordinary pull.
REGISTER_RECORD(SingleRandomMachineBoughtOut);
REGISTER_RECORD(BuyoutSingleRandomMachineRequest);
REGISTER_RECORD(BuyoutSingleRandomMachineResponse);
REGISTER_RECORD(BuyoutMachineActivated);
// Here the request itself names a column. The other RandomPull machines are asked by id alone, and
// the column is known only from TrackIndex in the answer.
REGISTER_RECORD(ActivateBuyoutMachineRequest);
REGISTER_RECORD(ActivateBuyoutMachineResponse);
REGISTER_RECORD(VisibleRandomMachineActivated);
REGISTER_RECORD(ActivateVisibleRandomMachineRequest);
REGISTER_RECORD(ActivateVisibleRandomMachineResponse);

// A refresh brings no prizes, so its records skip the pull types and hold just the machine and an
// error.
BOOST_DESCRIBE_STRUCT(ClassVendingMachineRefreshed, (), (Machine, Error))
BOOST_DESCRIBE_STRUCT(RefreshClassVendingMachineRequest, (ICommand), (MachineId))
BOOST_DESCRIBE_STRUCT(RefreshClassVendingMachineResponse, (ICommand, ClassVendingMachineRefreshed),
                      ())
BOOST_DESCRIBE_STRUCT(VisibleRandomMachineRefreshed, (), (Machine, Error))
BOOST_DESCRIBE_STRUCT(RefreshVisibleRandomMachineRequest, (ICommand), (MachineId))
BOOST_DESCRIBE_STRUCT(RefreshVisibleRandomMachineResponse,
                      (ICommand, VisibleRandomMachineRefreshed), ())
REGISTER_RECORD(ClassVendingMachineRefreshed);
REGISTER_RECORD(RefreshClassVendingMachineRequest);
REGISTER_RECORD(RefreshClassVendingMachineResponse);
REGISTER_RECORD(VisibleRandomMachineRefreshed);
REGISTER_RECORD(RefreshVisibleRandomMachineRequest);
REGISTER_RECORD(RefreshVisibleRandomMachineResponse);
