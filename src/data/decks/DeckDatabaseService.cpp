#include "data/decks/DeckDatabaseService.h"

#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "data/decks/DeckEvents.h"
#include "engine/Log.h"
#include "net/RPCService.h"

REGISTER_DATABASE_SERVICE(DeckDatabaseService);

namespace {
constexpr auto kWarning = PopupData::ColorSchemeOptions::Warning;

void SortNewestFirst(std::vector<DeckModel>& decks) {
  std::ranges::stable_sort(
      decks, [](const DeckModel& a, const DeckModel& b) { return a.CompareTo(b) < 0; });
}

/// Copies are counted from A to Z, a to z, 0 to 9, and then from A again.
char After(char last) {
  switch (last) {
    case 'Z':
      return 'a';
    case 'z':
      return '0';
    default: {
      const char next = char(last + 1);
      const bool counts = (next >= '0' && next <= '9') || (next >= 'A' && next <= 'Z') ||
                          (next >= 'a' && next <= 'z');
      return counts ? next : 'A';
    }
  }
}
}  // namespace

void DeckDatabaseService::Initialize() {
  Listen(&DeckDatabaseService::OnDecks);
  Listen(&DeckDatabaseService::OnSelected);
  Listen(&DeckDatabaseService::OnCreated);
  Listen(&DeckDatabaseService::OnDuplicated);
  Listen(&DeckDatabaseService::OnUpdated);
  Listen(&DeckDatabaseService::OnDeleted);
  Listen(&DeckDatabaseService::OnValidity);
  Listen(&DeckDatabaseService::OnFavorite);
}

void DeckDatabaseService::Unload() {
  _decks.reset();
  _selected = {};
  DatabaseService::Unload();
}

const std::vector<DeckModel>& DeckDatabaseService::Decks() const {
  static const std::vector<DeckModel> none;
  return _decks ? *_decks : none;
}

DeckModel DeckDatabaseService::GetDeck(DeckType type, int64_t id) const {
  const auto found = std::ranges::find_if(
      Decks(), [&](const DeckModel& deck) { return deck.DeckType == type && deck.Id == id; });
  return found != Decks().end() ? *found : DeckModel();
}

bool DeckDatabaseService::PreMatchDeckValidation() {
  const DeckModel deck = SelectedDeck();
  if (deck.IsValid) return true;
  const std::string why =
      deck.InvalidReason.empty()
          ? "Your deck is invalid! Edit it in the deck builder and try again to proceed."
          : deck.InvalidReason;
  const auto edit = [me = Ref<DeckDatabaseService>(*this)](PopUp&) {
    if (me) me->DispatchEvent(DeckValidationFailed{});
  };
  ShowPopup(*this, "Invalid Deck",
            {.BodyText = why,
             .ButtonTexts = {"Edit Deck"},
             .CloseButton = true,
             .ButtonActions = {edit}});
  return false;
}

template <class Answer, class Question>
void DeckDatabaseService::Ask(Question question) {
  // The listeners take the answers.
  GetService<RPCService>()->Request<Question, Answer>(
      std::move(question), [](const Answer&) {}, this);
}

void DeckDatabaseService::CreateDeck() {
  GetService<RPCService>()->RequestOnce<CreateDeckResponse>(CreateDeckRequest{}, this);
}
void DeckDatabaseService::DuplicateDeck(const DeckModel& deck) {
  GetService<RPCService>()->RequestOnce<DuplicateDeckResponse>(
      DuplicateDeckRequest{
          .DeckId = deck.Id, .DeckType = deck.DeckType, .NewDeckName = NameOfCopy(deck.Name)},
      this);
}
void DeckDatabaseService::UpdateDeck(const DeckModel& deck, bool skipSelection) {
  Ask<UpdateDeckResponse>(UpdateDeckRequest{.Deck = deck, .SkipDeckSelection = skipSelection});
}
void DeckDatabaseService::SetFavoriteDeck(const DeckModel& deck) {
  Ask<SetFavoriteDeckResponse>(SetFavoriteDeckRequest{.Deck = deck});
}
void DeckDatabaseService::SetSelectedDeck(const DeckModel& deck) {
  Ask<SetSelectedDeckResponse>(
      SetSelectedDeckRequest{.DeckId = deck.Id, .DeckType = deck.DeckType});
}
void DeckDatabaseService::ValidateDeck(const DeckModel& deck) {
  Ask<GetDeckValidityResponse>(GetDeckValidityRequest{.Deck = deck});
}
void DeckDatabaseService::DeleteDeck(uint32_t deckId) {
  GetService<RPCService>()->RequestOnce<DeleteDeckResponse>(DeleteDeckRequest{.DeckId = deckId},
                                                            this);
}

std::string DeckDatabaseService::NameOfCopy(const std::string& name) {
  constexpr std::string_view kCopy = "Copy";
  if (name.ends_with(kCopy)) return name + "A";
  const size_t length = name.size();
  // A name that is hardly more than the word itself isn't a counted copy.
  if (length < kCopy.size() + 2 || !name.substr(0, length - 1).ends_with(kCopy)) {
    return name + " Copy";
  }
  return name.substr(0, length - 1) + After(name.back());
}

void DeckDatabaseService::Add(const DeckModel& deck) {
  if (deck.Id == 0) return;
  std::erase_if(*_decks, [&](const DeckModel& each) { return each.Equals(deck); });
  _decks->push_back(deck);
  SortNewestFirst(*_decks);
}

bool DeckDatabaseService::Replace(const DeckModel& deck) {
  const auto found =
      std::ranges::find_if(*_decks, [&](const DeckModel& each) { return each.Equals(deck); });
  if (found == _decks->end()) return false;
  *found = deck;
  DispatchEvent(DeckUpdated{deck});
  return true;
}

void DeckDatabaseService::Select(const DeckModel& deck) {
  _selected = {deck.Id, deck.DeckType};
  DispatchEvent(DeckSelected{});
}

void DeckDatabaseService::OnDecks(const GetPlayerDecksResponse& response) {
  if (!response.Decks) return;
  _decks = response.Decks;
  SortNewestFirst(*_decks);
  _selected = {response.SelectedDeck.Id, response.SelectedDeck.DeckType};
  ExecuteLoad();
  DispatchEvent(DecksUpdated{});
  DispatchEvent(DeckSelected{});
}

void DeckDatabaseService::OnCreated(const CreateDeckResponse& response) {
  if (!_decks) return;
  if (response.Deck.Id != 0) AnalyticsWrapper::PublishAnalyticsEvent(*this, "create_new_deck");
  Add(response.Deck);
  DispatchEvent(DeckCreated{response.Deck});
  if (response.Error.empty()) return;
  ShowPopup(*this, "Cannot Create Deck", {.BodyText = response.Error, .CloseButton = true});
}

void DeckDatabaseService::OnDuplicated(const DuplicateDeckResponse& response) {
  if (!_decks) return;
  DeckModel deck = response.Deck;
  if (deck.Id != 0) deck.IsValid = response.Valid;
  Add(deck);
  DispatchEvent(DeckCreated{deck});
  if (response.Error.empty()) return;
  ShowPopup(*this, "Cannot Duplicate Deck", {.BodyText = response.Error, .CloseButton = true});
}

void DeckDatabaseService::OnUpdated(const UpdateDeckResponse& response) {
  if (!_decks || !response.SuccessfullyUpdated) return;
  DeckModel deck = response.Deck;
  deck.IsValid = response.Valid;
  deck.InvalidReason = response.InvalidReason;
  Replace(deck);
  if (response.SelectedDeck.Id != 0 && !_selected.Equals(response.SelectedDeck)) {
    Select(response.SelectedDeck);
  }
}

void DeckDatabaseService::OnFavorite(const SetFavoriteDeckResponse& response) {
  if (!response.Error.empty()) LogError("{}", response.Error);
  if (_decks && response.Deck.Id != 0) Replace(response.Deck);
}

void DeckDatabaseService::OnSelected(const SetSelectedDeckResponse& response) {
  if (response.Completed && response.Deck.Id != 0) return Select(response.Deck);
  ShowPopup(*this, "",
            {.BodyText = "Deck Selection Failed", .CloseButton = true, .ColorScheme = kWarning});
}

void DeckDatabaseService::OnValidity(const GetDeckValidityResponse& response) {
  DeckModel deck = GetDeck(response.Deck.DeckType, response.Deck.Id);
  deck.IsValid = response.InvalidReason.empty();
  deck.InvalidReason = response.InvalidReason;
  DispatchEvent(DeckValidated{deck});
}

void DeckDatabaseService::OnDeleted(const DeleteDeckResponse& response) {
  if (!response.Error.empty()) {
    LogError("{}", response.Error);
    return ShowPopup(
        *this, "Deck Deletion Failed",
        {.BodyText = "Please try again.", .CloseButton = true, .ColorScheme = kWarning});
  }
  if (!_decks) return;
  const size_t removed = std::erase_if(*_decks, [&](const DeckModel& deck) {
    return deck.DeckType == DeckType::Default && deck.Id == response.DeckId;
  });
  if (removed != 1) {
    LogWarning("Expected to remove exactly one deck with id {}, instead remove count was {}",
               response.DeckId, removed);
  }
  DispatchEvent(DeckDeleted{});
}
