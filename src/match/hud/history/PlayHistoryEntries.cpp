/*
 * Colours and fills the entries of the history strip, and keeps the moving ones in place. The
 * tiles are passive: their setters are called once the entry exists, and a card tile also
 * remembers a slot so that it can flash a frame there later. The round flag places itself anew
 * after each frame, from the anchor that Init gave it.
 */
#include "match/hud/history/PlayHistoryEntries.h"

#include "core/assets/AssetLoaderExtensionMethods.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "match/board/CardSlot.h"

REGISTER_COMPONENT(PlayHistoryCardSlot);
REGISTER_COMPONENT(PlayHistoryPassedTurn);
REGISTER_COMPONENT(PlayHistoryRoundFlag);

void PlayHistoryCardSlot::Enabled() {
  // The frame may be active and still unseen: only the flash raises its alpha.
  _slotHighlight->SetAlpha(0);
}

void PlayHistoryCardSlot::SetBackgroundColor(Color color) {
  _background->SetColor(color);
}

void PlayHistoryCardSlot::SetPlayedSlotHighlight(Object& layer, const CardSlot* slot) {
  if (!slot) return;
  _playedSlot = slot->GetRect();
  _slotHighlight->GetObject().SetActive(true);
  _slotHighlight->GetObject().SetParent(&layer);
  CoverSlot();
}

void PlayHistoryCardSlot::CoverSlot() {
  if (!_playedSlot) return;
  _slotHighlight->GetRect().SetWorldPosition(_playedSlot->WorldPosition());
  _slotHighlight->GetRect().SetSize(_playedSlot->Size());
}

void PlayHistoryCardSlot::PlaySlotHighlightAnimation() {
  // The slot may have moved or changed its size since the card was played, so the frame is fitted
  // again before each flash.
  CoverSlot();
  _flash.Stop();
  _flash = Sequence(this)
               .Append(FadeTo(*_slotHighlight, 1, 0.5))
               .Append(FadeTo(*_slotHighlight, 0, 0.5));
}

void PlayHistoryPassedTurn::SetPrimaryColor(Color color) {
  for (const Ref<Graphic>& graphic : _primaryColorElements) graphic->SetColor(color);
}

void PlayHistoryPassedTurn::SetSecondaryColor(Color color) {
  for (const Ref<Graphic>& graphic : _highlightColorElements) graphic->SetColor(color);
}

void PlayHistoryPassedTurn::SetIconWithAssetKey(const std::string& assetKey) {
  AssetLoaderExtensionMethods::SetSpriteWithAssetKey(*_proIcon, assetKey);
}

void PlayHistoryRoundFlag::Init(int64_t roundNumber, Rect& anchor) {
  _text->SetText(std::to_string(roundNumber));  // there is no room for a word
  _scrollAreaAnchor = anchor;
  _currentFlag = true;
}

void PlayHistoryRoundFlag::AfterFrame() {
  if (!_scrollAreaAnchor) return;
  Vec3 place = GetRect().WorldPosition();
  place.x = _scrollAreaAnchor->WorldPosition().x;
  // The larger x wins. With the pinned edge at 10, an anchor at 60 puts the flag at 60, and one at
  // -40 leaves it at 10. A flag that is no longer current would go on to -40.
  if (_currentFlag) place.x = std::max(place.x, _pinnedRootAnchor->WorldPosition().x);
  GetRect().SetWorldPosition(place);
}
