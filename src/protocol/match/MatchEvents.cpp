/*
 * Describes and registers the events that the views of a match exchange. For `NotificationCommand`
 * and `CardSlotEnergized` the description covers only part of the struct, so a copy rebuilt from
 * it alone would lack its reference into the scene.
 */
#include "protocol/match/MatchEvents.h"

#include "engine/reflect/Register.h"

// What points into the scene can't travel, and is not described.
REGISTER_ENUM(CardSlotEnergized::EnergizingTarget, Ally, Enemy, Friends, Any, EmptySlot);
BOOST_DESCRIBE_STRUCT(BackgroundLoaded, (ICommand), ())
BOOST_DESCRIBE_STRUCT(NotificationCommand, (ICommand), (message))
BOOST_DESCRIBE_STRUCT(CardSlotEnergized, (IImmediateCommand), (energizingTarget))
BOOST_DESCRIBE_STRUCT(ScoreUIUpdated, (ICommand), (delta, player_id, updated_score))
BOOST_DESCRIBE_STRUCT(SetEmotePanelVisible, (ICommand), (isVisible))
REGISTER_RECORD(BackgroundLoaded);
REGISTER_RECORD(NotificationCommand);
REGISTER_RECORD(CardSlotEnergized);
REGISTER_RECORD(ScoreUIUpdated);
REGISTER_RECORD(SetEmotePanelVisible);
