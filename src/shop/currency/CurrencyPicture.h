#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/Math.h"
#include "engine/assets/Assets.h"
#include "protocol/shop/Currency.h"

class Component;
class Image;
class Material;

/// What bytes look like: a bag in the colour of a card's class, with the card's friend on it.
struct ByteBag {
  std::string FriendKey;
  std::string BagKey;
  ::Color Color;

  /// None for other currencies, and for a card that the catalogue doesn't have.
  static std::optional<ByteBag> Of(Currency currency, int32_t cardId, const Component& context);
  bool operator==(const ByteBag&) const = default;
};

/// Brings the picture of a currency or a reward into an image: a plain one, or a bag of bytes. The
/// image is off until all of it is there, and only what was asked for last counts. Asking for the
/// same again costs nothing.
class CurrencyPicture {
 public:
  void ShowSprite(Component& owner, Image& image, const std::string& key,
                  std::shared_ptr<Material> material, std::function<void()> onShown = {});
  void ShowBag(Component& owner, Image& image, const ByteBag& bag);
  /// The same by the bytes' card; one that isn't known is an error, and nothing is shown.
  void ShowBytes(Component& owner, Image& image, Currency currency, int32_t cardId);
  /// Nothing that is on its way counts any more.
  void Forget();

 private:
  /// Calls back once both are there. A plain picture is one without a friend.
  void Load(Component& owner, Image& image, const ByteBag& wanted,
            std::function<void(Image&)> onLoaded);

  std::optional<ByteBag> _wanted;
  AssetHandle<Sprite> _picture;
  AssetHandle<Sprite> _friend;
  uint32_t _request = 0;
};
