/*
 * Makes the deck messages between client and server known to reflection: Boost.Describe gets each
 * struct's base and fields, and each struct is then registered as a record. Some requests name a
 * deck by its id, others carry a whole DeckModel. Several replies report failure as text, in Error
 * or InvalidReason, next to the deck concerned.
 */
#include "protocol/collection/DeckCommands.h"

#include "engine/reflect/Register.h"

// The field lists are kept by hand. A misspelt field doesn't compile, but a field that is added to
// the struct and not listed here compiles and is missing from the description.
BOOST_DESCRIBE_STRUCT(GetDeckRequest, (ICommand), (PlayerId, DeckId, DeckType))
BOOST_DESCRIBE_STRUCT(GetDeckResponse, (IImmediateCommand), (Deck))
BOOST_DESCRIBE_STRUCT(GetPlayerDecksRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetPlayerDecksResponse, (IImmediateCommand), (Decks, SelectedDeck))
BOOST_DESCRIBE_STRUCT(CreateDeckRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(CreateDeckResponse, (IImmediateCommand), (Deck, Error))
BOOST_DESCRIBE_STRUCT(DuplicateDeckRequest, (ICommand), (DeckId, DeckType, NewDeckName))
BOOST_DESCRIBE_STRUCT(DuplicateDeckResponse, (IImmediateCommand), (Deck, Valid, Error))
BOOST_DESCRIBE_STRUCT(UpdateDeckRequest, (ICommand), (Deck, SkipDeckSelection))
BOOST_DESCRIBE_STRUCT(UpdateDeckResponse, (IImmediateCommand),
                      (Deck, Valid, InvalidReason, SuccessfullyUpdated, SelectedDeck))
BOOST_DESCRIBE_STRUCT(SetFavoriteDeckRequest, (ICommand), (Deck))
BOOST_DESCRIBE_STRUCT(SetFavoriteDeckResponse, (IImmediateCommand), (Deck, Error))
BOOST_DESCRIBE_STRUCT(SetSelectedDeckRequest, (ICommand), (DeckId, DeckType))
BOOST_DESCRIBE_STRUCT(SetSelectedDeckResponse, (ICommand), (Deck, Completed))
BOOST_DESCRIBE_STRUCT(GetDeckValidityRequest, (ICommand), (Deck))
BOOST_DESCRIBE_STRUCT(GetDeckValidityResponse, (IImmediateCommand), (InvalidReason, Deck))
BOOST_DESCRIBE_STRUCT(DeleteDeckRequest, (ICommand), (DeckId))
BOOST_DESCRIBE_STRUCT(DeleteDeckResponse, (IImmediateCommand), (Error, DeckId))
REGISTER_RECORD(GetDeckRequest);
REGISTER_RECORD(GetDeckResponse);
REGISTER_RECORD(GetPlayerDecksRequest);
REGISTER_RECORD(GetPlayerDecksResponse);
// The request has no fields, so the client learns the new deck's id from the Deck in the response.
REGISTER_RECORD(CreateDeckRequest);
REGISTER_RECORD(CreateDeckResponse);
REGISTER_RECORD(DuplicateDeckRequest);
REGISTER_RECORD(DuplicateDeckResponse);
REGISTER_RECORD(UpdateDeckRequest);
REGISTER_RECORD(UpdateDeckResponse);
REGISTER_RECORD(SetFavoriteDeckRequest);
REGISTER_RECORD(SetFavoriteDeckResponse);
REGISTER_RECORD(SetSelectedDeckRequest);
// The only response here with ICommand as its direct base instead of IImmediateCommand, because it
// has to wait for the board.
REGISTER_RECORD(SetSelectedDeckResponse);
// The only registration here that passes an extra argument.
REGISTER_RECORD(GetDeckValidityRequest, DoesNotTriggerConnectionWarning);
REGISTER_RECORD(GetDeckValidityResponse);
REGISTER_RECORD(DeleteDeckRequest);
REGISTER_RECORD(DeleteDeckResponse);
