/*
 * Describes and registers the commands that set a match's background, music and sounds and show
 * its board and deck area.
 */
#include "protocol/match/MatchScene.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(SetBackgroundCommandV2, (ICommand), (PrefabPath))
BOOST_DESCRIBE_STRUCT(RevealBoardCommand, (ICommand), ())
BOOST_DESCRIBE_STRUCT(SetShowDeckDisplayAreaCommand, (ICommand), (show))
BOOST_DESCRIBE_STRUCT(MusicTrackParameter, (), (name, value))
BOOST_DESCRIBE_STRUCT(SetCurrentMusicTrackCommand, (ICommand), (player_id, track_name, parameters))
BOOST_DESCRIBE_STRUCT(LoadAudioBankCommand, (ICommand), (bank_name))
REGISTER_RECORD(SetBackgroundCommandV2);
REGISTER_RECORD(RevealBoardCommand);
REGISTER_RECORD(SetShowDeckDisplayAreaCommand);
// Not a command itself: it travels as an element of `parameters` in `SetCurrentMusicTrackCommand`.
REGISTER_RECORD(MusicTrackParameter);
REGISTER_RECORD(SetCurrentMusicTrackCommand);
REGISTER_RECORD(LoadAudioBankCommand);
