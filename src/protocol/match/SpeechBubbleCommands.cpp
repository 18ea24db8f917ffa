/*
 * Describes spoken lines and the bubble that holds them. OnAppear and Speaker are left out: a
 * function and a pointer mean something only in the process that made them, while the name in
 * onAppearDispatchCommand is plain text.
 */
#include "protocol/match/SpeechBubbleCommands.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(SpeechLine, (),
                      (Text, AudioKey, AwaitInput, yAnchorPosition, onAppearDispatchCommand))
BOOST_DESCRIBE_STRUCT(SpeechBubbleCommand, (ICommand),
                      (CharacterName, Lines, AutoHide, ScalePop, DarkenOpacity, Localize))
BOOST_DESCRIBE_STRUCT(SpeechBubbleLineCommand, (IImmediateCommand), (Name))
REGISTER_RECORD(SpeechLine);
REGISTER_RECORD(SpeechBubbleCommand);
REGISTER_RECORD(SpeechBubbleLineCommand);
