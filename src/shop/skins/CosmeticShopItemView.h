#pragma once

#include <memory>
#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

class CosmeticCrowd;
class DataSubject;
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
/// `Shop/Skins/Tile` has the art of every kind, and each piece says by an observer what it is for:
/// "Pack", of which some are "Class" packs; "Banner", and which kind, "Themed", "Featured" or,
/// where a pack lies in such a place, "WidePack"; "Skin", and in the best place "FeaturedSkin". The
/// texts are "Name", "Subtitle", "SkinName", "Friend", "Rarity", "Cost" and, if "IsReduced",
/// "OriginalCost"; "SoldOut" greys the price.
///
/// `Shop/Skins/LargeBanner` is the head of an offer's screen: its friends are alive, and it leaves
/// names and prices to that screen.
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
  template <class T>
  using Several = std::vector<Ref<T>>;

  Task ShowInOtherWords();
  void Reset();
  void ShowArt();
  void ColorMainImages();
  void ColorHighlightImages();
  void ShowContents();
  void ShowName();
  void ShowPrices();
  void ShowProductPicture();
  void UpdateCosmeticInfo(const CosmeticPlayerInfo& skin);
  void ShowAlive(const CosmeticPlayerInfo& skin);
  void ShowSkin(const CosmeticPlayerInfo& skin);
  void SetSoldOut();
  void ColorSoldOut();
  void OnCosmeticPurchased(const CosmeticPurchased& event);

  bool Is(std::string_view displayType) const;
  bool StandsAt(std::string_view partOfPosition) const;
  /// The default record when the offer names none.
  CosmeticPlayerInfo FirstSkin() const;
  /// What turns into dark shapes.
  Several<Graphic> Figures() const;

  // Set in the template, which may leave out what its kinds don't need.
  bool _isLargeBanner = false;
  Ref<DataSubject> _dataSubject;
  Several<Graphic> _mainColorImages, _mainDarkColorImages, _highlightColorImages;
  Several<Particles> _highlightParticles;
  Ref<CosmeticCrowd> _crowd;
  /// The pack: the first takes its picture, the others are copies for other kinds.
  Several<Image> _productImages;
  Ref<Text> _standardTagName = MayBeMissing;  // it lies on the highlight colour
  Ref<Image> _classBacking = MayBeMissing;
  /// The one skin of an offer: the first takes its still, the others are copies for other kinds.
  Several<Image> _skinImages, _skinPlatforms;
  std::vector<Sprite> _platformRarityImages;
  /// Of a single skin's still, from the size in which it was drawn; 0: it fills its rectangle.
  float _nativeScaleFactor = 0.15f;
  /// On a large banner it is alive.
  Ref<Rect> _featuredCosmeticFriendRoot = MayBeMissing;
  Template<WidgetCosmetic> _cosmeticWidgetTemplate;
  Color _soldOutShapeColor{0.05f, 0.05f, 0.05f, 1};

  Offer _shopProduct;
  std::vector<std::pair<Ref<Graphic>, Color>> _authoredColors;

  BOOST_DESCRIBE_CLASS(CosmeticShopItemView, (Component), (), (),
                       (_isLargeBanner, _dataSubject, _mainColorImages, _mainDarkColorImages,
                        _highlightColorImages, _highlightParticles, _crowd, _productImages,
                        _standardTagName, _classBacking, _skinImages, _skinPlatforms,
                        _platformRarityImages, _nativeScaleFactor, _featuredCosmeticFriendRoot,
                        _cosmeticWidgetTemplate, _soldOutShapeColor))
};
