#pragma once

#include <memory>

#include "engine/ui/Graphic.h"

class Skeleton;

/// Gives a character its silhouette for a shadow. It always falls to the same side of the screen,
/// whichever way the character looks.
class SpineSkeletonGraphicShadower : public Component {
 public:
  /// Each time the character is shown, and when it has worn another material.
  void Initialize();
  void SetColor(Color color);

 private:
  Ref<Skeleton> _sourceSkeletonGraphic;
  std::shared_ptr<Material> _material;
  Vec2 _offset;
  Color _color{0, 0, 0, 1};
  // The template's colour stays, whatever code says.
  bool overrideSetColor = false;

  std::shared_ptr<Material> _own;

  BOOST_DESCRIBE_CLASS(SpineSkeletonGraphicShadower, (Component), (Initialize, SetColor), (),
                       (_sourceSkeletonGraphic, _material, _offset, _color, overrideSetColor))
};
