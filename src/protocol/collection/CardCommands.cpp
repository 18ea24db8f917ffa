/*
 * Describes and registers the messages about the card catalogue, the player's own cards,
 * activation and levelling. Requests derive from ICommand and responses from IImmediateCommand,
 * and the base named here has to be the one in the header. The records they carry, such as
 * CardDbRecord and CardLevelData, are described in their own source files.
 */
#include "protocol/collection/CardCommands.h"

#include "engine/reflect/Register.h"

// Both filters pair a display name with a list of enum values, so one name can cover several
// abilities or triggers.
BOOST_DESCRIBE_STRUCT(CardKeywordFilter, (), (Name, Keywords))
BOOST_DESCRIBE_STRUCT(CardTriggerFilter, (), (Name, Triggers))
BOOST_DESCRIBE_STRUCT(GetClientCardsRequest, (ICommand),
                      (IncludeInactiveCards, IncludeNonDiscoveredCards))
BOOST_DESCRIBE_STRUCT(GetClientCardsResponse, (IImmediateCommand),
                      (Cards, CardLevels, CardClassLevels, PlayerCards, Quotas, Keywords, Triggers,
                       Error))
BOOST_DESCRIBE_STRUCT(PlayerCardListRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(PlayerCardListResponse, (IImmediateCommand),
                      (Discovered, Purchased, PurchasedDateTimes))
BOOST_DESCRIBE_STRUCT(ActivateCardRequest, (ICommand), (CardTemplateId, CurrencyType))
BOOST_DESCRIBE_STRUCT(ActivateCardResponse, (IImmediateCommand), (PlayerCardData, Error))
BOOST_DESCRIBE_STRUCT(IncrementCardLevelRequest, (ICommand), (CardTemplateId))
BOOST_DESCRIBE_STRUCT(IncrementCardLevelResponse, (IImmediateCommand),
                      (Result, PlayerCardData, RewardClaims))
REGISTER_RECORD(CardKeywordFilter);
REGISTER_RECORD(CardTriggerFilter);
REGISTER_RECORD(GetClientCardsRequest);
REGISTER_RECORD(GetClientCardsResponse);
REGISTER_RECORD(PlayerCardListRequest);
REGISTER_RECORD(PlayerCardListResponse);
REGISTER_RECORD(ActivateCardRequest);
REGISTER_RECORD(ActivateCardResponse);
REGISTER_RECORD(IncrementCardLevelRequest);
REGISTER_RECORD(IncrementCardLevelResponse);

// Has no request beside it and carries just the Result, without the card data and reward claims of
// IncrementCardLevelResponse.
BOOST_DESCRIBE_STRUCT(IncrementCardLevelWithCreditsResponse, (IImmediateCommand), (Result))
REGISTER_RECORD(IncrementCardLevelWithCreditsResponse);
