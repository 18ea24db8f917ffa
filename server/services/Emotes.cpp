/*
 * Lets a player put emotes into slots, show them to his match and buy more. The handlers work on
 * copies of stored responses, and those that change one write it back with Set, so a refusal
 * leaves the slots as they were. Whatever is shown goes through SayIn, once the match and the
 * unlock are found. Viewing the shop and buying from it both start in EmoteShop, so they see the
 * same refreshed offers.
 */
#include "protocol/collection/CardCommands.h"
#include "protocol/collection/ProfessionalCommands.h"
#include "protocol/shop/EmoteCommands.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"
#include "server/services/Missions.h"
#include "server/services/Offers.h"

namespace server {
namespace {
/// How long a face is on the screens, which show three of a player at once.
const TimeSpan kFlight = TimeSpan::FromSeconds(3);

EquipEmoteResponse Equip(Player& player, const EquipEmoteRequest& request) {
  auto emotes = player.Get<GetEmotesResponse>();
  // The slot asked for is left out, so putting an emote where it already is succeeds, while a
  // second slot with it is refused.
  const auto isElsewhere = [&](const auto& slot) {
    return slot.second.EmoteId == request.EmoteId && slot.first != request.SlotId;
  };
  if (!emotes.Emotes[request.EmoteId].Owned) return {.Error = "EmoteNotOwned"};
  if (std::ranges::any_of(emotes.EmoteSlots, isElsewhere)) return {.Error = "EmoteAlreadyEquipped"};
  // Slots count from 1 to NumberOfSlots. Without this check the assignment below would create
  // whatever slot is asked for.
  if (request.SlotId == 0 || request.SlotId > uint32_t(emotes.NumberOfSlots)) {
    return {.Error = "NoSuchSlot"};
  }
  const EmoteSlot slot{.Id = request.SlotId, .EmoteId = request.EmoteId};
  emotes.EmoteSlots[slot.Id] = slot;
  player.Set(emotes);
  return {.EmoteSlot = slot};
}

RemoveEmoteResponse Remove(Player& player, const RemoveEmoteRequest& request) {
  auto emotes = player.Get<GetEmotesResponse>();
  const auto slot = emotes.EmoteSlots.find(request.SlotId);
  if (slot == emotes.EmoteSlots.end()) return {.Error = "NoSuchSlot"};
  // The slot stays in the map with emote 0, so emptying it again succeeds too.
  slot->second.EmoteId = 0;
  player.Set(emotes);
  return {.EmoteSlot = slot->second};
}

/// Everybody in his match sees it.
template <class Said>
void SayIn(match::Match& match, const Player& player, Said emote) {
  // Find is dereferenced unchecked: callers must pass the match that the hall gave them for this
  // very player.
  emote.PlayerId = *match.Find(player);
  match.Say(emote);
}

void Say(Player& player, const AskForEmoteCommandV2& request) {
  match::Match* match = player.GetHall().MatchOf(player);
  if (!match || !player.Get<GetEmotesResponse>().Emotes[request.EmoteId].Owned) return;
  const DateTime now = DateTime::UtcNow();
  // The times of his last three emotes, oldest first. After emotes at 0, 1 and 2 seconds, one at
  // 2.5 is dropped, since 2.5 - 0 is under 3, and one at 3 goes out.
  std::array<DateTime, 3>& last = player.lastEmotes;
  // Once the clock is put back the difference is negative, and would silence him until the clock
  // caught up.
  const bool isClockPutBack = now < last.front();
  if (!isClockPutBack && now - last.front() < kFlight) return;
  std::ranges::rotate(last, last.begin() + 1);
  last.back() = now;
  SayIn(*match, player, PlayEmoteCommandV2{.EmoteId = request.EmoteId});
  // Spectators can show emotes too, but theirs don't count for missions.
  if (match->Find(player) != PlayerId::Spectator) CountForMissions(player, Deed::Emote);
}

// A trick is shown by whoever has learnt it: a friend in the house, or the pro, of one who plays.

void SayWithCard(Player& player, const AskForTapEmoteCommand& request) {
  match::Match* match = player.GetHall().MatchOf(player);
  if (!match) return;
  const match::State& state = match->TrueState();
  const match::Room room = state.RoomOf(request.CardInstanceId);
  if (room == match::kNoRoom) return;
  const match::Card& card = state.rooms[room];
  if (match->Find(player) != match::IdOf(card.owner)) return;
  auto cards = player.Get<GetClientCardsResponse>().PlayerCards;
  if (!cards[uint32_t(card.printed->Id())].Unlocks.TapEmote) return;
  SayIn(*match, player, PlayTapEmoteCommand{.CardInstanceId = request.CardInstanceId});
}

void SayWithPro(Player& player, const AskForProTapEmoteCommand&) {
  match::Match* match = player.GetHall().MatchOf(player);
  if (!match || match->Find(player) == PlayerId::Spectator) return;
  // Spectators have left by now, so the id stands for a side and can index the seats.
  const match::Side side = match::Side(*match->Find(player));
  const int32_t pro = match->GetPlan().seats[size_t(side)].deck.ProfessionalId;
  auto pros = player.Get<GetProfessionalDatabaseResponse>();
  if (pros.ProfessionalUnlocks[pro].TapEmote) SayIn(*match, player, PlayProTapEmoteCommand{});
}

GetShopInventoryEmotesResponse EmoteShop(Player& player) {
  const auto emotes = player.Get<GetEmotesResponse>().Emotes;
  Supply supply;
  for (const auto& [id, emote] : emotes) {
    (emote.Owned ? supply.owned : supply.wanted).insert(int32_t(id));
  }
  auto shop = player.Get<GetShopInventoryEmotesResponse>();
  FillShelf(shop.Emotes, &EmoteShopProduct::EmoteId, supply, kWeek);
  // There are no more.
  std::erase_if(shop.Emotes, [](const EmoteShopProduct& offer) { return offer.EmoteId == 0; });
  // Comes after the offers without an emote are gone, because at() throws for an id that the map
  // lacks.
  for (EmoteShopProduct& offer : shop.Emotes) {
    const Emote& emote = emotes.at(uint32_t(offer.EmoteId));
    offer.DisplayData.Name = emote.Name;
    offer.DisplayData.AssetKey = emote.AssetKey;
  }
  player.Set(shop);
  return shop;
}

GetShopInventoryEmotesResponse GetShop(Player& player, const GetShopInventoryEmotesRequest&) {
  return EmoteShop(player);
}

PurchaseShopContentEmotesResponse BuyEmote(Player& player,
                                           const PurchaseShopContentEmotesRequest& request) {
  PurchaseShopContentEmotesResponse answer;
  answer.ProductId = request.ProductId;
  auto shop = EmoteShop(player);
  EmoteShopProduct* offer = FindOffer(shop.Emotes, request);
  if (!Sell(player, offer, answer)) return answer;
  // The offer points into this copy of the shop, so storing it after Sell keeps what Sell did to
  // the offer.
  player.Set(shop);
  answer.EmoteId = uint32_t(offer->EmoteId);
  Give(player, {.Type = std::string(RewardType::Emote), .Data = {.Ids = {offer->EmoteId}}});
  return answer;
}

const Service emotes{DataFile{"emotes.json", "GetEmotesResponse"},
                     Equip,
                     Remove,
                     Say,
                     SayWithCard,
                     SayWithPro,
                     GetShop,
                     BuyEmote};
}  // namespace
}  // namespace server
