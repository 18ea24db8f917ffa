#pragma once

#include "protocol/shop/ShopInventory.h"
#include "ui/screens/WidgetOwner.h"

class CosmeticShopItemView;

/// The shop scrolls to the offer that has this skin, if there is one.
struct CosmeticShopFocusCommand {
  int32_t CosmeticId = 0;
};

/// The shop's skins: banners, the skin of the day, the daily skins, and packs. Where an offer lies
/// is told by the name of its position, and each position keeps its tile from one day to the next.
class CosmeticsPacksShopScreen : public WidgetOwner {
 public:
  void UpdateUI(const Offers<CardCosmeticProduct>& offers);
  void OnClickInfoButton();

  void Created() override;
  void Enabled() override;

 private:
  using Tiles = std::vector<CosmeticShopItemView*>;

  void OnCosmeticShopInventoryUpdated();
  void OnFocusSkin(const CosmeticShopFocusCommand& command);
  Task ShowInventory();
  CosmeticShopItemView& ShowOnTile(const std::shared_ptr<const CardCosmeticProduct>& offer,
                                   const Tiles& taken);
  /// False: the row has no grid.
  bool LayoutRow(Rect& row, const Tiles& tiles, float width);
  void Open(const std::shared_ptr<const CardCosmeticProduct>& offer);

  // Set in the template.
  Ref<Rect> _bannerInventoryRoot, _freebieRoot, _buyNowRoot, _packsRoot;
  Ref<Object> _featuredSection, _skinsSection, _packsSection;
  Ref<Object> _shelves;  // all of the above; the spinner is in their place until there are offers
  Ref<Object> _loadingSpinner;
  Template<CosmeticShopItemView> _shopItemTemplate;
  /// Daily skins are this wide as long as they fit with these gaps, otherwise as the grid has them.
  float _skinWidth = 140;
  float _skinGap = 10;
  float _rowMargin = 45;

  std::optional<float> _narrowSkinWidth;
  TaskHandle _showing;

  BOOST_DESCRIBE_CLASS(CosmeticsPacksShopScreen, (WidgetOwner), (OnClickInfoButton), (),
                       (_bannerInventoryRoot, _freebieRoot, _buyNowRoot, _packsRoot,
                        _featuredSection, _skinsSection, _packsSection, _shelves, _loadingSpinner,
                        _shopItemTemplate, _skinWidth, _skinGap, _rowMargin))
};
