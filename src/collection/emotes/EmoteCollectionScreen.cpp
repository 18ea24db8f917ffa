/*
 * Fills the emote page from EmoteService and keeps the player's choice as two ids, one for an
 * emote and one for a slot. Refresh spawns the owned emotes and, once the service is loaded, sets
 * up the slot pages. It then drops a choice that can't stand any longer and sends the remaining
 * one out again. Both setters store their id, dispatch an event to the widgets and place the
 * highlight frames on the chosen widget.
 */
#include "collection/emotes/EmoteCollectionScreen.h"

#include <ranges>

#include "collection/emotes/EmoteWidgets.h"
#include "core/ListenToAny.h"
#include "data/emotes/EmoteService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/PageScrollView.h"
#include "ui/kit/followers/Followers.h"

REGISTER_COMPONENT(EmoteInventoryPage);
REGISTER_COMPONENT(EmoteInventory);
REGISTER_COMPONENT(EmoteCollectionScreen);

namespace {
void PutFrameOn(RectTransformMatchWorldPos& frame, const Component* widget) {
  // Without a widget the frame is hidden and has no target, so callers can pass on a lookup that
  // found nothing.
  frame.GetObject().SetActive(widget != nullptr);
  frame.MatchTargetPosition(widget ? &widget->GetRect() : nullptr);
}
}  // namespace

void EmoteInventoryPage::Initialize(EmoteCollectionScreen& screen, int pageIndex) {
  // Slot ids begin at 1, since 0 means none: page 2 starts at 2 * 8 + 1 = 17 and ends with 24.
  const int first = pageIndex * kEmoteSlotsPerPage + 1;
  SpawnEach(
      _emoteSlotWidgetTemplate, _contentParent, std::views::iota(first, first + kEmoteSlotsPerPage),
      std::identity(),
      [&](EmoteSlotWidget& slot, int id) { slot.Initialize(screen, pageIndex, uint32_t(id)); });
}

EmoteSlotWidget* EmoteInventoryPage::GetSlotWidget(uint32_t slotId) {
  return GetWidgetWhere(_emoteSlotWidgetTemplate,
                        [slotId](EmoteSlotWidget& slot) { return slot.SlotID() == slotId; });
}

void EmoteInventory::Initialize(EmoteCollectionScreen& screen) {
  const int pages = GetService<EmoteService>()->NumberOfSlots() / kEmoteSlotsPerPage;
  // Whenever the emotes arrive again, new pages would blink, and begin with the first.
  if (pages != _pagingControl->PageCount()) {
    _pagingControl->DestroyPages();
    for (int index = 0; index < pages; ++index) {
      _pagingControl->AddPage(Instantiate(_pageTemplate, *this).GetObject());
    }
  }
  // Pages that were kept are set up again too. That clears each slot's own selection flags, so
  // Refresh has to send the choice again afterwards.
  for (int index = 0; index < pages; ++index) {
    _pagingControl->Page(index).Get<EmoteInventoryPage>()->Initialize(screen, index);
  }
}

EmoteSlotWidget* EmoteInventory::GetSlotWidget(uint32_t slotId) const {
  for (int index = 0; index < _pagingControl->PageCount(); ++index) {
    auto& page = *_pagingControl->Page(index).Get<EmoteInventoryPage>();
    if (EmoteSlotWidget* slot = page.GetSlotWidget(slotId)) return slot;
  }
  return nullptr;
}

void EmoteCollectionScreen::Enabled() {
  ListenToAny<EmotesReceived>(*this, &EmoteCollectionScreen::Refresh);
}

void EmoteCollectionScreen::Refresh() {
  const auto& service = *GetService<EmoteService>();
  SpawnEach(_emoteWidgetTemplate, _emoteWidgetParent, service.GetOwnedEmotes(), &Emote::Id,
            [this](EmoteWidget& widget, const Emote& emote) { widget.Initialize(*this, emote); });
  if (service.IsLoaded()) _emoteInventory->Initialize(*this);
  // What he has chosen stays so while it can be.
  if (!ChosenEmote() || service.IsEmoteEquipped(_selectedEmoteId)) _selectedEmoteId = 0;
  if (!_emoteInventory->GetSlotWidget(_selectedSlotId)) _selectedSlotId = 0;
  if (_selectedSlotId != 0) return SetSelectedSlotId(_selectedSlotId);
  SetSelectedEmoteId(_selectedEmoteId);
}

void EmoteCollectionScreen::SetSelectedEmoteId(uint32_t id) {
  // Stored before the event goes out, for the widgets ask the screen for this id while they handle
  // it.
  _selectedEmoteId = id;
  // The scroll handler compares against this count to tell whether the list has been held again
  // since the choice.
  _holdsAtChoice = EmoteList().HoldCount();
  DispatchEvent(EmoteSelected{id});
  UpdateEmoteSelectionGraphics();
}

void EmoteCollectionScreen::SetSelectedSlotId(uint32_t id) {
  _selectedSlotId = id;
  DispatchEvent(EmoteSlotSelected{id});
  UpdateEmoteSelectionGraphics();
}

const ScrollView& EmoteCollectionScreen::EmoteList() const {
  return *_emoteWidgetParent->FindAbove<ScrollView>();
}

EmoteWidget* EmoteCollectionScreen::ChosenEmote() {
  return GetWidgetWhere(_emoteWidgetTemplate,
                        [this](EmoteWidget& emote) { return emote.EmoteID() == _selectedEmoteId; });
}

void EmoteCollectionScreen::UpdateEmoteSelectionGraphics() {
  const bool hasSlot = _selectedSlotId != 0, hasEmote = _selectedEmoteId != 0;
  // A frame shows only while exactly one of the two ids is set.
  PutFrameOn(*_selectedSlotHighlight,
             hasSlot && !hasEmote ? _emoteInventory->GetSlotWidget(_selectedSlotId) : nullptr);
  PutFrameOn(*_availableEmoteHighlight, hasEmote && !hasSlot ? ChosenEmote() : nullptr);
}

void EmoteCollectionScreen::OnAvailableEmotesScrollValueChanged(Vec2 value) {
  // Skipped steps don't move _lastScrollValue, so slow scrolling adds up: with a threshold of
  // length 0.2, a step of 0.15 is ignored, but a second one makes 0.3 and counts.
  if ((value - _lastScrollValue).Length() <= _scrollChangeThreshold.Length()) return;
  _lastScrollValue = value;
  // In a window of another size the list also lies elsewhere.
  const bool isScrolled = EmoteList().HoldCount() != _holdsAtChoice;
  if (_selectedEmoteId != 0 && isScrolled) SetSelectedEmoteId(0);
}
