#include "data/player/PlayerProfileCustomizationService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "data/player/PlayerInfoService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "net/NetworkedConnection.h"
#include "net/RPCService.h"

REGISTER_ENUM(FavoriteType, Pro, Skin, Friend, Power);
BOOST_DESCRIBE_STRUCT(GetActiveThemesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetActiveThemesResponse, (IImmediateCommand), (Themes))
BOOST_DESCRIBE_STRUCT(GetPlayerThemesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetPlayerThemesResponse, (IImmediateCommand), (Themes))
BOOST_DESCRIBE_STRUCT(GetPlayerTitlesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetPlayerTitlesResponse, (IImmediateCommand), (Titles))
BOOST_DESCRIBE_STRUCT(SetPlayerThemeRequest, (ICommand), (ThemeID))
BOOST_DESCRIBE_STRUCT(SetPlayerThemeResponse, (IImmediateCommand), (Theme))
BOOST_DESCRIBE_STRUCT(SetPlayerTitleRequest, (ICommand), (TitleID))
BOOST_DESCRIBE_STRUCT(SetPlayerTitleResponse, (IImmediateCommand), (Title))
BOOST_DESCRIBE_STRUCT(SetPlayerFavoritesRequest, (IImmediateCommand), (Favorites))
BOOST_DESCRIBE_STRUCT(SetPlayerFavoritesResponse, (ICommand), (Result))
REGISTER_RECORD(GetActiveThemesRequest);
REGISTER_RECORD(GetActiveThemesResponse);
REGISTER_RECORD(GetPlayerThemesRequest);
REGISTER_RECORD(GetPlayerThemesResponse);
REGISTER_RECORD(GetPlayerTitlesRequest);
REGISTER_RECORD(GetPlayerTitlesResponse);
REGISTER_RECORD(SetPlayerThemeRequest);
REGISTER_RECORD(SetPlayerThemeResponse);
REGISTER_RECORD(SetPlayerTitleRequest);
REGISTER_RECORD(SetPlayerTitleResponse);
REGISTER_RECORD(SetPlayerFavoritesRequest);
REGISTER_RECORD(SetPlayerFavoritesResponse);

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

void PlayerProfileCustomizationService::SetTheme(uint32_t themeId) {
  GetService<NetworkedConnection>()->SendCommand(SetPlayerThemeRequest{.ThemeID = themeId});
}
void PlayerProfileCustomizationService::SetTitle(uint32_t titleId) {
  GetService<NetworkedConnection>()->SendCommand(SetPlayerTitleRequest{.TitleID = titleId});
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
  // The profile may not show the last choice yet, which would be undone.
  CustomProfileFavorites favorites =
      _sentFavorites.value_or(player->LocalPlayerInfo().Details.CustomProfile.Favorites);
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
  _sentFavorites = favorites;
  _awaitsFavorites = true;
  const auto forget = [this] {
    _sentFavorites.reset();
    _awaitsFavorites = false;
  };
  GetService<RPCService>()->Request<SetPlayerFavoritesRequest, SetPlayerFavoritesResponse>(
      {.Favorites = favorites},
      [this](const SetPlayerFavoritesResponse&) {
        _awaitsFavorites = false;
        GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
      },
      this, {}, forget, forget);
}

void PlayerProfileCustomizationService::OnProfile(const LocalPlayerInfoUpdated&) {
  // One that was asked for before the last choice doesn't show it.
  if (!_awaitsFavorites) _sentFavorites.reset();
}

void PlayerProfileCustomizationService::Unload() {
  _playerThemes.reset();
  _activeThemes.reset();
  _titles.reset();
  _sentFavorites.reset();
  _awaitsFavorites = false;
  DatabaseService::Unload();
}
