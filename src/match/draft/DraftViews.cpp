/*
 * Shows the state of a draft from the commands that its components listen to: the cards on offer,
 * the clock, map and waiting sign, and the deck so far. The slot views filter offers by side and
 * pass their own to DraftSlots::Take. DraftedDeck::Of counts a side's deck afresh from the
 * CardManager at each call, so no running totals have to be kept in step. Which parts appear
 * depends on the game mode and on whether a spectator is watching, so those commands shape what
 * later ones do.
 */
#include "match/draft/DraftViews.h"

#include "cards/card/CardDataSubject.h"
#include "collection/decks/DeckStatistics.h"
#include "core/ListenToAny.h"
#include "engine/device/Format.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "net/playback/Player.h"
#include "protocol/lobby/Draft.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/match/MatchEvents.h"
#include "protocol/match/MatchPlayers.h"
#include "protocol/match/MatchScene.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/ProsAndColors.h"
#include "protocol/match/Turns.h"
#include "ui/kit/UI.h"
#include "ui/widgets/MapWidget.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(DraftSlotsView);
REGISTER_COMPONENT(WatchedDraftStatus);
REGISTER_COMPONENT(DeckDisplay);

namespace {
/// Such a card can't be bought with coins.
constexpr int kCostBeyondCoins = 99;
}  // namespace

void DraftSlotsView::Enabled() {
  Listen(&DraftSlotsView::OnSlot);
  Listen(&DraftSlotsView::OnGameModeSelected);
  Listen(&DraftSlotsView::OnRound);
  Listen(&DraftSlotsView::OnShown);
}

// Until the mode is known to be TeamBuilder, offers pass by unconsumed. Rows fill up in pairs:
// with 2 and 1 children, the next slot goes to the second row.
void DraftSlotsView::OnSlot(const DraftSlots::Offer& offer) {
  if (_mode == GameMode::TeamBuilder &&
      DraftSlots::IsInOwnDraft(*this, offer.TCommand.card_slot_data)) {
    DraftSlots::Take(offer, _slotTemplate, DraftSlots::RowFor(*this, _rows, 2));
  }
}

void DraftSlotsView::OnGameModeSelected(const GameModeSelectedCommand& command) {
  _mode = command.game_mode_selected.id;
  UpdateTitle();
  if (_mode != GameMode::TeamBuilder) GetObject().SetActive(false);
}

void DraftSlotsView::OnRound(const SetRoundNumCommand& command) {
  _roundNum = command.value;
  UpdateTitle();
}

// Called for the mode and for the round, so the text comes out the same whichever arrives first. A
// template may leave the title out.
void DraftSlotsView::UpdateTitle() {
  if (!_titleText) return;
  const bool buildsTeam = _mode == GameMode::TeamBuilder;
  if (buildsTeam) _titleText->GetObject().Parent()->SetActive(false);
  // Outside a team builder, round 0 asks for a starting hand and round 3 says "Mid-game draft".
  _titleText->SetText(buildsTeam || _roundNum <= 0 ? "Pick your starting hand" : "Mid-game draft");
}

void DraftSlotsView::OnShown(const SetTeamBuilderDraftShownCommand& command) {
  if (_mode != GameMode::TeamBuilder) return;
  const bool shown = command.Visible && DraftSlots::MayBeSeen(*this);
  for (const Ref<GroupFade>& pair : _pairFades) {
    pair->SetAlpha(shown ? 1 : 0);
    // Alpha alone would leave an invisible pair catching touches.
    pair->SetBlocksTouches(shown);
  }
  _fadeBG->SetColor({0, 0, 0, shown ? 0.5f : 0});
  _fadeBG->SetBlocksTouches(shown);
  // One veil is enough for both sides.
  if (GetService<Player>()->currentId == PlayerId::Spectator) {
    // Two half-black veils on top of each other would let through only 0.5 × 0.5 = 0.25 of the
    // picture.
    _fadeBG->SetEnabled(PlayerOwner::IdOf(*this) == PlayerId::P0);
  }
}

void WatchedDraftStatus::Created() {
  Listen(&WatchedDraftStatus::OnShown);
  Listen(&WatchedDraftStatus::OnTimer);
  Listen(&WatchedDraftStatus::OnMap);
  Listen(&WatchedDraftStatus::OnWaiting);
  Listen(&WatchedDraftStatus::OnHandDraft);
  Listen(&WatchedDraftStatus::OnHandsDrafted);
  _waiting->SetActive(false);
}

void WatchedDraftStatus::OnShown(const SetTeamBuilderDraftShownCommand& command) {
  _panel->SetAlpha(command.Visible ? 1 : 0);
  _menu->SetActive(command.Visible);
  DispatchEvent(SetEmotePanelVisible{.isVisible = !command.Visible});
}

void WatchedDraftStatus::ShowHandDraft(bool shown) {
  _handDraft->SetActive(shown);
  DispatchEvent(SetEmotePanelVisible{.isVisible = !shown});
}

void WatchedDraftStatus::OnTimer(const ScheduledCommand<SetDraftTimerCommand>& timer) {
  // A duration of zero or less leaves a running countdown as it is.
  if (timer->TimerDuration <= 0) return;
  // Two countdowns must not write to the same text.
  _timer.Stop();
  // Counts from the time that is left at this moment, not from the full duration.
  _timer = Run(UI::TimerTickDownTask(
      *_time, timer.TimeLeft(timer->TimerDuration, GetWorld().Time().realNow)));
}

void WatchedDraftStatus::OnMap(const MapSelectedCommand& command) {
  _map->SetMap(command.map_selected);
}

void WatchedDraftStatus::OnWaiting(const SetTeamBuilderDraftWaitingCommand& command) {
  _waiting->SetActive(command.Waiting);
}

// Every card counts towards the ids, but cards at kCostBeyondCoins or more stay out of the
// average. Costs of 2, 3 and 99 give three ids and an average of 5 / 2 = 2.5.
DraftedDeck DraftedDeck::Of(const Component& view) {
  DraftedDeck deck;
  int priced = 0, coins = 0;
  for (const CardDataSubject* card :
       view.GetService<CardManager>()->GetCardsInPlayerDeckDisplay(PlayerOwner::IdOf(view))) {
    const CardDbRecord& record = card->GetCardDbRecord();
    deck.ids.push_back(record.card_template_id);
    // The comparison adds 1 or 0; a card of another type is found in the ids alone.
    deck.friends += record.card_type == CardType::Friend;
    deck.powers += record.card_type == CardType::Power;
    if (record.cost >= kCostBeyondCoins) continue;
    ++priced;
    coins += record.cost;
  }
  // The cast keeps 5 / 2 from becoming 2, and a deck without priced cards gets 0 instead of a
  // division by zero.
  deck.averageCost = Format::Number(priced > 0 ? double(coins) / priced : 0, "F2");
  return deck;
}

void DeckDisplay::Created() {
  Listen(&DeckDisplay::OnSlot);
  Listen(&DeckDisplay::OnSetCurrentPlayerId);
  Listen(&DeckDisplay::OnPros);
  Listen(&DeckDisplay::OnShow);
  // A moved card can change what lies in the deck, so the figures are counted again.
  ListenToAny<MoveCardCommand>(*this, &DeckDisplay::ShowFigures);
  SetShown(false);
}

void DeckDisplay::OnSlot(const DraftSlots::Offer& offer) {
  if (DraftSlots::IsInOwnDeck(*this, offer.TCommand.card_slot_data)) {
    DraftSlots::Take(offer, _slotTemplate, DraftSlots::RowFor(*this, _rows, _maxSlotsPerRow));
  }
}

// Players get the name, spectators the figures and graphs. The flag must be set before
// ShowFigures, which feeds the graphs for spectators alone.
void DeckDisplay::OnSetCurrentPlayerId(const SetCurrentPlayerIdCommand& command) {
  _isSpectator = command.value == PlayerId::Spectator;
  _nameText->GetObject().Parent()->SetActive(!_isSpectator);
  _figuresText->GetObject().Parent()->SetActive(_isSpectator);
  _graphs->SetActive(_isSpectator);
  ShowFigures();
}

void DeckDisplay::OnPros(const SetPlayerProfessionalsAndColor& pros) {
  // Kept for the next ShowFigures, which hands it to the functions graph; -1 until then.
  _proId = pros.GetProRecord(PlayerOwner::SideOf(*this)).id;
}

void DeckDisplay::ShowFigures() {
  const DraftedDeck deck = DraftedDeck::Of(*this);
  _figuresText->Say("Friends: {0} · Powers: {1} · Avg. cost: {2}",
                    {std::to_string(deck.friends), std::to_string(deck.powers), deck.averageCost});
  if (!_isSpectator) return;
  _costGraph->InjectData(deck.ids);
  _functionsGraph->InjectData(deck.ids, _proId);
}

void DeckDisplay::OnShow(const SetShowDeckDisplayAreaCommand& command) {
  const bool shown = command.show && DraftSlots::MayBeSeen(*this);
  if (shown && !_isSpectator) {
    // A player has the other side's room as well.
    Rect& panel = _panel->GetRect();
    // Stretches the panel over the full height and keeps its horizontal anchors. The size delta
    // then takes 50 off: a parent 1000 high gives a panel of 950.
    panel.SetAnchors({panel.AnchorMin().x, 0}, {panel.AnchorMax().x, 1});
    panel.SetSizeDelta({0, -50});
  }
  SetShown(shown);
}

void DeckDisplay::SetShown(bool shown) {
  _panel->SetAlpha(shown ? 1 : 0);
  _panel->SetBlocksTouches(shown);
}
