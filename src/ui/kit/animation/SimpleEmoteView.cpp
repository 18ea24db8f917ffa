/*
 * Hands an asset key on to the shared loader helper, with the component's own image as the target.
 */
#include "ui/kit/animation/SimpleEmoteView.h"

#include "core/AssetLoaderExtensionMethods.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"

REGISTER_COMPONENT(SimpleEmoteView);

void SimpleEmoteView::SetSpriteWithAssetKey(const std::string& key) {
  AssetLoaderExtensionMethods::SetSpriteWithAssetKey(*emoteImage, key);
}
