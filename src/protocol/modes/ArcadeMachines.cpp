/*
 * Lists the fields of the arcade machine types for Boost.Describe and registers each type. The
 * records nest: ArcadeMachines holds one list per kind of machine, a machine holds its tracks, and
 * a track its rewards. What the kinds share sits in ArcadeMachineInstance, which each of them
 * names as its base.
 */
#include "protocol/modes/ArcadeMachines.h"

#include "engine/reflect/Register.h"

// A name that isn't a member fails to compile, but a member missing from the list goes unnoticed
// and stays invisible to reflection.
BOOST_DESCRIBE_STRUCT(ArcadeMachineReward, (), (Type, Amount, Identifier, Obscured, SoldOut))
BOOST_DESCRIBE_STRUCT(VendingMachineTrack, (),
                      (TrackIndex, ActivationProbabilities, LevelTypes, Rewards))
BOOST_DESCRIBE_STRUCT(SingleRandomMachineTrack, (), (TrackIndex, Rewards))
BOOST_DESCRIBE_STRUCT(ArcadeMachineMetadata, (), (Title, ExteriorAssetKey, InteriorAssetKey))
BOOST_DESCRIBE_STRUCT(ArcadeMachineInstance, (),
                      (Id, PullCost, PullCurrency, DisplayMetadata, Expiration, RefreshEnabled,
                       RefreshCost, RefreshCurrency, BuyoutCost))
BOOST_DESCRIBE_STRUCT(VendingMachineInstance, (ArcadeMachineInstance), (Tracks))
BOOST_DESCRIBE_STRUCT(ClassVendingMachineInstance, (ArcadeMachineInstance), (Tracks))
BOOST_DESCRIBE_STRUCT(SingleRandomMachineInstance, (ArcadeMachineInstance), (Tracks))
BOOST_DESCRIBE_STRUCT(BuyoutMachineInstance, (ArcadeMachineInstance), (Tracks))
BOOST_DESCRIBE_STRUCT(VisibleRandomMachineInstance, (ArcadeMachineInstance), (Tracks))
BOOST_DESCRIBE_STRUCT(ArcadeMachines, (),
                      (VendingMachines, ClassVendingMachines, SingleRandomMachines, BuyoutMachines,
                       VisibleRandomMachines))
REGISTER_RECORD(ArcadeMachineReward);
REGISTER_RECORD(VendingMachineTrack);
// The tracks of class vending and visible random machines are aliases of these two track types, so
// they have no entry of their own.
REGISTER_RECORD(SingleRandomMachineTrack);
REGISTER_RECORD(ArcadeMachineMetadata);
REGISTER_RECORD(ArcadeMachineInstance);
REGISTER_RECORD(VendingMachineInstance);
REGISTER_RECORD(ClassVendingMachineInstance);
REGISTER_RECORD(SingleRandomMachineInstance);
REGISTER_RECORD(BuyoutMachineInstance);
REGISTER_RECORD(VisibleRandomMachineInstance);
REGISTER_RECORD(ArcadeMachines);
