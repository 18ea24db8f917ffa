/*
 * Makes the bases and members of the profile messages known to Boost.Describe and registers each
 * message as a record. The macros hold no values of their own; they point at the fields that the
 * header declares. A field that is added there but not here still compiles, yet code that walks
 * the description won't see it.
 */
#include "protocol/players/ProfileCommands.h"

#include "engine/reflect/Register.h"

// The last list names members, not types: `PlayerInfoAndStats` here is the response's field, which
// bears the name of its type.
BOOST_DESCRIBE_STRUCT(GetPlayerStatsRequest, (ICommand), (PlayerId, IncludeStatus))
BOOST_DESCRIBE_STRUCT(GetPlayerStatsResponse, (IImmediateCommand), (PlayerInfoAndStats))
REGISTER_RECORD(GetPlayerStatsRequest);
REGISTER_RECORD(GetPlayerStatsResponse);

// An empty list still describes the type, as one with a base and no fields of its own.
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
