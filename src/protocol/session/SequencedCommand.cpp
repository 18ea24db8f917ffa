/*
 * Registers the wrapper that carries another command in `command_header`, with optional timing
 * beside it.
 */
#include "protocol/session/SequencedCommand.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(CommandSequenceData, (), (delay, duration))
BOOST_DESCRIBE_STRUCT(SequencedCommand, (ICommand), (command_sequence_data, command_header))
REGISTER_RECORD(CommandSequenceData);
REGISTER_RECORD(SequencedCommand);
