#pragma once

#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/ui/Graphic.h"

class GroupFade;
class Image;

/// One tick of a skin's bar: a piece that the player has, or lacks.
class CosmeticPackOpeningFragment : public Component {
 public:
  struct RarityPips {
    std::shared_ptr<Material> highlightMaterial;
    Sprite fillGraphic;
    BOOST_DESCRIBE_CLASS(RarityPips, (), (highlightMaterial, fillGraphic), (), ())
  };

  void Initialize(int32_t rarity);
  void SetIsFull(bool full);
  void SetHighlight(bool on);

  /// It drops into its place.
  void AnimateIn(Seconds delay);
  void AnimateDeplete(Seconds delay);
  void AnimateFill(Seconds delay);
  void AnimateFadeFill(Seconds delay);

 private:
  // Set in the template.
  std::vector<RarityPips> _rarityGraphics;
  Ref<GroupFade> _animationRoot;
  Ref<Image> _fragmentGraphic;
  Ref<Graphic> _fragmentOutline;

  std::shared_ptr<Material> _highlightMat;

  BOOST_DESCRIBE_CLASS(CosmeticPackOpeningFragment, (Component), (), (),
                       (_rarityGraphics, _animationRoot, _fragmentGraphic, _fragmentOutline))
};
