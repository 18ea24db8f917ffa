#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "net/presence/InvitingPlayer.h"
#include "protocol/collection/DeckCommands.h"

struct SessionStartResponse;

/// The player's decks, the ready-made ones, and which of them is selected. All that is done with
/// decks passes through here. A deck counts at once as the player has made it, and so does his
/// choice of one; without a connection both wait for the next, even that of the game's next start.
/// The server decides whether a deck can be played, and all else. When it refuses or is silent, a
/// pop-up says so, and the decks are read again; whoever edits the deck still finds the player's
/// work:
///
///     DeckModel deck = decks->EditedDeck(decks->CachedSelectedDeckInfo());
///     deck.Name = "Cats Only";
///     decks->UpdateDeck(deck, false);  // `changed`, and after the answer `DeckUpdated`
///
/// A deck that isn't there is the default record, with id 0.
class DeckDatabaseService : public DatabaseService, public IDeckValidation {
 public:
  static constexpr int32_t MaxCardsPerDeck = DeckModel::MaxCards;

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetPlayerDecksRequest{}}; }
  /// One of them is selected.
  bool IsLoaded() const override { return HaveCome() && _selected.Id != 0; }
  bool HaveCome() const { return _told.Decks.has_value(); }
  void Unload() override;

  /// The newest first.
  const std::vector<DeckModel>& Decks() const { return _decks; }
  const SelectedDeckInfo& CachedSelectedDeckInfo() const { return _selected; }
  DeckModel SelectedDeck() const { return GetDeck(_selected.Type, _selected.Id); }
  DeckModel GetDeck(DeckType type, int64_t id) const;
  /// As the player has made it, even when that couldn't be saved. What changes a deck begins here.
  DeckModel EditedDeck(const SelectedDeckInfo& which) const;
  /// To be asked before each match. False: the player has been told what is wrong with the selected
  /// deck; `DeckValidationFailed` follows if he wants to mend it.
  bool PreMatchDeckValidation() override;
  /// Calls `play` as soon as what the player has just done with his decks has its answer, unless he
  /// closes the asker's screen or goes elsewhere meanwhile. `PlayWhenReady` also shows that it
  /// waits.
  TaskHandle WhenSaved(Component& asker, std::function<void()> play);
  /// A PLAY waits for the server's verdict.
  bool IsAboutToPlay() const { return _play.Running(); }

  void GetPlayerDecks() { Request(); }
  Asked<CreateDeckResponse> CreateDeck();
  Asked<DuplicateDeckResponse> DuplicateDeck(const DeckModel& deck);
  /// Without a title for its `failure` the player hears nothing of that.
  Asked<UpdateDeckResponse> UpdateDeck(const DeckModel& deck, bool skipSelection,
                                       const char* failure = "Cannot Save Deck");
  /// Tries again what couldn't be saved.
  void SaveWhatIsLeft();
  /// Sets the star as the deck's metadata say.
  Asked<SetFavoriteDeckResponse> SetFavoriteDeck(const DeckModel& deck);
  Asked<SetSelectedDeckResponse> SetSelectedDeck(const DeckModel& deck, const char* failure = "");
  /// The answer is `DeckValidated`.
  Asked<GetDeckValidityResponse> ValidateDeck(const DeckModel& deck);
  Asked<DeleteDeckResponse> DeleteDeck(uint32_t deckId);

  /// As the player reads it: what the game has named is in his language; what he wrote stays.
  std::string ShownName(const DeckModel& deck) const;
  /// It has the server's name until the player gives it one.
  static bool IsUnnamed(const DeckModel& deck);
  /// "Deck" is copied as "Deck Copy", that one as "Deck CopyA", then "Deck CopyB".
  static std::string NameOfCopy(const std::string& name);

 private:
  void OnSession(const SessionStartResponse& response);
  void OnDecks(const GetPlayerDecksResponse& response);
  void OnSelected(const SetSelectedDeckResponse& response);
  void OnCreated(const CreateDeckResponse& response);
  void OnDuplicated(const DuplicateDeckResponse& response);
  void OnUpdated(const UpdateDeckResponse& response);
  void OnDeleted(const DeleteDeckResponse& response);
  void OnValidity(const GetDeckValidityResponse& response);
  void OnFavorite(const SetFavoriteDeckResponse& response);
  /// An unfinished deck may have lacked what the player has now.
  void JudgeAgain();
  void JudgeWithNewCard();

  /// Asks for a change to the list, and tells the player under this title when nothing comes of it.
  template <Command Answer>
  Asked<Answer> Change(const AnyCommand& request, const char* title,
                       AskOptions<Answer> options = {});
  void Add(const DeckModel& deck);
  void ShowWishes() override { Show(); }
  /// The same, and then announces it.
  template <class... Events>
  void Show(const Events&... news);
  /// The phone may end the app before there is a connection.
  void KeepWhatIsLeft();
  /// In the player's language.
  std::string WhyInvalid(const DeckModel& deck) const;
  /// Changes with each that is made or thrown away.
  std::function<int64_t()> CountDecks() const {
    return [this] { return int64_t(_told.Decks ? _told.Decks->size() : 0); };
  }
  /// Cards and pros that decks can be made of.
  size_t CountOwned() const;
  Task PlayWhenSaved(Ref<Component> asker, std::function<void()> play);

  GetPlayerDecksResponse _told;  // the server's last word
  std::vector<DeckModel> _decks;
  SelectedDeckInfo _selected;
  std::vector<DeckModel> _unsaved;  // as the player wanted them when the server failed him
  bool _comparesAnew = false;       // what is unsaved with what he may have done on another phone
  bool _selectionFailed = false;    // until that is shown
  size_t _ownedWhenJudged = 0;
  TaskHandle _play;
};
