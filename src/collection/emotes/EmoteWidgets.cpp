/*
 * Draws the two kinds of tile on the emote page, loadout slots and owned emotes, and turns taps
 * into choices or requests to EmoteService. Both take their emote through SetEmote and work out a
 * state in Redraw, which ShowState turns into a ground and a tint. A tap goes to the screen's
 * setters or to the service, and the tiles redraw when the events or new data reach them.
 * Initialize must come before taps and slot events, as these use the screen.
 */
#include "collection/emotes/EmoteWidgets.h"

#include "collection/emotes/EmoteCollectionScreen.h"
#include "data/emotes/EmoteService.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Control.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_ENUM(EmoteWidgetState, Idle, Unselected, Active, Selectable, Selected, Disabled);
BOOST_DESCRIBE_STRUCT(EmoteStateAsset, (), (State, Asset))
REGISTER_RECORD(EmoteStateAsset);
REGISTER_COMPONENT(EmoteSlotWidget);
REGISTER_COMPONENT(EmoteWidget);

void EmoteTile::SetEmote(const Emote& emote) {
  _emote = emote;
  Set(AssetKeyDataElement(emote.AssetKey));
  Set(BoolDataElement(emote.IsValid()), "Filled");
}

void EmoteTile::ShowState(EmoteWidgetState state, Color tint) {
  // The first entry for a state wins. A state without an entry has its ground switched off.
  const auto ground = std::ranges::find(_backingAssets, state, &EmoteStateAsset::State);
  _background->SetEnabled(ground != _backingAssets.end());
  if (ground != _backingAssets.end()) _background->SetSprite(ground->Asset);
  _background->SetColor(tint);
  Set(BoolDataElement(state == EmoteWidgetState::Selectable), "Selectable");
}

void EmoteSlotWidget::Enabled() {
  Follow<EmoteService>(*this, &EmoteSlotWidget::ShowLatest);
  Listen(&EmoteSlotWidget::OnSlotUpdated);
  Listen(&EmoteSlotWidget::OnEmoteSelected);
  Listen(&EmoteSlotWidget::OnSlotSelected);
}

void EmoteSlotWidget::Initialize(EmoteCollectionScreen& screen, int pageIndex, uint32_t slotId) {
  _emoteCollectionScreen = screen;
  _pageIndex = pageIndex;
  _slotId = slotId;
  // A refresh can set up a widget that was chosen before. The screen sends its choice again once
  // all slots are set up.
  _selected = _isTargetSlot = false;
  Bind();
}

void EmoteSlotWidget::Bind() {
  SetEmote(GetService<EmoteService>()->EmoteInSlot(_slotId));
  // An answer may come while the slot is chosen.
  _removeButton->SetActive(_isTargetSlot && _emote.IsValid());
  Redraw();
}

void EmoteSlotWidget::ShowLatest() {
  // Compares ids, so news about other slots doesn't bind this one again.
  if (GetService<EmoteService>()->EmoteInSlot(_slotId).Id != _emote.Id) Bind();
}

void EmoteSlotWidget::Redraw() {
  using enum EmoteWidgetState;
  const int owned = int(GetService<EmoteService>()->GetOwnedEmotes().size());
  // Page p opens with more than 8p owned emotes: with 8 only page 0 is open, and the ninth opens
  // page 1.
  const bool isOpen = owned > kEmoteSlotsPerPage * _pageIndex;
  _button->SetInteractable(isOpen);
  if (!isOpen) return ShowState(Disabled, {0.5f, 0.5f, 0.5f, 0.3f});
  // The order matters: a chosen slot has both flags set, so the target is asked first. A filled
  // slot that could take the chosen emote shows Selectable, not Active.
  ShowState(_isTargetSlot ? Selected : _selected ? Selectable : _emote.IsValid() ? Active : Idle);
}

void EmoteSlotWidget::UpdateSelected(bool selected) {
  _selected = selected;
  Redraw();
}

void EmoteSlotWidget::OnSlotUpdated(const EmoteSlotUpdated& event) {
  if (event.Id != _slotId) return;
  Bind();
  // A slot that was emptied is bound like the others, but doesn't bounce.
  if (!_emote.IsValid()) return;
  ScaleTo(*this, 1, 0.25).From(Vec2{1.12f, 0.85f}).Ease(Ease::OutBack).Unscaled();
}

void EmoteSlotWidget::OnEmoteSelected(const EmoteSelected& event) {
  UpdateSelected(event.Id != 0);
}

void EmoteSlotWidget::OnSlotSelected(const EmoteSlotSelected& event) {
  // Id 0 matches no slot, so dropping the choice clears this flag everywhere.
  _isTargetSlot = event.Id == _slotId && _emoteCollectionScreen->SelectedEmoteId() == 0;
  _removeButton->SetActive(_isTargetSlot && _emote.IsValid());
  UpdateSelected(event.Id == _slotId);
}

void EmoteSlotWidget::OnClick() {
  EmoteCollectionScreen& screen = *_emoteCollectionScreen;
  // No emote is chosen here, so _selected means this slot itself, and a second tap lets it go.
  if (screen.SelectedEmoteId() == 0) return screen.SetSelectedSlotId(_selected ? 0 : _slotId);
  auto& service = *GetService<EmoteService>();
  // A filled slot is emptied first. The emote's id must be read from the screen before the last
  // line sets it to 0.
  if (_emote.IsValid()) service.RemoveEmote(_slotId);
  service.EquipEmote(screen.SelectedEmoteId(), _slotId);
  screen.SetSelectedEmoteId(0);
}

void EmoteSlotWidget::OnClickRemove() {
  if (_emote.IsValid()) GetService<EmoteService>()->RemoveEmote(_slotId);
  _emoteCollectionScreen->SetSelectedSlotId(0);
}

void EmoteWidget::Enabled() {
  Follow<EmoteService>(*this, &EmoteWidget::Redraw);
  Listen(&EmoteWidget::OnEmoteSelected);
  Listen(&EmoteWidget::OnSlotSelected);
}

void EmoteWidget::Initialize(EmoteCollectionScreen& screen, const Emote& emote) {
  _emoteCollectionScreen = screen;
  SetEmote(emote);
  UpdateSelected(false);
}

void EmoteWidget::Redraw() {
  using enum EmoteWidgetState;
  // The service can call this before Initialize has given the tile an emote and a screen.
  if (!_emote.IsValid()) return;
  const bool isEquipped = GetService<EmoteService>()->IsEmoteEquipped(_emote.Id);
  Set(BoolDataElement(isEquipped), "Equipped");
  // Undoes the darkening from the last branch, which would otherwise stay when the state changes.
  _emoteImg->SetColor({1, 1, 1, 1});
  if (_emoteCollectionScreen->SelectedEmoteId() == _emote.Id) return ShowState(Selected);
  // The emote isn't chosen itself from here on, so _selected stands for a chosen slot. With slot 3
  // chosen, a free emote shows Selectable, and an equipped one is darkened below.
  if (!_selected) return ShowState(isEquipped ? Active : Unselected);
  if (!isEquipped) return ShowState(Selectable);
  ShowState(Unselected, {0.3f, 0.3f, 0.3f, 1});
  _emoteImg->SetColor({0, 0, 0, 0.5f});
}

void EmoteWidget::UpdateSelected(bool selected) {
  _selected = selected;
  Redraw();
}

void EmoteWidget::OnEmoteSelected(const EmoteSelected& event) {
  UpdateSelected(event.Id == _emote.Id);
}

void EmoteWidget::OnSlotSelected(const EmoteSlotSelected& event) {
  UpdateSelected(event.Id != 0);
}

void EmoteWidget::OnValueChangedEquipped(bool value) {
  _equippedIcon->SetActive(value);
  _button->SetInteractable(!value);
}

void EmoteWidget::OnClick() {
  if (!_emote.IsValid()) return;
  EmoteCollectionScreen& screen = *_emoteCollectionScreen;
  // Without a slot the tap chooses this emote, or lets it go. With one, the emote goes straight
  // into that slot, and the choice of slot ends.
  if (screen.SelectedSlotId() == 0) return screen.SetSelectedEmoteId(_selected ? 0 : _emote.Id);
  GetService<EmoteService>()->EquipEmote(_emote.Id, screen.SelectedSlotId());
  screen.SetSelectedSlotId(0);
}
