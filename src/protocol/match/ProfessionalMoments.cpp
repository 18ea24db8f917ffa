/*
 * Describes the two ways a pro appears, as a splash or as an emote. They repeat four fields
 * without a common base, so a change to a shared field has to be made in both.
 */
#include "protocol/match/ProfessionalMoments.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(ProfessionalSplashMomentCommand, (ICommand),
                      (resource_name, player_id, title, description, card_id))
REGISTER_ENUM(ProfessionalEmoteType, None, Neutral, Positive, Negative, Superpower, Win, Lose,
              Thinking, Tap_1);
BOOST_DESCRIBE_STRUCT(ProfessionalEmoteCommand, (ICommand),
                      (emote, player_id, title, description, card_id))
REGISTER_RECORD(ProfessionalSplashMomentCommand);
REGISTER_RECORD(ProfessionalEmoteCommand);
