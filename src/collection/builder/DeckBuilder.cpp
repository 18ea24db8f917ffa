#include "collection/builder/DeckBuilder.h"

#include "collection/builder/DeckSwapCardScreen.h"
#include "collection/card/CardDataSubject.h"
#include "collection/card/CardRegularView.h"
#include "collection/card/CardTouchController.h"
#include "collection/card/DynamicCardContainer.h"
#include "collection/decks/Deck.h"
#include "collection/decks/DeckButtons.h"
#include "collection/decks/DeckEditingEvents.h"
#include "collection/decks/DeckTeamCosmeticsBanner.h"
#include "collection/decks/ShowCardsScreen.h"
#include "collection/grid/DisplayCard.h"
#include "collection/pros/ProSelectScreen.h"
#include "core/ListenToAny.h"
#include "core/Logger.h"
#include "core/StringExtensions.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/NewContent.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/decks/DeckEvents.h"
#include "engine/Random.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/InputField.h"
#include "protocol/collection/DeckBuilderEvents.h"
#include "tutorial/FtueService.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/effects/EffectSlot.h"
#include "ui/kit/scrolling/SmartScrollRect.h"

REGISTER_COMPONENT(DeckBuilder);

void DeckBuilder::Created() {
  CardGrid::Created();
  for (int place = 1; place <= DeckModel::MaxCards; ++place) {
    Instantiate(_placeholderTemplate, _parentForPlaceholders->GetRect())
        .Find<Text>()
        ->SetText(std::to_string(place));
  }
  RectChanged();
}

void DeckBuilder::RectChanged() {
  constexpr float kPlaces = DeckModel::MaxCards;
  const Grid& column = *_parentForDeckCards;
  const float height = (column.GetRect().Height() - (kPlaces - 1) * column.Spacing().y) / kPlaces;
  for (const auto& grid : {_parentForDeckCards, _parentForPlaceholders}) {
    grid->SetCellSize({grid->CellSize().x, height});
  }
}

void DeckBuilder::Enabled() {
  GetService<FtueService>()->ShowFtue(std::string(StateKeys::kFtueEditDeck));
  Listen(&DeckBuilder::OnDeckUpdated);
  Listen(&DeckBuilder::OnSelectDeckCosmetic);
  Listen(&DeckBuilder::OnRemoveDeckCosmetic);
  Listen(&DeckBuilder::OnAddToDeck);
  Listen(&DeckBuilder::OnRemoveFromDeck);
  ListenToAny<CardPurchased, PlayerCardsUpated>(*this, &DeckBuilder::RefreshInventory);
  if (IsInitialized()) RefreshInventory();
}

void DeckBuilder::Initialize(const DeckModel& deck) {
  const DeckModel former = std::exchange(_editableDeck, {});
  GetObject().SetActive(true);
  if (deck.Id == 0) return;
  // While a save is on its way, everybody else still has the deck as it was before.
  const bool isNewer = former.Equals(deck) && IsAsking(*this, typeid(UpdateDeckRequest));
  _editableDeck = isNewer ? former : deck;
  std::erase_if(_editableDeck.CardIds, [this](int32_t id) {
    return !GetService<CardDatabaseService>()->GetRecord(id).active;
  });
  SortDeck();
  auto* decks = GetService<DeckDatabaseService>();
  decks->SetSelectedDeck(deck);
  decks->ValidateDeck(_editableDeck);
  FadeTo(*_groupFader, 1, 0.33).From(0.f);
  RecycleWidgets(_deckCardContainer);
  _deckCards.clear();
  ShowDeckCards();
  ShowDeck();
  RefreshInventory();
  // Only now, so that they wear their marks this once.
  GetService<NewContentPlayerPreference>()->RemoveAllRecordsOfType(eNewContentType::Card);
}

void DeckBuilder::SaveDeck() {
  if (IsInitialized()) GetService<DeckDatabaseService>()->UpdateDeck(_editableDeck, true);
}

// The player's cards.

void DeckBuilder::RefreshInventory() {
  CardGrid::RefreshInventory();
  _scrollToNewCard.Stop();
  if (_newlyPurchasedCardId > 0 && IsActiveAndEnabled()) _scrollToNewCard = Run(ScrollToNewCard());
}

Task DeckBuilder::ScrollToNewCard() {
  co_await Pause(1);
  const auto* cards = GetService<CardDatabaseService>();
  const bool isHidden = std::ranges::count(ShownCards(), _newlyPurchasedCardId) == 0 &&
                        cards->GetPlayerCardData(uint32_t(_newlyPurchasedCardId)).Activated;
  // By a filter that was left on.
  if (isHidden && _currentFilter.HasFilters()) OnClearFilters();
  if (ScrollToCard(_newlyPurchasedCardId, 0.3, _list->CellSize().y / 2)) _newlyPurchasedCardId = -1;
}

CardList DeckBuilder::Candidates() const {
  return GetService<CardDatabaseService>()->ActivatedCards();
}

CardGrid::GroupingType DeckBuilder::GroupingOf(int sort) const {
  using enum CardGroupingControl::GroupingType;
  constexpr GroupingType kGroupings[] = {Class, Name, Cost, Health, RecentlyUnlocked};
  return size_t(sort) < std::size(kGroupings) ? kGroupings[sort] : Class;
}

void DeckBuilder::SetUpCell(DynamicCardContainer& cell, int32_t cardId) {
  OpenDetailsOnTap(cell);
  auto& touch = *cell.CardSubject()->Get<CardTouchController>();
  touch.OnShortPress = [this, cardId, openDetails = touch.OnShortPress] {
    openDetails();
    ForgetNew(cardId);
  };
  MarkInDeck(cell, IsInDeck(cardId));
}

void DeckBuilder::OpenDetailsOnTap(DynamicCardContainer& view) {
  CardDataSubject& card = *view.CardSubject();
  card.GetObject().GetOrAdd<CardTouchController>().SetupDetailsDeck(
      [this] { return _editableDeck; }, card);
}

void DeckBuilder::MarkInDeck(DynamicCardContainer& cell, bool isInDeck) {
  CardDataSubject& card = *cell.CardSubject();
  if (auto* view = card.Get<CardRegularView>()) view->ToggleSelected(isInDeck);
  card.Set(BoolDataElement(isInDeck), "InDeck");
}

void DeckBuilder::OnToggleSortUI(bool value) {
  _filterUI->GetObject().SetActive(value);
  ReapplyInPlace();
}

float DeckBuilder::CoveredHeight() const {
  return _filterUI->GetObject().IsActive() ? std::ceil(_filterUI->Height()) : 0;
}

void DeckBuilder::OnOpenTextSearch() {
  _searchBar->SetActive(true);
  _searchBar->Find<InputField>()->BeginEditing();
}

// The deck's cards.

bool DeckBuilder::IsInDeck(int32_t cardId) const {
  return std::ranges::count(_editableDeck.CardIds, cardId) > 0;
}

bool DeckBuilder::CanAdd(int32_t cardId) const {
  if (std::ranges::count(ShownCards(), cardId) > 0) return !IsInDeck(cardId);
  LogError("Tried to insert card into deck that is not valid in player's inventory CardID: {}",
           cardId);
  return false;
}

void DeckBuilder::OnAddToDeck(const AddToDeck& event) {
  TryAddCardToEditableDeck(event.CardTemplateId);
}

void DeckBuilder::TryAddCardToEditableDeck(int32_t cardId) {
  if (!IsInitialized() || IsInDeck(cardId)) return;
  if (std::ssize(_editableDeck.CardIds) >= DeckModel::MaxCards) {
    return GetService<ScreenManager>()->Get<DeckSwapCardScreen>(
        [self = Ref(*this), cardId](DeckSwapCardScreen& swap) {
          const auto replace = [self](int32_t picked, int32_t tentative) {
            self->ReplaceCardInDeck(picked, tentative);
          };
          swap.Initialize(self->_editableDeck.CardIds, cardId, replace, "");
          swap.Open();
        });
  }
  if (!GetService<CardDatabaseService>()->IsCardPurchased(uint32_t(cardId))) return;
  if (!CanAdd(cardId)) return;
  AddCardToEditableDeck(cardId);
  SaveDeckAndSendNotifications();
}

void DeckBuilder::ReplaceCardInDeck(int32_t cardToReplace, int32_t replacement) {
  if (!IsInDeck(cardToReplace) || !CanAdd(replacement)) return;
  RemoveCardFromEditableDeck(cardToReplace);
  AddCardToEditableDeck(replacement);
  SaveDeckAndSendNotifications();
}

void DeckBuilder::OnRemoveFromDeck(const RemoveFromDeck& event) {
  if (!IsInDeck(event.CardTemplateId)) return;
  RemoveCardFromEditableDeck(event.CardTemplateId);
  SaveDeckAndSendNotifications();
}

void DeckBuilder::OnPlaceholderClick() {
  CardList cards = Candidates();
  std::erase_if(cards, [this](const CardDbRecord* card) {
    return card->card_type == CardType::Superpower || IsInDeck(card->card_template_id);
  });
  if (cards.empty()) return;
  TryAddCardToEditableDeck(
      cards[size_t(Random::Current().Int(0, int(cards.size())))]->card_template_id);
}

void DeckBuilder::AddCardToEditableDeck(int32_t cardId) {
  GetService<AudioManagerService>()
      ->PlaySfxGeneric("Add Card to Deck")
      .SetParameter("Add Card", float(_editableDeck.CardIds.size()));
  _editableDeck.CardIds.push_back(cardId);
  SortDeck();
  ShowDeckCards();
  for (DynamicCardContainer* cell : CellsOf(cardId)) MarkInDeck(*cell, true);
  CardDataSubject& strip = *_deckCards.at(cardId)->CardSubject();
  MoveTo(strip, {0, 0}, 0.15).From(Vec2(strip.GetRect().Width() / 2, 0));
  LoadEffect(strip, "VFX/FX_Deckbuilder_card_added",
             [&strip](const Template<>& effect) { Instantiate(effect, strip); });
}

void DeckBuilder::RemoveCardFromEditableDeck(int32_t cardId) {
  std::erase(_editableDeck.CardIds, cardId);
  RecycleWidget(_deckCards.extract(cardId).mapped().Get());
  for (DynamicCardContainer* cell : CellsOf(cardId)) MarkInDeck(*cell, false);
}

void DeckBuilder::SortDeck() {
  CardList cards = GetService<CardDatabaseService>()->GetRecords(_editableDeck.CardIds);
  std::ranges::stable_sort(cards, {}, [](const CardDbRecord* card) {
    return std::tie(card->card_type, card->cost, card->health, card->name);
  });
  _editableDeck.CardIds.clear();
  for (const CardDbRecord* card : cards) _editableDeck.CardIds.push_back(card->card_template_id);
}

void DeckBuilder::ShowDeckCards() {
  for (const int32_t id : _editableDeck.CardIds) {
    Ref<DynamicCardContainer>& strip = _deckCards[id];
    if (!strip) {
      strip = Spawn(_deckCardContainer, _parentForDeckCards->GetRect());
      strip->SetSubjectData(DisplayCard(*this, GetService<CardDatabaseService>()->GetRecord(id)),
                            false, false);
      OpenDetailsOnTap(*strip);
      MarkInDeck(*strip, true);
    }
    strip->GetObject().SetSiblingIndex(-1);
  }
}

void DeckBuilder::ShowDeck() {
  _bannerDeckView->NetworkInjectData(_editableDeck);
  _teamBanner->UpdateDeck(_editableDeck);
  DispatchEvent(UpdateEditableDeckUI{.DeckModel = _editableDeck});
}

void DeckBuilder::SaveDeckAndSendNotifications() {
  ShowDeck();
  SaveDeck();
  DispatchEvent(DeckCardsModified{});
}

// Its name, star, pro and skins.

void DeckBuilder::OnNameEdited(const std::string& name) {
  if (!IsInitialized()) return;
  // An empty one is refused: the field gets the former name back.
  if (const std::string trimmed = String_Extensions::Trim(name); !trimmed.empty()) {
    _editableDeck.Name = trimmed;
    GetService<DeckDatabaseService>()->ValidateDeck(_editableDeck);
    SaveDeck();
  }
  ShowDeck();
}

void DeckBuilder::OnClickFavorite() {
  if (!IsInitialized()) return;
  const DeckModel before = _editableDeck;
  _favoriteButton->Flip(_editableDeck).Then(*this, [this, before](const auto& reply) {
    if (reply || !before.Equals(_editableDeck)) return;
    _editableDeck.Metadata.IsFavorite = before.Metadata.IsFavorite;
    _favoriteButton->Set(before.Metadata.IsFavorite);
  });
}

void DeckBuilder::OnClickSwapProfessional() {
  if (!IsInitialized()) return;
  const auto takePro = [self = Ref(*this)](const DeckModel& chosen) {
    if (!self || !self->_editableDeck.Equals(chosen)) return;
    self->_editableDeck.ProfessionalId = chosen.ProfessionalId;
    self->_editableDeck.SuperpowerIds = chosen.SuperpowerIds;
    self->ShowDeck();
    self->SaveDeck();
  };
  GetService<ScreenManager>()->Get<ProSelectScreen>(
      [deck = _editableDeck, takePro](ProSelectScreen& screen) {
        screen.Initialize(deck, takePro);
      });
}

bool DeckBuilder::IsAnotherDeckPreviewed() const {
  bool isAnother = false;
  GetService<ScreenManager>()->TryGet<ShowCardsScreen>(
      [&](ShowCardsScreen& preview) { isAnother = !preview.ShownDeck().Equals(_editableDeck); });
  return isAnother;
}

void DeckBuilder::OnSelectDeckCosmetic(const EquipDeckCosmetic& event) {
  if (!IsInitialized() || IsAnotherDeckPreviewed()) return;
  WearInDeck(*this, _editableDeck, event.Cosmetic);
  SaveDeck();
}

void DeckBuilder::OnRemoveDeckCosmetic(const UnequipDeckCosmetic& event) {
  if (!IsInitialized() || IsAnotherDeckPreviewed()) return;
  _editableDeck.UnequipCosmetics(event.CardId);
  LogInfo("Unequipping all cosmetics for card {}", event.CardId);
  SaveDeck();
}

void DeckBuilder::OnDeckUpdated(const DeckUpdated& event) {
  if (!event.Deck.Equals(_editableDeck)) {
    return LogWarning("DeckUpdated received but it's not for the edited deck?");
  }
  // The rest of the answer may be older than what the player has done since.
  _editableDeck.Metadata.IsFavorite = event.Deck.Metadata.IsFavorite;
  _favoriteButton->Set(_editableDeck.Metadata.IsFavorite);
  _teamBanner->UpdateDeck(_editableDeck);
}
