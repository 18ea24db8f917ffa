/*
 * Answers requests about a player's profile: it sends his own statistics or another's, sets his
 * theme, title and favorites, and redeems codes. The setters change one part of a copy of the
 * profile and store the whole with SetProfile. Themes and titles are looked up by id in the
 * player's stored answers. Codes are looked up there, too, and a used one has its answer
 * overwritten.
 */
#include "protocol/lobby/GameModes.h"
#include "protocol/lobby/TrainingConfig.h"
#include "protocol/players/FeatureCommands.h"
#include "protocol/players/ProfileCommands.h"
#include "protocol/progression/RewardCommands.h"
#include "protocol/session/Session.h"
#include "protocol/shop/Balances.h"
#include "protocol/shop/Currency.h"
#include "server/People.h"
#include "server/Profile.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/services/Leaderboards.h"

namespace server {
namespace {
void GetPlayerStats(Player& player, const GetPlayerStatsRequest& request) {
  BeginNewRounds(player);
  const PlayerInfoAndStats own = Profile(player);
  // An id of 0 means the player himself, as his own id does.
  if (request.PlayerId == 0 || uint32_t(request.PlayerId) == own.PlayerId) {
    player.Send(GetPlayerStatsResponse{.PlayerInfoAndStats = own});
  } else if (const auto other = FindOther(player, uint32_t(request.PlayerId))) {
    player.Send(GetPlayerStatsResponse{.PlayerInfoAndStats = other});
  } else {
    player.Send(RequestFailedCommand{.CommandType = "GetPlayerStatsRequest"});
  }
}

SetPlayerThemeResponse SetTheme(Player& player, const SetPlayerThemeRequest& request) {
  PlayerInfoAndStats profile = Profile(player);
  PlayerThemeRecord& theme = profile.Details.CustomProfile.Theme;
  for (const PlayerThemeRecord& each : player.Get<GetPlayerThemesResponse>().Themes) {
    // The reference leads into the copied profile, so this changes what is stored below. An
    // unknown id leaves the old theme, which the answer then tells.
    if (each.ID == request.ThemeID) theme = each;
  }
  SetProfile(player, profile);
  return {.Theme = theme};
}

SetPlayerTitleResponse SetTitle(Player& player, const SetPlayerTitleRequest& request) {
  PlayerInfoAndStats profile = Profile(player);
  PlayerTitleRecord& title = profile.Details.CustomProfile.Title;
  for (const PlayerTitleRecord& each : player.Get<GetPlayerTitlesResponse>().Titles) {
    if (each.title_id == request.TitleID) title = each;
  }
  SetProfile(player, profile);
  return {.Title = title};
}

SetPlayerFavoritesResponse SetFavorites(Player& player, const SetPlayerFavoritesRequest& request) {
  PlayerInfoAndStats profile = Profile(player);
  profile.Details.CustomProfile.Favorites = request.Favorites;
  SetProfile(player, profile);
  return {};
}

/// Each code works once for each player.
SubmitCreatorCodeResponse SubmitCode(Player& player, const SubmitCreatorCodeRequest& request) {
  // No typed code can equal this key, since spaces are erased from them. What is stored under it
  // becomes the answer for a code once used.
  constexpr const char* kNoCode = " ";
  // Phones' keyboards begin with a capital and end with a space.
  std::string code = request.Code;
  // With the line below, "ab c1 " becomes "ABC1". The sign is unsigned because isspace and toupper
  // are undefined for negative values.
  std::erase_if(code, [](unsigned char sign) { return std::isspace(sign); });
  if (code.empty()) return {.Error = "Type a code first."};
  std::ranges::transform(code, code.begin(), [](unsigned char sign) { return std::toupper(sign); });
  auto answer = player.Get<SubmitCreatorCodeResponse>(code);
  if (!answer.Error.empty()) return answer;
  for (RewardClaim& claim : answer.RewardClaims) {
    // Give returns a new claim in place of this one, so the entry's id is kept aside and put back.
    const uint32_t entry = claim.RewardEntryId;
    claim = Give(player, claim.Reward);
    claim.RewardEntryId = entry;
  }
  player.Set(player.Get<SubmitCreatorCodeResponse>(kNoCode), code);
  return answer;
}

const Service players{DataFile{"player.json"},
                      ChosenBy{"PlayerBalanceResponse", "Currency"},
                      GetPlayerStats,
                      SetTheme,
                      SetTitle,
                      SetFavorites,
                      SubmitCode};
}  // namespace
}  // namespace server
