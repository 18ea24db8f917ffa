#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Event.h"
#include "engine/scene/Template.h"
#include "protocol/collection/CosmeticPlayerInfo.h"
#include "protocol/shop/Currency.h"
#include "ui/binding/PictureLoad.h"

class CardViewBoard;
class CosmeticPackOpeningFragment;
class Text;
struct CardDbRecord;
struct CosmeticPurchased;

/// One skin on the platform of its rarity, alive or as a still, with its name and price. It is dark
/// and locked until the player has it, and follows its purchase by itself. Template: `Cards/Skin`.
class WidgetCosmetic : public Component {
 public:
  /// The default record hides the tile. `initializeCharacterView`: alive, and it drops in.
  void NetworkInjectData(const CosmeticPlayerInfo& data, bool showName,
                         bool initializeCharacterView);
  const CosmeticPlayerInfo& Cosmetic() const { return _cosmetic; }
  /// Called after each skin that it is given, for as long as the owner lives.
  void RegisterDataReceivedCallback(Component* owner, std::function<void()> action) {
    _onReceivedData.Add(owner, std::move(action));
  }
  /// The living character.
  CardViewBoard& CardBoardView() const;

  void ToggleLockAssets(bool flag);
  void SetIsSelected(bool inIsSelected);
  /// Darkens the character and its platform: 1 is black.
  void GrayOut(float amount);
  void SetFriendShadow(bool enabledIn, Color colorIn);
  void ShowName();
  void HideName();
  /// Name, price, platform and lock together.
  void ToggleUI(bool flag);
  void DisplayPrice(int32_t priceIn, Currency currency);
  /// Shows the skin's name without that of its card.
  void TruncateName(const std::string& inCosmeticName, const std::string& inCardName,
                    const std::string& inCardCanonicalName);

  /// The bar of the skin's pieces, until the next skin. No screen shows it: skins come whole.
  void ShowFragments();
  /// False when there is no bar, or it is full.
  bool AddFragment(bool animate, Seconds delay, bool enterHighlighted);

  void StartUnlockableFX();
  /// With its sound.
  void StartUnlockFX();
  void ClearParticles();

  void Created() override;

 private:
  void ShowRarity();
  void ShowCharacter(const CardDbRecord& card);
  void ShowStill(const CardDbRecord& card);
  void ShowFragmentCount();
  void RemoveTicks();
  void SpawnEffect(const std::string& key);
  void OnPurchased(const CosmeticPurchased& event);

  // Set in the template.
  std::vector<Sprite> _rarityGraphics;
  Ref<Image> _rarityImage;
  Ref<Text> _nameText, _priceText, _progressBarText;
  Ref<Object> _lockImg, _priceRoot, _cosmeticInfoRoot, _progressBarRoot, _progressBarTickRoot;
  Ref<Image> _fallbackCardImg, _fallbackImgShadow;
  Ref<CardViewBoard> _cardBoardView;
  Ref<Image> _imageSelectedBackground = MayBeMissing, _imageSelectedIcon = MayBeMissing;
  Template<CosmeticPackOpeningFragment> _progressBarTickTemplate;
  float _spriteScaleFactor = 0.5f;

  CosmeticPlayerInfo _cosmetic;
  bool _showingName = false;
  bool _usingCharacterView = false;
  int _fills = 0;  // tells which effects were asked for by a former skin
  PictureLoad _still;
  std::vector<Ref<CosmeticPackOpeningFragment>> _progressBarTicks;
  Event<> _onReceivedData;

  BOOST_DESCRIBE_CLASS(WidgetCosmetic, (Component),
                       (ToggleLockAssets, SetIsSelected, ShowName, HideName, ToggleUI,
                        StartUnlockableFX, StartUnlockFX),
                       (),
                       (_rarityGraphics, _rarityImage, _nameText, _priceText, _progressBarText,
                        _lockImg, _priceRoot, _cosmeticInfoRoot, _progressBarRoot,
                        _progressBarTickRoot, _fallbackCardImg, _fallbackImgShadow, _cardBoardView,
                        _imageSelectedBackground, _imageSelectedIcon, _progressBarTickTemplate,
                        _spriteScaleFactor))
};

/// Celebrates a skin that was unlocked on any node: the effect, and its sound.
class CosmeticHighlightFX : public Component {
 public:
  void StartUnlockFX();

 private:
  Ref<Object> _root;

  BOOST_DESCRIBE_CLASS(CosmeticHighlightFX, (Component), (StartUnlockFX), (), (_root))
};

/// Names the parts of a cell that shows a skin with texts of its own.
class CosmeticWidgetLayoutWrapper : public Component {
 public:
  Ref<WidgetCosmetic> widgetCosmetic;
  Ref<Text> _nameTxt, _collectionTxt;

  BOOST_DESCRIBE_CLASS(CosmeticWidgetLayoutWrapper, (Component),
                       (widgetCosmetic, _nameTxt, _collectionTxt), (), ())
};
