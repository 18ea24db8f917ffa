/*
 * Lets the player change one deck, named by `_edited`, beside a grid of his activated cards. A
 * change takes a copy from `getEditableDeck`, alters it and hands it to `Save`, which passes it to
 * the deck service. The builder follows that service, so news from there leads to `ShowDeck`,
 * which brings the strips, banner and marks into line with the stored deck. `Initialize` has to
 * name the deck first; until the deck and the catalogue are there the copy has id 0, and methods
 * that see this leave things alone.
 */
#include "collection/builder/DeckBuilder.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardRegularView.h"
#include "cards/card/CardTouchController.h"
#include "cards/card/DynamicCardContainer.h"
#include "collection/builder/DeckSwapCardScreen.h"
#include "collection/decks/Deck.h"
#include "collection/decks/DeckButtons.h"
#include "collection/decks/DeckEditingEvents.h"
#include "collection/decks/DeckTeamCosmeticsBanner.h"
#include "collection/decks/ShowCardsScreen.h"
#include "collection/grid/DisplayCard.h"
#include "collection/pros/ProSelectScreen.h"
#include "core/Logger.h"
#include "core/StringExtensions.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/NewContent.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/decks/DeckEvents.h"
#include "engine/Random.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/InputField.h"
#include "protocol/collection/DeckBuilderEvents.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/effects/EffectSlot.h"
#include "ui/kit/scrolling/SmartScrollRect.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(DeckBuilder);

void DeckBuilder::Created() {
  CardGrid::Created();
  for (int place = 1; place <= DeckModel::MaxCards; ++place) {
    Instantiate(_placeholderTemplate, _parentForPlaceholders->GetRect())
        .Find<Text>()
        ->SetText(std::to_string(place));
  }
  // The places get their height here, in case the size doesn't change again after they are made.
  RectChanged();
}

void DeckBuilder::RectChanged() {
  constexpr float kPlaces = DeckModel::MaxCards;
  const Grid& column = *_parentForDeckCards;
  // The gaps are taken off before the height is shared out. With 12 places, a column 1310 high and
  // gaps of 10, that is (1310 - 110) / 12 = 100.
  const float height = (column.GetRect().Height() - (kPlaces - 1) * column.Spacing().y) / kPlaces;
  // Both grids get the same height, so that a strip fits the numbered place behind it. The widths
  // stay.
  for (const auto& grid : {_parentForDeckCards, _parentForPlaceholders}) {
    grid->SetCellSize({grid->CellSize().x, height});
  }
}

void DeckBuilder::Enabled() {
  Explain(*this, StateKeys::kFtueEditDeck);
  Follow<DeckDatabaseService>(*this, &DeckBuilder::ShowDeck);
  Listen(&DeckBuilder::OnSelectDeckCosmetic);
  Listen(&DeckBuilder::OnRemoveDeckCosmetic);
  Listen(&DeckBuilder::OnAddToDeck);
  Listen(&DeckBuilder::OnRemoveFromDeck);
  Follow<CardDatabaseService>(*this, &DeckBuilder::RefreshInventory);
  // The handlers above are in place by now, so a deck or catalogue that arrives later is still
  // shown.
  if (!IsInitialized()) return;
  ShowDeck();
  RefreshInventory();
}

void DeckBuilder::Initialize(const DeckModel& deck) {
  // This goes before the rest, because `IsInitialized` and `getEditableDeck` look the deck up by
  // it, also in `Enabled` when the object wakes up in the next line.
  _edited = {deck.Id, deck.DeckType};
  GetObject().SetActive(true);
  // `_edited` stays set even when this returns, so the deck appears once the services have brought
  // it.
  if (!IsInitialized()) return;
  auto* decks = GetService<DeckDatabaseService>();
  decks->SetSelectedDeck(deck);
  decks->ValidateDeck(getEditableDeck());
  // They wear their marks this once, even those that he has to scroll to.
  auto* news = GetService<NewContentPlayerPreference>();
  // The ids are copied before the records are removed, and both before `RefreshInventory`, whose
  // cells take their marks from this copy in `SetUpCell`.
  _newCards.clear();
  for (const auto& card : news->GetRecordsOfType(eNewContentType::Card)) _newCards.insert(card.Id);
  news->RemoveAllRecordsOfType(eNewContentType::Card);
  ShowDeck();
  RefreshInventory();
}

// Gives a copy: changes to it count only after `Save`. Cards that aren't active are left out, so
// with 8 inactive a deck of 5, 8 and 9 comes back without it, and the next save stores it that
// way.
DeckModel DeckBuilder::getEditableDeck() const {
  const auto* cards = GetService<CardDatabaseService>();
  if (!cards->IsLoaded()) return {};
  DeckModel deck = GetService<DeckDatabaseService>()->EditedDeck(_edited);
  std::erase_if(deck.CardIds, [cards](int32_t id) { return !cards->GetRecord(id).active; });
  SortDeck(deck.CardIds);
  return deck;
}

void DeckBuilder::SaveDeck() {
  Save(getEditableDeck());
}

void DeckBuilder::Save(const DeckModel& deck) {
  // Id 0 means that there is no deck yet. Saving that default would write an empty deck.
  if (deck.Id != 0) GetService<DeckDatabaseService>()->UpdateDeck(deck, true);
}

// The player's cards.

void DeckBuilder::RefreshInventory() {
  ReapplyInPlace();
  // A scroll that is still under way is stopped, so that two of them don't pull at the list.
  _scrollToNewCard.Stop();
  if (_newlyPurchasedCardId > 0 && IsActiveAndEnabled()) _scrollToNewCard = Run(ScrollToNewCard());
}

void DeckBuilder::SetNewCard(int32_t cardId) {
  // The id merely waits here. The next `RefreshInventory` with the builder active starts the
  // scrolling.
  _newlyPurchasedCardId = cardId;
  _currentFilter.ClearFilters();
}

Task DeckBuilder::ScrollToNewCard() {
  co_await Pause(1);
  // The id is dropped only when the card was found, so a later refresh tries again for one that
  // isn't in the grid yet. The offset is half a cell: 100 for a height of 200.
  if (ScrollToCard(_newlyPurchasedCardId, 0.3, _list->CellSize().y / 2)) _newlyPurchasedCardId = -1;
}

CardList DeckBuilder::Candidates() const {
  return GetService<CardDatabaseService>()->ActivatedCards();
}

CardGrid::GroupingType DeckBuilder::GroupingOf(int sort) const {
  using enum CardGroupingControl::GroupingType;
  constexpr GroupingType kGroupings[] = {Class, Name, Cost, Health, RecentlyUnlocked};
  // The index follows the order of `DeckBuilderSorts`: 2 gives `Cost`. A number out of range gives
  // `Class`, and so does -1, which the cast turns into a huge one.
  return size_t(sort) < std::size(kGroupings) ? kGroupings[sort] : Class;
}

void DeckBuilder::SetUpCell(DynamicCardContainer& cell, int32_t cardId) {
  // This has to come first: it adds the touch controller where there is none, and the next line
  // relies on it.
  OpenDetailsOnTap(cell);
  auto& touch = *cell.CardSubject()->Get<CardTouchController>();
  // The present handler is copied into the new one before it is replaced, so a tap still opens the
  // details and then also takes the mark off.
  touch.OnShortPress = [this, cardId, openDetails = touch.OnShortPress] {
    openDetails();
    _newCards.erase(cardId);
    ForgetNew(cardId);
  };
  if (_newCards.contains(cardId)) cell.SetIsNew(true);
  MarkInDeck(cell, IsInDeck(cardId));
}

void DeckBuilder::OpenDetailsOnTap(DynamicCardContainer& view) {
  CardDataSubject& card = *view.CardSubject();
  card.GetObject().GetOrAdd<CardTouchController>().SetupDetailsDeck(
      [this] { return getEditableDeck(); }, card);
}

void DeckBuilder::MarkInDeck(DynamicCardContainer& cell, bool isInDeck) {
  CardDataSubject& card = *cell.CardSubject();
  // A card without a regular view gets just the "InDeck" value.
  if (auto* view = card.Get<CardRegularView>()) view->ToggleSelected(isInDeck);
  card.Set(BoolDataElement(isInDeck), "InDeck");
}

void DeckBuilder::OnToggleSortUI(bool value) {
  _filterUI->GetObject().SetActive(value);
  // `CoveredHeight` depends on whether the bar is active, so the grid has to be laid out anew
  // after the switch.
  ReapplyInPlace();
}

float DeckBuilder::CoveredHeight() const {
  // Rounded up, so that a bar of 83.2 covers 84 and no row begins beneath its edge. A hidden bar
  // covers nothing.
  return _filterUI->GetObject().IsActive() ? std::ceil(_filterUI->Height()) : 0;
}

void DeckBuilder::OnOpenTextSearch() {
  _searchBar->SetActive(true);
  ReapplyInPlace();
  _searchBar->Find<InputField>()->BeginEditing();
}

// The deck's cards.

bool DeckBuilder::IsInDeck(int32_t cardId) const {
  // This reads the stored deck and not the filtered copy, so a card that is no longer active still
  // counts as being in the deck.
  const DeckModel deck = GetService<DeckDatabaseService>()->EditedDeck(_edited);
  return std::ranges::count(deck.CardIds, cardId) > 0;
}

bool DeckBuilder::CanAdd(int32_t cardId) const {
  // A card among the shown ones is refused quietly if the deck has it already. One that isn't
  // among them is refused with an error in the log.
  if (std::ranges::count(ShownCards(), cardId) > 0) return !IsInDeck(cardId);
  LogError("Tried to insert card into deck that is not valid in player's inventory CardID: {}",
           cardId);
  return false;
}

void DeckBuilder::OnAddToDeck(const AddToDeck& event) {
  TryAddCardToEditableDeck(event.CardTemplateId);
}

void DeckBuilder::TryAddCardToEditableDeck(int32_t cardId) {
  DeckModel deck = getEditableDeck();
  if (deck.Id == 0 || IsInDeck(cardId)) return;
  // With 11 cards the new one is simply added; with 12 the player picks which one goes.
  if (std::ssize(deck.CardIds) >= DeckModel::MaxCards) {
    return GetService<ScreenManager>()->Get<DeckSwapCardScreen>(
        [self = Ref(*this), cardId, cards = deck.CardIds](DeckSwapCardScreen& swap) {
          // `picked` is the card that leaves the deck and `tentative` the one that comes in.
          const auto replace = [self](int32_t picked, int32_t tentative) {
            self->ReplaceCardInDeck(picked, tentative);
          };
          swap.Initialize(cards, cardId, replace, "");
          swap.Open();
        });
  }
  if (!GetService<CardDatabaseService>()->IsCardPurchased(uint32_t(cardId))) return;
  if (CanAdd(cardId)) AddCardToEditableDeck(std::move(deck), cardId);
}

void DeckBuilder::ReplaceCardInDeck(int32_t cardToReplace, int32_t replacement) {
  // Both conditions are tested before anything changes, and the removal below touches a copy. A
  // full deck goes from 12 to 11 and back to 12 there, and is saved once.
  if (!IsInDeck(cardToReplace) || !CanAdd(replacement)) return;
  DeckModel deck = getEditableDeck();
  std::erase(deck.CardIds, cardToReplace);
  AddCardToEditableDeck(std::move(deck), replacement);
}

void DeckBuilder::OnRemoveFromDeck(const RemoveFromDeck& event) {
  RemoveCardFromEditableDeck(event.CardTemplateId);
}

void DeckBuilder::RemoveCardFromEditableDeck(int32_t cardId) {
  if (!IsInDeck(cardId)) return;
  DeckModel deck = getEditableDeck();
  std::erase(deck.CardIds, cardId);
  // The strip isn't removed here. `CreateDeckCards` does that when the changed deck is shown.
  Save(deck);
  DispatchEvent(DeckCardsModified{});
}

void DeckBuilder::OnPlaceholderClick() {
  std::vector<int32_t> cards = ShownCards();
  std::erase_if(cards, [this](int32_t id) { return IsInDeck(id); });
  // With no card left there would be no index to draw.
  if (cards.empty()) return;
  TryAddCardToEditableDeck(cards[size_t(Random::Current().Int(0, int(cards.size())))]);
}

void DeckBuilder::AddCardToEditableDeck(DeckModel deck, int32_t added) {
  // The sound gets the number of cards before the new one is added: 4 for the fifth card.
  GetService<AudioManagerService>()
      ->PlaySfxGeneric("Add Card to Deck")
      .SetParameter("Add Card", float(deck.CardIds.size()));
  deck.CardIds.push_back(added);
  SortDeck(deck.CardIds);
  Save(deck);
  DispatchEvent(DeckCardsModified{});
  const auto place = _deckCards.find(added);
  // The strip is made by `CreateDeckCards` when the saved deck is shown. Without one there is
  // nothing to animate.
  if (place == _deckCards.end()) return;
  CardDataSubject& strip = *place->second->CardSubject();
  // The strip slides in from half its width: one 300 wide starts at x = 150.
  MoveTo(strip, {0, 0}, 0.15).From(Vec2(strip.GetRect().Width() / 2, 0));
  LoadEffect(strip, "VFX/FX_Deckbuilder_card_added",
             [&strip](const Template<>& effect) { Instantiate(effect, strip); });
}

void DeckBuilder::SortDeck(std::vector<int32_t>& cardIds) const {
  CardList cards = GetService<CardDatabaseService>()->GetRecords(cardIds);
  // The fields count in this order, so of two cards with the same type and cost the one with less
  // health comes first, and the name decides last.
  std::ranges::stable_sort(cards, {}, [](const CardDbRecord* card) {
    return std::tie(card->card_type, card->cost, card->health, card->name);
  });
  cardIds.clear();
  for (const CardDbRecord* card : cards) cardIds.push_back(card->card_template_id);
}

void DeckBuilder::ShowDeck() {
  const DeckModel deck = getEditableDeck();
  // Without a deck the strips and the banner stay as they were.
  if (deck.Id == 0) return;
  CreateDeckCards(deck);
  _bannerDeckView->NetworkInjectData(deck);
  _favoriteButton->Set(deck.Metadata.IsFavorite);
  _teamBanner->UpdateDeck(deck);
  DispatchEvent(UpdateEditableDeckUI{.DeckModel = deck});
}

void DeckBuilder::CreateDeckCards(const DeckModel& deck) {
  // Strips are kept where they can be. With strips for 3 and 5 and a deck of 5 and 8, the strip of
  // 3 is recycled and its cells lose their mark, 5 stays, and 8 gets a new one below.
  std::erase_if(_deckCards, [&](const auto& strip) {
    if (std::ranges::count(deck.CardIds, strip.first) > 0) return false;
    RecycleWidget(strip.second.Get());
    for (DynamicCardContainer* cell : CellsOf(strip.first)) MarkInDeck(*cell, false);
    return true;
  });
  for (const int32_t id : deck.CardIds) {
    Ref<DynamicCardContainer>& strip = _deckCards[id];
    if (!strip) {
      strip = Spawn(_deckCardContainer, _parentForDeckCards->GetRect());
      strip->SetSubjectData(DisplayCard(*this, GetService<CardDatabaseService>()->GetRecord(id)),
                            false, false);
      OpenDetailsOnTap(*strip);
      MarkInDeck(*strip, true);
      for (DynamicCardContainer* cell : CellsOf(id)) MarkInDeck(*cell, true);
    }
    // The map is ordered by id, the column by `SortDeck`. Putting the strips at the end one after
    // another gives them the order of the deck.
    strip->GetObject().SetSiblingIndex(-1);
  }
}

// Its name, star, pro and skins.

void DeckBuilder::OnNameTapped() {
  // What he types takes the place of a name that isn't his.
  if (DeckDatabaseService::IsUnnamed(getEditableDeck())) {
    _bannerDeckView->Find<InputField>()->SelectAll();
  }
}

void DeckBuilder::OnNameEdited(const std::string& name) {
  DeckModel deck = getEditableDeck();
  // A name made up of blanks becomes empty here and is refused below.
  const std::string written = String_Extensions::Trim(name);
  auto* decks = GetService<DeckDatabaseService>();
  // An empty one is refused: the field gets the former name back. That may stand there translated.
  if (written.empty() || written == decks->ShownName(deck)) return ShowDeck();
  deck.Name = written;
  decks->ValidateDeck(deck);
  Save(deck);
}

void DeckBuilder::OnClickFavorite() {
  if (IsInitialized()) _favoriteButton->Flip(getEditableDeck());
}

void DeckBuilder::OnClickSwapProfessional() {
  if (!IsInitialized()) return;
  const auto takePro = [self = Ref(*this)](const DeckModel& chosen) {
    if (!self) return;
    // The deck is read again when the choice is made, and takes over just the pro and the
    // superpowers, so other changes made in the meantime aren't overwritten.
    DeckModel deck = self->getEditableDeck();
    if (!deck.Equals(chosen)) return;
    deck.ProfessionalId = chosen.ProfessionalId;
    deck.SuperpowerIds = chosen.SuperpowerIds;
    self->Save(deck);
  };
  GetService<ScreenManager>()->Get<ProSelectScreen>(
      [deck = getEditableDeck(), takePro](ProSelectScreen& screen) {
        screen.Initialize(deck, takePro);
      });
}

bool DeckBuilder::IsDeckPreviewed() const {
  return GetService<ScreenManager>()->TryGet<ShowCardsScreen>();
}

void DeckBuilder::OnSelectDeckCosmetic(const EquipDeckCosmetic& event) {
  DeckModel deck = getEditableDeck();
  // While the deck's cards are shown on their own screen, the choice belongs to that screen, and
  // the builder must not save it as well.
  if (deck.Id == 0 || IsDeckPreviewed()) return;
  WearInDeck(*this, deck, event.Cosmetic);
  Save(deck);
}

void DeckBuilder::OnRemoveDeckCosmetic(const UnequipDeckCosmetic& event) {
  DeckModel deck = getEditableDeck();
  if (deck.Id == 0 || IsDeckPreviewed()) return;
  deck.UnequipCosmetics(event.CardId);
  LogInfo("Unequipping all cosmetics for card {}", event.CardId);
  Save(deck);
}
