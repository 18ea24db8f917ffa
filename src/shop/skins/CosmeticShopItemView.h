#pragma once

#include <memory>
#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

class CosmeticCrowd;
class Graphic;
class Image;
class Particles;
class Text;
class WidgetCosmetic;
struct CardCosmeticProduct;
struct CosmeticPlayerInfo;
struct CosmeticPurchased;

/// An offer of skins in the offer's own colours: a pack, a banner with a crowd or with the skin of
/// the day, or a single skin on its platform. What is sold out or owned is grey, with dark shapes.
///
/// `Shop/Skins/Tile` has the art of every kind and shows what fits. `Shop/Skins/LargeBanner` is the
/// head of an offer's screen: its friends are alive, and it leaves names and prices to that screen.
class CosmeticShopItemView : public Component {
 public:
  using Offer = std::shared_ptr<const CardCosmeticProduct>;

  /// Null: it shows nothing.
  void UpdateUI(Offer offer);
  const Offer& ShopProduct() const { return _shopProduct; }
  /// A large banner shows packs as "Themed", and single skins as "Featured".
  std::string_view GetDisplayType(const CardCosmeticProduct& offer) const;
  /// Null when the template has none.
  Image* ClassBacking() const { return _classBacking.Get(); }

  void Created() override;

 private:
  using Objects = std::vector<Ref<Object>>;
  template <class T>
  using Several = std::vector<Ref<T>>;

  void Reset();
  void ShowArt();
  void ColorMainImages();
  void ColorHighlightImages();
  void ShowContents();
  void ShowFeatured(const CosmeticPlayerInfo& skin);
  void ShowName();
  void ShowPrices();
  void ShowProductPicture();
  void UpdateCosmeticInfo(const CosmeticPlayerInfo& skin);
  void ShowSkin(const CosmeticPlayerInfo& skin);
  void SetSoldOut();
  void ColorSoldOut();
  void OnCosmeticPurchased(const CosmeticPurchased& event);

  bool Is(std::string_view displayType) const;
  bool StandsAt(std::string_view partOfPosition) const;
  /// The default record when the offer names none.
  CosmeticPlayerInfo FirstSkin() const;
  std::string RarityLine(const CosmeticPlayerInfo& skin) const;
  Several<Text> PriceTags() const;
  Several<Graphic> Figures() const;

  // Set in the template, which may leave out what its kinds don't need.
  bool _isLargeBanner = false;
  Several<Graphic> _mainColorImages, _mainDarkColorImages, _highlightColorImages;
  Several<Particles> _highlightParticles, _purchasableParticles;
  // What is shown of each kind; one node may be in several lists.
  Objects _standardBannerAssets, _themedBannerAssets, _featuredBannerAssets, _classPackAssets,
      _freebiePackAssets, _buySkinAssets, _featuredSkinAssets;
  // Each price lies on its plate; each old price is hidden with its parent.
  Ref<Text> _bannerTagName = MayBeMissing, _bannerTagCost = MayBeMissing,
            _bannerTagOriginalCost = MayBeMissing;
  Ref<Text> _standardTagName = MayBeMissing, _standardTagCost = MayBeMissing,
            _freebieTagCost = MayBeMissing;
  Ref<Text> _skinTagName = MayBeMissing, _skinTagRarity = MayBeMissing, _skinTagCost = MayBeMissing,
            _skinTagOriginalCost = MayBeMissing;
  Ref<Text> _featuredTagName = MayBeMissing, _featuredCosmeticTitle = MayBeMissing,
            _featuredCosmeticRarity = MayBeMissing;
  Ref<CosmeticCrowd> _crowd;
  Ref<Image> _productImg;
  Ref<Image> _classBacking = MayBeMissing;
  Ref<Image> _skinImage = MayBeMissing, _skinPlatform = MayBeMissing;
  Ref<Image> _featuredCosmeticFriend = MayBeMissing, _featuredCosmeticPlatform = MayBeMissing;
  /// The first takes the featured skin's still, the others are its echoes.
  Several<Image> _featuredCosmeticImages;
  Ref<Rect> _featuredCosmeticFriendRoot = MayBeMissing;
  Template<WidgetCosmetic> _cosmeticWidgetTemplate;
  std::vector<Sprite> _platformRarityImages;
  /// Of a single skin's still, from the size in which it was drawn; 0: it fills its rectangle.
  float _nativeScaleFactor = 0.15f;
  Color _soldOutShapeColor{0.05f, 0.05f, 0.05f, 1};
  Color _soldOutPlateColor, _soldOutTextColor;
  std::string _soldOutMaterial;

  Offer _shopProduct;
  std::vector<std::pair<Ref<Graphic>, Color>> _authoredColors;

  BOOST_DESCRIBE_CLASS(CosmeticShopItemView, (Component), (), (),
                       (_isLargeBanner, _mainColorImages, _mainDarkColorImages,
                        _highlightColorImages, _highlightParticles, _purchasableParticles,
                        _standardBannerAssets, _themedBannerAssets, _featuredBannerAssets,
                        _classPackAssets, _freebiePackAssets, _buySkinAssets, _featuredSkinAssets,
                        _bannerTagName, _bannerTagCost, _bannerTagOriginalCost, _standardTagName,
                        _standardTagCost, _freebieTagCost, _skinTagName, _skinTagRarity,
                        _skinTagCost, _skinTagOriginalCost, _featuredTagName,
                        _featuredCosmeticTitle, _featuredCosmeticRarity, _crowd, _productImg,
                        _classBacking, _skinImage, _skinPlatform, _featuredCosmeticFriend,
                        _featuredCosmeticPlatform, _featuredCosmeticImages,
                        _featuredCosmeticFriendRoot, _cosmeticWidgetTemplate, _platformRarityImages,
                        _nativeScaleFactor, _soldOutShapeColor, _soldOutPlateColor,
                        _soldOutTextColor, _soldOutMaterial))
};
