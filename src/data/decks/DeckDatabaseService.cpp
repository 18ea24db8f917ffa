#include "data/decks/DeckDatabaseService.h"

#include "core/ListenToAny.h"
#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/decks/DeckEvents.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "engine/draw/text/TextLayout.h"

REGISTER_DATABASE_SERVICE(DeckDatabaseService);

namespace {
constexpr size_t kLettersOfName = 32;
constexpr auto kWarning = PopupData::ColorSchemeOptions::Warning;

/// Why there is no new deck, the server says in words for the player.
template <class Answer>
PopupData FailureOf(const Answer& answer) {
  if constexpr (std::is_same_v<Answer, CreateDeckResponse> ||
                std::is_same_v<Answer, DuplicateDeckResponse>) {
    if (!answer.Error.empty()) return {.BodyText = answer.Error, .CloseButton = true};
  }
  return {.BodyText = "Please try again.", .CloseButton = true, .ColorScheme = kWarning};
}

std::string SubjectOf(const DeckModel& deck) {
  return fmt::format("deck {} {}", int(deck.DeckType), deck.Id);
}

void SortNewestFirst(std::vector<DeckModel>& decks) {
  std::ranges::stable_sort(
      decks, [](const DeckModel& a, const DeckModel& b) { return a.CompareTo(b) < 0; });
}

/// A long name gives way to its ending: cut by the server, the copy would be called as the
/// original.
std::string Joined(std::string_view name, const std::string& ending) {
  size_t end = 0;
  for (size_t letters = ending.size(); letters < kLettersOfName && end < name.size(); ++letters) {
    end = NextCharacter(name, end);
  }
  while (end > 0 && name[end - 1] == ' ') --end;
  return std::string(name.substr(0, end)) + ending;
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
  ListenToAny<PlayerCardsUpated, ProsReceived>(*this, &DeckDatabaseService::JudgeAgain);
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

std::string DeckDatabaseService::WhyInvalid(const DeckModel& deck) const {
  for (const CardDbRecord* card : GetService<CardDatabaseService>()->GetRecords(deck.CardIds)) {
    if (!deck.InvalidReason.starts_with(card->name)) continue;
    // The words about it are a label.
    return Texts::Say("{0}" + deck.InvalidReason.substr(card->name.size()), {card->name});
  }
  return deck.InvalidReason;
}

bool DeckDatabaseService::PreMatchDeckValidation() {
  const DeckModel deck = SelectedDeck();
  if (deck.IsValid) return true;
  const std::string why =
      deck.InvalidReason.empty()
          ? "Your deck is invalid! Edit it in the deck builder and try again to proceed."
          : WhyInvalid(deck);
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

void DeckDatabaseService::WhenPlayable(Component& asker, std::function<void()> play) {
  // After a second tap only that one counts.
  _play.Stop();
  _play = Run(PlayWhenJudged(asker, std::move(play)));
}

Task DeckDatabaseService::PlayWhenJudged(Ref<Component> asker, std::function<void()> play) {
  co_await Until([this] { return !IsAsking(*this, typeid(UpdateDeckRequest)) && !IsSelecting(); });
  if (!asker) co_return;
  if (!_decks) {
    Request();
    co_return ShowFailure(*this, "Something Went Wrong", "Please try again.", "OK");
  }
  if (PreMatchDeckValidation()) play();
}

template <Command Answer>
Asked<Answer> DeckDatabaseService::Change(const AnyCommand& request, const char* title,
                                          AskOptions<Answer> options) {
  options.Failure = FailureNotice::None();
  options.OnFailure = [this, title](const Reply<Answer>& reply) {
    // The match would be played with another deck than he has made.
    _play.Stop();
    if (reply.How == Ending::NotSent) return;
    Request();
    ShowPopup(*this, title, FailureOf(reply.Answer));
  };
  return Ask<Answer>(*this, request, std::move(options));
}

Asked<CreateDeckResponse> DeckDatabaseService::CreateDeck() {
  return Change<CreateDeckResponse>(CreateDeckRequest{}, "Cannot Create Deck");
}
Asked<DuplicateDeckResponse> DeckDatabaseService::DuplicateDeck(const DeckModel& deck) {
  return Change<DuplicateDeckResponse>(
      DuplicateDeckRequest{
          .DeckId = deck.Id, .DeckType = deck.DeckType, .NewDeckName = NameOfCopy(deck.Name)},
      "Cannot Duplicate Deck");
}
Asked<UpdateDeckResponse> DeckDatabaseService::UpdateDeck(const DeckModel& deck,
                                                          bool skipSelection) {
  const auto asked = Change<UpdateDeckResponse>(
      UpdateDeckRequest{.Deck = deck, .SkipDeckSelection = skipSelection}, "Cannot Save Deck",
      {.Subject = SubjectOf(deck),
       .Joins = false,
       .IsMine = [id = deck.Id](const auto& answer) { return IsAbout(answer.Deck.Id, id); },
       .IsRefusal = [](const auto& answer) { return !answer.SuccessfullyUpdated; }});
  // Without a connection it has ended already, and nothing has happened.
  if (!asked.Ended()) Replace(deck);
  return asked;
}
Asked<SetFavoriteDeckResponse> DeckDatabaseService::SetFavoriteDeck(const DeckModel& deck) {
  const auto asked =
      Ask<SetFavoriteDeckResponse>(*this, SetFavoriteDeckRequest{.Deck = deck},
                                   {.Failure = FailureNotice::None(),
                                    .Subject = SubjectOf(deck),
                                    .Joins = false,
                                    .OnFailure = [this](const auto&) { Request(); }});
  if (!asked.Ended()) ShowFavorite(deck);
  return asked;
}
Asked<SetSelectedDeckResponse> DeckDatabaseService::SetSelectedDeck(const DeckModel& deck) {
  const auto tell = [this](const auto& reply) {
    _play.Stop();
    if (reply.How == Ending::NotSent) return;
    Request();
    ShowPopup(*this, "",
              {.BodyText = "Deck Selection Failed", .CloseButton = true, .ColorScheme = kWarning});
  };
  const auto asked = Ask<SetSelectedDeckResponse>(
      *this, SetSelectedDeckRequest{.DeckId = deck.Id, .DeckType = deck.DeckType},
      {.Failure = FailureNotice::None(),
       .Joins = false,
       .IsRefusal = [](const auto& answer) { return !answer.Completed || answer.Deck.Id == 0; },
       .OnFailure = tell});
  if (!asked.Ended()) Select(deck);
  return asked;
}
Asked<GetDeckValidityResponse> DeckDatabaseService::ValidateDeck(const DeckModel& deck) {
  return Ask<GetDeckValidityResponse>(*this, GetDeckValidityRequest{.Deck = deck},
                                      {.Failure = FailureNotice::None(), .Joins = false});
}
Asked<DeleteDeckResponse> DeckDatabaseService::DeleteDeck(uint32_t deckId) {
  return Change<DeleteDeckResponse>(
      DeleteDeckRequest{.DeckId = deckId}, "Deck Deletion Failed",
      {.IsMine = [deckId](const auto& answer) { return IsAbout(answer.DeckId, deckId); }});
}

std::string DeckDatabaseService::NameOfCopy(const std::string& name) {
  constexpr std::string_view kCopy = "Copy";
  const size_t length = name.size();
  if (name.ends_with(kCopy)) {
    const size_t ending = length - kCopy.size() - (name.ends_with(" Copy") ? 1 : 0);
    return Joined(name.substr(0, ending), name.substr(ending) + "A");
  }
  // A name that is hardly more than the word itself isn't a counted copy.
  if (length < kCopy.size() + 2 || !name.substr(0, length - 1).ends_with(kCopy)) {
    return Joined(name, " Copy");
  }
  return name.substr(0, length - 1) + After(name.back());
}

void DeckDatabaseService::Add(const DeckModel& deck) {
  if (deck.Id == 0) return;
  std::erase_if(*_decks, [&](const DeckModel& each) { return each.Equals(deck); });
  _decks->push_back(deck);
  SortNewestFirst(*_decks);
  ExecuteLoad();
}

bool DeckDatabaseService::Replace(const DeckModel& deck) {
  if (!_decks) return false;
  const auto found =
      std::ranges::find_if(*_decks, [&](const DeckModel& each) { return each.Equals(deck); });
  if (found == _decks->end()) return false;
  *found = deck;
  ExecuteLoad();
  return true;
}

bool DeckDatabaseService::ShowFavorite(const DeckModel& deck) {
  DeckModel kept = GetDeck(deck.DeckType, deck.Id);
  kept.Metadata.IsFavorite = deck.Metadata.IsFavorite;
  return kept.Equals(deck) && Replace(kept);
}

void DeckDatabaseService::Select(const DeckModel& deck) {
  if (_selected.Equals(deck)) return;
  _selected = {deck.Id, deck.DeckType};
  ExecuteLoad();
  DispatchEvent(DeckSelected{});
}

DeckModel DeckDatabaseService::Latest(const DeckModel& answered) const {
  const bool isOld = _decks && AskingAbout(*this, SubjectOf(answered));
  return isOld ? GetDeck(answered.DeckType, answered.Id) : answered;
}

bool DeckDatabaseService::IsSelecting() const {
  return IsAsking(*this, typeid(SetSelectedDeckRequest));
}

size_t DeckDatabaseService::CountOwned() const {
  return GetService<CardDatabaseService>()->ActivatedCards().size() +
         GetService<ProfessionalDatabaseService>()->UnlockedPros().size();
}

void DeckDatabaseService::JudgeAgain() {
  const auto isUnfinished = [](const DeckModel& deck) {
    return deck.DeckType == DeckType::Default && !deck.IsValid;
  };
  if (CountOwned() != _ownedWhenJudged && std::ranges::any_of(Decks(), isUnfinished)) Request();
}

void DeckDatabaseService::OnDecks(const GetPlayerDecksResponse& response) {
  if (!response.Decks) return;
  const bool isFirst = !_decks;
  std::vector<DeckModel> decks;
  for (const DeckModel& deck : *response.Decks) decks.push_back(Latest(deck));
  _decks = std::move(decks);
  SortNewestFirst(*_decks);
  _ownedWhenJudged = CountOwned();
  const bool isSelected = IsSelecting() || _selected.Equals(response.SelectedDeck);
  if (!isSelected) _selected = {response.SelectedDeck.Id, response.SelectedDeck.DeckType};
  ExecuteLoad();
  DispatchEvent(DecksUpdated{});
  if (isFirst || !isSelected) DispatchEvent(DeckSelected{});
}

void DeckDatabaseService::OnCreated(const CreateDeckResponse& response) {
  if (!_decks) return;
  if (response.Deck.Id != 0)
    AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::CreateNewDeck);
  Add(response.Deck);
  DispatchEvent(DeckCreated{response.Deck});
}

void DeckDatabaseService::OnDuplicated(const DuplicateDeckResponse& response) {
  if (!_decks) return;
  DeckModel deck = response.Deck;
  if (deck.Id != 0) deck.IsValid = response.Valid;
  Add(deck);
  DispatchEvent(DeckCreated{deck});
}

void DeckDatabaseService::OnUpdated(const UpdateDeckResponse& response) {
  if (!_decks || !response.SuccessfullyUpdated) return;
  DeckModel deck = Latest(response.Deck);
  deck.IsValid = response.Valid;
  deck.InvalidReason = response.InvalidReason;
  if (Replace(deck)) DispatchEvent(DeckUpdated{deck});
  if (response.SelectedDeck.Id != 0 && !IsSelecting()) Select(response.SelectedDeck);
}

void DeckDatabaseService::OnFavorite(const SetFavoriteDeckResponse& response) {
  if (!response.Error.empty()) LogError("{}", response.Error);
  if (response.Deck.Id == 0 || AskingAbout(*this, SubjectOf(response.Deck))) return;
  if (ShowFavorite(response.Deck)) {
    DispatchEvent(DeckUpdated{GetDeck(response.Deck.DeckType, response.Deck.Id)});
  }
}

void DeckDatabaseService::OnSelected(const SetSelectedDeckResponse& response) {
  if (response.Completed && response.Deck.Id != 0 && !IsSelecting()) Select(response.Deck);
}

void DeckDatabaseService::OnValidity(const GetDeckValidityResponse& response) {
  DeckModel deck = GetDeck(response.Deck.DeckType, response.Deck.Id);
  deck.IsValid = response.InvalidReason.empty();
  deck.InvalidReason = response.InvalidReason;
  DispatchEvent(DeckValidated{deck});
}

void DeckDatabaseService::OnDeleted(const DeleteDeckResponse& response) {
  if (!response.Error.empty()) return LogError("{}", response.Error);
  if (!_decks) return;
  const size_t removed = std::erase_if(*_decks, [&](const DeckModel& deck) {
    return deck.DeckType == DeckType::Default && deck.Id == response.DeckId;
  });
  if (removed != 1) {
    LogWarning("Expected to remove exactly one deck with id {}, instead remove count was {}",
               response.DeckId, removed);
  }
  ExecuteLoad();
  DispatchEvent(DeckDeleted{});
}
