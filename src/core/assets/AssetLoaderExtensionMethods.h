#pragma once

#include <functional>
#include <string>

#include "engine/draw/Sprite.h"

class Image;
enum class ProfessionalEmoteType : int32_t;

/// The keys of pictures that belong to pros and products, and the short way to show a picture.
namespace AssetLoaderExtensionMethods {

/// Shows the picture once it is loaded, unless another was asked for meanwhile; an empty key clears
/// the image.
void SetSpriteWithAssetKey(Image& image, const std::string& resourceName,
                           std::function<void()> inOnFailure = {},
                           std::function<void(const Sprite&)> inOnSuccess = {});

/// The same, but the image is off until then, and stays off for an empty key.
void ShowWhenLoaded(Image& image, const std::string& resourceName);

std::string GetPortraitAssetKey(const std::string& name, ProfessionalEmoteType emotion,
                                bool altColors);
std::string GetProfessionalSplashAssetKey(const std::string& name);
std::string GetFavoritesPortraitAssetKey(const std::string& name);
std::string GetPreviewPortraitAssetKey(const std::string& name);
std::string GetDeckPortraitAssetKey(const std::string& name);
std::string GetProfessionalAssetKey(const std::string& name, bool altColors);
/// The small face, for flags and lists.
std::string GetProIconAssetKey(const std::string& name);
std::string GetShopProductAssetKey(const std::string& name);

}  // namespace AssetLoaderExtensionMethods
