/*
 * Describes the messages that read, complete and skip the tutorial to the reflection layer, along
 * with the step names.
 */
#include "protocol/tutorial/TutorialState.h"

#include "engine/reflect/Register.h"

// CompleteTutorialRequestV4 holds its step as text, one of these names and not a number, so
// renaming a value changes what the message has to say.
REGISTER_ENUM(TutorialSteps, Tutorial3, Dashboard2);
BOOST_DESCRIBE_STRUCT(GetPlayerTutorialStateRequestV4, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetPlayerTutorialStateResponseV4, (IImmediateCommand), (Result, Completed))
BOOST_DESCRIBE_STRUCT(CompleteTutorialRequestV4, (ICommand), (TutorialStep))
BOOST_DESCRIBE_STRUCT(CompleteTutorialResponseV4, (IImmediateCommand), (Result, Completed))
BOOST_DESCRIBE_STRUCT(SkipTutorialRequestV4, (ICommand), ())
BOOST_DESCRIBE_STRUCT(SkipTutorialResponseV4, (IImmediateCommand), (Result, Completed))
REGISTER_RECORD(GetPlayerTutorialStateRequestV4);
REGISTER_RECORD(GetPlayerTutorialStateResponseV4);
REGISTER_RECORD(CompleteTutorialRequestV4);
REGISTER_RECORD(CompleteTutorialResponseV4);
REGISTER_RECORD(SkipTutorialRequestV4);
REGISTER_RECORD(SkipTutorialResponseV4);
