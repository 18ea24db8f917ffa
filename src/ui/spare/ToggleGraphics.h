#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"

class Image;
class Toggle;

// What toggles do to pictures, for templates.

/// Shows one picture while the toggle on its object is on, and another one while it is off.
class ToggleImageSwap : public Component {
 public:
  void Created() override;
  void Started() override;

  void SwapImage(bool value);

 private:
  Ref<Toggle> toggle = MayBeMissing;
  Ref<Image> target = MayBeMissing;
  Sprite onSprite;
  Sprite offSprite;

  BOOST_DESCRIBE_CLASS(ToggleImageSwap, (Component), (SwapImage), (),
                       (toggle, target, onSprite, offSprite))
};

/// Turns its object over at each change: `"changed": "ToggleFlipGraphic.OnToggle"`.
class ToggleFlipGraphic : public Component {
 public:
  void OnToggle(bool value);

 private:
  bool flipX = false;
  bool flipY = false;

  BOOST_DESCRIBE_CLASS(ToggleFlipGraphic, (Component), (OnToggle), (), (flipX, flipY))
};
