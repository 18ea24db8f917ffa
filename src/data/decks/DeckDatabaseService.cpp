/*
 * Holds the player's decks in two layers: _told is what the server said last, while _decks and
 * _selected are the same with the open wishes applied on top. Answers to changes are written into
 * _told; then Show rebuilds the visible layer, stores what isn't saved yet in AppState and sends
 * the events. A failed save goes to _unsaved and is sent again on reconnection; after a fresh load
 * or play elsewhere, OnDecks compares the stored steps with the server's decks instead. WhenSaved
 * holds a match back until saves, selection and deck list are settled.
 */
#include "data/decks/DeckDatabaseService.h"

#include "core/ListenToAny.h"
#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/decks/DeckEvents.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "data/rewards/Celebrate.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Json.h"
#include "net/NetworkedConnection.h"
#include "net/presence/Place.h"
#include "protocol/session/ConnectionEvents.h"
#include "protocol/session/Session.h"

REGISTER_DATABASE_SERVICE(DeckDatabaseService);

namespace {
/// A deck as the server had it, and then as it was after each change that the player has made. Any
/// of them may have reached the server: when the line dies, so does the answer.
using DeckSteps = std::vector<DeckModel>;
/// The same for the deck that is selected.
using SelectionSteps = std::vector<SelectedDeckInfo>;

constexpr size_t kLettersOfName = 32;
constexpr auto kWarning = PopupData::ColorSchemeOptions::Warning;

/// The server says in words for the player why there is no new deck.
template <class Answer>
PopupData FailureOf(const Answer& answer) {
  if constexpr (std::is_same_v<Answer, SetSelectedDeckResponse>) {
    return {.BodyText = "Deck Selection Failed", .CloseButton = true, .ColorScheme = kWarning};
  }
  // Decided at compile time, because Answer may be a type without an Error text. An empty Error
  // falls through to the general words below.
  if constexpr (std::is_same_v<Answer, CreateDeckResponse> ||
                std::is_same_v<Answer, DuplicateDeckResponse>) {
    if (!answer.Error.empty()) return {.BodyText = answer.Error, .CloseButton = true};
  }
  return {.BodyText = "Please try again.", .CloseButton = true, .ColorScheme = kWarning};
}

std::string SubjectOf(const char* change, const DeckModel& deck) {
  // The type belongs to it because an Id alone doesn't name a deck: GetDeck compares both. The
  // word in front keeps a save and a star of the same deck apart.
  return fmt::format("{} {} {}", change, int(deck.DeckType), deck.Id);
}

/// Null when there is none like it.
DeckModel* FindDeck(std::vector<DeckModel>& decks, const DeckModel& deck) {
  const auto found =
      std::ranges::find_if(decks, [&](const DeckModel& each) { return each.Equals(deck); });
  return found != decks.end() ? &*found : nullptr;
}

bool HasSameContent(const DeckModel& a, const DeckModel& b) {
  return a.Equals(b) && a.DoesMatchPlayerFeaturewise(b) && a.SuperpowerIds == b.SuperpowerIds;
}

template <class Steps>
Steps ReadSteps(const AppState& state, StateKeys::Key key) {
  Steps steps;
  // Without a stored value the default "[]" is parsed, which gives no steps.
  FromJson(state.GetStateVariable(key, "[]"), steps);
  return steps;
}

void SortNewestFirst(std::vector<DeckModel>& decks) {
  // Stable, so decks that compare as equal keep their order from one rebuild to the next.
  std::ranges::stable_sort(
      decks, [](const DeckModel& a, const DeckModel& b) { return a.CompareTo(b) < 0; });
}

/// A long name gives way to its ending: cut by the server, the copy would be called the same as the
/// original.
std::string Joined(std::string_view name, const std::string& ending) {
  size_t end = 0;
  // Counting starts with the ending's length, so " Copy" leaves room for 27 letters of the name.
  // NextCharacter moves by whole characters, which keeps a letter of several bytes from being cut
  // in two.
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
      // After '9' comes ':', which doesn't count, so the series starts again at 'A'.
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
  ListenToAny<CardPurchased>(*this, &DeckDatabaseService::JudgeWithNewCard);
  Listen(&DeckDatabaseService::OnSession);
  // On reconnection, either the deck list is read again, so that OnDecks can compare, or the
  // failed saves are simply repeated. Repeating them after play elsewhere could overwrite newer
  // decks.
  GetService<GameEventDispatcher>()->AddListener<ConnectionStateChanged>(
      [this](const auto& event) {
        // When the line dies, a save only hears silence.
        if (event.IsConnected) _comparesAnew ? Request() : SaveWhatIsLeft();
      },
      this);
}

void DeckDatabaseService::OnSession(const SessionStartResponse& response) {
  // Added with |= so that a later session without play elsewhere doesn't cancel a comparison that
  // is still due; OnDecks clears it.
  _comparesAnew |= response.PlayedElsewhere;
}

void DeckDatabaseService::Unload() {
  // The steps in AppState stay. With _told empty, the next deck list counts as the first one and
  // picks them up again.
  _told = {};
  _decks.clear();
  _selected = {};
  _unsaved.clear();
  DatabaseService::Unload();
}

// Rebuilds what is shown from _told instead of patching it: a wish that has been refused and is no
// longer listed vanishes by itself, and its deck looks as the server has it. Without a deck list
// there is nothing to show, and the events aren't sent either.
template <class... Events>
void DeckDatabaseService::Show(const Events&... news) {
  if (!_told.Decks) return;
  _decks = *_told.Decks;
  const SelectedDeckInfo before =
      std::exchange(_selected, {_told.SelectedDeck.Id, _told.SelectedDeck.DeckType});
  // Applied in order, so of two wishes for the same deck the later one wins. One for a deck that
  // the server no longer lists has no effect.
  for (const AnyCommand& wish : Wishes(*this)) {
    if (const auto* update = wish.As<UpdateDeckRequest>()) {
      if (DeckModel* deck = FindDeck(_decks, update->Deck)) deck->TakeEdited(update->Deck);
    } else if (const auto* favorite = wish.As<SetFavoriteDeckRequest>()) {
      const bool isFavorite = favorite->Deck.Metadata.IsFavorite;
      if (DeckModel* deck = FindDeck(_decks, favorite->Deck))
        deck->Metadata.IsFavorite = isFavorite;
    } else if (const auto* selection = wish.As<SetSelectedDeckRequest>()) {
      _selected = {selection->DeckId, selection->DeckType};
    }
  }
  // Edits of a deleted deck go first, since KeepWhatIsLeft and SaveWhatIsLeft work from this list.
  std::erase_if(_unsaved, [this](const DeckModel& deck) { return !FindDeck(_decks, deck); });
  KeepWhatIsLeft();
  // The news follow once both layers and the stored steps are up to date, so a listener that reads
  // the decks finds the new state. DeckSelected comes last.
  ExecuteLoad();
  (DispatchEvent(news), ...);
  // Reset by every rebuild, even when the selection hasn't changed, so an old failure isn't blamed
  // on a later choice.
  const bool hasFailed = std::exchange(_selectionFailed, false);
  if (_selected != before) DispatchEvent(DeckSelected{.HasFailed = hasFailed});
}

// Writes down, for each deck that differs from the server's, the chain of its versions, so that
// OnDecks can tell after a restart whether the server stopped at one of them.
void DeckDatabaseService::KeepWhatIsLeft() {
  if (_comparesAnew) return;  // with what has been kept until now
  auto* state = GetService<AppState>();
  const auto before = ReadSteps<std::vector<DeckSteps>>(*state, StateKeys::kUnsavedDecks);
  std::vector<DeckSteps> left;
  for (const DeckModel& shown : _decks) {
    const DeckModel deck = EditedDeck({shown.Id, shown.DeckType});
    // Can be dereferenced because Show has just copied _decks from _told, so each shown deck has
    // its counterpart there.
    const DeckModel& saved = *FindDeck(*_told.Decks, deck);
    if (HasSameContent(deck, saved)) continue;
    // A known chain is continued if it still starts at what the server has: [A, B] becomes [A, B,
    // C] after another edit. Once the server has confirmed B, no chain starts there, and a new one
    // begins as [B, C].
    const auto known = std::ranges::find_if(before, [&](const DeckSteps& steps) {
      return !steps.empty() && HasSameContent(steps.front(), saved);
    });
    DeckSteps& steps = left.emplace_back(known != before.end() ? *known : DeckSteps{saved});
    if (!HasSameContent(steps.back(), deck)) steps.push_back(deck);
  }
  state->SetStateVariable(StateKeys::kUnsavedDecks, ToJson(left));

  auto selected = ReadSteps<SelectionSteps>(*state, StateKeys::kUnsavedSelection);
  // A selection has no list of failures like _unsaved: when no request for it is open, there is
  // nothing left to repeat.
  if (!IsAsking(*this, typeid(SetSelectedDeckRequest))) {
    selected.clear();
  } else {
    if (selected.empty()) selected = {{_told.SelectedDeck.Id, _told.SelectedDeck.DeckType}};
    // Show runs for many reasons, so the same choice is not noted twice in a row.
    if (selected.back() != _selected) selected.push_back(_selected);
  }
  state->SetStateVariable(StateKeys::kUnsavedSelection, ToJson(selected));
}

DeckModel DeckDatabaseService::GetDeck(DeckType type, int64_t id) const {
  const auto found = std::ranges::find_if(
      Decks(), [&](const DeckModel& deck) { return deck.DeckType == type && deck.Id == id; });
  // A missing deck comes back as an empty DeckModel; callers recognise it by the Id 0.
  return found != Decks().end() ? *found : DeckModel();
}

DeckModel DeckDatabaseService::EditedDeck(const SelectedDeckInfo& which) const {
  const DeckModel deck = GetDeck(which.Type, which.Id);
  const auto unsaved =
      std::ranges::find_if(_unsaved, [&](const DeckModel& each) { return each.Equals(deck); });
  // An edit whose save has failed is no longer among the wishes, so Decks() shows the server's
  // version and the edit has to be taken from _unsaved.
  if (unsaved == _unsaved.end()) return deck;
  DeckModel edited = *unsaved;
  // The star has a request of its own, and a card is seen in the skin that it really wears.
  edited.Metadata = deck.Metadata;
  return edited;
}

std::string DeckDatabaseService::WhyInvalid(const DeckModel& deck) const {
  // A reason that starts with a card's name is split: for a card X, "X is missing" becomes the
  // label "{0} is missing" with X put in, so the label doesn't depend on the card. Other reasons
  // are returned as they are.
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
  // The pop-up can outlive this service, hence the Ref and the check. The event goes out when the
  // button is tapped, not when the pop-up opens.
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

TaskHandle DeckDatabaseService::WhenSaved(Component& asker, std::function<void()> play) {
  // After a second tap only that one counts.
  _play.Stop();
  // Kept in _play so that a failed change can stop the waiting match, too.
  return _play = asker.Run(PlayWhenSaved(asker, std::move(play)));
}

Task DeckDatabaseService::PlayWhenSaved(Ref<Component> asker, std::function<void()> play) {
  const Place tapped(*this);
  // A reward that opened now would keep him from playing, or be lost.
  const auto held = HoldCelebrations(*this);
  // The deck list is waited for as well, because it may bring a new verdict on whether the deck is
  // valid.
  while (IsAsking(*this, typeid(UpdateDeckRequest)) ||
         IsAsking(*this, typeid(SetSelectedDeckRequest)) ||
         IsAsking(*this, typeid(GetPlayerDecksRequest))) {
    if (GetService<NetworkedConnection>()->ShowAlertPopups()) co_return;
    co_await Pause(0.1);
    // Checked after each pause: a player who has gone elsewhere meanwhile must not be pulled into
    // a match.
    if (!tapped.IsHere() || ScreenManager::IsLeaving(asker->GetObject())) co_return;
  }
  // The loop also ends when no request is open but the decks have never arrived. They are asked
  // for again, and the player has to tap once more.
  if (!_told.Decks) {
    Request();
    co_return ShowFailure(*this, "Something Went Wrong", "Please try again.", "OK");
  }
  play();
}

template <Command Answer>
Asked<Answer> DeckDatabaseService::Change(const AnyCommand& request, const char* title,
                                          AskOptions<Answer> options) {
  // The caller's own handler runs first and in any case, so _unsaved and _selectionFailed are
  // right even for a quiet change. A null title means quiet: no pop-up, and a waiting match goes
  // on.
  options.OnFailure = [this, title,
                       keep = std::move(options.OnFailure)](const Reply<Answer>& reply) {
    if (keep) keep(reply);
    if (!title) return;
    // The match would be played with another deck than the one he has made.
    _play.Stop();
    if (reply.How != Ending::NotSent && !reply.IsDone()) {
      ShowPopup(*this, title, FailureOf(reply.Answer));
    }
  };
  return DatabaseService::Change<Answer>(request, std::move(options));
}

Asked<CreateDeckResponse> DeckDatabaseService::CreateDeck() {
  return Change<CreateDeckResponse>(CreateDeckRequest{}, "Cannot Create Deck",
                                    {.Changes = CountDecks()});
}
Asked<DuplicateDeckResponse> DeckDatabaseService::DuplicateDeck(const DeckModel& deck) {
  return Change<DuplicateDeckResponse>(
      DuplicateDeckRequest{
          .DeckId = deck.Id, .DeckType = deck.DeckType, .NewDeckName = NameOfCopy(deck.Name)},
      "Cannot Duplicate Deck", {.Changes = CountDecks()});
}
Asked<UpdateDeckResponse> DeckDatabaseService::UpdateDeck(const DeckModel& deck, bool skipSelection,
                                                          const char* failure) {
  // A newer edit replaces the failed one of the same deck. Otherwise EditedDeck would find the old
  // version first, and SaveWhatIsLeft would send it after the new one. If this save fails too,
  // OnFailure puts the deck back.
  std::erase_if(_unsaved, [&](const DeckModel& older) { return older.Equals(deck); });
  return Change<UpdateDeckResponse>(
      UpdateDeckRequest{.Deck = deck, .SkipDeckSelection = skipSelection}, failure,
      {.Subject = SubjectOf("deck", deck),
       .IsWish = true,
       .IsMine = [id = deck.Id](const auto& answer) { return IsAbout(answer.Deck.Id, id); },
       // One that he has thrown away meanwhile needs no saving.
       .IsRefusal =
           [this, deck](const auto& answer) {
             return !answer.SuccessfullyUpdated && GetDeck(deck.DeckType, deck.Id).Id != 0;
           },
       .OnFailure = [this, deck](const auto&) { _unsaved.push_back(deck); }});
}
void DeckDatabaseService::SaveWhatIsLeft() {
  // Loops over a copy, since UpdateDeck erases from _unsaved. EditedDeck is evaluated before that
  // and joins the edit with the current metadata.
  for (const DeckModel& deck : std::vector(_unsaved)) {
    UpdateDeck(EditedDeck({deck.Id, deck.DeckType}), true);
  }
}
Asked<SetFavoriteDeckResponse> DeckDatabaseService::SetFavoriteDeck(const DeckModel& deck) {
  // Calls the base class directly: a star that fails opens no pop-up and doesn't stop a waiting
  // match.
  return DatabaseService::Change<SetFavoriteDeckResponse>(
      SetFavoriteDeckRequest{.Deck = deck},
      {.Subject = SubjectOf("favorite", deck), .IsWish = true});
}
Asked<SetSelectedDeckResponse> DeckDatabaseService::SetSelectedDeck(const DeckModel& deck,
                                                                    const char* failure) {
  // An answer that is completed but names deck 0 is a refusal as well; OnSelected makes the same
  // test before it changes _told. The flag set on failure is handed on by the next Show as
  // HasFailed.
  return Change<SetSelectedDeckResponse>(
      SetSelectedDeckRequest{.DeckId = deck.Id, .DeckType = deck.DeckType}, failure,
      {.IsWish = true,
       .IsRefusal = [](const auto& answer) { return !answer.Completed || answer.Deck.Id == 0; },
       .OnFailure =
           [this](const auto& reply) { _selectionFailed = reply.How != Ending::NotSent; }});
}
Asked<GetDeckValidityResponse> DeckDatabaseService::ValidateDeck(const DeckModel& deck) {
  return Ask<GetDeckValidityResponse>(*this, GetDeckValidityRequest{.Deck = deck},
                                      {.IsWish = true});
}
Asked<DeleteDeckResponse> DeckDatabaseService::DeleteDeck(uint32_t deckId) {
  return Change<DeleteDeckResponse>(
      DeleteDeckRequest{.DeckId = deckId}, "Deck Deletion Failed",
      {.Changes = CountDecks(),
       .IsMine = [deckId](const auto& answer) { return IsAbout(answer.DeckId, deckId); }});
}

std::string DeckDatabaseService::ShownName(const DeckModel& deck) const {
  constexpr std::string_view kCopy = " Copy";
  const std::string& name = deck.Name;
  // A copy, "Fully Charged CopyB", is named after its original.
  if (const size_t end = name.rfind(kCopy);
      end != std::string::npos && name.size() <= end + kCopy.size() + 1) {
    // For "Fully Charged CopyB" the original is "Fully Charged", the last " Copy" starts at 13,
    // and "B" is put back at the end. If a pro deck has that name, it takes the original's place,
    // so that its name is translated. A copy of a copy is resolved by the recursion, with a
    // shorter name each time.
    DeckModel original{.Name = name.substr(0, end)};
    for (const DeckModel& each : Decks()) {
      if (each.DeckType == DeckType::Pro && each.Name == original.Name) original = each;
    }
    return ShownName(original) + " " + Texts::Say("Copy") + name.substr(end + kCopy.size());
  }
  // Names that the player has typed himself are shown untouched; only those of the game are
  // labels.
  return deck.DeckType == DeckType::Pro || IsUnnamed(deck) ? Texts::Say(name) : name;
}

bool DeckDatabaseService::IsUnnamed(const DeckModel& deck) {
  return deck.Name == "My First Deck" || deck.Name == "New Deck";
}

std::string DeckDatabaseService::NameOfCopy(const std::string& name) {
  constexpr std::string_view kCopy = "Copy";
  const size_t length = name.size();
  if (name.ends_with(kCopy)) {
    // The ending keeps its space, so "Foo Copy" splits into "Foo" and " Copy" and becomes "Foo
    // CopyA". Joined shortens the front part, not the ending.
    const size_t ending = length - kCopy.size() - (name.ends_with(" Copy") ? 1 : 0);
    return Joined(name.substr(0, ending), name.substr(ending) + "A");
  }
  // A name that is hardly more than the word itself isn't a counted copy.
  if (length < kCopy.size() + 2 || !name.substr(0, length - 1).ends_with(kCopy)) {
    // "Foo" becomes "Foo Copy", and the five letters of "CopyA" become "CopyA Copy".
    return Joined(name, " Copy");
  }
  // "Foo CopyA" becomes "Foo CopyB". The length stays the same, so nothing has to be cut.
  return name.substr(0, length - 1) + After(name.back());
}

void DeckDatabaseService::Add(const DeckModel& deck) {
  // Id 0 means that the server has made no deck. Callers have to check _told.Decks first, because
  // it is dereferenced below.
  if (deck.Id == 0) return;
  std::erase_if(*_told.Decks, [&](const DeckModel& each) { return each.Equals(deck); });
  _told.Decks->push_back(deck);
  SortNewestFirst(*_told.Decks);
}

size_t DeckDatabaseService::CountOwned() const {
  return GetService<CardDatabaseService>()->ActivatedCards().size() +
         GetService<ProfessionalDatabaseService>()->UnlockedPros().size();
}

void DeckDatabaseService::JudgeAgain() {
  const auto isUnfinished = [](const DeckModel& deck) {
    return deck.DeckType == DeckType::Default && !deck.IsValid;
  };
  const size_t owned = CountOwned();
  // Asks only if the count has changed since the last verdict and a deck of the player's own is
  // still invalid: with 40 then and 41 now, a new card may complete it.
  if (owned == _ownedWhenJudged || std::ranges::none_of(Decks(), isUnfinished)) return;
  // Noted before asking, so that a second event with the same count doesn't ask again. A failure
  // sets it back to 0, and the next event tries once more.
  _ownedWhenJudged = owned;
  // A match waits for the verdict: what he has just got may be all that was missing.
  Ask<GetPlayerDecksResponse>(
      *this, GetPlayerDecksRequest{},
      {.IsWish = true, .OnFailure = [this](const auto&) { _ownedWhenJudged = 0; }});
}

void DeckDatabaseService::JudgeWithNewCard() {
  // The server knows the card already; the list of the player's cards is still to be read.
  _ownedWhenJudged = 0;
  JudgeAgain();
}

void DeckDatabaseService::OnDecks(const GetPlayerDecksResponse& response) {
  if (!response.Decks) return;
  const bool isFirst = !_told.Decks || _comparesAnew;
  // Cleared before Show, because KeepWhatIsLeft stores nothing while it is set.
  _comparesAnew = false;
  std::vector<DeckSteps> left;
  SelectionSteps selected;
  // Read before Show, which overwrites the stored steps. From here on they decide what is sent
  // again, so the failed saves in memory are dropped.
  if (isFirst) {
    const auto* state = GetService<AppState>();
    left = ReadSteps<std::vector<DeckSteps>>(*state, StateKeys::kUnsavedDecks);
    selected = ReadSteps<SelectionSteps>(*state, StateKeys::kUnsavedSelection);
    _unsaved.clear();
  }
  _told = response;
  SortNewestFirst(*_told.Decks);
  _ownedWhenJudged = CountOwned();
  Show(DecksUpdated{});
  // Show reports a selection only when it changes. On the first list, listeners are told even if
  // no deck is selected.
  if (isFirst && _selected.Id == 0) DispatchEvent(DeckSelected{});
  const auto isThere = [this](const DeckModel& step) {
    const DeckModel* deck = FindDeck(_decks, step);
    return deck && HasSameContent(*deck, step);
  };
  // What he has done since on another phone counts.
  for (const DeckSteps& steps : left) {
    // With the steps [A, B, C], a server that has B gets C again. If it has C, all is saved; if it
    // has something else, the deck was changed elsewhere and is left alone.
    if (std::ranges::any_of(steps, isThere) && !isThere(steps.back())) {
      UpdateDeck(steps.back(), true, nullptr);
    }
  }
  // The same rule for the selection. The count comes first, because it also rules out an empty
  // list before back() is called.
  if (std::ranges::count(selected, _selected) != 0 && selected.back() != _selected) {
    const DeckModel deck = GetDeck(selected.back().Type, selected.back().Id);
    if (deck.Id != 0) SetSelectedDeck(deck, nullptr);
  }
}

void DeckDatabaseService::OnCreated(const CreateDeckResponse& response) {
  if (!_told.Decks) return;
  if (response.Deck.Id != 0)
    AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::CreateNewDeck);
  Add(response.Deck);
  Show(DeckCreated{response.Deck});
}

void DeckDatabaseService::OnDuplicated(const DuplicateDeckResponse& response) {
  if (!_told.Decks) return;
  DeckModel deck = response.Deck;
  // The verdict comes beside the deck in the answer, so it is copied in before Add stores the
  // deck.
  if (deck.Id != 0) deck.IsValid = response.Valid;
  Add(deck);
  Show(DeckCreated{deck});
}

void DeckDatabaseService::OnUpdated(const UpdateDeckResponse& response) {
  if (!_told.Decks || !response.SuccessfullyUpdated) return;
  // Saving can change the selection as well, so this is taken over even if the deck itself is no
  // longer in the list.
  if (response.SelectedDeck.Id != 0) _told.SelectedDeck = response.SelectedDeck;
  DeckModel* deck = FindDeck(*_told.Decks, response.Deck);
  if (!deck) return Show();
  *deck = response.Deck;
  deck->IsValid = response.Valid;
  deck->InvalidReason = response.InvalidReason;
  Show(DeckUpdated{*deck});
}

void DeckDatabaseService::OnFavorite(const SetFavoriteDeckResponse& response) {
  if (!response.Error.empty()) LogError("{}", response.Error);
  if (!_told.Decks || response.Deck.Id == 0) return;
  DeckModel* deck = FindDeck(*_told.Decks, response.Deck);
  if (!deck) return;
  *deck = response.Deck;
  Show(DeckUpdated{*deck});
}

void DeckDatabaseService::OnSelected(const SetSelectedDeckResponse& response) {
  if (!response.Completed || response.Deck.Id == 0) return;
  _told.SelectedDeck = response.Deck;
  ShowWishes();
}

void DeckDatabaseService::OnValidity(const GetDeckValidityResponse& response) {
  // Works on a copy: the verdict travels in the event, and neither _told nor _decks changes.
  DeckModel deck = GetDeck(response.Deck.DeckType, response.Deck.Id);
  deck.IsValid = response.InvalidReason.empty();
  deck.InvalidReason = response.InvalidReason;
  DispatchEvent(DeckValidated{deck});
}

void DeckDatabaseService::OnDeleted(const DeleteDeckResponse& response) {
  if (!response.Error.empty()) return LogError("{}", response.Error);
  if (!_told.Decks) return;
  const size_t removed = std::erase_if(*_told.Decks, [&](const DeckModel& deck) {
    // The request names just an Id, so the type is checked here; a pro deck with the same Id must
    // stay.
    return deck.DeckType == DeckType::Default && deck.Id == response.DeckId;
  });
  // Another count is logged but doesn't stop the rebuild.
  if (removed != 1) {
    LogWarning("Expected to remove exactly one deck with id {}, instead remove count was {}",
               response.DeckId, removed);
  }
  Show(DeckDeleted{});
}
