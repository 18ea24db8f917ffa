/*
 * Describes and registers the lists that a match can be chosen from, the offer and selection of
 * decks, and a notice about the waiting time. The options response reuses the record types of the
 * single offers, so a change to one of those, such as `MapDatabase`, changes this response too.
 */
#include "protocol/lobby/MatchOptions.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(BotPersonaRecord, (), (BotPersonaId, Name, Description))
BOOST_DESCRIBE_STRUCT(BotPersonaDatabase, (), (BotPersonas))
BOOST_DESCRIBE_STRUCT(MatchGetOptionsRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(MatchGetOptionsResponse, (ICommand),
                      (all_game_modes, AllTBDecks, scenarioMetadata, mapDb, BotPersonaDatabase))
BOOST_DESCRIBE_STRUCT(FindingMatchInfoCommand, (ICommand), (AverageWaitTime, GameMode, ModeColor))
BOOST_DESCRIBE_STRUCT(DeckCategoryDbRecord, (), (id, name, description))
BOOST_DESCRIBE_STRUCT(DeckDatabase, (), (decks, categories))
BOOST_DESCRIBE_STRUCT(OfferDecksCommand, (ICommand), (Database))
BOOST_DESCRIBE_STRUCT(DecksSelectedCommand, (ICommand), (decks_selected))
REGISTER_RECORD(BotPersonaRecord);
REGISTER_RECORD(BotPersonaDatabase);
// Request and response both carry `IgnoredByCommandSession`; the other commands here have no
// flags.
REGISTER_RECORD(MatchGetOptionsRequest, IgnoredByCommandSession);
REGISTER_RECORD(MatchGetOptionsResponse, IgnoredByCommandSession);
REGISTER_RECORD(FindingMatchInfoCommand);
REGISTER_RECORD(DeckCategoryDbRecord);
REGISTER_RECORD(DeckDatabase);
REGISTER_RECORD(OfferDecksCommand);
REGISTER_RECORD(DecksSelectedCommand);
