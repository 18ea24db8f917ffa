/*
 * Describes the screen signals that are commands. JourneyScreenToggled leaves out Context, a
 * reference into the client's scene, and NamedEvent isn't described here at all.
 */
#include "protocol/menu/ScreenEvents.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(SafeAreaUpdated, (ICommand), ())
BOOST_DESCRIBE_STRUCT(JourneyScreenToggled, (ICommand), (isVisible))
BOOST_DESCRIBE_STRUCT(GetFtueSlideshowContent, (ICommand), (Record))
BOOST_DESCRIBE_STRUCT(SetModalScreenVisible, (ICommand), (screenName, isVisible))
REGISTER_RECORD(SafeAreaUpdated);
REGISTER_RECORD(JourneyScreenToggled);
REGISTER_RECORD(GetFtueSlideshowContent);
REGISTER_RECORD(SetModalScreenVisible);
