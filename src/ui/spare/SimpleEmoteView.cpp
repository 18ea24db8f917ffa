/*
 * Shows a sprite by its asset key in an image that stays hidden while it has nothing to show.
 */
#include "ui/spare/SimpleEmoteView.h"

#include "core/assets/AssetLoaderExtensionMethods.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"

REGISTER_COMPONENT(SimpleEmoteView);

void SimpleEmoteView::SetSpriteWithAssetKey(const std::string& key) {
  // Without a picture there would be a white box.
  emoteImage->SetEnabled(!key.empty() && emoteImage->GetSprite());
  // Comes after the switch above, so that a callback that runs at once isn't undone by it.
  AssetLoaderExtensionMethods::SetSpriteWithAssetKey(
      *emoteImage, key, {}, [image = emoteImage](const Sprite&) { image->SetEnabled(true); });
}
