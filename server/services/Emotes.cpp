#include "protocol/shop/EmoteCommands.h"
#include "server/Missions.h"
#include "server/Offers.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"

namespace server {
namespace {
const TimeSpan kBetweenEmotes = TimeSpan::FromSeconds(1);

EquipEmoteResponse Equip(Player& player, const EquipEmoteRequest& request) {
  auto emotes = player.Get<GetEmotesResponse>();
  const auto isElsewhere = [&](const auto& slot) {
    return slot.second.EmoteId == request.EmoteId && slot.first != request.SlotId;
  };
  if (!emotes.Emotes[request.EmoteId].Owned) return {.Error = "EmoteNotOwned"};
  if (std::ranges::any_of(emotes.EmoteSlots, isElsewhere)) return {.Error = "EmoteAlreadyEquipped"};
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
  slot->second.EmoteId = 0;
  player.Set(emotes);
  return {.EmoteSlot = slot->second};
}

/// Everybody in the match sees it. Gives who he is there, if he plays or watches one.
template <class Said>
std::optional<PlayerId> SayInMatch(Player& player, Said emote) {
  const match::Match* match = player.GetHall().MatchOf(player);
  if (!match) return {};
  emote.PlayerId = *match->Find(player);
  match->Say(emote);
  return emote.PlayerId;
}

void Say(Player& player, const AskForEmoteCommandV2& request) {
  // Nobody gets more of a player than he can say with a finger.
  const DateTime now = DateTime::UtcNow();
  if (now - player.lastEmote < kBetweenEmotes) return;
  player.lastEmote = now;
  if (!player.Get<GetEmotesResponse>().Emotes[request.EmoteId].Owned) return;
  const auto id = SayInMatch(player, PlayEmoteCommandV2{.EmoteId = request.EmoteId});
  if (id && id != PlayerId::Spectator) CountForMissions(player, Deed::Emote);
}

// Only who plays has a card or a pro that could say something.
bool Plays(Player& player) {
  const match::Match* match = player.GetHall().MatchOf(player);
  return match && match->Find(player) != PlayerId::Spectator;
}
void SayWithCard(Player& player, const AskForTapEmoteCommand& request) {
  if (!Plays(player)) return;
  SayInMatch(player, PlayTapEmoteCommand{.CardInstanceId = request.CardInstanceId});
}
void SayWithPro(Player& player, const AskForProTapEmoteCommand&) {
  if (Plays(player)) SayInMatch(player, PlayProTapEmoteCommand{});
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
