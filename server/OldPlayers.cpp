#include "server/OldPlayers.h"

#include <algorithm>
#include <boost/json.hpp>

#include "engine/Log.h"
#include "protocol/collection/CardCommands.h"
#include "protocol/collection/CosmeticCommands.h"
#include "protocol/collection/ProfessionalCommands.h"
#include "protocol/progression/Milestone.h"
#include "protocol/shop/EmoteCommands.h"
#include "server/Player.h"

namespace server {
namespace {
void Mend(GetClientCardsResponse& own, GetClientCardsResponse today, int) {
  today.PlayerCards.swap(own.PlayerCards);
  today.PlayerCards.merge(own.PlayerCards);
  today.CardClassLevels = std::move(own.CardClassLevels);
  own = std::move(today);
}

void Mend(GetAllCardCosmeticsResponse& own, GetAllCardCosmeticsResponse today, int version) {
  CardCosmeticDatabase& before = own.Cosmetics.value();
  CardCosmeticDatabase& now = today.Cosmetics.value();
  now.GlobalCardCosmetics = std::move(before.GlobalCardCosmetics);
  for (auto& [card, skins] : now.PlayerCardCosmetics) {
    const std::vector<CosmeticPlayerInfo>& had = before.PlayerCardCosmetics[card];
    for (CosmeticPlayerInfo& skin : skins) {
      const auto same = std::ranges::find_if(had, [&](const CosmeticPlayerInfo& each) {
        return each.Record.CosmeticId == skin.Record.CosmeticId;
      });
      if (same == had.end()) continue;
      // Packs once gave pieces of skins, which were never shown.
      const bool hadPieces = version < 1 && same->NumFragments > skin.NumFragments;
      skin.IsUnlocked = same->IsUnlocked || hadPieces;
      skin.NumFragments = skin.IsUnlocked ? skin.Record.MaxFragments : same->NumFragments;
    }
  }
  own = std::move(today);
}

void Mend(GetProfessionalDatabaseResponse& own, GetProfessionalDatabaseResponse today, int) {
  own.ProfessionalDb = std::move(today.ProfessionalDb);
  own.ProfessionalLevels.merge(today.ProfessionalLevels);
  own.ProfessionalUnlocks.merge(today.ProfessionalUnlocks);
}

void Mend(GetEmotesResponse& own, GetEmotesResponse today, int) {
  for (const auto& [id, emote] : own.Emotes) {
    const auto known = today.Emotes.find(id);
    if (known != today.Emotes.end()) known->second.Owned = emote.Owned;
  }
  own.Emotes = std::move(today.Emotes);
}

void Mend(CheckPlayerMilestonesResponse& own, const CheckPlayerMilestonesResponse&, int) {
  // The pictures of a match's backgrounds once had the keys that the backgrounds have now.
  constexpr std::string_view kOnce = "GameBG/";
  for (PlayerMilestone& stop : own.AllMilestones) {
    for (BackgroundReward& reward : stop.Rewards.BackgroundRewards) {
      if (!reward.Thumbnail.starts_with(kOnce)) continue;
      reward.Thumbnail.replace(0, kOnce.size(), "Wallpapers/");
    }
  }
}

template <class Answer>
void TakeOver(Player& player, const Player& somebodyNew, int version) {
  if (!player.Kept().contains(FindType(typeid(Answer))->name)) return;
  try {
    auto own = player.Get<Answer>();
    Mend(own, somebodyNew.Get<Answer>(), version);
    player.Set(own);
  } catch (const std::exception& error) {
    LogError("server: {} stays as it was: {}", FindType(typeid(Answer))->name, error.what());
  }
}
}  // namespace

void TakeOver(Player& player, const Player& somebodyNew, int version) {
  TakeOver<GetClientCardsResponse>(player, somebodyNew, version);
  TakeOver<GetAllCardCosmeticsResponse>(player, somebodyNew, version);
  TakeOver<GetProfessionalDatabaseResponse>(player, somebodyNew, version);
  TakeOver<GetEmotesResponse>(player, somebodyNew, version);
  TakeOver<CheckPlayerMilestonesResponse>(player, somebodyNew, version);
}

}  // namespace server
