/*
 * Describes and registers the title, theme and favorites of a profile and the record that joins
 * them; the field names keep the header's mixed spelling, as in title_id.
 */
#include "protocol/players/PlayerCustomProfile.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(PlayerTitleRecord, (), (title_id, title))
BOOST_DESCRIBE_STRUCT(PlayerThemeRecord, (), (ID, Name, AssetKey, ColorHex))
BOOST_DESCRIBE_STRUCT(CustomProfileFavorites, (), (Pro, Friend, Power, Skin))
BOOST_DESCRIBE_STRUCT(PlayerCustomProfile, (), (Title, Theme, Favorites))
REGISTER_RECORD(PlayerTitleRecord);
REGISTER_RECORD(PlayerThemeRecord);
REGISTER_RECORD(CustomProfileFavorites);
REGISTER_RECORD(PlayerCustomProfile);
