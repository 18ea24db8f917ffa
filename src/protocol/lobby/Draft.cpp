/*
 * Describes and registers the commands that drive the draft screens. The standard draft has
 * separate commands to show, wait and hide, while the team builder draft has two commands with a
 * flag each. The timer command names neither draft.
 */
#include "protocol/lobby/Draft.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(ShowStandardDraftCommand, (ICommand), (PicksRemaining))
BOOST_DESCRIBE_STRUCT(SetStandardDraftWaitingCommand, (ICommand), ())
BOOST_DESCRIBE_STRUCT(HideStandardDraftCommand, (ICommand), ())
BOOST_DESCRIBE_STRUCT(SetTeamBuilderDraftShownCommand, (ICommand), (Visible))
BOOST_DESCRIBE_STRUCT(SetTeamBuilderDraftWaitingCommand, (ICommand), (Waiting))
BOOST_DESCRIBE_STRUCT(SetDraftTimerCommand, (ICommand), (TimerDuration))
REGISTER_RECORD(ShowStandardDraftCommand);
REGISTER_RECORD(SetStandardDraftWaitingCommand);
REGISTER_RECORD(HideStandardDraftCommand);
REGISTER_RECORD(SetTeamBuilderDraftShownCommand);
REGISTER_RECORD(SetTeamBuilderDraftWaitingCommand);
REGISTER_RECORD(SetDraftTimerCommand);
