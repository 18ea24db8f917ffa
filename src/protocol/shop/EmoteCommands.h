#pragma once

#include <map>
#include <string>

#include "protocol/Command.h"
#include "protocol/match/PlayerId.h"

struct Emote {
  uint32_t Id = 0;  ///< 0: none
  std::string Name;
  std::string AssetKey;
  std::string AudioKey;  ///< what is heard when it is shown in a match
  bool Owned = false;

  bool IsValid() const { return Id != 0; }
};

/// A place for an emote that the player has at hand in matches. They count from 1.
struct EmoteSlot {
  uint32_t Id = 0;
  uint32_t EmoteId = 0;  ///< 0: it is empty
};

struct GetEmotesRequest : ICommand {};
struct GetEmotesResponse : IImmediateCommand {
  std::map<uint32_t, Emote> Emotes;
  std::map<uint32_t, EmoteSlot> EmoteSlots;  ///< may lack empty ones
  int32_t NumberOfSlots = 0;
  std::string Error;
};

struct EquipEmoteRequest : ICommand {
  uint32_t EmoteId = 0;
  uint32_t SlotId = 0;
};
struct EquipEmoteResponse : IImmediateCommand {
  ::EmoteSlot EmoteSlot;  ///< as it is now
  std::string Error;
};
struct RemoveEmoteRequest : ICommand {
  uint32_t SlotId = 0;
};
struct RemoveEmoteResponse : IImmediateCommand {
  ::EmoteSlot EmoteSlot;
  std::string Error;
};

// In a match. The server tells both players, even the one who has asked.

struct AskForEmoteCommandV2 : ICommand {
  uint32_t EmoteId = 0;
};
struct PlayEmoteCommandV2 : IImmediateCommand {
  ::PlayerId PlayerId = ::PlayerId::P0;
  uint32_t EmoteId = 0;
};
/// One of the player's cards on the board says something.
struct AskForTapEmoteCommand : ICommand {
  int32_t CardInstanceId = 0;
};
struct PlayTapEmoteCommand : IImmediateCommand {
  ::PlayerId PlayerId = ::PlayerId::P0;
  int32_t CardInstanceId = 0;
};
/// The player's pro does.
struct AskForProTapEmoteCommand : ICommand {};
struct PlayProTapEmoteCommand : IImmediateCommand {
  ::PlayerId PlayerId = ::PlayerId::P0;
};
