/*
 * Describes and registers the offer of professionals, the player's selection and the final
 * line-up. The selection is a plain number, while the offer and the line-up carry full records.
 */
#include "protocol/lobby/ProfessionalOffer.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(OfferProfessionalsCommand, (ICommand), (professionals))
BOOST_DESCRIBE_STRUCT(SelectProfessionalCommand, (ICommand), (selected_professional))
BOOST_DESCRIBE_STRUCT(ShowSelectedProfessionalsCommand, (ICommand),
                      (selected_professionals, PlayerStats, UseAnimatedPortraits))
REGISTER_RECORD(OfferProfessionalsCommand);
REGISTER_RECORD(SelectProfessionalCommand, QueuedForInGameReconnect);
REGISTER_RECORD(ShowSelectedProfessionalsCommand);
