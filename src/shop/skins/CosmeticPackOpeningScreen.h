#pragma once

#include <string>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "data/progression/DiscoveryRoad.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/shop/ShopCommands.h"

class Animator;
class Button;
class CosmeticRevealWidget;
class Graphic;
class Grid;
class GroupFade;
class ScrollView;
class Text;

/// The skins that a purchase has brought drop into the light one by one, and wait for a tap. At the
/// end all of them stand together, the last one first, with the credits that doubles were worth.
///
/// A tap on a skin that is still moving ends that movement; any other tap leads on to the next.
/// What the player hasn't seen when a match calls him away waits for his return.
class CosmeticPackOpeningScreen : public Component,
                                  public ICoversMenu,
                                  public ICoversRoad,
                                  public IFadesAway {
 public:
  /// Opens one as soon as he is there to see it.
  static void Show(const Component& context, std::vector<ShopPurchaseResultCardCosmetics> pulls,
                   const std::string& backButtonText = "");
  /// Opens it. Without a text the back button keeps its own.
  void Initialize(std::vector<ShopPurchaseResultCardCosmetics> results,
                  const std::string& backButtonText);
  void Skip();
  void Close() override;
  bool IsClosing() const override { return _isClosing; }
  void OnClickCollection();
  void DestroySelf() { GetObject().Destroy(); }

  void Disabled() override;

 private:
  /// Says what doubles were worth, and arranges the skins in the room that this leaves.
  void FitSummary();
  Task OpenPack();
  Task Present(ShopPurchaseResultCardCosmetics pull);
  void ShowName(const CardCosmeticDbRecord& skin);
  Task WaitForTap();
  Task MoveToSummary();
  Task ShowSummary();
  /// Not at all when the player has tapped already.
  Task Linger(Seconds length);
  bool IsAnimating() const;

  // Set in the template.
  Ref<Animator> _screenAnim;
  Template<CosmeticRevealWidget> _cosmeticTemplate;
  Ref<Rect> _stage;
  Ref<Button> _buttonFullscreen;
  Ref<Text> _continueText, _cosmeticNameText, _friendText, _rarityText;
  /// They take the colour of the skin's rarity.
  std::vector<Ref<Graphic>> _rarityImages;
  std::vector<Color> _rarityColors;
  Ref<Grid> _rootSummary;
  float _summaryGap = 70;
  float _summaryScale = 1.5f;
  Ref<ScrollView> _summaryScrollView;
  Ref<Button> _backButton, _collectionButton;
  Ref<GroupFade> _creditsRefundedTag;
  Ref<Text> _creditsRefundedText;

  bool _skipRequested = false;
  bool _isClosing = false;
  Ref<CosmeticRevealWidget> _currentCosmeticWidget;
  std::vector<ShopPurchaseResultCardCosmetics> _cosmeticPackPulls;  // that he hasn't seen yet

  BOOST_DESCRIBE_CLASS(CosmeticPackOpeningScreen, (Component),
                       (Skip, Close, OnClickCollection, DestroySelf), (),
                       (_screenAnim, _cosmeticTemplate, _stage, _buttonFullscreen, _continueText,
                        _cosmeticNameText, _friendText, _rarityText, _rarityImages, _rarityColors,
                        _rootSummary, _summaryGap, _summaryScale, _summaryScrollView, _backButton,
                        _collectionButton, _creditsRefundedTag, _creditsRefundedText))
};
