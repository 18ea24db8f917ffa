/*
 * Registers the emotes, the slots they are put into, and the commands around them. One group
 * fetches the emotes and slots and changes a slot; the other plays emotes. For playing, an
 * `ICommand` asks and an `IImmediateCommand` tells who plays.
 */
#include "protocol/shop/EmoteCommands.h"

#include "engine/reflect/Register.h"

// An emote and a slot are plain records without a base. A slot refers to its emote by `EmoteId`,
// so the emote's name and asset keys have to be looked up in `Emotes`.
BOOST_DESCRIBE_STRUCT(Emote, (), (Id, Name, AssetKey, AudioKey, Owned))
BOOST_DESCRIBE_STRUCT(EmoteSlot, (), (Id, EmoteId))
BOOST_DESCRIBE_STRUCT(GetEmotesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetEmotesResponse, (IImmediateCommand),
                      (Emotes, EmoteSlots, NumberOfSlots, Error))
BOOST_DESCRIBE_STRUCT(EquipEmoteRequest, (ICommand), (EmoteId, SlotId))
BOOST_DESCRIBE_STRUCT(EquipEmoteResponse, (IImmediateCommand), (EmoteSlot, Error))
BOOST_DESCRIBE_STRUCT(RemoveEmoteRequest, (ICommand), (SlotId))
BOOST_DESCRIBE_STRUCT(RemoveEmoteResponse, (IImmediateCommand), (EmoteSlot, Error))
BOOST_DESCRIBE_STRUCT(AskForEmoteCommandV2, (ICommand), (EmoteId))
BOOST_DESCRIBE_STRUCT(PlayEmoteCommandV2, (IImmediateCommand), (PlayerId, EmoteId))
BOOST_DESCRIBE_STRUCT(AskForTapEmoteCommand, (ICommand), (CardInstanceId))
BOOST_DESCRIBE_STRUCT(PlayTapEmoteCommand, (IImmediateCommand), (PlayerId, CardInstanceId))
BOOST_DESCRIBE_STRUCT(AskForProTapEmoteCommand, (ICommand), ())
BOOST_DESCRIBE_STRUCT(PlayProTapEmoteCommand, (IImmediateCommand), (PlayerId))
REGISTER_RECORD(Emote);
REGISTER_RECORD(EmoteSlot);
REGISTER_RECORD(GetEmotesRequest);
REGISTER_RECORD(GetEmotesResponse);
REGISTER_RECORD(EquipEmoteRequest);
REGISTER_RECORD(EquipEmoteResponse);
REGISTER_RECORD(RemoveEmoteRequest);
REGISTER_RECORD(RemoveEmoteResponse);
// The request names just the emote; `PlayEmoteCommandV2` adds `PlayerId`.
REGISTER_RECORD(AskForEmoteCommandV2);
REGISTER_RECORD(PlayEmoteCommandV2);
// Tap emotes are told apart by the card instance, not by an `EmoteId`.
REGISTER_RECORD(AskForTapEmoteCommand);
REGISTER_RECORD(PlayTapEmoteCommand);
// This request has no fields at all, and its counterpart names just the player.
REGISTER_RECORD(AskForProTapEmoteCommand);
REGISTER_RECORD(PlayProTapEmoteCommand);
