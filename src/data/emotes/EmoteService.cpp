/*
 * Keeps the emotes and their slots as the server last told them, and lays the player's wishes over
 * the slots. Answers about the list, about equipping and about removing go into `_toldSlots`;
 * `ShowWishes` then builds `_emoteSlots` anew from it, and only after that are listeners told, so
 * that they read the new state. What is said in a match takes another way: it goes out as a
 * command, and what the server sends back becomes an event without changing the slots.
 */
#include "data/emotes/EmoteService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "engine/Log.h"
#include "net/NetworkedConnection.h"

REGISTER_DATABASE_SERVICE(EmoteService);

namespace {
size_t CountOwned(const std::map<uint32_t, Emote>& emotes) {
  return size_t(std::ranges::count_if(emotes, [](const auto& each) { return each.second.Owned; }));
}

// An emote can be in one slot only.
constexpr const char* kQueue = "emotes";
}  // namespace

void EmoteService::Initialize() {
  Listen(&EmoteService::OnGetEmotesResponse);
  Listen(&EmoteService::OnEquipEmoteResponse);
  Listen(&EmoteService::OnRemoveEmoteResponse);
  Listen(&EmoteService::OnPlayEmoteCommandV2);
  Listen(&EmoteService::OnPlayTapEmoteCommand);
  Listen(&EmoteService::OnPlayProTapEmoteCommand);
}

void EmoteService::Unload() {
  // Without a list `IsLoaded` is false, and the next answer counts as a first one, for which no
  // analytics are published.
  _emotes.reset();
  _emoteSlots.clear();
  _toldSlots.clear();
  DatabaseService::Unload();
}

const std::map<uint32_t, Emote>& EmoteService::Emotes() const {
  // Callers get a reference even before the list has come, so an empty map has to live on for
  // them. The real one is destroyed by `Unload`; don't hold the reference across that.
  static const std::map<uint32_t, Emote> none;
  return _emotes ? *_emotes : none;
}

Emote EmoteService::EmoteInSlot(uint32_t slotId) const {
  const auto slot = _emoteSlots.find(slotId);
  if (slot == _emoteSlots.end()) return {};
  // An id that the list lacks gives the default emote too. A slot that `ShowWishes` has emptied is
  // still in the map, with emote id 0.
  const auto emote = Emotes().find(slot->second.EmoteId);
  return emote == Emotes().end() ? Emote() : emote->second;
}

void EmoteService::OnGetEmotesResponse(const GetEmotesResponse& response) {
  if (!response.Error.empty()) return LogError("{}", response.Error);
  if (_emotes) {
    // Has to be counted before `_emotes` is replaced below. One event goes out for each number
    // newly reached, the highest first: from 3 owned to 5 that is 5, then 4. A first list, or one
    // with no more than before, sends none.
    const size_t before = CountOwned(*_emotes);
    for (size_t n = CountOwned(response.Emotes); n > before; --n) {
      AnalyticsWrapper::PublishAnalyticsEvent(
          *this, fmt::format("{}{}", AnalyticsWrapper::EmotesOwned, n));
    }
  }
  _emotes = response.Emotes;
  _toldSlots = response.EmoteSlots;
  _numberOfSlots = response.NumberOfSlots;
  ShowWishes();
  DispatchEvent(EmotesReceived{});
}

void EmoteService::OnEquipEmoteResponse(const EquipEmoteResponse& response) {
  UpdateSlot(response.EmoteSlot, response.Error);
}
void EmoteService::OnRemoveEmoteResponse(const RemoveEmoteResponse& response) {
  UpdateSlot(response.EmoteSlot, response.Error);
}
void EmoteService::UpdateSlot(const EmoteSlot& slot, const std::string& error) {
  if (!error.empty()) return LogError("{}", error);
  if (_emotes && slot.Id != 0) _toldSlots[slot.Id] = slot;
  ShowWishes();
  DispatchEvent(EmoteSlotUpdated{slot.Id});
}

void EmoteService::ShowWishes() {
  // Starting afresh from the server's slots drops what earlier wishes had put there. The present
  // ones are applied in turn, so the last one for a slot wins.
  _emoteSlots = _toldSlots;
  for (const AnyCommand& wish : Wishes(*this)) {
    if (const auto* equip = wish.As<EquipEmoteRequest>()) {
      _emoteSlots[equip->SlotId] = {equip->SlotId, equip->EmoteId};
    } else if (const auto* remove = wish.As<RemoveEmoteRequest>()) {
      _emoteSlots[remove->SlotId] = {remove->SlotId, 0};
    }
  }
  ExecuteLoad();
}

bool EmoteService::IsEmoteEquipped(uint32_t emoteId) const {
  return std::ranges::any_of(_emoteSlots,
                             [&](const auto& each) { return each.second.EmoteId == emoteId; });
}

std::vector<Emote> EmoteService::GetOwnedEmotes() const {
  std::vector<Emote> owned;
  for (const auto& [id, emote] : Emotes()) {
    if (emote.Owned) owned.push_back(emote);
  }
  return owned;
}

Asked<EquipEmoteResponse> EmoteService::EquipEmote(uint32_t emoteId, uint32_t slotId) {
  return Change<EquipEmoteResponse>(EquipEmoteRequest{.EmoteId = emoteId, .SlotId = slotId},
                                    {.IsWish = true, .Queue = kQueue});
}
Asked<RemoveEmoteResponse> EmoteService::RemoveEmote(uint32_t slotId) {
  return Change<RemoveEmoteResponse>(RemoveEmoteRequest{.SlotId = slotId},
                                     {.IsWish = true, .Queue = kQueue});
}

void EmoteService::SendEmote(uint32_t emoteId) {
  // An id that the list lacks isn't sent, so nothing goes out before the list has come.
  if (!Emotes().contains(emoteId)) return;
  GetService<NetworkedConnection>()->SendCommand(AskForEmoteCommandV2{.EmoteId = emoteId});
}
void EmoteService::SendTapEmote(int32_t cardInstanceId) {
  GetService<NetworkedConnection>()->SendCommand(
      AskForTapEmoteCommand{.CardInstanceId = cardInstanceId});
}
void EmoteService::SendProTapEmote() {
  GetService<NetworkedConnection>()->SendCommand(AskForProTapEmoteCommand{});
}

void EmoteService::OnPlayEmoteCommandV2(const PlayEmoteCommandV2& command) {
  // Dropped while there is no list; the two tap handlers below pass theirs on regardless.
  if (_emotes) DispatchEvent(PlayEmote{command.EmoteId, command.PlayerId});
}
void EmoteService::OnPlayTapEmoteCommand(const PlayTapEmoteCommand& command) {
  DispatchEvent(PlayTapEmote{command.CardInstanceId});
}
void EmoteService::OnPlayProTapEmoteCommand(const PlayProTapEmoteCommand& command) {
  DispatchEvent(PlayProTapEmote{command.PlayerId});
}
