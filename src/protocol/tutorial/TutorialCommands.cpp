/*
 * Describes three client commands for the tutorial to the reflection layer; two carry one field,
 * and UserCompletedProgressionCommand carries none.
 */
#include "protocol/tutorial/TutorialCommands.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(UserCompletedProgressionCommand, (ICommand), ())
BOOST_DESCRIBE_STRUCT(ProgressTutorialRequest, (ICommand), (Reset))
BOOST_DESCRIBE_STRUCT(TriggerRoutineCommand, (ICommand), (RoutineName))
REGISTER_RECORD(UserCompletedProgressionCommand);
REGISTER_RECORD(ProgressTutorialRequest);
REGISTER_RECORD(TriggerRoutineCommand);
