/*
 * Registers the commands that switch the board's percentages and row labels; all but the last
 * carry no data.
 */
#include "protocol/board/BoardLabels.h"

#include "engine/reflect/Register.h"

// With no members the name says it all, yet CreateCommand still expects a command_data object,
// even an empty one, and logs an error without it.
BOOST_DESCRIBE_STRUCT(ShowPercentageOverlayCommand, (ICommand), ())
BOOST_DESCRIBE_STRUCT(HidePercentageOverlayCommand, (ICommand), ())
BOOST_DESCRIBE_STRUCT(ShowRowLabelsCommand, (ICommand), ())
BOOST_DESCRIBE_STRUCT(HideRowLabelsCommand, (ICommand), ())
BOOST_DESCRIBE_STRUCT(ShowPercentageOnCardDragged, (ICommand), ())
BOOST_DESCRIBE_STRUCT(HidePercentageOnCardDragged, (ICommand), ())
BOOST_DESCRIBE_STRUCT(SetShowBoardPercentCommand, (ICommand), (Value))
REGISTER_RECORD(ShowPercentageOverlayCommand);
REGISTER_RECORD(HidePercentageOverlayCommand);
REGISTER_RECORD(ShowRowLabelsCommand);
REGISTER_RECORD(HideRowLabelsCommand);
REGISTER_RECORD(ShowPercentageOnCardDragged);
REGISTER_RECORD(HidePercentageOnCardDragged);
REGISTER_RECORD(SetShowBoardPercentCommand);
