#include "data/player/PlayerProfileCustomizationService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "data/player/PlayerInfoService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(FavoriteType, Pro, Skin, Friend, Power);

REGISTER_DATABASE_SERVICE(PlayerProfileCustomizationService);

void PlayerProfileCustomizationService::Initialize() {
  Listen(&PlayerProfileCustomizationService::OnActiveThemes);
  Listen(&PlayerProfileCustomizationService::OnPlayerThemes);
  Listen(&PlayerProfileCustomizationService::OnTitles);
  Listen(&PlayerProfileCustomizationService::OnThemeSet);
  Listen(&PlayerProfileCustomizationService::OnTitleSet);
  Listen(&PlayerProfileCustomizationService::OnProfile);
}

std::vector<AnyCommand> PlayerProfileCustomizationService::GetStartupCommands() {
  return {GetActiveThemesRequest{}, GetPlayerThemesRequest{}, GetPlayerTitlesRequest{}};
}

void PlayerProfileCustomizationService::OnActiveThemes(const GetActiveThemesResponse& response) {
  _activeThemes = response.Themes;
  ExecuteLoad();
}

void PlayerProfileCustomizationService::OnPlayerThemes(const GetPlayerThemesResponse& response) {
  if (_playerThemes) {
    for (size_t count = response.Themes.size(); count > _playerThemes->size(); --count) {
      AnalyticsWrapper::PublishAnalyticsEvent(
          *this, AnalyticsWrapper::ProfilesOwned + std::to_string(count));
    }
  }
  _playerThemes = response.Themes;
  ExecuteLoad();
}

void PlayerProfileCustomizationService::OnTitles(const GetPlayerTitlesResponse& response) {
  _titles = response.Titles;
  ExecuteLoad();
}

Asked<SetPlayerThemeResponse> PlayerProfileCustomizationService::SetTheme(uint32_t themeId) {
  return Ask<SetPlayerThemeResponse>(*this, SetPlayerThemeRequest{.ThemeID = themeId},
                                     {.Joins = false});
}
Asked<SetPlayerTitleResponse> PlayerProfileCustomizationService::SetTitle(uint32_t titleId) {
  return Ask<SetPlayerTitleResponse>(*this, SetPlayerTitleRequest{.TitleID = titleId},
                                     {.Joins = false});
}
void PlayerProfileCustomizationService::OnThemeSet(const SetPlayerThemeResponse&) {
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
}
void PlayerProfileCustomizationService::OnTitleSet(const SetPlayerTitleResponse&) {
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
}

void PlayerProfileCustomizationService::SetFavorite(FavoriteType type, int32_t recordId) {
  const auto* player = GetService<PlayerInfoService>();
  if (!player->HasLocalPlayerInfo()) {
    return LogWarning("[Profile] {} {} isn't set: the other favourites aren't known yet",
                      EnumName(type), recordId);
  }
  CustomProfileFavorites favorites = player->LocalPlayerInfo().Details.CustomProfile.Favorites;
  switch (type) {
    case FavoriteType::Pro:
      favorites.Pro = recordId;
      break;
    case FavoriteType::Skin:
      favorites.Skin = recordId;
      break;
    case FavoriteType::Friend:
      favorites.Friend = recordId;
      break;
    case FavoriteType::Power:
      favorites.Power = recordId;
      break;
  }
  SetFavorites(favorites);
}

void PlayerProfileCustomizationService::SetFavorites(const CustomProfileFavorites& favorites) {
  const auto readProfile = [this](const auto&) {
    GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
  };
  const auto asked = Ask<SetPlayerFavoritesResponse>(
      *this, SetPlayerFavoritesRequest{.Favorites = favorites},
      {.Joins = false, .OnAnswer = readProfile, .OnFailure = readProfile});
  if (asked.Ended()) return;
  _sentFavorites = favorites;
  GetService<PlayerInfoService>()->ShowFavorites(favorites);
}

void PlayerProfileCustomizationService::OnProfile(const LocalPlayerInfoUpdated&) {
  auto* player = GetService<PlayerInfoService>();
  const auto facts = [](const CustomProfileFavorites& all) {
    return std::tuple(all.Pro, all.Skin, all.Friend, all.Power);
  };
  // While a choice is unanswered, a profile that arrives is older than it.
  if (!IsAsking(*this, typeid(SetPlayerFavoritesRequest)) || !_sentFavorites) return;
  if (facts(player->LocalPlayerInfo().Details.CustomProfile.Favorites) != facts(*_sentFavorites)) {
    player->ShowFavorites(*_sentFavorites);
  }
}

void PlayerProfileCustomizationService::Unload() {
  _playerThemes.reset();
  _activeThemes.reset();
  _titles.reset();
  _sentFavorites.reset();
  DatabaseService::Unload();
}
