/*
 * Describes and registers a tip, and the pair of commands whose response brings a list of tips.
 */
#include "protocol/lobby/GameTips.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(GameTip, (), (UserName, Text))
BOOST_DESCRIBE_STRUCT(GetGameTipsRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetGameTipsResponse, (IImmediateCommand), (Tips, ShowCount))
REGISTER_RECORD(GameTip);
REGISTER_RECORD(GetGameTipsRequest);
REGISTER_RECORD(GetGameTipsResponse);
