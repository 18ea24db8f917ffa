/*
 * Turns one shop offer into flags and texts on a data subject, tints and sprites, so that one
 * template can serve packs, banners and single skins. UpdateUI drives it: it brings back the
 * authored colours, stores the offer, which the helpers then read, and lays colours, contents,
 * texts and pictures over that. The sold-out look comes last, because it overwrites prices and
 * tints set before it. A purchase event joins this path at UpdateCosmeticInfo, while a change of
 * language runs it all again.
 */
#include "shop/skins/CosmeticShopItemView.h"

#include "cards/character/SpineCharacter.h"
#include "cards/skins/WidgetCosmetic.h"
#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/Letters.h"
#include "engine/Log.h"
#include "engine/device/Format.h"
#include "engine/device/Texts.h"
#include "engine/motion/Particles.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "protocol/shop/ShopProduct.h"
#include "shop/skins/CosmeticCrowd.h"
#include "shop/skins/OfferColors.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"
#include "ui/text/TextAutoStyler.h"

REGISTER_COMPONENT(CosmeticShopItemView);

namespace {
using namespace ShopDisplayType;

constexpr float kSoldOutDesaturation = 0.95f;

constexpr Color Grey(float brightness) {
  return {brightness, brightness, brightness, 1};
}

// Empty references are skipped, so a graphic that the template may leave out can be passed without
// a check.
void TintAll(const std::vector<Ref<Graphic>>& graphics, Color color) {
  for (const Ref<Graphic>& graphic : graphics) {
    if (graphic) graphic->SetColor(color);
  }
}

// An empty record name stays empty, and ShowName takes that as the sign that the skin wasn't
// found.
std::string SpokenName(const CosmeticPlayerInfo& skin) {
  std::string name = skin.Record.Name;
  std::ranges::replace(name, '_', ' ');
  return name;
}
}  // namespace

void CosmeticShopItemView::Created() {
  Listen(&CosmeticShopItemView::OnCosmeticPurchased);
  Texts::Changed().Add(this, [this] { Run(ShowInOtherWords()); });
}

// The offer is moved out before the call, so UpdateUI finds no former offer and takes this one for
// another. Otherwise ShowContents would be passed over, and a featured skin's rarity would stay in
// the old language.
Task CosmeticShopItemView::ShowInOtherWords() {
  co_await NextFrame();
  if (_shopProduct) UpdateUI(std::exchange(_shopProduct, nullptr));
}

void CosmeticShopItemView::UpdateUI(Offer offer) {
  Reset();
  // A set has fewer in it when he has got some of its skins elsewhere.
  const bool isAnother = !offer || !_shopProduct || _shopProduct->Id != offer->Id ||
                         _shopProduct->DisplayData.ContentIds != offer->DisplayData.ContentIds;
  // The comparison above needs the former offer and everything below needs the new one, so the
  // exchange has to happen exactly here.
  _shopProduct = std::move(offer);
  // Runs for a null offer too: Is and StandsAt are then false, so all flags are published as
  // false.
  ShowArt();
  if (!_shopProduct) return;
  if (_shopProduct->Id == 0) {
    LogWarning("Product record is null.");
    return SetSoldOut();
  }
  ColorMainImages();
  // Skipped when the same offer comes again with the same contents, so a refresh doesn't replace
  // the living friend on a large banner.
  if (isAnother) ShowContents();
  ColorHighlightImages();
  ShowName();
  ShowPrices();
  ShowProductPicture();
  if (_shopProduct->HasCosmeticIds()) UpdateCosmeticInfo(FirstSkin());
  if (!_shopProduct->IsAvailableForPurchase) SetSoldOut();
}

void CosmeticShopItemView::Reset() {
  // Taken once, before the first tint. Taken later, the colours of an earlier offer would pass for
  // the template's own. A graphic that is in two groups is noted twice with the same colour.
  if (_authoredColors.empty()) {
    Several<Graphic> tinted = Figures();
    for (const auto* group : {&_mainColorImages, &_mainDarkColorImages, &_highlightColorImages}) {
      tinted.insert(tinted.end(), group->begin(), group->end());
    }
    if (_standardTagName) tinted.emplace_back(_standardTagName);
    for (const Ref<Graphic>& graphic : tinted) {
      _authoredColors.emplace_back(graphic, graphic->GetColor());
    }
  }
  for (const auto& [graphic, color] : _authoredColors) graphic->SetColor(color);
  // A tile is reused for other offers, so the sold-out flag and a blocked button must be undone as
  // well as the colours.
  _dataSubject->Set(BoolDataElement(false), "SoldOut");
  if (auto* button = Get<Button>()) button->SetInteractable(true);
}

// Publishes false as well as true, so that the art of the former offer goes. Flags can overlap: a
// standard pack at "Banner_1" gets "WidePack" and "Banner" but not "Pack", and a skin at
// "featured_2" gets both "Skin" and "FeaturedSkin".
void CosmeticShopItemView::ShowArt() {
  const auto publish = [this](std::string_view what, bool fits) {
    _dataSubject->Set(BoolDataElement(fits), what);
  };
  const bool isPack = Is(Standard) || Is(Free);
  const bool isWide = StandsAt("banner") || StandsAt("freebie") || StandsAt("featured");
  publish("Pack", isPack && !isWide);
  publish("WidePack", isPack && isWide);
  publish("Class", StandsAt("class"));
  publish("Banner", Is(Themed) || Is(Featured) || (isPack && isWide));
  publish("Themed", Is(Themed));
  publish("Featured", Is(Featured));
  publish("Skin", Is(Skin));
  publish("FeaturedSkin", Is(Skin) && StandsAt("feature"));
}

void CosmeticShopItemView::ColorMainImages() {
  const auto main = OfferColors::Parse(_shopProduct->DisplayData.MainColorHex);
  // Without a readable colour the authored ones stay, as Reset has just restored them.
  if (!main) return;
  TintAll(_mainColorImages, *main);
  TintAll(_mainDarkColorImages, OfferColors::DarkCompanion(*main));
}

void CosmeticShopItemView::ColorHighlightImages() {
  const auto highlight = OfferColors::Parse(_shopProduct->DisplayData.HighlightColorHex);
  // Reset doesn't cover the crowd, so it is tinted before the early return; otherwise a sold-out
  // tint could outlast its offer.
  _crowd->Tint(Color(), highlight.value_or(Color()));
  if (!highlight) return;
  TintAll(_highlightColorImages, *highlight);
  for (const Ref<Particles>& particles : _highlightParticles) particles->SetColor(*highlight);
  if (OfferColors::IsDark(*highlight)) TintAll({_standardTagName}, Color());
}

void CosmeticShopItemView::ShowContents() {
  const auto* cosmetics = GetService<CosmeticDatabaseService>();
  const std::vector<int32_t>& named = _shopProduct->DisplayData.ContentIds;
  _crowd->Show(Is(Themed) ? named : std::vector<int32_t>());
  if (!Is(Featured)) return;
  // The ids in the display data go before those of the product. Unknown ones are dropped before
  // the first is taken, so one unknown id doesn't keep the others from being shown.
  const auto known =
      cosmetics->FilterToKnownCardCosmeticIds(named.empty() ? _shopProduct->CosmeticIds() : named);
  if (known.empty()) return;
  const CosmeticPlayerInfo skin = cosmetics->GetCosmeticById(known.front());
  _isLargeBanner ? ShowAlive(skin) : ShowSkin(skin);
}

void CosmeticShopItemView::ShowAlive(const CosmeticPlayerInfo& skin) {
  // The former friend has to go first, or the new one would be put beside it.
  for (Object* former : _featuredCosmeticFriendRoot->GetObject().Children()) former->Discard();
  WidgetCosmetic& tile = Instantiate(_cosmeticWidgetTemplate, _featuredCosmeticFriendRoot);
  // Without a lock, as he will be: the purchase changes nothing here.
  CosmeticPlayerInfo own = skin;
  own.IsUnlocked = true;
  tile.NetworkInjectData(own, false, true);
  tile.SetIsSelected(false);
}

void CosmeticShopItemView::ShowSkin(const CosmeticPlayerInfo& skin) {
  const CardCosmeticDbRecord& record = skin.Record;
  const auto& skins = GetService<CosmeticDatabaseService>()->Cosmetics();
  _dataSubject->Set(StringDataElement(SpokenName(skin)), "SkinName");
  _dataSubject->Set(
      StringDataElement(Texts::Say("{0} SKIN", {Texts::Say(skins.GetRarityName(record.Rarity))})),
      "Rarity");
  // A negative rarity would become a huge number in this cast, so one comparison guards both ends.
  // Outside the range the platforms keep their sprites.
  if (size_t(record.Rarity) < _platformRarityImages.size()) {
    for (const Ref<Image>& platform : _skinPlatforms) {
      platform->SetSprite(_platformRarityImages[size_t(record.Rarity)]);
    }
  }
  const CardDbRecord& card = GetService<CardDatabaseService>()->GetRecord(record.CardId);
  _dataSubject->Set(StringDataElement(card.name), "Friend");
  // Zero leaves the still in its rectangle, as in the feature place. Elsewhere the two factors
  // multiply: 0.15 for the tile and 1.2 for the card give 0.18.
  const float scale =
      StandsAt("feature")
          ? 0
          : _nativeScaleFactor *
                GetService<CardCharacterSkinRedirector>()->GetScaleFactor(card.canonical_name);
  // Hidden until the new still arrives, so that the former skin isn't seen under the new name.
  for (const Ref<Image>& image : _skinImages) image->SetEnabled(false);
  ShowCosmeticStill(*_skinImages.front(),
                    record.AssetName.empty() ? card.canonical_name : record.AssetName,
                    [images = _skinImages, scale](const Sprite& still) {
                      for (const Ref<Image>& image : images) {
                        image->SetSprite(still);
                        image->SetEnabled(true);
                      }
                      if (scale <= 0) return;
                      // The scale applies to the sprite's own size, so that is set here too: a
                      // still 1000 wide at 0.15 shows as 150. The copies get the sprite but keep
                      // their size.
                      images.front()->SetNativeSize();
                      images.front()->GetRect().SetScale(scale);
                    });
}

// For an offer of one skin the skin's own name wins over the offer's. If the database has no name
// for it, the offer's name stays and the error is logged.
void CosmeticShopItemView::ShowName() {
  std::string name = _shopProduct->DisplayData.Name;
  if (const auto id = _shopProduct->GetCosmeticId()) {
    if (const std::string own = SpokenName(FirstSkin()); !own.empty()) {
      name = own;
    } else {
      LogError("CosmeticShopItemView cannot find cosmetic ID {} for {} on {}", *id, name,
               GetObject().Name());
    }
  }
  _dataSubject->Set(StringDataElement(std::move(name)), "Name");
  _dataSubject->Set(StringDataElement(_shopProduct->DisplayData.Subtitle), "Subtitle");
}

void CosmeticShopItemView::ShowPrices() {
  const CardCosmeticProduct& offer = *_shopProduct;
  const auto withIcon = [&offer](uint32_t cost) {
    return StringDataElement(
        TextAutoStyler::FormatCost(Format::Number(cost, "N0"), offer.Currency));
  };
  _dataSubject->Set(offer.Cost == 0 ? StringDataElement("FREE") : withIcon(offer.Cost), "Cost");
  _dataSubject->Set(withIcon(offer.OriginalCost), "OriginalCost");
  // Any difference between the two costs counts: 800 against 1000 is reduced, unless the player
  // already owns the skin.
  _dataSubject->Set(BoolDataElement(offer.Cost != offer.OriginalCost && !FirstSkin().IsUnlocked),
                    "IsReduced");
}

void CosmeticShopItemView::ShowProductPicture() {
  const DisplayData& display = _shopProduct->DisplayData;
  for (const Ref<Image>& image : _productImages) image->SetEnabled(false);
  // On a large banner the friends stand in its place.
  const bool hasFriends =
      _isLargeBanner && (Is(Featured) || (Is(Themed) && !display.ContentIds.empty()));
  // The images were switched off above and stay so on this return. Otherwise they come on when the
  // picture has loaded, so a failed load leaves them hidden.
  if (display.AssetKey.empty() || hasFriends) return;
  AssetLoaderExtensionMethods::SetSpriteWithAssetKey(
      *_productImages.front(),
      AssetLoaderExtensionMethods::GetShopProductAssetKey(display.AssetKey),
      [key = display.AssetKey] {
        LogWarning("Failed to load cosmetic still for cosmetic skin: {}", key);
      },
      [images = _productImages](const Sprite& picture) {
        for (const Ref<Image>& image : images) {
          image->SetSprite(picture);
          image->SetEnabled(true);
        }
      });
}

void CosmeticShopItemView::OnCosmeticPurchased(const CosmeticPurchased& event) {
  // The large one is in the pop-up that sells it, and goes with that.
  if (!_isLargeBanner) UpdateCosmeticInfo(event.Cosmetic);
}

// Serves both UpdateUI and the purchase event, which may concern any skin. An offer without a
// single cosmetic id compares unequal to every number, so it stops at the second check.
void CosmeticShopItemView::UpdateCosmeticInfo(const CosmeticPlayerInfo& skin) {
  if (!_shopProduct || _shopProduct->Id == 0) return;
  if (_shopProduct->GetCosmeticId() != skin.Record.CosmeticId) return;
  if (Is(Skin)) {
    // ShowSkin reads the card's record, so it waits for that database. The skin is captured as a
    // copy, because the reference may be gone by then.
    DatabaseSeviceMethods::WhenLoaded(*GetService<CardDatabaseService>(), *this,
                                      [this, skin](auto&) { ShowSkin(skin); });
  }
  if ((Is(Skin) || Is(Featured)) && skin.IsUnlocked) SetSoldOut();
}

// Overwrites "Cost" and "IsReduced", so it must come after ShowPrices. FirstSkin asks the database
// again, so after a purchase the word is "OWNED" only if the unlock is already recorded there.
void CosmeticShopItemView::SetSoldOut() {
  const bool isOneSkin = Is(Skin) || Is(Featured);
  const char* words = Is(Free)                              ? "CLAIMED"
                      : isOneSkin && FirstSkin().IsUnlocked ? "OWNED"
                                                            : "SOLD OUT";
  _dataSubject->Set(StringDataElement(words), "Cost");
  _dataSubject->Set(BoolDataElement(false), "IsReduced");
  _dataSubject->Set(BoolDataElement(true), "SoldOut");
  auto* button = Get<Button>();
  // An owned skin keeps its button, since a tap can still lead to the skin selection. It is
  // blocked when a one-skin offer names no skin at all.
  if (button && isOneSkin && !_shopProduct->HasCosmeticIds()) button->SetInteractable(false);
  ColorSoldOut();
}

// Starts from the offer's colour texts and not from the present tints, so a second call in the
// same update gives the same result. An offer with Id 0 gets plain greys, whatever its texts say.
void CosmeticShopItemView::ColorSoldOut() {
  const auto faded = [this](const std::string& hex, Color otherwise) {
    const auto color = _shopProduct->Id != 0 ? OfferColors::Parse(hex) : std::nullopt;
    return color ? OfferColors::Desaturate(*color, kSoldOutDesaturation) : otherwise;
  };
  const Color main = faded(_shopProduct->DisplayData.MainColorHex, Grey(0.5f));
  const Color highlight = faded(_shopProduct->DisplayData.HighlightColorHex, Grey(0));
  const bool isOfClass = StandsAt("class");

  TintAll(Figures(), _soldOutShapeColor);
  _crowd->Tint(_soldOutShapeColor, highlight);
  // Class packs have fixed greys here, about 0.35 for the highlight and 0.9 for the tag on it.
  // Their dark images still follow the main colour, halfway to black: 0.5 becomes 0.25.
  TintAll(_mainColorImages, isOfClass ? Grey(0.2f) : main);
  TintAll(_mainDarkColorImages, Lerp(main, Grey(0), 0.5f));
  TintAll(_highlightColorImages, isOfClass ? Grey(89 / 255.f) : highlight);
  if (isOfClass) TintAll({_standardTagName}, Grey(230 / 255.f));
}

// The result may point into the offer's own text, so it must not outlive the offer.
std::string_view CosmeticShopItemView::GetDisplayType(const CardCosmeticProduct& offer) const {
  const std::string_view type = offer.DisplayData.DisplayType;
  if (_isLargeBanner && type == Standard) return Themed;
  if (_isLargeBanner && type == Skin) return Featured;
  return type;
}

// On a large banner this is never true for Standard or Skin, because GetDisplayType has already
// turned them into Themed and Featured.
bool CosmeticShopItemView::Is(std::string_view displayType) const {
  return _shopProduct && GetDisplayType(*_shopProduct) == displayType;
}

// The position is lowered but the word isn't, so pass it in lower case. Parts match too: "feature"
// also finds "featured".
bool CosmeticShopItemView::StandsAt(std::string_view partOfPosition) const {
  return _shopProduct &&
         InLowerCase(_shopProduct->ShopSlot.Position).find(partOfPosition) != std::string::npos;
}

CosmeticPlayerInfo CosmeticShopItemView::FirstSkin() const {
  const auto id = _shopProduct->GetCosmeticId();
  return id ? GetService<CosmeticDatabaseService>()->GetCosmeticById(*id) : CosmeticPlayerInfo();
}

// Reset and ColorSoldOut share this list, so whatever is darkened has an authored colour to return
// to.
CosmeticShopItemView::Several<Graphic> CosmeticShopItemView::Figures() const {
  Several<Graphic> figures(_productImages.begin(), _productImages.end());
  figures.insert(figures.end(), _skinImages.begin(), _skinImages.end());
  figures.insert(figures.end(), _skinPlatforms.begin(), _skinPlatforms.end());
  return figures;
}
