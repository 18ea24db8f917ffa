#include "data/CardCommands.h"
#include "progression/RewardCommands.h"
#include "server/Balances.h"
#include "server/Missions.h"
#include "server/Rewards.h"
#include "server/Service.h"

namespace server {
namespace {

const CardDbRecord* FindCard(const GetClientCardsResponse& cards, uint32_t id) {
  const auto found = std::ranges::find(*cards.Cards, int32_t(id), &CardDbRecord::card_template_id);
  return found != cards.Cards->end() ? &*found : nullptr;
}

const CardLevelData* NextLevel(const GetClientCardsResponse& cards, const PlayerCardData& copy) {
  const auto found = std::ranges::find(cards.CardLevels, copy.Level + 1, &CardLevelData::Level);
  return found != cards.CardLevels.end() ? &*found : nullptr;
}

/// What a level opens on the card itself.
void Unlock(CardUnlocks& unlocks, const Reward& reward) {
  if (reward.Type == "CardLevelShader") unlocks.ShaderLevels.push_back(reward.Data.CardLevelShader);
  if (reward.Type == "CardLevelTapEmote") unlocks.TapEmote = true;
  if (reward.Type == "CardLevelMissions") unlocks.Missions = true;
}

/// The card reaches a level and gives all that it brings. Superpowers don't count for their class.
std::vector<RewardClaim> Rise(Player& player, GetClientCardsResponse& cards,
                              const CardDbRecord& card, const CardLevelData& level) {
  const auto id = uint32_t(card.card_template_id);
  const std::vector<Reward>& rewards = level.CardLevelRewards.GetRewards(card.card_type);
  cards.PlayerCards[id].Level = level.Level;
  if (card.card_type != CardType::Superpower) ++cards.CardClassLevels[card.card_class];
  for (const Reward& reward : rewards) Unlock(cards.PlayerCards[id].Unlocks, reward);
  // Rewards may change cards, too.
  player.Set(cards);
  GiveResearchPoints(player, int32_t(level.ResearchPointsAwarded));
  std::vector<RewardClaim> claims;
  for (const Reward& reward : rewards) claims.push_back(Give(player, reward, {.CardId = id}));
  return claims;
}

ActivateCardResponse Activate(Player& player, const ActivateCardRequest& request) {
  const uint32_t id = request.CardTemplateId;
  auto cards = player.Get<GetClientCardsResponse>();
  const CardDbRecord* card = FindCard(cards, id);
  const auto refuse = [&](const char* why) {
    return ActivateCardResponse{.PlayerCardData = {.CardId = id}, .Error = why};
  };
  if (!card || !cards.PlayerCards[id].Researched) return refuse("CardNotResearched");
  if (cards.PlayerCards[id].Activated) return refuse("CardAlreadyActivated");
  const bool withCredits = request.CurrencyType == "Premium";
  if (!withCredits && request.CurrencyType != "Activation") return refuse("WrongCurrency");
  const Currency currency = withCredits ? Currency::Premium : Currency::Activation;
  const uint32_t price = withCredits ? card->CreditCost : card->ActivationCost;
  if (!Pay(player, currency, int32_t(price))) return refuse("NotEnoughCurrency");

  cards.PlayerCards[id].Activated = true;
  if (const CardLevelData* first = NextLevel(cards, cards.PlayerCards[id])) {
    Rise(player, cards, *card, *first);
  }
  auto list = player.Get<PlayerCardListResponse>();
  list.Purchased.push_back(id);
  list.PurchasedDateTimes[id] = DateTime::UtcNow();
  player.Set(list);
  return {.PlayerCardData = cards.PlayerCards[id]};
}

IncrementCardLevelResponse LevelUp(Player& player, const IncrementCardLevelRequest& request) {
  const uint32_t id = request.CardTemplateId;
  auto cards = player.Get<GetClientCardsResponse>();
  const CardDbRecord* card = FindCard(cards, id);
  const auto refuse = [&](const char* why) {
    return IncrementCardLevelResponse{
        .Result = {OperationResultType::OperationResultGenericError, why},
        .PlayerCardData = {.CardId = id}};
  };
  if (!card || !cards.PlayerCards[id].Activated) return refuse("CardNotActivated");
  PlayerCardData& copy = cards.PlayerCards[id];
  const CardLevelData* next = NextLevel(cards, copy);
  if (!next) return refuse("HighestLevel");
  if (copy.Bytes < next->BytesRequired) return refuse("NotEnoughBytes");
  if (!Pay(player, Currency::Tavo, int32_t(next->JuiceRequired)))
    return refuse("NotEnoughCurrency");

  copy.Bytes -= next->BytesRequired;
  IncrementCardLevelResponse answer{.RewardClaims = Rise(player, cards, *card, *next)};
  CountForMissions(player, Deed::CardLevel);
  answer.PlayerCardData = copy;
  return answer;
}

const Service cards{DataFile{"cards.json", "GetClientCardsResponse"},
                    DataFile{"card-list.json", "PlayerCardListResponse"}, Activate, LevelUp};
}  // namespace
}  // namespace server
