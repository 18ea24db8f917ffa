/*
 * Runs the draft of a starting hand, from the deal to the fade-out. OnShow clears what an earlier
 * draft left and sets the limit, OnPicked counts picks against it and sends a copy of the card to
 * the row of chosen ones, and OnHide starts a delayed fade that ends by switching the screen off.
 * A draft can open while the last one is still fading, so OnShow first stops that task.
 * StandardDraftSlot animates the frame around an offered card.
 */
#include "match/draft/StandardDraftScreen.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardTouchController.h"
#include "core/GameEventDispatcher.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "protocol/lobby/Draft.h"
#include "protocol/match/MatchEvents.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(StandardDraftSlot);
REGISTER_COMPONENT(StandardDraftScreen);

namespace {
constexpr Seconds kBetweenDealtCards = 0.06;
constexpr Seconds kLastLookAtPicks = 0.5;
constexpr Seconds kFadeOut = 0.2;  // the last of it
}  // namespace

void StandardDraftSlot::AnimateMoveTo(CardDataSubject& card, Object& newParent,
                                      std::function<void()> onComplete) {
  for (const Ref<Image>& image : cardBGImage) {
    if (card.GetCardType() == CardType::Power) image->SetSprite(cardPowerBG);
    if (card.GetCardType() == CardType::Friend) image->SetSprite(cardFriendBG);
  }
  animator->Trigger("Activate");
  // Keeping the world position lets the card start its flight from where it is seen; the offsets
  // then shrink to zero in the new parent.
  card.GetObject().SetParent(&newParent, Keep::World);
  OffsetsTo(card, {}, {}, 0.33).Delay(0.05);
  Run(ShowFrame(std::move(onComplete)));
}

// The fade isn't awaited, so `onComplete` runs after 0.15 + 0.3 = 0.45 seconds, just after the
// card lands at 0.05 + 0.33 = 0.38.
Task StandardDraftSlot::ShowFrame(std::function<void()> onComplete) {
  _frame->SetAlpha(0);
  co_await Pause(0.15);
  FadeTo(*_frame, 1, 0.1);
  co_await Pause(0.3);
  if (onComplete) onComplete();
}

void StandardDraftSlot::Reset() {
  // Tasks go first: a ShowFrame still in its pause would otherwise fade the frame in again after
  // the reset.
  StopTasks();
  StopTweens(*_frame);
  _frame->SetAlpha(0);
}

void StandardDraftScreen::Created() {
  DraftScreen::Created();
  Listen(&StandardDraftScreen::OnSlot);
  Listen(&StandardDraftScreen::OnShow);
  Listen(&StandardDraftScreen::OnWaiting);
  Listen(&StandardDraftScreen::OnHide);
  Listen(&StandardDraftScreen::OnInstantiateCard);
  GetObject().SetActive(false);
}

// Leaves the offers of a team builder unconsumed. Room 1 means an empty place; when none is left,
// the slot goes below the screen itself.
void StandardDraftScreen::OnSlot(const DraftSlots::Offer& offer) {
  if (_mode == GameMode::TeamBuilder) return;
  if (!DraftSlots::IsInOwnDraft(*this, offer.TCommand.card_slot_data)) return;
  Object* place = DraftSlots::FirstWithRoom(_slotParents, 1);
  DraftSlots::Take(offer, _slotTemplate, place ? *place : GetObject());
}

void StandardDraftScreen::OnShow(const ShowStandardDraftCommand& command) {
  // A HideSoon still under way would switch off the draft that is just opening. Its fade is
  // stopped too, before alpha returns to 1.
  _hiding.Stop();
  StopTweens(*Get<GroupFade>());
  Get<GroupFade>()->SetAlpha(1);
  ClearPicks();
  HideTimer();
  GetObject().SetActive(true);
  _waitingForOpponentBanner->SetActive(false);
  _cardOptions->SetActive(true);
  _cardsSelectedText->SetText("0");
  _maxPicks = command.PicksRemaining;
  _maxCardsSelectedText->SetText(std::to_string(_maxPicks));
  for (size_t i = 0; i < _slotParents.size(); ++i) {
    ScaleTo(_slotParents[i]->GetRect(), 1, 0.25)
        .From(0)
        .Ease(Ease::OutBack)
        .Delay(kBetweenDealtCards * double(i + 1));
  }
  // The superpower is dealt before the draft opens.
  for (const CardDataSubject* card :
       GetService<CardManager>()->GetCardsInPlayerInventory(PlayerOwner::IdOf(*this))) {
    ShowIfSuperpower(card->GetCardDbRecord());
  }
  DispatchEvent(SetEmotePanelVisible{.isVisible = false});
}

void StandardDraftScreen::OnWaiting(const SetStandardDraftWaitingCommand&) {
  _waitingForOpponentBanner->SetActive(true);
  _cardOptions->SetActive(false);
}

void StandardDraftScreen::OnHide(const HideStandardDraftCommand&) {
  // A repeated command doesn't restart the fade.
  if (GetObject().IsActiveInHierarchy() && !_hiding.Running()) _hiding = Run(HideSoon());
}

Task StandardDraftScreen::HideSoon() {
  // Waits 0.5 - 0.2 = 0.3 seconds, so that pause and fade together last kLastLookAtPicks.
  co_await Pause(kLastLookAtPicks - kFadeOut);
  co_await FadeTo(*Get<GroupFade>(), 0, kFadeOut);
  ClearPicks();
  DispatchEvent(SetEmotePanelVisible{.isVisible = true});
  GetObject().SetActive(false);
}

// Runs on opening as well as after the fade, because OnShow may stop HideSoon before it gets this
// far.
void StandardDraftScreen::ClearPicks() {
  _picked.clear();
  RecycleAllWidgets();
  for (StandardDraftSlot* frame : GetObject().FindAll<StandardDraftSlot>(Search::All)) {
    frame->Reset();
  }
}

// Catches a superpower that arrives while the screen is open; OnShow looks up those dealt earlier.
void StandardDraftScreen::OnInstantiateCard(const InstantiateCardCommand& command) {
  if (GetObject().IsActiveInHierarchy() &&
      DraftSlots::IsInOwnHand(*this, command.card_data.card_slot)) {
    ShowIfSuperpower(command.card_data.card_db_record);
  }
}

void StandardDraftScreen::ShowIfSuperpower(const CardDbRecord& record) {
  if (record.card_type != CardType::Superpower) return;
  CardData card;
  card.card_db_record = GetService<CardDatabaseService>()->GetRecord(record.card_template_id);
  // The copy is for display, and has this location whichever side the player is on.
  card.card_slot.location_type = CardLocationType::InDeckDisplayPlayer0;
  CardDataSubject& view = Spawn(_cardTemplate, _superPowerParent);
  view.Get<CardTouchController>()->SetupDefault();
  view.ParseCardData(card);
}

// Returns whether the pick is new and within the limit. With a limit of 3 and cards 4 and 7
// picked, 7 is refused, 9 is taken, and then 12 is refused without being stored, since the size is
// checked before the insert.
bool StandardDraftScreen::OnPicked(int32_t cardId, CardSlot& origin) {
  // The server takes no more, and may be slow to say so.
  if (std::ssize(_picked) >= _maxPicks || !_picked.insert(cardId).second) return false;
  _cardsSelectedText->SetText(std::to_string(_picked.size()));
  PunchScale(*_cardsSelectedText, {0.4f, 0.4f}, 0.25);

  const CardDataSubject* card = GetService<CardManager>()->GetCardById(cardId);
  // When the server has picked it, it lies in the hand already.
  if (card->GetObject().IsBelow(origin.GetObject())) card->GetObject().SetActive(false);
  auto* frame = origin.FindAbove<StandardDraftSlot>();
  Object* place = DraftSlots::FirstWithRoom(_chosenCardParents, 1);
  // The pick counts even when there is nowhere to fly from or to; it just goes without the
  // animation.
  if (!frame || !place) return true;
  CardData face = card->MatchController()->GenerateCardData();
  face.card_slot = {.location_type = CardLocationType::InDeckDisplayPlayer0};
  // A copy flies, starting in the frame's area, so the flight doesn't depend on where the server
  // puts the real card.
  CardDataSubject& copy = Spawn(_cardTemplate, frame->Area());
  copy.Get<CardTouchController>()->SetupDefault();
  copy.ParseCardData(face);
  frame->AnimateMoveTo(copy, *place);
  return true;
}
