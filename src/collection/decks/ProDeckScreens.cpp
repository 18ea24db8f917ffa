/*
 * Two screens for ready-made decks. The first keeps a copy of the deck until the player agrees to
 * duplicate it; the second fills itself with the deck's banner and friends and then starts its
 * animation, sound and particles.
 */
#include "collection/decks/ProDeckScreens.h"

#include "cards/card/CardDataSubject.h"
#include "collection/decks/Deck.h"
#include "collection/grid/DisplayCard.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/decks/DeckDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Particles.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Toggle.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(ProDeckDuplicationScreen);
REGISTER_COMPONENT(ProDeckUnlockedScreen);

void ProDeckDuplicationScreen::Open(const DeckModel& deck) {
  _deckModel = deck;
  GetObject().SetActive(true);
  _screen->Open();
}

void ProDeckDuplicationScreen::OnDuplicate() {
  // Stored only if he goes ahead; cancelling with the box ticked changes nothing.
  // `ShowCardsScreen` reads it before it asks for this warning.
  if (_doNotShowToggle->IsOn()) {
    GetService<AppState>()->SetStateVariable(StateKeys::kSkipProDeckDuplicationWarning, true);
  }
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "duplicate_deck");
  GetService<DeckDatabaseService>()->DuplicateDeck(_deckModel);
  Close();
}

void ProDeckDuplicationScreen::Close() {
  // Destroyed only in the callback, so that the screen can finish closing first.
  _screen->Close([this] { GetObject().Destroy(); });
}

void ProDeckUnlockedScreen::PlayUnlockSequence(const DeckModel& deck) {
  // Clears what an earlier run has spawned, so the sequence can be played again.
  RecycleAllWidgets();
  GetObject().SetActive(true);
  Deck& banner = Spawn(_deckTemplate, _spawnLocation);
  banner.NetworkInjectData(deck);
  banner.InitializeAsButton(false, false);
  int places = 3;
  for (const CardDbRecord* card : GetService<CardDatabaseService>()->GetRecords(deck.CardIds)) {
    // A place is used up only by a friend, because `||` stops at the other types first. A power
    // between two friends therefore costs nothing.
    if (card->card_type != CardType::Friend || places-- <= 0) continue;
    Spawn(_friendTemplate, _friends).ParseCardData(DisplayCard(*this, *card));
  }
  GetService<AudioManagerService>()->PlaySfxUI("Unlock Card");
  _animator->Trigger("Open");
  _unlockParticleSystem->Clear();
  _unlockParticleSystem->Play();
}
