/*
 * Loads a sprite by key and puts it into an image on arrival, with the handle of the latest load
 * deciding which callback still counts.
 */
#include "ui/binding/PictureLoad.h"

#include "engine/Log.h"
#include "engine/ui/Image.h"

void PictureLoad::Show(Component& owner, Image& image, const std::string& key,
                       std::function<void(bool)> ended) {
  Forget();
  if (key.empty()) {
    LogWarning("Tried to load empty asset key");
    return image.SetSprite({});
  }
  _key = key;
  _load = Assets::Load<Sprite>(key);
  _load.Then([this, owner = Ref(owner), target = Ref(image),
              ended = std::move(ended)](const AssetHandle<Sprite>& load) {
    // The owner is tested before `_load`, since the observers that use this hold it as a member
    // and it goes with them.
    if (!owner || load != _load || !target) return;
    const auto sprite = load.Result();
    _shown = sprite != nullptr;
    if (_shown) {
      target->SetSprite(*sprite);
    } else {
      _key.clear();
    }
    if (ended) ended(_shown);
  });
}

void PictureLoad::Forget() {
  _key.clear();
  _load = {};
  _shown = false;
}

// The last resort is returned unchecked: "Icons[Star]" becomes "Icons/Star.png" when neither of
// the other forms exists.
std::string PictureLoad::ValidKey(const std::string& key) {
  if (Assets::Exists(key)) return key;
  std::string path = key;
  std::replace(path.begin(), path.end(), '[', '/');
  std::erase(path, ']');
  return Assets::Exists(path) ? path : path + ".png";
}
