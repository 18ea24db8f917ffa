#pragma once

#include <optional>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/shop/EmoteCommands.h"

/// All emotes have been read anew.
struct EmotesReceived {};
/// A slot has got or lost its emote.
struct EmoteSlotUpdated {
  uint32_t Id = 0;
};

// In a match somebody says something. Whoever has shown a tap emote to its end says so.
struct PlayEmote {
  uint32_t Id = 0;
  ::PlayerId PlayerId = ::PlayerId::P0;
};
struct PlayTapEmote {
  int32_t CardInstanceId = 0;
};
struct EndTapEmote {
  int32_t CardInstanceId = 0;
};
struct PlayProTapEmote {
  ::PlayerId PlayerId = ::PlayerId::P0;
};
struct EndProTapEmote {
  ::PlayerId PlayerId = ::PlayerId::P0;
};
/// `StateKeys::kEmotesMuted` has changed, maybe.
struct EmotesMuted {};

/// The emotes that there are, which of them the player has, and which he takes along into matches.
/// There, what he says goes to the server, and comes back for both sides to see.
class EmoteService : public DatabaseService {
 public:
  // By their ids; empty until the server has sent them.
  const std::map<uint32_t, Emote>& Emotes() const;
  const std::map<uint32_t, EmoteSlot>& EmoteSlots() const { return _emoteSlots; }
  /// The default one when the slot is empty.
  Emote EmoteInSlot(uint32_t slotId) const;
  int32_t NumberOfSlots() const { return _numberOfSlots; }
  bool IsEmoteEquipped(uint32_t emoteId) const;
  /// By their ids.
  std::vector<Emote> GetOwnedEmotes() const;

  // The slot shows it at once; `EmoteSlotUpdated` tells that it is done.
  Asked<EquipEmoteResponse> EquipEmote(uint32_t emoteId, uint32_t slotId);
  Asked<RemoveEmoteResponse> RemoveEmote(uint32_t slotId);

  // In a match.
  void SendEmote(uint32_t emoteId);
  void SendTapEmote(int32_t cardInstanceId);
  void SendProTapEmote();

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetEmotesRequest{}}; }
  bool IsLoaded() const override { return _emotes.has_value(); }
  void Unload() override;

 private:
  void OnGetEmotesResponse(const GetEmotesResponse& response);
  void OnEquipEmoteResponse(const EquipEmoteResponse& response);
  void OnRemoveEmoteResponse(const RemoveEmoteResponse& response);
  void OnPlayEmoteCommandV2(const PlayEmoteCommandV2& command);
  void OnPlayTapEmoteCommand(const PlayTapEmoteCommand& command);
  void OnPlayProTapEmoteCommand(const PlayProTapEmoteCommand& command);
  void UpdateSlot(const EmoteSlot& slot, const std::string& error);
  void ShowWishes() override;

  std::optional<std::map<uint32_t, Emote>> _emotes;
  std::map<uint32_t, EmoteSlot> _emoteSlots;
  std::map<uint32_t, EmoteSlot> _toldSlots;  // by the server; without the player's wishes
  int32_t _numberOfSlots = 0;
};
