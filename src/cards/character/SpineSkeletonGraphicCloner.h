#pragma once

#include <memory>

#include "engine/scene/Component.h"

class Material;
class Skeleton;

/// Shows a character once more, tinted and a little aside, moving as it moves: the echo behind a
/// friend who is revealed.
class SpineSkeletonGraphicCloner : public Component {
 public:
  void Enabled() override;
  void Disabled() override;
  void EachFrame() override;

  /// Makes the copy anew; for when the character has loaded.
  void Initialize();
  void SetColor(Color color);

  /// A copy of the material in this colour, the same for all who ask.
  static std::shared_ptr<Material> GetSharedMaterial(const std::shared_ptr<Material>& material,
                                                     Color color);
  /// Whoever has such a copy keeps it.
  static void ClearMaterialCacheReferences();

 private:
  void Follow(int track);

  // Set in the template.
  Ref<Skeleton> _sourceSkeletonGraphic;
  std::shared_ptr<Material> _material;
  Vec2 _offset;
  Color _color;
  bool setColorDuringUpdate = false;     // for a colour that a clip moves
  bool setColorinInspectorOnly = false;  // the template's colour stays, whatever code says
  bool _useVertexColor = false;          // the copy itself is tinted, not its material

  Ref<Skeleton> _cloneSkeletonGraphic;

  BOOST_DESCRIBE_CLASS(SpineSkeletonGraphicCloner, (Component), (Initialize, SetColor), (),
                       (_sourceSkeletonGraphic, _material, _offset, _color, setColorDuringUpdate,
                        setColorinInspectorOnly, _useVertexColor))
};
