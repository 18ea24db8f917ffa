/*
 * Describes the messages that move a match through its rounds, phases and turns. The timer derives
 * from IImmediateCommand, the others from ICommand.
 */
#include "protocol/match/Turns.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(SetRoundNumCommand, (ICommand), (value))
BOOST_DESCRIBE_STRUCT(SetPlayerTurnCommand, (ICommand), (CurrentPlayerId, TurnIndex))
BOOST_DESCRIBE_STRUCT(SetMatchPhaseCommand, (ICommand),
                      (Phase, Index, CurrentPlayerId, OpponentPassed))
BOOST_DESCRIBE_STRUCT(SetPlayerTurnTimerCommand, (IImmediateCommand),
                      (TimeGrace, TimeBank, TimeMaxBank, IsPaused))
BOOST_DESCRIBE_STRUCT(SetPlayerHasPassedTheirTurnCommand, (ICommand), (player_id, value))
BOOST_DESCRIBE_STRUCT(SetPlayerIsExpectedToAutoPassTheirTurnCommand, (ICommand),
                      (PlayerId, ExpectedToAutoPass))
REGISTER_RECORD(SetRoundNumCommand);
REGISTER_RECORD(SetPlayerTurnCommand);
REGISTER_RECORD(SetMatchPhaseCommand);
REGISTER_RECORD(SetPlayerTurnTimerCommand);
REGISTER_RECORD(SetPlayerHasPassedTheirTurnCommand);
// PlayerId in this description is the member, not the enum of the same name.
// SetPlayerHasPassedTheirTurnCommand spells it player_id, and each description keeps the spelling
// of its own struct.
REGISTER_RECORD(SetPlayerIsExpectedToAutoPassTheirTurnCommand);
