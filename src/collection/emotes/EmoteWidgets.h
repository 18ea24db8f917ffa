#pragma once

#include <vector>

#include "engine/draw/Sprite.h"
#include "protocol/shop/EmoteCommands.h"
#include "ui/binding/DataSubject.h"

class Button;
class EmoteCollectionScreen;
class Image;
struct EmoteSelected;
struct EmoteSlotSelected;
struct EmoteSlotUpdated;

enum class EmoteWidgetState : int32_t { Idle, Unselected, Active, Selectable, Selected, Disabled };

struct EmoteStateAsset {
  EmoteWidgetState State = EmoteWidgetState::Idle;
  Sprite Asset;
};

/// The loadout has pages: page p, from 0, has the slots 8p + 1 to 8p + 8.
inline constexpr int kEmoteSlotsPerPage = 8;

/// A button with an emote, or none, on a ground that tells its state. It publishes the emote's
/// picture, and whether it is "Filled".
class EmoteTile : public DataSubject {
 protected:
  void SetEmote(const Emote& emote);
  void ShowState(EmoteWidgetState state, Color tint = {1, 1, 1, 1});

  Emote _emote;
  Ref<Button> _button;

 private:
  Ref<Image> _background;
  std::vector<EmoteStateAsset> _backingAssets;

  BOOST_DESCRIBE_CLASS(EmoteTile, (DataSubject), (), (_button), (_background, _backingAssets))
};

/// A slot of the loadout in the collection. It changes when the server has answered.
class EmoteSlotWidget : public EmoteTile {
 public:
  void Initialize(EmoteCollectionScreen& screen, int pageIndex, uint32_t slotId);
  uint32_t SlotID() const { return _slotId; }
  void OnClick();
  void OnClickRemove();
  void UpdateSelected(bool selected);

  void Enabled() override;

 private:
  void Bind();
  void Redraw();
  void ShowLatest();
  void OnSlotUpdated(const EmoteSlotUpdated& event);
  void OnEmoteSelected(const EmoteSelected& event);
  void OnSlotSelected(const EmoteSlotSelected& event);

  Ref<Object> _removeButton;

  Ref<EmoteCollectionScreen> _emoteCollectionScreen;
  uint32_t _slotId = 0;
  int _pageIndex = 0;
  bool _selected = false;  // it is chosen itself, or could take the chosen emote
  bool _isTargetSlot = false;

  BOOST_DESCRIBE_CLASS(EmoteSlotWidget, (EmoteTile), (OnClick, OnClickRemove), (), (_removeButton))
};

/// An emote that the player owns. One that is "Equipped" can't be chosen.
class EmoteWidget : public EmoteTile {
 public:
  void Initialize(EmoteCollectionScreen& screen, const Emote& emote);
  uint32_t EmoteID() const { return _emote.Id; }
  void OnClick();
  void OnValueChangedEquipped(bool value);
  void UpdateSelected(bool selected);

  void Enabled() override;

 private:
  void Redraw();
  void OnEmoteSelected(const EmoteSelected& event);
  void OnSlotSelected(const EmoteSlotSelected& event);

  Ref<Object> _equippedIcon;
  Ref<Image> _emoteImg;

  Ref<EmoteCollectionScreen> _emoteCollectionScreen;
  bool _selected = false;  // it is chosen itself, or a slot is

  BOOST_DESCRIBE_CLASS(EmoteWidget, (EmoteTile), (OnClick, OnValueChangedEquipped), (),
                       (_equippedIcon, _emoteImg))
};
