#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

class Animator;
class CardViewBoard;
class Text;
class WidgetCosmetic;
struct CosmeticPlayerInfo;

/// A friend shows how glad it is of its new skin.
void CheerAboutSkin(CardViewBoard& character);

/// One skin out of a pack. It drops onto its platform as a dark shape, and takes its colours in a
/// blast that tells its rarity. A new one is tagged; one that the player had turns grey while its
/// credits count up. In the summary a tap leads to the skins of its card.
class CosmeticRevealWidget : public Component {
 public:
  void Initialize(const CosmeticPlayerInfo& cosmetic);
  void Reveal(bool isNew);
  /// What a skin that the player had already is worth.
  void AddCredits(int32_t amount);
  void RequestSkip();
  /// It makes room for the next one.
  void Exit();
  void OnMoveToSummary();
  bool IsAnimating() const { return _isAnimating; }

  // For its animation.
  void PlaySFX();
  void PlayParticles();
  void StopParticles();
  void OnAnimationComplete();

 private:
  size_t Rarity() const;
  void SetColored(float share);
  void ShowCredits(int32_t credits);
  void SetFinalState();
  void OpenSelection();

  // Set in the template.
  Ref<WidgetCosmetic> _cosmeticWidget;
  Ref<Animator> _anim;
  Ref<Object> _burstRoot;
  Ref<Object> _spotlightRoot;
  Ref<Rect> _newTag;
  Ref<Rect> _creditsTag;
  Ref<Text> _creditsText;
  Color _shapeColor;
  // By rarity.
  std::vector<Template<>> _friendRevealBurst;
  std::vector<Template<>> _friendRevealSpotlight;

  bool _isAnimating = false;
  bool _isNew = false;
  bool _hasBurst = false;
  int32_t _numCreditsDisplayed = 0;
  Tween _coloring;

  BOOST_DESCRIBE_CLASS(CosmeticRevealWidget, (Component),
                       (PlaySFX, PlayParticles, OnAnimationComplete), (),
                       (_cosmeticWidget, _anim, _burstRoot, _spotlightRoot, _newTag, _creditsTag,
                        _creditsText, _shapeColor, _friendRevealBurst, _friendRevealSpotlight))
};
