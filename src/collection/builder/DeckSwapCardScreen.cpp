/*
 * Offers the cards that could leave a deck and hands the chosen id, with the id of the waiting
 * card, to the opener's callback. Initialize fills and activates the object and has to come before
 * Open, which starts the overlay. Pick and Close are the two ways out, and both end in Destroy.
 * They share `_closing`, so that a pick and a close can't both go through.
 */
#include "collection/builder/DeckSwapCardScreen.h"

#include "cards/card/CardDataSubject.h"
#include "collection/decks/DeckEditingEvents.h"
#include "collection/grid/DisplayCard.h"
#include "core/ListenToAny.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/TutorialEvents.h"

REGISTER_COMPONENT(DeckSwapCardScreen);

void DeckSwapCardScreen::Enabled() {
  ListenToAny<DeckCardsModified>(*this, &DeckSwapCardScreen::Close);
}

void DeckSwapCardScreen::Initialize(std::span<const int32_t> swapCards, int32_t tentativeCardId,
                                    Picked onCardClick, std::string_view description) {
  _tentativeCardId = tentativeCardId;
  _onCardClick = std::move(onCardClick);
  if (!description.empty()) _description->SetText(description);
  RecycleAllWidgets();
  GetObject().SetActive(true);
  for (const int32_t id : swapCards) {
    const CardDbRecord& record = GetService<CardDatabaseService>()->GetRecord(id);
    // A record of type Nil gets no widget, so it can't be picked.
    if (record.card_type == CardType::Nil) continue;
    CardDataSubject& view = Spawn(_cardTemplate, _contentParent);
    view.ParseCardData(DisplayCard(*this, record));
    view.Get<Button>()->clicked.Add(this, [this, id] { Pick(id); });
  }
}

void DeckSwapCardScreen::Open() {
  _screen->Open();
}

void DeckSwapCardScreen::Close() {
  if (_closing) return;
  _screen->Close([this] { GetObject().Destroy(); });
  _closing = _screen->IsClosing();  // it doesn't while it is still opening
}

void DeckSwapCardScreen::ToggleClose(bool closeEnabled) {
  _closeButton->SetInteractable(closeEnabled);
  _closeButton->GetObject().GetOrAdd<GroupFade>().SetAlpha(closeEnabled ? 1 : 0.15f);
  _underlay->SetInteractable(closeEnabled);
}

void DeckSwapCardScreen::Pick(int32_t cardId) {
  // A second tap, or a tap while the overlay is closing, stops here, so the callback runs at most
  // once. Should the swap send DeckCardsModified, Close finds the flag set and returns too.
  if (std::exchange(_closing, true)) return;
  DispatchEvent(TutorialCheckpoint{"DeckSwapCardScreen"});
  _onCardClick(cardId, _tentativeCardId);
  GetObject().Destroy();
}
