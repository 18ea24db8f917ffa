#pragma once

#include <functional>
#include <string>

#include "engine/assets/Assets.h"

class Component;
class Image;

/// Brings pictures into an image by their keys. What the image shows stays until the next one has
/// arrived; when another is asked for meanwhile, only that counts.
class PictureLoad {
 public:
  /// `ended` tells whether the picture is there now. It isn't called once the owner is gone.
  void Show(Component& owner, Image& image, const std::string& key,
            std::function<void(bool shown)> ended = {});
  /// Nothing that is on its way counts any more.
  void Forget();

  /// The picture that was asked for last; empty after a failure.
  const std::string& Key() const { return _key; }
  bool IsShown() const { return _shown; }

  /// "Icons[Star]", or "Icons/Star" when only that exists.
  static std::string ValidKey(const std::string& key);

 private:
  std::string _key;
  AssetHandle<Sprite> _load;
  bool _shown = false;
};
