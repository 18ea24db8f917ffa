#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"

class Image;
class Text;

// Pictures and texts that follow each other.

/// Shows the pictures of one of its animations in turn.
///
///     _status->StartAnimation("Reconnecting");
class SimpleSpriteAnimator : public Component {
 public:
  struct SpriteAnimation {
    std::string Name;
    std::vector<Sprite> Sprites;
    int FPS = 0;  ///< 0 stays on the first picture
  };

  /// One that doesn't exist changes nothing.
  void StartAnimation(int index);
  void StartAnimation(std::string_view name);

  void EachFrame() override;

 private:
  Seconds Now() const;
  void ShowFrame(size_t frame);

  Ref<Image> image = MayBeMissing;
  std::vector<SpriteAnimation> animations;
  bool useUnscaledTime = false;

  size_t AnimationsIndex = 0;
  size_t currentFrameIndex = 0;
  Seconds lastUpdate = 0;

  BOOST_DESCRIBE_CLASS(SimpleSpriteAnimator, (Component), ((void(std::string_view))StartAnimation),
                       (), (image, animations, useUnscaledTime))
};

/// Shows a list of texts in turn: tips while one waits.
class CycleTextTMP : public Component {
 public:
  void Enabled() override;
  void EachFrame() override;

 private:
  void ShowText(size_t number);

  std::vector<std::string> textArray;
  Seconds cycleTime = 3;
  Ref<Text> _text = MayBeMissing;

  size_t index = 0;
  Seconds timeSinceChange = 0;

  BOOST_DESCRIBE_CLASS(CycleTextTMP, (Component), (), (), (textArray, cycleTime, _text))
};
