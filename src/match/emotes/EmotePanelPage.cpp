/*
 * Fills one page of the emote panel with slot widgets and ties each to a numbered slot of the
 * emote service. A page spawns its widgets and hands each a slot id; from then on the widget looks
 * its emote up by that id, again whenever slots or muting change, and a click sends what the slot
 * holds at that moment. Slot ids count from 1, pages and places from 0.
 */
#include "match/emotes/EmotePanelPage.h"

#include "core/ListenToAny.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/emotes/EmoteService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Control.h"
#include "ui/binding/LookElements.h"

REGISTER_COMPONENT(MatchEmoteSlotWidget);
REGISTER_COMPONENT(EmotePanelPage);

namespace {
// Page 1, place 0 gives 1 * 8 + 0 + 1 = 9; UsedPages goes the other way with (id - 1) /
// SlotsPerPage.
uint32_t SlotIdAt(int page, int place) {
  return uint32_t(page * EmotePanelPage::SlotsPerPage + place + 1);
}
}  // namespace

void MatchEmoteSlotWidget::Initialize(uint32_t slotId) {
  _slotId = slotId;
  Refresh();
}

void MatchEmoteSlotWidget::Enabled() {
  DataSubject::Enabled();
  ListenToAny<EmoteSlotUpdated, EmotesMuted>(*this, &MatchEmoteSlotWidget::Refresh);
  Refresh();
}

void MatchEmoteSlotWidget::Refresh() {
  const Emote emote = GetService<EmoteService>()->EmoteInSlot(_slotId);
  const bool isFilled = emote.IsValid();
  Set(AssetKeyDataElement(emote.AssetKey));
  _background->SetSprite(isFilled ? _slotFilled : _slotEmpty);
  _button->SetInteractable(
      isFilled && !GetService<AppState>()->GetStateVariable(StateKeys::kEmotesMuted, false));
}

void MatchEmoteSlotWidget::OnClick() {
  auto* emotes = GetService<EmoteService>();
  emotes->SendEmote(emotes->EmoteInSlot(_slotId).Id);
}

std::vector<int> EmotePanelPage::UsedPages(const EmoteService& emotes) {
  std::set<int> used;
  // Rounded up: 8 slots make 7 / 8 + 1 = 1 page, 9 make 8 / 8 + 1 = 2. An emote beyond the last
  // page is left out.
  const int pages = (emotes.NumberOfSlots() - 1) / SlotsPerPage + 1;
  for (const auto& [id, slot] : emotes.EmoteSlots()) {
    const auto page = int((id - 1) / SlotsPerPage);
    if (slot.EmoteId != 0 && page < pages) used.insert(page);
  }
  if (emotes.NumberOfSlots() <= 0) return {};
  if (used.empty()) return {0};
  return {used.begin(), used.end()};
}

void EmotePanelPage::Initialize(int pageIndex) {
  for (int place = 0; place < SlotsPerPage; ++place) {
    Spawn(_emoteSlotWidgetTemplate, _contentParent).Initialize(SlotIdAt(pageIndex, place));
  }
}
