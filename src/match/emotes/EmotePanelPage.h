#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Template.h"
#include "ui/binding/DataSubject.h"
#include "ui/screens/WidgetOwner.h"

class Button;
class EmoteService;
class Image;

/// One of the emotes that the player has taken along, or its empty place. A tap says it.
class MatchEmoteSlotWidget : public DataSubject {
 public:
  void Initialize(uint32_t slotId);
  void OnClick();
  void Enabled() override;

 private:
  void Refresh();

  // Set in the template.
  Ref<Button> _button;
  Ref<Image> _background;
  Sprite _slotFilled;
  Sprite _slotEmpty;

  uint32_t _slotId = 0;

  BOOST_DESCRIBE_CLASS(MatchEmoteSlotWidget, (DataSubject), (OnClick), (),
                       (_button, _background, _slotFilled, _slotEmpty))
};

/// Eight slots of the emote panel.
class EmotePanelPage : public WidgetOwner {
 public:
  static constexpr int SlotsPerPage = 8;

  /// The pages that have an emote on them, counted from 0; the first when none has.
  static std::vector<int> UsedPages(const EmoteService& emotes);
  void Initialize(int pageIndex);

 private:
  // Set in the template.
  Template<MatchEmoteSlotWidget> _emoteSlotWidgetTemplate;
  Ref<Rect> _contentParent;

  BOOST_DESCRIBE_CLASS(EmotePanelPage, (WidgetOwner), (), (),
                       (_emoteSlotWidgetTemplate, _contentParent))
};
