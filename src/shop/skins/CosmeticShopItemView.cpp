#include "shop/skins/CosmeticShopItemView.h"

#include "cards/character/SpineCharacter.h"
#include "cards/skins/WidgetCosmetic.h"
#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/Log.h"
#include "engine/device/Alphabet.h"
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
#include "ui/text/TextAutoStyler.h"

REGISTER_COMPONENT(CosmeticShopItemView);

namespace {
using namespace ShopDisplayType;

constexpr float kSoldOutDesaturation = 0.95f;

constexpr Color Grey(float brightness) {
  return {brightness, brightness, brightness, 1};
}

void WriteTag(const Ref<Text>& tag, std::string_view words) {
  if (tag) tag->SetText(words);
}

void ShowWithParent(const Ref<Text>& tag, bool shown) {
  if (tag) tag->GetObject().Parent()->SetActive(shown);
}

void TintAll(const std::vector<Ref<Graphic>>& graphics, Color color) {
  for (const Ref<Graphic>& graphic : graphics) {
    if (graphic) graphic->SetColor(color);
  }
}

Graphic* PlateOf(const Text& price) {
  return price.GetObject().Parent()->Get<Graphic>();
}

std::string SpokenName(const CosmeticPlayerInfo& skin) {
  std::string name = skin.Record.Name;
  std::ranges::replace(name, '_', ' ');
  return name;
}
}  // namespace

void CosmeticShopItemView::Created() {
  Listen(&CosmeticShopItemView::OnCosmeticPurchased);
}

void CosmeticShopItemView::UpdateUI(Offer offer) {
  Reset();
  if (!offer) return;
  const bool isAnother = !_shopProduct || _shopProduct->Id != offer->Id;
  _shopProduct = std::move(offer);
  ShowArt();
  if (_shopProduct->Id == 0) {
    LogWarning("Product record is null.");
    return SetSoldOut();
  }
  ColorMainImages();
  if (isAnother) ShowContents();
  ColorHighlightImages();
  ShowName();
  ShowPrices();
  ShowProductPicture();
  if (_shopProduct->HasCosmeticIds()) UpdateCosmeticInfo(FirstSkin());
  if (!_shopProduct->IsAvailableForPurchase) SetSoldOut();
}

void CosmeticShopItemView::Reset() {
  if (_authoredColors.empty()) {
    Several<Graphic> tinted = Figures();
    for (const auto* group : {&_mainColorImages, &_mainDarkColorImages, &_highlightColorImages}) {
      tinted.insert(tinted.end(), group->begin(), group->end());
    }
    tinted.insert(tinted.end(), {_productImg, _standardTagName});
    for (const Ref<Text>& price : PriceTags())
      tinted.insert(tinted.end(), {price, PlateOf(*price)});
    for (const Ref<Graphic>& graphic : tinted) {
      if (graphic) _authoredColors.emplace_back(graphic, graphic->GetColor());
    }
  }
  for (const auto& [graphic, color] : _authoredColors) graphic->SetColor(color);
  for (const Ref<Text>& price : PriceTags()) price->SetFontMaterial("");
  for (const auto& particles : _purchasableParticles) particles->GetObject().SetActive(true);
  for (const auto& image : _featuredCosmeticImages) image->GetObject().SetActive(true);
  for (const Objects* kind :
       {&_standardBannerAssets, &_themedBannerAssets, &_featuredBannerAssets, &_classPackAssets,
        &_freebiePackAssets, &_buySkinAssets, &_featuredSkinAssets}) {
    for (const Ref<Object>& art : *kind) art->SetActive(false);
  }
  if (auto* button = Get<Button>()) button->SetInteractable(true);
}

void CosmeticShopItemView::ShowArt() {
  const auto show = [](const Objects& kind, bool fits) {
    for (const Ref<Object>& art : kind) {
      if (fits) art->SetActive(true);
    }
  };
  show(_standardBannerAssets, Is(Standard));
  show(_themedBannerAssets, Is(Themed));
  show(_featuredBannerAssets, Is(Featured));
  show(_freebiePackAssets, Is(Free));
  show(_buySkinAssets, Is(Skin));
  show(_featuredSkinAssets, Is(Skin) && StandsAt("feature"));
  show(_classPackAssets, StandsAt("class"));
}

void CosmeticShopItemView::ColorMainImages() {
  const auto main = OfferColors::Parse(_shopProduct->DisplayData.MainColorHex);
  if (!main) return;
  TintAll(_mainColorImages, *main);
  TintAll(_mainDarkColorImages, OfferColors::DarkCompanion(*main));
}

void CosmeticShopItemView::ColorHighlightImages() {
  const auto highlight = OfferColors::Parse(_shopProduct->DisplayData.HighlightColorHex);
  _crowd->Tint(Color(), highlight.value_or(Color()));
  if (!highlight) return;
  TintAll(_highlightColorImages, *highlight);
  for (const Ref<Particles>& particles : _highlightParticles) particles->SetColor(*highlight);
  if (OfferColors::IsDark(*highlight)) TintAll({_standardTagName, _standardTagCost}, Color());
}

void CosmeticShopItemView::ShowContents() {
  const auto* cosmetics = GetService<CosmeticDatabaseService>();
  const std::vector<int32_t>& named = _shopProduct->DisplayData.ContentIds;
  _crowd->Show(Is(Themed) ? named : std::vector<int32_t>());
  if (!Is(Featured)) return;
  const auto known =
      cosmetics->FilterToKnownCardCosmeticIds(named.empty() ? _shopProduct->CosmeticIds() : named);
  if (!known.empty()) ShowFeatured(cosmetics->GetCosmeticById(known.front()));
}

void CosmeticShopItemView::ShowFeatured(const CosmeticPlayerInfo& skin) {
  if (_isLargeBanner) {
    for (Object* former : _featuredCosmeticFriendRoot->GetObject().Children()) former->Discard();
    WidgetCosmetic& tile = Instantiate(_cosmeticWidgetTemplate, _featuredCosmeticFriendRoot);
    tile.NetworkInjectData(skin, false, true);
    tile.SetIsSelected(false);
    tile.ToggleLockAssets(false);
    return;
  }
  WriteTag(_featuredTagName, _shopProduct->DisplayData.Subtitle);
  WriteTag(_featuredCosmeticTitle, SpokenName(skin));
  WriteTag(_featuredCosmeticRarity, RarityLine(skin));
  if (size_t(skin.Record.Rarity) < _platformRarityImages.size()) {
    _featuredCosmeticPlatform->SetSprite(_platformRarityImages[size_t(skin.Record.Rarity)]);
  }
  ShowCosmeticStill(*_featuredCosmeticImages.front(), skin.Record.AssetName,
                    [images = _featuredCosmeticImages](const Sprite& still) {
                      for (const Ref<Image>& image : images) {
                        image->SetSprite(still);
                        image->SetEnabled(true);
                      }
                    });
}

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
  for (const Ref<Text>& tag : {_standardTagName, _skinTagName, _bannerTagName}) WriteTag(tag, name);
}

void CosmeticShopItemView::ShowPrices() {
  const CardCosmeticProduct& offer = *_shopProduct;
  const auto withIcon = [&offer](uint32_t cost) {
    return TextAutoStyler::FormatCost(Format::Number(cost, "N0"), offer.Currency);
  };
  for (const Ref<Text>& price : PriceTags()) {
    price->SetText(offer.Cost == 0 ? "FREE" : withIcon(offer.Cost));
  }
  for (const Ref<Text>& old : {_skinTagOriginalCost, _bannerTagOriginalCost}) {
    ShowWithParent(old, offer.Cost != offer.OriginalCost && !FirstSkin().IsUnlocked);
    WriteTag(old, withIcon(offer.OriginalCost));
  }
}

void CosmeticShopItemView::ShowProductPicture() {
  const DisplayData& display = _shopProduct->DisplayData;
  _productImg->SetEnabled(false);
  // On a large banner the friends stand in its place.
  const bool hasFriends = _isLargeBanner && (Is(Featured) || !display.ContentIds.empty());
  if (display.AssetKey.empty() || hasFriends) return;
  AssetLoaderExtensionMethods::SetSpriteWithAssetKey(
      *_productImg, AssetLoaderExtensionMethods::GetShopProductAssetKey(display.AssetKey),
      [key = display.AssetKey] {
        LogWarning("Failed to load cosmetic still for cosmetic skin: {}", key);
      },
      [image = _productImg](const Sprite&) {
        if (image) image->SetEnabled(true);
      });
}

void CosmeticShopItemView::OnCosmeticPurchased(const CosmeticPurchased& event) {
  UpdateCosmeticInfo(event.Cosmetic);
}

void CosmeticShopItemView::UpdateCosmeticInfo(const CosmeticPlayerInfo& skin) {
  if (!_shopProduct || _shopProduct->Id == 0) return;
  if (_shopProduct->GetCosmeticId() != skin.Record.CosmeticId) return;
  if (Is(Skin)) {
    DatabaseSeviceMethods::WhenLoaded(*GetService<CardDatabaseService>(), *this,
                                      [this, skin](auto&) { ShowSkin(skin); });
  }
  if ((Is(Skin) || Is(Featured)) && skin.IsUnlocked) SetSoldOut();
}

void CosmeticShopItemView::ShowSkin(const CosmeticPlayerInfo& skin) {
  const CardCosmeticDbRecord& record = skin.Record;
  const std::string card =
      GetService<CardDatabaseService>()->GetRecord(record.CardId).canonical_name;
  WriteTag(_skinTagRarity, RarityLine(skin));
  if (size_t(record.Rarity) < _platformRarityImages.size()) {
    _skinPlatform->SetSprite(_platformRarityImages[size_t(record.Rarity)]);
  }
  const float scale =
      StandsAt("feature")
          ? 0
          : _nativeScaleFactor * GetService<CardCharacterSkinRedirector>()->GetScaleFactor(card);
  ShowCosmeticStill(*_skinImage, record.AssetName.empty() ? card : record.AssetName,
                    [image = _skinImage, scale](const Sprite&) {
                      if (scale <= 0) return;
                      image->SetNativeSize();
                      image->GetRect().SetScale(scale);
                    });
}

void CosmeticShopItemView::SetSoldOut() {
  ShowWithParent(_skinTagOriginalCost, false);
  ShowWithParent(_bannerTagOriginalCost, false);
  const bool isOneSkin = Is(Skin) || Is(Featured);
  const char* words = Is(Free)                              ? "CLAIMED"
                      : isOneSkin && FirstSkin().IsUnlocked ? "OWNED"
                                                            : "SOLD OUT";
  for (const Ref<Text>& price : PriceTags()) {
    price->SetText(words);
    price->SetColor(_soldOutTextColor);
    price->SetFontMaterial(_soldOutMaterial);
    PlateOf(*price)->SetColor(_soldOutPlateColor);
  }
  auto* button = Get<Button>();
  if (button && isOneSkin && !_shopProduct->HasCosmeticIds()) button->SetInteractable(false);
  ColorSoldOut();
}

void CosmeticShopItemView::ColorSoldOut() {
  const auto faded = [this](const std::string& hex, Color otherwise) {
    const auto color = _shopProduct->Id != 0 ? OfferColors::Parse(hex) : std::nullopt;
    return color ? OfferColors::Desaturate(*color, kSoldOutDesaturation) : otherwise;
  };
  const Color main = faded(_shopProduct->DisplayData.MainColorHex, Grey(0.5f));
  const Color highlight = faded(_shopProduct->DisplayData.HighlightColorHex, Grey(0));
  const bool isOfClass = StandsAt("class");

  _productImg->SetColor(_soldOutShapeColor);
  TintAll(Figures(), _soldOutShapeColor);
  _crowd->Tint(_soldOutShapeColor, highlight);
  TintAll(_mainColorImages, isOfClass ? Grey(0.2f) : main);
  TintAll(_mainDarkColorImages, Lerp(main, Grey(0), 0.5f));
  TintAll(_highlightColorImages, isOfClass ? Grey(89 / 255.f) : highlight);
  if (isOfClass) TintAll({_standardTagName}, Grey(230 / 255.f));
  for (const auto& particles : _purchasableParticles) particles->GetObject().SetActive(false);
  for (size_t echo = 1; echo < _featuredCosmeticImages.size(); ++echo) {
    _featuredCosmeticImages[echo]->GetObject().SetActive(false);
  }
}

std::string_view CosmeticShopItemView::GetDisplayType(const CardCosmeticProduct& offer) const {
  const std::string_view type = offer.DisplayData.DisplayType;
  if (_isLargeBanner && type == Standard) return Themed;
  if (_isLargeBanner && type == Skin) return Featured;
  return type;
}

bool CosmeticShopItemView::Is(std::string_view displayType) const {
  return GetDisplayType(*_shopProduct) == displayType;
}

bool CosmeticShopItemView::StandsAt(std::string_view partOfPosition) const {
  return Alphabet::ToLower(_shopProduct->ShopSlot.Position).find(partOfPosition) !=
         std::string::npos;
}

CosmeticPlayerInfo CosmeticShopItemView::FirstSkin() const {
  const auto id = _shopProduct->GetCosmeticId();
  return id ? GetService<CosmeticDatabaseService>()->GetCosmeticById(*id) : CosmeticPlayerInfo();
}

std::string CosmeticShopItemView::RarityLine(const CosmeticPlayerInfo& skin) const {
  const auto& skins = GetService<CosmeticDatabaseService>()->Cosmetics();
  return Texts::Say("{0} SKIN", {Texts::Say(skins.GetRarityName(skin.Record.Rarity))});
}

CosmeticShopItemView::Several<Text> CosmeticShopItemView::PriceTags() const {
  Several<Text> tags{_bannerTagCost, _standardTagCost, _freebieTagCost, _skinTagCost};
  std::erase(tags, nullptr);
  return tags;
}

CosmeticShopItemView::Several<Graphic> CosmeticShopItemView::Figures() const {
  return {_skinPlatform, _skinImage, _featuredCosmeticFriend, _featuredCosmeticPlatform};
}
