/*
 * Describes and registers the card editor's messages. A card is fetched by id as lists of
 * self-describing fields, and an edited one goes back in lists of the same types; the answer holds
 * a CardDbRecord instead.
 */
#include "protocol/devtools/CardEditorCommands.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(GetCardMetaDataRequest, (ICommand), (CardId))
BOOST_DESCRIBE_STRUCT(GetCardMetaDataResponse, (ICommand),
                      (CardMetadata, AbilityMetadata, DefaultObjects, DefaultAbilities))
BOOST_DESCRIBE_STRUCT(AddOrUpdateCardRequest, (ICommand), (CardMetadata, AbilityMetadata))
BOOST_DESCRIBE_STRUCT(AddOrUpdateCardResponse, (ICommand), (Success, CardDbRecord, Err))
REGISTER_RECORD(GetCardMetaDataRequest);
REGISTER_RECORD(GetCardMetaDataResponse);
REGISTER_RECORD(AddOrUpdateCardRequest);
REGISTER_RECORD(AddOrUpdateCardResponse);
