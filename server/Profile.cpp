/*
 * Puts a player's profile together anew at each call: the kept statistics, overlaid with what his
 * cards, skins, selected deck and daily challenges say now. Those derived fields therefore need no
 * update when something is earned, and whatever SetProfile stores in them is replaced in the next
 * Profile. The counts read the JSON through Player::Find, without turning whole answers into
 * records.
 */
#include "server/Profile.h"

#include <boost/json/value.hpp>

#include "protocol/collection/CardKinds.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/lobby/TrainingConfig.h"
#include "protocol/modes/DailyChallenge.h"
#include "protocol/players/FeatureCommands.h"
#include "protocol/players/ProfileCommands.h"
#include "server/Days.h"
#include "server/Player.h"
#include "server/services/Modes.h"

namespace json = boost::json;

namespace server {
namespace {

/// Superpowers come with their pros.
int32_t CountCards(const Player& player) {
  const json::value& cards = *player.Find("GetClientCardsResponse");
  const json::object& owned = cards.at("PlayerCards").as_object();
  // Goes through the catalogue and not through what he owns, because the card's type is read
  // there. An owned card that the catalogue lacks isn't counted.
  return int32_t(std::ranges::count_if(cards.at("Cards").as_array(), [&](const json::value& card) {
    const json::value* copy =
        owned.if_contains(std::to_string(card.at("card_template_id").to_number<int>()));
    return copy && copy->at("Activated").as_bool() &&
           card.at("card_type").to_number<int>() != int(CardType::Superpower);
  }));
}

int32_t CountSkins(const Player& player) {
  int32_t count = 0;
  const json::value& skins = player.Find("GetAllCardCosmeticsResponse")->at("Cosmetics");
  for (const auto& card : skins.at("PlayerCardCosmetics").as_object()) {
    count += int32_t(std::ranges::count_if(card.value().as_array(), [](const json::value& skin) {
      return skin.at("IsUnlocked").as_bool();
    }));
  }
  return count;
}

SelectedDeckInfo SelectedDeck(const Player& player) {
  const json::value& deck = player.Find("GetPlayerDecksResponse")->at("SelectedDeck");
  return {deck.at("Id").to_number<uint32_t>(), DeckType(deck.at("DeckType").to_number<int>())};
}

/// What was counted as today's belongs to the day's leaderboard, and ends with it.
bool IsTodayOver(const Player& player) {
  // With an error code to fill, find_pointer gives null for a missing path and doesn't throw.
  // Today's count then stands.
  boost::system::error_code damaged;
  const json::value* end = player.Find("GetLeaderboardsResponse")
                               ->find_pointer("/Leaderboards/TavosToday/UnixExpireTime", damaged);
  return end && end->is_int64() && IsOver(DateTime::FromUnixSeconds(end->get_int64()), kDay);
}
}  // namespace

PlayerInfoAndStats Profile(const Player& player) {
  PlayerInfoAndStats profile =
      player.Get<GetPlayerStatsResponse>().PlayerInfoAndStats.value_or(PlayerInfoAndStats());
  // Kept statistics survive a restart, but the match's commands don't. A match id left over would
  // make AsSeenBy take him for somebody in that match.
  if (!player.InMatch()) profile.Presence.CurrentMatch = {};
  PlayerDetails& details = profile.Details;
  details.CardsPurchased = CountCards(player);
  details.SkinsCollected = CountSkins(player);
  details.SelectedDeckInfo = SelectedDeck(player);
  // Only this copy is set to 0; the kept number stays until a profile is stored.
  if (IsTodayOver(player)) details.TavosToday = 0;
  const DailyChallengePlayerData challenges = DailyChallengesOf(player);
  details.DailyChallengeWins = challenges.LifetimeWins;
  details.DailyChallengeCurrentStreak = challenges.CurrentStreak;
  details.DailyChallengeHighestStreak = challenges.HighestStreak;
  return profile;
}

void SetProfile(Player& player, const PlayerInfoAndStats& profile) {
  player.Set(GetPlayerStatsResponse{.PlayerInfoAndStats = profile});
}

}  // namespace server
