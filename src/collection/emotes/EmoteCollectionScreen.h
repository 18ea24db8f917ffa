#pragma once

#include "ui/screens/WidgetOwner.h"

class EmoteCollectionScreen;
class EmoteSlotWidget;
class EmoteWidget;
class PageScrollView;
class RectTransformMatchWorldPos;
class ScrollView;

// The player has chosen one of his emotes, or a slot. 0: none any more.
struct EmoteSelected {
  uint32_t Id = 0;
};
struct EmoteSlotSelected {
  uint32_t Id = 0;
};

/// Eight slots of the loadout.
class EmoteInventoryPage : public WidgetOwner {
 public:
  void Initialize(EmoteCollectionScreen& screen, int pageIndex);
  /// Null when it is on another page.
  EmoteSlotWidget* GetSlotWidget(uint32_t slotId);

 private:
  Template<EmoteSlotWidget> _emoteSlotWidgetTemplate;
  Ref<Rect> _contentParent;

  BOOST_DESCRIBE_CLASS(EmoteInventoryPage, (WidgetOwner), (), (),
                       (_emoteSlotWidgetTemplate, _contentParent))
};

/// The loadout as pages to swipe. Slots that don't fill a whole page aren't shown.
class EmoteInventory : public Component {
 public:
  void Initialize(EmoteCollectionScreen& screen);
  EmoteSlotWidget* GetSlotWidget(uint32_t slotId) const;

 private:
  Ref<PageScrollView> _pagingControl;
  Template<EmoteInventoryPage> _pageTemplate;

  BOOST_DESCRIBE_CLASS(EmoteInventory, (Component), (), (), (_pagingControl, _pageTemplate))
};

/// The collection's page of emotes: the slots that the player takes into matches, and below them
/// all that he owns. He chooses an emote and then its slot, or a slot and then its emote.
class EmoteCollectionScreen : public WidgetOwner {
 public:
  void Refresh();

  // 0 is none. Setting one tells the widgets, even when it is the same.
  uint32_t SelectedEmoteId() const { return _selectedEmoteId; }
  void SetSelectedEmoteId(uint32_t id);
  uint32_t SelectedSlotId() const { return _selectedSlotId; }
  void SetSelectedSlotId(uint32_t id);

  /// An emote that is scrolled away isn't chosen any more.
  void OnAvailableEmotesScrollValueChanged(Vec2 value);

  void Enabled() override;

 private:
  const ScrollView& EmoteList() const;
  /// Null: none.
  EmoteWidget* ChosenEmote();
  void UpdateEmoteSelectionGraphics();

  // Set in the template.
  Template<EmoteWidget> _emoteWidgetTemplate;
  Ref<Rect> _emoteWidgetParent;
  Ref<EmoteInventory> _emoteInventory;
  Ref<RectTransformMatchWorldPos> _selectedSlotHighlight, _availableEmoteHighlight;
  Vec2 _scrollChangeThreshold{0, 0.2f};

  Vec2 _lastScrollValue;
  uint32_t _holdsAtChoice = 0;
  uint32_t _selectedEmoteId = 0;
  uint32_t _selectedSlotId = 0;

  BOOST_DESCRIBE_CLASS(EmoteCollectionScreen, (WidgetOwner),
                       (Refresh, OnAvailableEmotesScrollValueChanged), (),
                       (_emoteWidgetTemplate, _emoteWidgetParent, _emoteInventory,
                        _selectedSlotHighlight, _availableEmoteHighlight, _scrollChangeThreshold))
};
