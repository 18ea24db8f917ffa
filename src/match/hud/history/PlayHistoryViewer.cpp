/*
 * Turns three kinds of game command into entries of a scrolling strip: a new round, a played card
 * and a pass. Each handler has Append copy a model and decide about scrolling, then fills in the
 * copy. Scrolling in turn updates the round indicator at the strip's end, which depends on where
 * the latest flag's anchor stands.
 */
#include "match/hud/history/PlayHistoryViewer.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardTouchController.h"
#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "match/board/CardManager.h"
#include "match/hud/history/PlayHistoryEntries.h"
#include "net/playback/Player.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/match/Turns.h"

REGISTER_COMPONENT(PlayHistoryViewer);

void PlayHistoryViewer::Enabled() {
  Listen(&PlayHistoryViewer::OnRound);
  Listen(&PlayHistoryViewer::OnCardPlayed);
  Listen(&PlayHistoryViewer::OnPassed);
  _scrollRect->changed.Add(this, &PlayHistoryViewer::UpdateCurrentRoundFlag);
}

Object& PlayHistoryViewer::Append(Object& model) {
  // Asked before the copy is made, while `_newest` is still the former last entry. If a scroll is
  // running, that entry may be out of sight only because the strip has not arrived yet, so this
  // does not count as reading back.
  const bool readsBack = _newest && !_scrolling.Running() && IsBeyond(*_newest);
  Object& entry = Instantiate(model);
  entry.SetActive(true);
  _newest = entry.GetRect();
  if (!readsBack) ShowNewest();
  return entry;
}

void PlayHistoryViewer::ShowNewest() {
  _scrolling.Stop();
  // A strip that is being dragged is left to the player's finger; the entry is there but nothing
  // scrolls to it.
  if (!_scrollRect->IsDragging()) _scrolling = ScrollTo(*_scrollRect, {1, 0}, 0.3);
}

bool PlayHistoryViewer::IsBeyond(const Rect& entry) const {
  return entry.WorldPosition().x > _overflowPoint->WorldPosition().x;
}

void PlayHistoryViewer::OnRound(const SetRoundNumCommand& command) {
  // The exchange stores the new number and hands back the old one, so a repeated command adds no
  // second flag. The start value of -1 lets round 0 through.
  if (command.value == std::exchange(_currentRound, command.value)) return;
  // The command counts from 0 and the player from 1: a value of 0 is shown as 1. It is widened
  // before the addition, so the largest int does not overflow.
  const int64_t round = int64_t(command.value) + 1;
  _currentFlagAnchor = Append(*_flagAnchorTemplate).GetRect();
  ShowNewest();
  // The former flag is let go first, so that it can follow its anchor past the left edge and two
  // flags do not stop there together.
  if (_currentFlag) _currentFlag->SetCurrent(false);
  // The flag has to be found while it still hangs under its anchor. Afterwards only the anchor
  // stays in the strip, and the flag follows it from the other layer.
  _currentFlag = _currentFlagAnchor->Find<PlayHistoryRoundFlag>();
  _currentFlag->Init(round, *_currentFlagAnchor);
  // Above the tiles, which pass beneath it once it has stopped at the edge.
  _currentFlag->GetObject().SetParent(_flags.Get(), Keep::World);
  _currentRoundText->SetText(std::to_string(round));
}

void PlayHistoryViewer::OnCardPlayed(const RecordLastCardPlayedCommand& command) {
  const CardData& played = command.card_data;
  const Ref entry = Append(_cardSlotTemplate->GetObject()).Get<PlayHistoryCardSlot>();
  const CardType type = played.card_db_record.card_type;
  const auto* source = type == CardType::Friend       ? &_friendTemplate
                       : type == CardType::Power      ? &_powerTemplate
                       : type == CardType::Superpower ? &_superPowerTemplate
                                                      : nullptr;
  if (!source) return;
  CardDataSubject& card = Spawn(*source, entry->GetParentForCard());
  // Only these fields are carried over from the played card; the others take their defaults.
  card.ParseCardData({.card_db_record = played.card_db_record,
                      .card_slot = {.location_type = CardLocationType::InPlayHistory},
                      .owner_id = played.owner_id,
                      .CardFXLevel = played.CardFXLevel});
  entry->SetPlayedSlotHighlight(
      *_slotHighlightsRect,
      GetService<CardManager>()->GetCardSlotById(command.slot_id, CardManager::Report::Yes));
  entry->SetBackgroundColor(GetService<Player>()->GetColor(played.owner_id, true));

  auto& touch = card.GetObject().GetOrAdd<CardTouchController>();
  touch.SetupDefault(nullptr, {}, -1, _scrollRect.Get());
  touch.OnShortPress = [entry] { entry->PlaySlotHighlightAnimation(); };
  // The capture copies the handler that is in place before this assignment replaces it, so the
  // long press keeps its former effect and adds the flash. That handler may be empty, hence the
  // test.
  touch.OnLongPressBegin = [entry, expand = touch.OnLongPressBegin] {
    if (expand) expand();
    entry->PlaySlotHighlightAnimation();
  };
}

void PlayHistoryViewer::OnPassed(const SetPlayerHasPassedTheirTurnCommand& command) {
  if (!command.value) return;
  const Player& players = *GetService<Player>();
  auto& entry = *Append(_passedTemplate->GetObject()).Get<PlayHistoryPassedTurn>();
  entry.SetPrimaryColor(players.GetColor(command.player_id, true));
  entry.SetSecondaryColor(players.GetColor(command.player_id, false));
  entry.SetIconWithAssetKey(AssetLoaderExtensionMethods::GetProIconAssetKey(
      players.GetProfessionalRecordFromId(command.player_id).Name));
}

void PlayHistoryViewer::UpdateCurrentRoundFlag() {
  // An anchor exactly on the overflow point still counts as in sight. Before the first round there
  // is no anchor, and the alpha stays as it is.
  if (_currentFlagAnchor) _currentRoundGroup->SetAlpha(IsBeyond(*_currentFlagAnchor) ? 1 : 0);
}
