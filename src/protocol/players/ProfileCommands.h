/*
 * Holds the messages with which a client reads player stats, themes and titles and sets a theme, a
 * title or favourites. They are plain data in pairs of request and response. To set a theme or
 * title an id is sent, and the whole record comes back.
 */
#pragma once

#include <optional>

#include "protocol/Command.h"
#include "protocol/CommandConverter.h"
#include "protocol/players/PlayerCustomProfile.h"
#include "protocol/players/PlayerInfoAndStats.h"

struct GetPlayerStatsRequest : ICommand {
  int32_t PlayerId = 0;  ///< 0: the one who asks
  bool IncludeStatus = false;
};
struct GetPlayerStatsResponse : IImmediateCommand {
  // The leading `::` is needed because the field is named like its type; without it the name would
  // change its meaning inside the struct.
  std::optional<::PlayerInfoAndStats> PlayerInfoAndStats;
};

struct GetActiveThemesRequest : ICommand {};
struct GetActiveThemesResponse : IImmediateCommand {
  std::vector<PlayerThemeRecord> Themes;
};

struct GetPlayerThemesRequest : ICommand {};
struct GetPlayerThemesResponse : IImmediateCommand {
  std::vector<PlayerThemeRecord> Themes;
};

struct GetPlayerTitlesRequest : ICommand {};
struct GetPlayerTitlesResponse : IImmediateCommand {
  std::vector<PlayerTitleRecord> Titles;
};

struct SetPlayerThemeRequest : ICommand {
  uint32_t ThemeID = 0;
};
struct SetPlayerThemeResponse : IImmediateCommand {
  PlayerThemeRecord Theme;
};

struct SetPlayerTitleRequest : ICommand {
  uint32_t TitleID = 0;
};
struct SetPlayerTitleResponse : IImmediateCommand {
  PlayerTitleRecord Title;
};

struct SetPlayerFavoritesRequest : IImmediateCommand {
  CustomProfileFavorites Favorites;
};
struct SetPlayerFavoritesResponse : ICommand {
  OperationResult Result;
};
