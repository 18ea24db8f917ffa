/*
 * Loads one or two sprites for an image and dresses it with a material when they are there.
 * ShowSprite, ShowBag and ShowBytes all end in Load, which keeps the wanted bag and the asset
 * handles and switches the image off meanwhile. The counter _request ties callbacks to their
 * request: once it moves on, older callbacks return without touching the image.
 */
#include "shop/currency/CurrencyPicture.h"

#include "core/ServiceLocator.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/ColorPalette.h"
#include "engine/Log.h"
#include "engine/draw/Material.h"
#include "engine/ui/Image.h"

namespace {
/// A friend's picture has wide margins: so it fills the bag's label.
constexpr Vec4 kPrintOnBag{0.19f, 0.14f, 0.6f, 0.6f};
}  // namespace

std::optional<ByteBag> ByteBag::Of(Currency currency, int32_t cardId, const Component& context) {
  if (currency == Currency::WildByte) {
    return ByteBag{"CurrencyWildByte", "Bytes_WildBytes",
                   ColorPalette::BytesSubColor(CardClassNil)};
  }
  if (currency != Currency::CardByte) return {};
  const CardDbRecord* card = context.GetService<CardDatabaseService>()->TryGetRecord(cardId);
  // Callers take an empty result as a missing card or a currency without a bag.
  if (!card) return {};
  return ByteBag{card->GetSpriteAssetPath(), "Bytes_" + card->GetCanonicalClassName(),
                 ColorPalette::BytesSubColor(card->card_class)};
}

void CurrencyPicture::ShowSprite(Component& owner, Image& image, const std::string& key,
                                 std::shared_ptr<Material> material,
                                 std::function<void()> onShown) {
  // With the friend key left empty, Load fetches a single sprite and waits for nothing else.
  Load(owner, image, {.BagKey = key}, [material, onShown](Image& image) {
    image.SetMaterial(material);
    if (onShown) onShown();
  });
}

void CurrencyPicture::ShowBag(Component& owner, Image& image, const ByteBag& bag) {
  Load(owner, image, bag, [this, color = bag.Color](Image& image) {
    auto material = std::make_shared<Material>("Bag");
    if (_friend) material->SetTexture("_Friend", *_friend.Result());
    material->SetTexture("_Bag", image.GetSprite());
    material->SetVector("_FriendPlace", kPrintOnBag);
    material->SetColor("_Color", color);
    image.SetMaterial(std::move(material));
  });
}

void CurrencyPicture::ShowBytes(Component& owner, Image& image, Currency currency, int32_t cardId) {
  if (const auto bag = ByteBag::Of(currency, cardId, owner)) return ShowBag(owner, image, *bag);
  LogError("Could not find valid record for card : CardId {}", cardId);
  // A bag asked for earlier could otherwise arrive and switch the image on again.
  Forget();
  image.SetEnabled(false);
}

void CurrencyPicture::Forget() {
  ++_request;
  // Without a wanted bag the next Load can't take itself for a repetition, even for the same keys.
  _wanted.reset();
  _picture = _friend = {};
}

void CurrencyPicture::Load(Component& owner, Image& image, const ByteBag& wanted,
                           std::function<void(Image&)> onLoaded) {
  if (wanted == _wanted) return;
  Forget();
  _wanted = wanted;
  image.SetEnabled(false);
  _picture = Assets::Load<Sprite>(wanted.BagKey);
  if (!wanted.FriendKey.empty()) _friend = Assets::Load<Sprite>(wanted.FriendKey);

  // Both handles share this callback, so it may run once per sprite. It goes on when both are
  // done, whichever came last.
  const auto arrived = [this, owner = Ref(owner), image = Ref(image), request = _request,
                        onLoaded = std::move(onLoaded)](const AssetHandle<Sprite>&) {
    if (!owner || !image || request != _request) return;
    if (!_picture.Done() || (_friend && !_friend.Done())) return;
    // The next request tries again.
    if (!_picture.Result() || (_friend && !_friend.Result())) return Forget();
    // Moving the number on lets the image be filled once: if the request was 4, it is now 5, and a
    // second callback that still holds 4 returns.
    ++_request;
    image->SetSprite(*_picture.Result());
    onLoaded(*image);
    image->SetEnabled(true);
  };
  _picture.Then(arrived);
  if (_friend) _friend.Then(arrived);
}
