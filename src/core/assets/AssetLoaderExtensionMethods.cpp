/*
 * Builds asset keys from names and puts sprites on images once AssetLoader delivers them. Both
 * ways of showing a picture share a counter kept on the image's object: every request raises it,
 * and a sprite that arrives under an older number is dropped. The key builders only format strings
 * and look nothing up, so a key they return may have no asset.
 */
#include "core/assets/AssetLoaderExtensionMethods.h"

#include "core/assets/AssetLoader.h"
#include "engine/Letters.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "engine/ui/Image.h"
#include "protocol/match/ProfessionalMoments.h"

namespace {
/// Counts what an image was asked to show: an earlier picture that takes longer no longer matters.
class PicturesAskedFor : public Component {
 public:
  int count = 0;
};
}  // namespace

void AssetLoaderExtensionMethods::SetSpriteWithAssetKey(
    Image& image, const std::string& resourceName, std::function<void()> inOnFailure,
    std::function<void(const Sprite&)> inOnSuccess) {
  auto& asked = image.GetObject().GetOrAdd<PicturesAskedFor>();
  // Raised before the check for an empty key, so that clearing the image also outdates a load
  // under way. If picture A gets 1 and B gets 2, a late A finds 1 != 2 and leaves B alone.
  const int number = ++asked.count;
  if (resourceName.empty()) {
    LogWarning("Tried to load empty asset key");
    return image.SetSprite({});
  }
  // The image is the requesting context as well: nothing is called once it is gone, which the
  // plain references in the callback rely on.
  image.GetService<AssetLoader>()->Load<Sprite>(
      {.RequestingContext = image,
       .AssetKey = resourceName,
       .OnLoadSuccessAction =
           [&image, &asked, number,
            shown = std::move(inOnSuccess)](const std::shared_ptr<const Sprite>& sprite) {
             if (number != asked.count) return;
             image.SetSprite(*sprite);
             if (shown) shown(*sprite);
           },
       .OnLoadFailedAction = std::move(inOnFailure)});
}

void AssetLoaderExtensionMethods::ShowWhenLoaded(Image& image, const std::string& resourceName) {
  image.SetEnabled(false);
  if (resourceName.empty()) {
    // SetSpriteWithAssetKey isn't reached for an empty key. Without this step an earlier load
    // would still count as current and switch the image on again.
    ++image.GetObject().GetOrAdd<PicturesAskedFor>().count;
    return;
  }
  SetSpriteWithAssetKey(image, resourceName, {},
                        [&image](const Sprite&) { image.SetEnabled(true); });
}

std::string AssetLoaderExtensionMethods::GetPortraitAssetKey(const std::string& name,
                                                             ProfessionalEmoteType emotion,
                                                             bool altColors) {
  using enum ProfessionalEmoteType;
  if (emotion == Neutral || emotion == Positive || emotion == Negative || emotion == Thinking) {
    LogError(
        "This emotion sprite is not supported any longer, remove call that asks for it. "
        "Emotion: {}",
        EnumName(emotion));
    emotion = Win;
  }
  // "Rex" with Win and other colours gives "rexPortraits[portrait_rex_win_alt]".
  return fmt::format("{0}Portraits[portrait_{0}_{1}{2}]", InLowerCase(name),
                     InLowerCase(EnumName(emotion)), altColors ? "_alt" : "");
}

std::string AssetLoaderExtensionMethods::GetProfessionalSplashAssetKey(const std::string& name) {
  return fmt::format("{0}Portraits[legendary_superpower_{0}]", InLowerCase(name));
}
std::string AssetLoaderExtensionMethods::GetFavoritesPortraitAssetKey(const std::string& name) {
  return fmt::format("favorites[portrait_{}]", InLowerCase(name));
}
std::string AssetLoaderExtensionMethods::GetPreviewPortraitAssetKey(const std::string& name) {
  return fmt::format("preview[portrait_{}]", InLowerCase(name));
}
std::string AssetLoaderExtensionMethods::GetDeckPortraitAssetKey(const std::string& name) {
  return fmt::format("DeckPortraits[portrait_deck_{}]", InLowerCase(name));
}
std::string AssetLoaderExtensionMethods::GetProfessionalAssetKey(const std::string& name,
                                                                 bool altColors) {
  // The name keeps its case here, unlike in the portrait keys: "Rex" gives
  // "Professionals/heroImageRex".
  return fmt::format("Professionals/heroImage{}{}", name, altColors ? "Alt" : "");
}
std::string AssetLoaderExtensionMethods::GetProIconAssetKey(const std::string& name) {
  return fmt::format("ProfessionalIcons[{}_icon]", InLowerCase(name));
}
std::string AssetLoaderExtensionMethods::GetShopProductAssetKey(const std::string& name) {
  return "ShopProducts/" + name;
}
