#pragma once

#include <optional>

#include "protocol/Command.h"
#include "protocol/collection/DeckModel.h"

// What client and server say about decks.

/// One deck of any player.
struct GetDeckRequest : ICommand {
  uint32_t PlayerId = 0;
  uint32_t DeckId = 0;
  ::DeckType DeckType = ::DeckType::Default;
};
struct GetDeckResponse : IImmediateCommand {
  DeckModel Deck;
};

/// All decks of the player, and the ready-made ones.
struct GetPlayerDecksRequest : ICommand {};
struct GetPlayerDecksResponse : IImmediateCommand {
  std::optional<std::vector<DeckModel>> Decks;
  DeckModel SelectedDeck;
};

struct CreateDeckRequest : ICommand {};
struct CreateDeckResponse : IImmediateCommand {
  DeckModel Deck;
  std::string Error;
};

struct DuplicateDeckRequest : ICommand {
  uint32_t DeckId = 0;
  ::DeckType DeckType = ::DeckType::Default;
  std::string NewDeckName;
};
struct DuplicateDeckResponse : IImmediateCommand {
  DeckModel Deck;
  bool Valid = false;
  std::string Error;
};

struct UpdateDeckRequest : ICommand {
  DeckModel Deck;
  bool SkipDeckSelection = false;  ///< else the deck is selected, too
};
struct UpdateDeckResponse : IImmediateCommand {
  DeckModel Deck;
  bool Valid = false;
  std::string InvalidReason;
  bool SuccessfullyUpdated = false;
  DeckModel SelectedDeck;
};

struct SetFavoriteDeckRequest : ICommand {
  DeckModel Deck;
};
struct SetFavoriteDeckResponse : IImmediateCommand {
  DeckModel Deck;
  std::string Error;
};

struct SetSelectedDeckRequest : ICommand {
  uint32_t DeckId = 0;
  ::DeckType DeckType = ::DeckType::Default;
};
/// Waits until what is played on the board has been shown.
struct SetSelectedDeckResponse : ICommand {
  DeckModel Deck;
  bool Completed = false;
};

struct GetDeckValidityRequest : ICommand {
  DeckModel Deck;
};
struct GetDeckValidityResponse : IImmediateCommand {
  std::string InvalidReason;  ///< empty: it can be played
  DeckModel Deck;
};

struct DeleteDeckRequest : ICommand {
  uint32_t DeckId = 0;
};
struct DeleteDeckResponse : IImmediateCommand {
  std::string Error;
  uint32_t DeckId = 0;
};
