/*
 * Switches the collection page between its tabs, and on the tab of decks between the list and the
 * builder. A link or an `Open...` call goes through `Choose` to a toggle; the `Toggle...` handler
 * shows the layer and calls `Enter`, which stores the state, reports it and asks for the hint.
 * While `OpenTab` runs, `_isOpening` holds back hints and page turns, and `_incomingLink` must
 * last until its end. Whether the builder is open is read from the button, so `ToggleDeckBuilder`
 * sets that last. Cards seen on their tab gather in `_viewedCards` until the player moves on.
 */
#include "collection/CollectionsWrapper.h"

#include "collection/builder/DeckBuilder.h"
#include "collection/decks/DeckButtons.h"
#include "collection/decks/DeckList.h"
#include "collection/emotes/EmoteCollectionScreen.h"
#include "collection/grid/CardsCollectionScreen.h"
#include "collection/skins/CosmeticsCollectionScreen.h"
#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/NewContent.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/decks/DeckEvents.h"
#include "data/player/TutorialService.h"
#include "data/progression/DiscoveryRoad.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/touch/Pointers.h"
#include "ui/kit/animation/TurnPage.h"
#include "ui/kit/effects/CardDetailsClosed.h"
#include "ui/ways/Explain.h"
#include "ui/ways/GoTo.h"

REGISTER_COMPONENT(CollectionsWrapper);

namespace {
/// By `CollectionState`.
constexpr struct {
  // The rows have to keep the enum's order, since the state's number is the index: `Cards` is 2
  // and finds "screen_cards". Row 0 stands for `None`, which `Enter` isn't given and `ShowFtue`
  // turns away.
  const char* analyticsEvent;
  std::string_view hint;
} kCollectionTabs[] = {{},
                       {"screen_deck_builder", StateKeys::kFtueMyStuff},
                       {"screen_cards", StateKeys::kFtueCollectionCards},
                       {"screen_wardrobe", StateKeys::kFtueCollectionSkins},
                       {"screen_emotes", StateKeys::kFtueCollectionEmotes},
                       {"screen_pros", StateKeys::kFtueCollectionPros}};
}  // namespace

void CollectionsWrapper::Created() {
  GetService<ScreenManager>()->Register(*_cards);

  Listen(&CollectionsWrapper::OnDeckSelected);
  ::Follow<DeckDatabaseService>(*this, &CollectionsWrapper::LeaveDeletedDeck);
  Listen(&CollectionsWrapper::OnCardDetailsClosed);
  auto* bus = GetService<GameEventDispatcher>();
  bus->AddListener<TabChangedEvent>(
      [this](const auto& event) {
        // The new value is stored before the calls below because `ShowsCards` reads it: on arrival
        // `ViewCardsInSight` would otherwise do nothing. A change between two other pages gives
        // false before and after, so nothing is viewed or marked.
        const bool wasHere = std::exchange(_isCurrentPage, event.newPage == MenuPage::Collection);
        if (wasHere && !_isCurrentPage) HandInDeck();
        // A swipe has brought cards into view before the page was his.
        if (!wasHere) ViewCardsInSight();
        // Most players leave by the menu, not by another tab.
        if (wasHere && !_isCurrentPage) MarkCardsAsSeen();
        ResetEmoteCollectionScreen();
      },
      this);
  bus->AddListener<DynamicCardContainer::ShownEvent>(
      [this](const auto& event) {
        // A card that shows up while another tab or page is current doesn't count as looked at,
        // and keeps its mark.
        if (ShowsCards()) _viewedCards.insert(event.CardTemplateId);
      },
      this);
}

int CollectionsWrapper::CurrentPage() const {
  // The numbers are those of the enum: the list of decks gives 1, the cards 2. The open builder
  // gives -1.
  return _currentState == CollectionState::Decks && Builds() ? -1 : int(_currentState);
}

void CollectionsWrapper::OnOpen() {
  // This has to end before the hint is asked for: `ShowFtue` does nothing while `_isOpening` is
  // set. So the tabs passed on the way stay silent and the last one explains itself.
  OpenTab();
  ShowFtue();
}

void CollectionsWrapper::Fill() {
  if (_currentState == CollectionState::None) {
    // This also follows and uses up a link that is waiting. The hint is left to `OnOpen`.
    OpenTab();
  } else if (!_isCurrentPage) {
    LeaveUnselectedDeck();
  }
}

void CollectionsWrapper::OpenTab() {
  _isOpening = true;
  if (_currentState == CollectionState::None) {
    // `ToggleDecks` refreshes the list itself, so the branch below is for a tab of decks that was
    // open already.
    ToggleDecks(true);
  } else if (_currentState == CollectionState::Decks) {
    _deckList->RefreshDeckList();
  }
  // This goes first, so that a builder whose deck is no longer the selected one is closed, and the
  // refresh below reaches only one that stays open.
  LeaveUnselectedDeck();
  if (_deckBuilder->IsActiveAndEnabled()) _deckBuilder->RefreshInventory();

  // A link wins over breadcrumbs. Without either, the tab that was open last stays.
  if (_incomingLink) {
    Follow(*_incomingLink);
  } else if (!GetService<CardDatabaseService>()->GetCardIdsWithBreadcrumbs().empty()) {
    OpenCards();
    _cards->LeadToUpgradeable();
  }
  // Two cases need this: a link to the skins, for which `ToggleSkins` has left it out, and a
  // return to the page with the skins still open.
  if (_currentState == CollectionState::Skins) {
    Find<CosmeticsCollectionScreen>()->InitializeCosmeticCollection();
  }
  // Not earlier: `Follow` holds a reference into the link, and `ToggleSkins` tests whether there
  // is one.
  _incomingLink.reset();
  _isOpening = false;
}

void CollectionsWrapper::Follow(const DeepLink& link) {
  switch (link.Tab) {
    case Tab::Skins:
      return OpenSkins();
    case Tab::Cards:
      return OpenCards();
    case Tab::Emotes:
      return OpenEmotes();
    case Tab::Decks:
      return OpenDecks();
    case Tab::Pros:
      return OpenPros();
    case Tab::DeckBuilder:
      // A link that carries no card has an id below 1 here and falls through to its deck. If that
      // has id 0 too, the selected deck is opened.
      if (link.DeckBuilderCard.card_template_id >= 1) return OpenDeckEditor(link.DeckBuilderCard);
      return OpenDeckEditor(link.DeckBuilderDeck);
    case Tab::None:
      return;
  }
}

// The tabs.

void CollectionsWrapper::OpenSkins() {
  Choose(*_skinsToggle);
}

void CollectionsWrapper::OpenDecks() {
  Choose(*_decksToggle);
}

void CollectionsWrapper::OpenCards() {
  Choose(*_cardsToggle);
}

void CollectionsWrapper::OpenPros() {
  Choose(*_prosToggle);
}

void CollectionsWrapper::OpenEmotes() {
  Choose(*_emotesToggle);
}

void CollectionsWrapper::Choose(Toggle& tab) {
  if (tab.IsOn()) {
    // The handler runs again and so refreshes what the tab shows. `Enter` then finds the state
    // unchanged and sends no second analytics event.
    tab.changed.Raise(true);
  } else {
    tab.SetOn(true);
  }
}

void CollectionsWrapper::Enter(CollectionState state) {
  // `exchange` stores the new state and gives back the old one. From `Decks` to `Cards` the rest
  // runs; from `Cards` to `Cards` it stops here.
  if (std::exchange(_currentState, state) == state) return;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, kCollectionTabs[size_t(state)].analyticsEvent);
  ShowFtue();
  // The tab of cards has just been left, or there is nothing gathered and the call has no effect.
  if (state != CollectionState::Cards) MarkCardsAsSeen();
}

void CollectionsWrapper::ToggleDecks(bool on) {
  _decksLayer->SetActive(on);
  if (!on) return;
  _deckList->RefreshDeckList();
  Enter(CollectionState::Decks);
  // This has to follow `Enter`, since it does nothing unless the current state is `Decks`.
  UpdateDeckButton();
}

void CollectionsWrapper::ToggleCards(bool on) {
  _cardsLayer->SetActive(on);
  if (!on) return;
  Enter(CollectionState::Cards);
  _cards->Initialize();
  // Comes last: `ShowsCards` needs the state that `Enter` has set, and the cells need the cards
  // from `Initialize`.
  ViewCardsInSight();
}

void CollectionsWrapper::ToggleSkins(bool on) {
  _wardrobeLayer->SetActive(on);
  if (!on) return;
  Enter(CollectionState::Skins);
  // After a link `OnOpen` does it.
  if (!_incomingLink) Find<CosmeticsCollectionScreen>()->InitializeCosmeticCollection();
}

void CollectionsWrapper::ToggleEmotes(bool on) {
  _emotesLayer->SetActive(on);
  // Done on the way in and on the way out, so that a selected emote or slot doesn't outlast the
  // visit.
  ResetEmoteCollectionScreen();
  if (!on) return;
  Find<EmoteCollectionScreen>()->Refresh();
  Enter(CollectionState::Emotes);
}

void CollectionsWrapper::TogglePros(bool on) {
  _prosLayer->SetActive(on);
  if (on) Enter(CollectionState::Pros);
}

void CollectionsWrapper::ResetEmoteCollectionScreen() {
  auto* emotes = Find<EmoteCollectionScreen>();
  emotes->SetSelectedEmoteId(0);
  emotes->SetSelectedSlotId(0);
}

// The list of decks and the builder.

bool CollectionsWrapper::Builds() const {
  // There is no separate flag. The answer changes when `ToggleDeckBuilder` sets the button, so
  // code that runs before that still gets the former state.
  return _editDeckButton->ButtonState() == EditDeckButton::State::Preview;
}

void CollectionsWrapper::OpenDeckEditor(const CardDbRecord& card) {
  // The card has to be noted before the builder opens, because `DeckBuilder::Initialize` refreshes
  // the inventory and that starts the scrolling to it. The empty deck passed on has the selected
  // one opened.
  if (card.card_template_id >= 1) _deckBuilder->SetNewCard(card.card_template_id);
  OpenDeckEditor(DeckModel());
}

void CollectionsWrapper::OpenDeckEditor(const DeckModel& deck) {
  OpenDecks();
  const DeckModel target = deck.Id != 0 ? deck : GetService<DeckDatabaseService>()->SelectedDeck();
  if (target.DeckType != DeckType::Pro) return ToggleDeckBuilder(true, target);
  // A ready-made deck can't be built, so an open builder gives way to the list, scrolled to that
  // deck.
  if (Builds()) ToggleDeckBuilder(false, target);
  TellThatDeckIsReadyMade();
}

void CollectionsWrapper::OnClickDeckButton() {
  const DeckModel selected = GetService<DeckDatabaseService>()->SelectedDeck();
  // The refusal concerns the way in. Out of the builder the button works whatever deck is
  // selected.
  if (!Builds() && selected.DeckType == DeckType::Pro) return TellThatDeckIsReadyMade();
  ToggleDeckBuilder(!Builds(), selected);
  ShowFtue();
}

void CollectionsWrapper::TellThatDeckIsReadyMade() {
  ShowPopup(
      *this, "Cannot Edit",
      {.BodyText = "TAVO TECH DECKS cannot be edited. You can duplicate it and edit the duplicate.",
       .CloseButton = true,
       .ColorScheme = PopupData::ColorSchemeOptions::Default});
}

void CollectionsWrapper::ToggleDeckBuilder(bool on, const DeckModel& deck) {
  // Without the catalogue every card would be thrown out of the deck as unknown.
  if (on && !(GetService<CardDatabaseService>()->IsLoaded() &&
              GetService<DeckDatabaseService>()->HaveCome())) {
    ReadAgain<CardDatabaseService, DeckDatabaseService>(*this);
    return ShowFailure(*this, "Something Went Wrong", "Please try again.", "OK");
  }
  // There may be none to build. In the list he can make one.
  on = on && deck.Id != 0;
  // The builder lies at the right of the list.
  if (!_isOpening && on != Builds()) TurnPage(*_desk, on ? 1 : -1);
  // Saved before the builder is hidden and the list is read anew, so that the list shows the
  // latest cards.
  if (!on) _deckBuilder->SaveDeck();
  _deckBuilder->GetObject().SetActive(on);
  _deckList->GetObject().SetActive(!on);
  if (on) {
    _deckBuilder->Initialize(deck);
    MarkCardsAsSeen();
  } else {
    _deckList->RefreshDeckList();
    _deckList->ScrollToDeck(deck);
  }
  // Last, because it turns the answer of `Builds`, which the page turn above compares with `on`.
  _editDeckButton->SetState(on ? EditDeckButton::State::Preview : EditDeckButton::State::Edit,
                            deck);
  // A thumb that taps on doesn't mean the way back.
  Pointers::Of(GetWorld()).LetGoOf(_editDeckButton->GetObject());
}

void CollectionsWrapper::OnDeckSelected(const DeckSelected& event) {
  // A player who builds a deck that couldn't be selected goes on.
  if (!event.HasFailed) LeaveUnselectedDeck();
  // After a failed selection the button gets the deck that is still selected, and keeps its state.
  UpdateDeckButton();
}

void CollectionsWrapper::HandInDeck() {
  auto* decks = GetService<DeckDatabaseService>();
  // Pending changes are written even when the builder is closed. The early return below concerns
  // the selection alone.
  decks->SaveWhatIsLeft();
  const SelectedDeckInfo& built = _deckBuilder->EditedDeckInfo();
  if (!Builds() || built == decks->CachedSelectedDeckInfo()) return;
  decks->SetSelectedDeck(decks->GetDeck(built.Type, built.Id));
}

void CollectionsWrapper::LeaveUnselectedDeck() {
  const auto* decks = GetService<DeckDatabaseService>();
  if (!Builds() || !decks->IsLoaded()) return;
  // Type and id are compared, not the cards, so editing the selected deck doesn't close the
  // builder.
  if (_deckBuilder->EditedDeckInfo() == decks->CachedSelectedDeckInfo()) return;
  ToggleDeckBuilder(false, decks->SelectedDeck());
}

void CollectionsWrapper::LeaveDeletedDeck() {
  const auto* decks = GetService<DeckDatabaseService>();
  if (!Builds() || !decks->IsLoaded()) return;
  const SelectedDeckInfo& edited = _deckBuilder->EditedDeckInfo();
  // `GetDeck` answers with id 0 for a deck that is gone. Before the decks are loaded that would
  // prove nothing, hence the test above.
  if (decks->GetDeck(edited.Type, edited.Id).Id == 0) {
    ToggleDeckBuilder(false, decks->SelectedDeck());
  }
}

void CollectionsWrapper::UpdateDeckButton() {
  // On another tab the button is left as it is. `ToggleDecks` catches up when the player returns.
  if (_currentState != CollectionState::Decks) return;
  _editDeckButton->SetState(_editDeckButton->ButtonState(),
                            GetService<DeckDatabaseService>()->SelectedDeck());
}

// Marks and hints.

void CollectionsWrapper::ViewCardsInSight() {
  if (!ShowsCards()) return;
  for (auto* cell : _cards->GetWidgets<DynamicCardContainer>()) cell->TellIfShown();
}

void CollectionsWrapper::MarkCardsAsSeen() {
  const auto* cards = GetService<CardDatabaseService>();
  auto* news = GetService<NewContentPlayerPreference>();
  // `exchange` empties the set before the loop, so a card that is viewed while the events go out
  // waits for the next round. With 3, 7 and 9 viewed and a record for 7 alone, and no unseen
  // levels, one event is sent, for 7.
  for (const int32_t id : std::exchange(_viewedCards, {})) {
    if (cards->CardLevelUnseen(uint32_t(id)) || news->HasRecord({eNewContentType::Card, id})) {
      DispatchEvent(DynamicCardContainer::MarkSeenEvent{id});
    }
  }
}

void CollectionsWrapper::ShowFtue() {
  if (_isOpening || _currentState == CollectionState::None) return;
  // The builder hides the list of decks, and has a hint of its own. A newcomer finds it open: the
  // tutorial has left it so.
  if (_currentState == CollectionState::Decks && Builds()) {
    Explain(*_deckBuilder, StateKeys::kFtueEditDeck);
    return;
  }
  Explain(*this, kCollectionTabs[size_t(_currentState)].hint);
  if (_currentState == CollectionState::Cards) TryShowResearchedEftue();
}

void CollectionsWrapper::TryShowResearchedEftue() {
  // Asked first, so that the player's cards aren't searched once the hint is no longer due.
  if (!GetService<TutorialService>()->ShouldShowTutorial(StateKeys::kFtueResearchedCard)) return;
  // The hint needs a card that is researched but not yet activated. One that is both doesn't
  // count.
  const bool hasResearched = std::ranges::any_of(
      GetService<CardDatabaseService>()->PlayerCards(),
      [](const auto& copy) { return copy.second.Researched && !copy.second.Activated; });
  if (hasResearched) {
    Explain(*this, StateKeys::kFtueResearchedCard);
  }
}

void CollectionsWrapper::OnCardDetailsClosed(const CardDetailsClosed&) {
  // Closing the details over another tab, or while the road is there, doesn't bring the hint.
  if (ShowsCards() && !GetService<ScreenManager>()->TryGet<IDiscoveryRoad>()) {
    TryShowResearchedEftue();
  }
}
