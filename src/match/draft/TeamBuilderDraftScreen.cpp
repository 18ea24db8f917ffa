#include "match/draft/TeamBuilderDraftScreen.h"

#include "cards/card/CardDataSubject.h"
#include "collection/decks/DeckStatistics.h"
#include "core/GameEventDispatcher.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "match/draft/DraftViews.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/Draft.h"
#include "protocol/match/MatchEvents.h"
#include "ui/widgets/MapWidget.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(TeamBuilderDraftScreen);

namespace {
constexpr size_t kCardsInPair = 2;
constexpr Seconds kPairsSwapIn = 0.25;
constexpr Seconds kFlightToDeck = 0.35;
/// A picked card stays for the server to move it, until the next pair stands there to be read.
constexpr Seconds kPickedStays = kPairsSwapIn;
constexpr Seconds kPickedFades = 0.1;
}  // namespace

void TeamBuilderDraftScreen::Created() {
  DraftScreen::Created();
  Listen(&TeamBuilderDraftScreen::OnSlot);
  Listen(&TeamBuilderDraftScreen::ShowSelectedMap);
  Listen(&TeamBuilderDraftScreen::OnShown);
  Listen(&TeamBuilderDraftScreen::OnWaiting);
  SetMode(GetService<PresenceManager>()->ActiveGameMode);
}

void TeamBuilderDraftScreen::SetMode(GameMode mode) {
  DraftScreen::SetMode(mode);
  GetObject().SetActive(mode == GameMode::TeamBuilder);
  if (mode != GameMode::TeamBuilder) return;
  while (std::ssize(_deckCardSlots) < maxCardsInDeck) {
    Object& place = Instantiate(_deckSlotTemplate, _deck);
    _deckCardSlots.emplace_back(place);
    place.Find<Text>(Search::All)->SetText(std::to_string(_deckCardSlots.size()));
  }
}

void TeamBuilderDraftScreen::OnSlot(const DraftSlots::Offer& offer) {
  if (_mode != GameMode::TeamBuilder) return;
  const CardSlotData& slot = offer.TCommand.card_slot_data;
  const bool isInDeck = DraftSlots::IsInOwnDeck(*this, slot);
  if (!isInDeck && !DraftSlots::IsInOwnDraft(*this, slot)) return;
  // A free place of the deck holds only its number.
  Object* place = isInDeck ? DraftSlots::FirstWithRoom(_deckCardSlots, 2)
                           : DraftSlots::FirstWithRoom(_draftSlots, 1);
  DraftSlots::Take(offer, _slotTemplate, place ? *place : GetObject());
}

void TeamBuilderDraftScreen::ShowSelectedMap(const MapSelectedCommand& command) {
  if (_mode == GameMode::TeamBuilder) _map->SetMap(command.map_selected);
}

void TeamBuilderDraftScreen::OnShown(const SetTeamBuilderDraftShownCommand& command) {
  if (_mode != GameMode::TeamBuilder || !DraftSlots::MayBeSeen(*this)) return;
  DispatchEvent(SetEmotePanelVisible{.isVisible = !command.Visible});
  StopTweens(*_screen);
  FadeTo(*_screen, command.Visible ? 1 : 0, 0.2);
  _screen->SetInteractable(command.Visible);
  _screen->SetBlocksTouches(command.Visible);
  if (command.Visible) RefreshStats();
}

void TeamBuilderDraftScreen::OnWaiting(const SetTeamBuilderDraftWaitingCommand& command) {
  for (const Ref<Object>& part : _deactivateWhenWaiting) part->SetActive(!command.Waiting);
  _waitingForOpponentBanner->SetSiblingIndex(-1);
  _waitingForOpponentBanner->SetActive(command.Waiting);
  if (command.Waiting) HideTimer();
}

bool TeamBuilderDraftScreen::OnPicked(int32_t cardId, CardSlot& origin) {
  // Once for each pair, however often its cards are tapped and however late the server moves them.
  const bool isRight = origin.GetObject().IsBelow(*_draftSlotRoots[1]);
  const bool isInFront = isRight || origin.GetObject().IsBelow(*_draftSlotRoots[0]);
  const bool isNew = isInFront && _pickedCards.insert(cardId).second;
  if (isNew) {
    _pickedFrom = _draftSlotRoots[isRight]->GetRect();
    _pickedTime = GetWorld().Time().now;
    FadeFrontPair(cardId);
    SwapPairs();
    // It doesn't make way for the next pair, but stays above it until it flies.
    Object& card = GetService<CardManager>()->GetCardById(cardId)->GetObject();
    if (card.IsBelow(origin.GetObject())) card.SetParent(&_pickedFrom->GetObject(), Keep::World);
    if (std::ssize(_pickedCards) == maxCardsInDeck) _or->SetActive(false);
  }
  FlyToDeck(cardId);
  return isNew;
}

/// The server may be slow to take it away, and the next pick brings its places to the front again.
/// Mostly it is quick: the picked one waits for its flight before it fades as well.
void TeamBuilderDraftScreen::FadeFrontPair(int32_t picked) {
  const auto* flying = GetService<CardManager>()->GetCardById(picked)->MatchController();
  for (size_t i = 0; i < kCardsInPair; ++i) {
    for (auto* card : _draftSlotRoots[i]->FindAll<CardMatchController>()) {
      const bool stays = card == flying;
      // Until the next pair is in its place, they catch the second half of a double tap.
      FadeTo(card->Fade(), 0, stays ? kPickedFades : kPairsSwapIn)
          .Delay(stays ? kPickedStays : 0)
          .Ease(stays ? Ease::InCubic : Ease::Linear)
          .OnComplete(card, [card] { card->Fade().SetBlocksTouches(false); });
    }
  }
}

void TeamBuilderDraftScreen::SwapPairs() {
  _draftSlotsSwitched = !_draftSlotsSwitched;
  for (size_t i = 0; i < _draftSlots.size(); ++i) {
    const size_t root = (i + (_draftSlotsSwitched ? kCardsInPair : 0)) % _draftSlotRoots.size();
    Rect& place = _draftSlots[i]->GetRect();
    StopTweens(place);
    _draftSlots[i]->SetParent(_draftSlotRoots[root].Get(), Keep::World);
    // Until it stands in front, no second thumb picks from the pair that is just coming.
    auto& touches = _draftSlots[i]->GetOrAdd<GroupFade>();
    touches.SetBlocksTouches(root >= kCardsInPair);
    OffsetsTo(place, {}, {}, kPairsSwapIn).Ease(Ease::OutCubic).OnComplete(&touches, [&touches] {
      touches.SetBlocksTouches(true);
    });
  }
}

/// The card is in the deck only once the board has moved it there, which a tap doesn't do.
void TeamBuilderDraftScreen::FlyToDeck(int32_t cardId) {
  CardDataSubject* card = GetService<CardManager>()->GetCardById(cardId);
  if (!DraftSlots::IsInOwnDeck(*this, card->GetCardSlotData())) return;
  RefreshStats();
  CardMatchController& picked = *card->MatchController();
  picked.ReplaceView(_deckCardView);
  // On a slow line the next pair stands where it was picked, and is to be read.
  if (GetWorld().Time().now - _pickedTime > kPickedStays + kPickedFades) {
    ScaleTo(picked, 1, kPairsSwapIn).From(0).Ease(Ease::OutBack);
    return;
  }
  const Vec3 place = picked.GetRect().WorldPosition();
  const auto widthOf = [](const Rect& slot) { return slot.Width() * slot.WorldScale().x; };
  const float size = widthOf(*_pickedFrom) / widthOf(picked.GetObject().Parent()->GetRect());
  picked.GetRect().SetWorldPosition(_pickedFrom->WorldPosition());
  Sequence(&picked)
      .Append(MoveWorldTo(picked, place, kFlightToDeck).Ease(Ease::InOutCubic))
      .Join(ScaleTo(picked, 1, kFlightToDeck).From(size).Ease(Ease::InOutCubic));
}

void TeamBuilderDraftScreen::RefreshStats() {
  const DraftedDeck deck = DraftedDeck::Of(*this);
  _numFriendsTxt->SetText(std::to_string(deck.friends));
  _numPowersTxt->SetText(std::to_string(deck.powers));
  _avgCostTxt->SetText(deck.averageCost);
  _costGraph->InjectData(deck.ids);
  _functionsGraph->InjectData(deck.ids, playerPro);
}
