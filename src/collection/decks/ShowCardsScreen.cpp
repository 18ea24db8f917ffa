/*
 * Shows one deck with its cards, superpowers and figures, and offers what can be done with it.
 * `Initialize` stores a copy and draws it; `ShowLatest` swaps that copy for the stored deck
 * whenever `DeckDatabaseService` has news, and redraws only if the look has changed. The buttons
 * pass the copy on to the service. Skins take another path: `DeckToDress` fetches the deck to
 * change, or one with id 0 if it mustn't be dressed here.
 */
#include "collection/decks/ShowCardsScreen.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardExpandedView.h"
#include "cards/card/CardTouchController.h"
#include "collection/decks/DeckButtons.h"
#include "collection/decks/DeckEditingEvents.h"
#include "collection/decks/DeckStatistics.h"
#include "collection/decks/DeckTeamCosmeticsBanner.h"
#include "collection/decks/ProDeckScreens.h"
#include "collection/grid/DisplayCard.h"
#include "core/ListenToAny.h"
#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/decks/DeckEvents.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/Control.h"
#include "net/NetworkedConnection.h"
#include "ui/screens/FadesAway.h"
#include "ui/ways/Explain.h"
#include "ui/ways/GoTo.h"
#include "ui/ways/PracticeOptions.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(ShowCardsScreen);

void ShowCardsScreen::Created() {
  ListenToAny<DeckSelected>(*this, &ShowCardsScreen::OnClose);
  Listen(&ShowCardsScreen::OnDeckCosmeticChanged);
  Listen(&ShowCardsScreen::OnDeckCosmeticRemoved);
  Follow<DeckDatabaseService>(*this, &ShowCardsScreen::ShowLatest);
  // Changes to the cards only affect the gap between the rows, so nothing is spawned anew.
  Follow<CardDatabaseService>(*this, &ShowCardsScreen::LeaveRoomForLocks);
}

void ShowCardsScreen::Initialize(const DeckModel& deck, bool isPreview) {
  _deckModel = deck;
  _isPreview = isPreview;
  GetObject().SetActive(true);
  // Comes before `ShowLatest`, which asks the banner whose deck this is. The banner knows that
  // only once `ShowDeck` has given it the deck.
  ShowDeck();
  ShowLatest();  // it may have been unlocked or changed since the tap
}

void ShowCardsScreen::ShowLatest() {
  const DeckModel now =
      GetService<DeckDatabaseService>()->GetDeck(_deckModel.DeckType, _deckModel.Id);
  // The stored decks are the player's, so somebody else's deck is left as it came. A preview may
  // show a deck that isn't stored; that must not close it.
  if (!_cosmeticBannerView->IsOwnDeck() || (_isPreview && now.Id == 0)) return;
  if (now.Id == 0) return OnClose();  // thrown away, maybe on another phone
  const bool looksTheSame =
      now.DoesMatchPlayerFeaturewise(_deckModel) && now.SuperpowerIds == _deckModel.SuperpowerIds;
  // Replaced even if it looks the same, since the buttons depend on details such as the favourite
  // mark.
  _deckModel = now;
  if (!looksTheSame) return ShowDeck();
  InitializeButtons();
}

void ShowCardsScreen::ShowDeck() {
  const DeckModel& deck = _deckModel;
  // Gives back the cards and superpowers of the last drawing, or they would pile up.
  RecycleAllWidgets();
  _eventManager->InjectData(deck);
  _functionsGraph->InjectData(deck.CardIds, deck.ProfessionalId);
  _cosmeticBannerView->UpdateDeck(deck);
  // In a preview the title is left alone, so that the one from `InitializeDeckName` stays.
  if (!_isPreview) _deckNameText->SetText(GetService<DeckDatabaseService>()->ShownName(deck));
  ShowCards();
  ShowSuperpowers();
  _brandBanner->SetActive(deck.DeckType == DeckType::Pro);
  InitializeButtons();
}

// "Boss" becomes "Boss' Deck" and "Zed" becomes "Zed's Deck". Without a name the title is empty.
void ShowCardsScreen::InitializeDeckName(const std::string& playerName) {
  const bool endsInS = playerName.ends_with('s') || playerName.ends_with('S');
  _deckNameText->Say(playerName.empty() ? "" : endsInS ? "{0}' Deck" : "{0}'s Deck", {playerName});
}

void ShowCardsScreen::ShowCards() {
  const auto* catalogue = GetService<CardDatabaseService>();
  CardList cards = catalogue->GetRecords(_deckModel.CardIds);
  // By type, then by cost; cards equal in both keep the order of the deck.
  std::ranges::stable_sort(cards, {},
                           [](auto* card) { return std::pair(card->card_type, card->cost); });
  for (const CardDbRecord* card : cards) {
    if (card->card_type != CardType::Friend && card->card_type != CardType::Power) continue;
    CardDataSubject& view = Spawn(_cardTemplate, _cardsParent->GetRect());
    view.ParseCardData(DisplayCard(*this, *card));
    // The deck is passed as a function, so the details ask for its state at that time and not for
    // the one at drawing.
    view.Get<CardTouchController>()->SetupDetailsViewable(view, UiRoot::Of(GetObject()), nullptr,
                                                          [this] { return DeckToDress(); });
  }
  LeaveRoomForLocks();
}

// Cards that the catalogue lacks count as owned, because `ShowCards` can't show a lock for them.
// An empty deck has all its cards, too, and gets the narrow gap.
void ShowCardsScreen::LeaveRoomForLocks() {
  const auto* catalogue = GetService<CardDatabaseService>();
  const bool hasAll = std::ranges::all_of(_deckModel.CardIds, [catalogue](int32_t id) {
    return !catalogue->TryGetRecord(uint32_t(id)) || catalogue->IsCardPurchased(uint32_t(id));
  });
  _cardsParent->SetSpacing({_cardsParent->Spacing().x, hasAll ? _rowGap : _rowGapWithLocks});
}

// Callers have to check for id 0, which means that no skin can be changed: the deck is still
// locked, belongs to somebody else, or its screen is set aside.
DeckModel ShowCardsScreen::DeckToDress() const {
  const bool isUnlocked = _deckModel.DeckType == DeckType::Default || _deckModel.Unlocked;
  if (!isUnlocked || !_cosmeticBannerView->IsOwnDeck() ||
      GetService<ScreenManager>()->IsSetAside(GetObject())) {
    return {};
  }
  return GetService<DeckDatabaseService>()->EditedDeck({_deckModel.Id, _deckModel.DeckType});
}

void ShowCardsScreen::ShowSuperpowers() {
  const auto& pro = GetService<ProfessionalDatabaseService>()->GetRecord(_deckModel.ProfessionalId);
  _superpowerBanner->GetObject().SetActive(pro.id != 0);
  _superpowerBanner->SetColor(pro.GetColor(true, true));
  const auto& chosen = _deckModel.ChosenSuperpowers();
  // A deck without a choice of its own shows the pro's default superpowers.
  const auto& ids = chosen.empty() ? pro.DefaultSuperpowers : chosen;
  // The shorter list decides: superpowers without a place are left out, and places without a
  // superpower stay empty.
  for (size_t i = 0; i < std::min(ids.size(), _superpowerRoots.size()); ++i) {
    CardDataSubject& view = Spawn(_superpowerTemplate, _superpowerRoots[i]);
    view.GetRect().FillParent();
    view.ParseCardData(DisplayCard(*this, GetService<CardDatabaseService>()->GetRecord(ids[i])));
    auto& touch = *view.Get<CardTouchController>();
    touch.SetupDefault(UiRoot::Of(GetObject()));
    // Set after `SetupDefault`, so that the default setup can't replace it.
    touch.OnShortPress = [this, &view] {
      view.Get<CardExpandedViewController>()->ShowExpandedView(UiRoot::Of(GetObject()), true);
    };
  }
}

void ShowCardsScreen::InitializeButtons() {
  const DeckModel& deck = _deckModel;
  const bool isSelected = GetService<DeckDatabaseService>()->CachedSelectedDeckInfo().Equals(deck);
  const bool isOwn = deck.DeckType == DeckType::Default,
             isReadyMade = deck.DeckType == DeckType::Pro;
  // A ready-made deck belongs to the player once it is unlocked; until then, and in a preview,
  // these buttons are hidden.
  const bool isPlayers = !_isPreview && (!isReadyMade || deck.Unlocked);
  _buttons->GetObject().SetActive(isPlayers);
  _favoriteButton->GetObject().SetActive(isPlayers);
  _favoriteButton->Set(deck.Metadata.IsFavorite);
  // For other types of deck these four buttons stay as they are.
  if (isOwn || isReadyMade) {
    _buttonEdit->GetObject().SetActive(isOwn);
    _buttonDuplicate->GetObject().SetActive(deck.IsValid);
    // An incomplete deck can't be copied, and the selected one can't be deleted, so that a
    // selection remains.
    _buttonDelete->GetObject().SetActive(isOwn && !isSelected);
    _buttonTest->GetObject().SetActive(isReadyMade);
  }
  _buttonConfirm->SetInteractable(!isSelected && deck.IsValid);
}

void ShowCardsScreen::OnSelect() {
  GetService<DeckDatabaseService>()->SetSelectedDeck(_deckModel);
  GoTo(*this, MenuPage::Home);
}

void ShowCardsScreen::OnEdit() {
  GoToDeckBuilder(*this, _deckModel);
}

void ShowCardsScreen::OnClose() {
  FadesAway::Begin(GetObject());
}

// Looks at the superpowers as well, but only at chosen ones: the pro's defaults don't count as
// missing.
bool ShowCardsScreen::HasUnactivatedCards() const {
  const auto isMissing = [cards = GetService<CardDatabaseService>()](int32_t id) {
    return !cards->GetPlayerCardData(uint32_t(id)).Activated;
  };
  return std::ranges::any_of(_deckModel.CardIds, isMissing) ||
         std::ranges::any_of(_deckModel.ChosenSuperpowers(), isMissing);
}

void ShowCardsScreen::OnDuplicate() {
  const bool isReadyMade = _deckModel.DeckType == DeckType::Pro;
  if (!isReadyMade && _deckModel.DeckType != DeckType::Default) return;
  // Cheap checks aside, the warning needs all three: a ready-made deck, something missing from it,
  // and no earlier request to be spared.
  if (isReadyMade && HasUnactivatedCards() &&
      !GetService<AppState>()->GetStateVariable(StateKeys::kSkipProDeckDuplicationWarning, false)) {
    // The warning gets its own copy of the deck and does the duplicating itself, so this method
    // ends here and the screen stays open.
    return GetService<ScreenManager>()->Get<ProDeckDuplicationScreen>(
        [deck = _deckModel](ProDeckDuplicationScreen& warning) { warning.Open(deck); });
  }
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "duplicate_deck");
  GetService<DeckDatabaseService>()->DuplicateDeck(_deckModel);
  OnClose();
}

void ShowCardsScreen::OnDelete() {
  // The answer may come when this screen is gone. The id is therefore copied and `self` is
  // checked: the deck is deleted in either case, and only the busy look of the buttons is skipped.
  // `ShowLatest` closes the screen once the deck can't be found.
  const auto remove = [self = Ref(*this), decks = Ref(GetService<DeckDatabaseService>()),
                       id = _deckModel.Id] {
    const auto asked = decks->DeleteDeck(id);
    if (self) self->_buttons->While(asked);
  };
  ShowNotice(*this, "", "Are you sure you want to delete this deck? This action cannot be undone.",
             {{"Cancel"}, {"Delete", remove}});
}

void ShowCardsScreen::OnTest() {
  // Stops before the selection is touched if an alert was shown.
  if (GetService<NetworkedConnection>()->ShowAlertPopups()) return;
  // The practice options aren't told which deck to use, so it is made the selected one first.
  GetService<DeckDatabaseService>()->SetSelectedDeck(_deckModel);
  GetService<ScreenManager>()->Get<IPracticeOptions>([](IPracticeOptions& practice) {
    practice.Initialize(false);
    practice.Open();
  });
}

void ShowCardsScreen::OnClickBrandBanner() {
  Explain(*this, StateKeys::kFtueProDeck, true);
}

void ShowCardsScreen::OnClickFavorite() {
  _favoriteButton->Flip(_deckModel);
}

// Changes a fresh copy and stores it. `_deckModel` isn't touched here; it catches up through
// `ShowLatest`.
void ShowCardsScreen::OnDeckCosmeticChanged(const EquipDeckCosmetic& event) {
  DeckModel deck = DeckToDress();
  if (deck.Id == 0) return;
  WearInDeck(*this, deck, event.Cosmetic);
  GetService<DeckDatabaseService>()->UpdateDeck(deck, true);
}

void ShowCardsScreen::OnDeckCosmeticRemoved(const UnequipDeckCosmetic& event) {
  DeckModel deck = DeckToDress();
  if (deck.Id == 0) return;
  // With no skin in the deck, the banner falls back to the one that the player wears everywhere.
  deck.UnequipCosmetics(event.CardId);
  GetService<DeckDatabaseService>()->UpdateDeck(deck, true);
}
