#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "core/UpperServices.h"
#include "data/DatabaseService.h"
#include "protocol/collection/DeckCommands.h"

/// The player's decks, the ready-made ones, and which of them is selected. All that is done with
/// decks passes here; the server decides, and the list changes when it has answered:
///
///     DeckModel deck = decks->SelectedDeck();
///     deck.Name = "Cats Only";
///     decks->UpdateDeck(deck, false);  // then `DeckUpdated`
///
/// A deck that isn't there is the default record, with id 0.
class DeckDatabaseService : public DatabaseService, public IDeckValidation {
 public:
  static constexpr int32_t MaxCardsPerDeck = 12;

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetPlayerDecksRequest{}}; }
  bool IsLoaded() const override { return _decks && _selected.Id != 0; }
  void Unload() override;

  /// The newest first.
  const std::vector<DeckModel>& Decks() const;
  const SelectedDeckInfo& CachedSelectedDeckInfo() const { return _selected; }
  DeckModel SelectedDeck() const { return GetDeck(_selected.Type, _selected.Id); }
  DeckModel GetDeck(DeckType type, int64_t id) const;
  /// To be asked before each match. False: the player has been told what is wrong with the selected
  /// deck; `DeckValidationFailed` follows if he wants to mend it.
  bool PreMatchDeckValidation() override;

  void GetPlayerDecks() { Request(); }
  void CreateDeck();
  void DuplicateDeck(const DeckModel& deck);
  void UpdateDeck(const DeckModel& deck, bool skipSelection);
  /// To what its metadata say.
  void SetFavoriteDeck(const DeckModel& deck);
  void SetSelectedDeck(const DeckModel& deck);
  /// The answer is `DeckValidated`.
  void ValidateDeck(const DeckModel& deck);
  void DeleteDeck(uint32_t deckId);

  /// "Deck" is copied as "Deck Copy", that one as "Deck CopyA", then "Deck CopyB".
  static std::string NameOfCopy(const std::string& name);

 private:
  void OnDecks(const GetPlayerDecksResponse& response);
  void OnSelected(const SetSelectedDeckResponse& response);
  void OnCreated(const CreateDeckResponse& response);
  void OnDuplicated(const DuplicateDeckResponse& response);
  void OnUpdated(const UpdateDeckResponse& response);
  void OnDeleted(const DeleteDeckResponse& response);
  void OnValidity(const GetDeckValidityResponse& response);
  void OnFavorite(const SetFavoriteDeckResponse& response);

  template <class Answer, class Question>
  void Ask(Question question);
  void Add(const DeckModel& deck);
  /// False: there is none like it.
  bool Replace(const DeckModel& deck);
  void Select(const DeckModel& deck);

  std::optional<std::vector<DeckModel>> _decks;  // none until the server has told
  SelectedDeckInfo _selected;
};
