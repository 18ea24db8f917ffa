/*
 * Describes and registers the messages with which scenarios are listed, loaded, saved and deleted.
 * The metadata list gives an overview, GetScenarioDataRequest fetches one scenario by id, and the
 * options supply the pros, decks, deck categories and maps to build it from. Saving sends the
 * whole ScenarioData and gets it back as stored, which is how a new scenario, sent with id 0, can
 * learn its real id.
 */
#include "protocol/devtools/Scenarios.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(ScenarioPlayerData, (), (ProfessionalID, DeckID, DeckCategoryID))
BOOST_DESCRIBE_STRUCT(ScenarioData, (),
                      (Id, Active, Name, Description, MapId, MirrorMatch, PlayerData))
BOOST_DESCRIBE_STRUCT(ScenarioOption, (), (Id, Name))
BOOST_DESCRIBE_STRUCT(GetAllScenarioMetadataRequest, (ICommand), (IncludeInactive))
BOOST_DESCRIBE_STRUCT(GetAllScenarioMetadataResponse, (IImmediateCommand), (AllMetadata))
BOOST_DESCRIBE_STRUCT(GetScenarioOptionsRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetScenarioOptionsResponse, (IImmediateCommand),
                      (Professionals, Decks, DeckCategories, Maps))
BOOST_DESCRIBE_STRUCT(GetScenarioDataRequest, (ICommand), (ScenarioID))
BOOST_DESCRIBE_STRUCT(GetScenarioDataResponse, (IImmediateCommand), (ScenarioData))
BOOST_DESCRIBE_STRUCT(SaveScenarioDataRequest, (ICommand), (ScenarioData))
BOOST_DESCRIBE_STRUCT(SaveScenarioDataResponse, (IImmediateCommand), (Error, ScenarioData))
BOOST_DESCRIBE_STRUCT(DeleteScenarioRequest, (ICommand), (ScenarioID))
BOOST_DESCRIBE_STRUCT(DeleteScenarioResponse, (IImmediateCommand), (Error))
REGISTER_RECORD(ScenarioPlayerData);
REGISTER_RECORD(ScenarioData);
// Covers all four kinds of option, since ScenarioOptionProfessional and the others are aliases of
// this one type.
REGISTER_RECORD(ScenarioOption);
REGISTER_RECORD(GetAllScenarioMetadataRequest);
REGISTER_RECORD(GetAllScenarioMetadataResponse);
REGISTER_RECORD(GetScenarioOptionsRequest);
REGISTER_RECORD(GetScenarioOptionsResponse);
REGISTER_RECORD(GetScenarioDataRequest);
REGISTER_RECORD(GetScenarioDataResponse);
REGISTER_RECORD(SaveScenarioDataRequest);
REGISTER_RECORD(SaveScenarioDataResponse);
REGISTER_RECORD(DeleteScenarioRequest);
REGISTER_RECORD(DeleteScenarioResponse);
