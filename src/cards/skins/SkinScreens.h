#pragma once

#include <memory>
#include <string_view>

struct CardCosmeticProduct;
struct CardDbRecord;
struct CosmeticPlayerInfo;

// The collection's screens with skins, for code in a layer below them: `ScreenManager` gets them by
// these.

/// One skin, large.
class ISkinInspector {
 public:
  static constexpr std::string_view kScreen = "CardCosmeticInspectorScreen";
  virtual ~ISkinInspector() = default;
  virtual void Initialize(const CosmeticPlayerInfo& inCosmeticInfo,
                          std::shared_ptr<const CardCosmeticProduct> inShopProduct,
                          bool openFromEquipScreen, bool toggleHardCurrencyWidgetAboveUI,
                          bool gotoShop) = 0;
  virtual void StartUnlockAnimation() = 0;
};

/// A card with its skins.
class ISkinSelection {
 public:
  static constexpr std::string_view kScreen = "CardCosmeticSelectionScreen";
  virtual ~ISkinSelection() = default;
  virtual void Initialize(const CardDbRecord& inCardRecord, int32_t inCosmeticId) = 0;
};
