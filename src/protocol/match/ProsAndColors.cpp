/*
 * Describes the pros' records and the portrait flag; who gets home colours is worked out from both
 * ids.
 */
#include "protocol/match/ProsAndColors.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(SetPlayerProfessionalsAndColor, (ICommand),
                      (playerPro, opponentPro, UseAnimatedPortraits))
REGISTER_RECORD(SetPlayerProfessionalsAndColor);
