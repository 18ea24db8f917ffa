/*
 * Fills one subject with a card and the skin it wears, which the row of skins below then works
 * from. The deck that is open decides the scope: with a deck id the choice is for that deck,
 * without one it is for everywhere. A purchase of one of the card's skins runs Initialize again,
 * so the same steps serve for opening and refreshing. Closing marks the card's skins as seen,
 * announces the one it wears and fades the screen away.
 */
#include "collection/skins/CardCosmeticSelectionScreen.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardSubjectData.h"
#include "collection/CollectionsWrapper.h"
#include "collection/builder/DeckBuilder.h"
#include "collection/decks/DeckEditingEvents.h"
#include "collection/decks/ShowCardsScreen.h"
#include "collection/skins/CardCosmeticInventory.h"
#include "core/GameEventDispatcher.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "ui/screens/FadesAway.h"
#include "ui/ways/GoTo.h"

REGISTER_COMPONENT(CardCosmeticSelectionScreen);

void CardCosmeticSelectionScreen::Show(Component& context, int32_t cardId, int32_t cosmeticId) {
  context.GetService<ScreenManager>()->Get<CardCosmeticSelectionScreen>(
      [=](CardCosmeticSelectionScreen& screen) {
        screen.Initialize(screen.GetService<CardDatabaseService>()->GetRecord(cardId), cosmeticId);
      });
}

void CardCosmeticSelectionScreen::Created() {
  Listen(&CardCosmeticSelectionScreen::OnCosmeticPurchased);
}

void CardCosmeticSelectionScreen::Initialize(const CardDbRecord& inCardRecord,
                                             int32_t inCosmeticId) {
  GetObject().SetActive(true);
  // Set before the subject is filled, so that a redraw which the new data brings about already
  // goes to this skin.
  _cosmeticInventory->SetHighlightedCosmetic(inCosmeticId);
  const int32_t cardId = inCardRecord.card_template_id;
  const DeckModel deck = DeckBeingDressed();
  const DeckCosmetic inDeck = deck.GetDeckCosmetic(cardId);
  const auto* skins = GetService<CosmeticDatabaseService>();
  // A skin chosen in the deck goes before the one for everywhere. A deck without a valid entry for
  // the card follows the latter, and globalSkinEquipped records that.
  const auto worn = inDeck.IsValid() ? skins->GetCosmeticById(inDeck.CosmeticId)
                                     : skins->GetGloballyEquippedCosmeticForCard(cardId);
  _screenSubject->globalSkinEquipped = !inDeck.IsValid();
  DataSubjectExtensions::ParseBaseCardDataToSubject(
      *_screenSubject, {.card_db_record = inCardRecord, .Cosmetic = worn.Record}, *this);
  _screenSubject->Set(BoolDataElement(deck.Id == 0), "globalInventory");
  if (_cardNameText) _cardNameText->SetText(inCardRecord.name);
}

DeckModel CardCosmeticSelectionScreen::DeckBeingDressed() const {
  auto& screens = *GetService<ScreenManager>();
  bool isDeckShown = false, isCollectionShown = false;
  DeckModel deck;
  screens.TryGet<ShowCardsScreen>([&](ShowCardsScreen& preview) {
    isDeckShown = true;
    deck = preview.DeckToDress();
  });
  // An open preview settles the matter even when its deck has no id; the builder isn't asked then.
  if (isDeckShown) return deck;
  screens.TryGet<IMainMenu>(
      [&](IMainMenu& menu) { isCollectionShown = menu.IsOn(MenuPage::Collection); });
  screens.TryGet<CollectionsWrapper>([&](CollectionsWrapper& collection) {
    const auto* builder = collection.Find<DeckBuilder>();
    // The builder can still be found while another page or tab is in front, so its deck counts
    // only if all three conditions hold. The menu has to be asked first, as it sets the flag.
    if (isCollectionShown &&
        collection.CurrentCollectionState() == CollectionsWrapper::CollectionState::Decks &&
        builder->IsActiveAndEnabled()) {
      deck = builder->getEditableDeck();
    }
  });
  return deck;
}

void CardCosmeticSelectionScreen::OnCosmeticPurchased(const CosmeticPurchased& event) {
  const CardCosmeticDbRecord& skin = event.Cosmetic.Record;
  // The subject still holds the card on show, so purchases for other cards leave the screen alone.
  if (skin.CardId != _screenSubject->CardTemplateId()) return;
  Initialize(GetService<CardDatabaseService>()->GetRecord(skin.CardId), skin.CosmeticId);
}

void CardCosmeticSelectionScreen::OnClickClose() {
  if (const auto card = _screenSubject->CardDataElement()) {
    auto& database = *GetService<CosmeticDatabaseService>();
    std::vector<int32_t> seen;
    for (const CosmeticPlayerInfo& skin : database.GetCosmeticsForCard(card->CardTemplateID())) {
      seen.push_back(skin.Record.CosmeticId);
    }
    database.DismissUnseenCosmetics(seen);
    // Sent on each closing with a card, even if the player has changed nothing.
    DispatchEvent(WardrobeCosmeticChangedEvent{
        {.CosmeticId = card->CosmeticID(), .CardId = card->CardTemplateID()}});
  }
  FadesAway::Begin(GetObject());
}
