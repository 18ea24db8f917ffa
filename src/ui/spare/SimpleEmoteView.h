#pragma once

#include <string>

#include "engine/scene/Component.h"

class Image;

/// An emote as a still picture.
class SimpleEmoteView : public Component {
 public:
  /// Loads it first; an empty key clears the picture.
  void SetSpriteWithAssetKey(const std::string& key);

 private:
  Ref<Image> emoteImage;

  BOOST_DESCRIBE_CLASS(SimpleEmoteView, (Component), (SetSpriteWithAssetKey), (), (emoteImage))
};
