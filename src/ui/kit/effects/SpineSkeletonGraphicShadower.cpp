#include "ui/kit/effects/SpineSkeletonGraphicShadower.h"

#include "engine/draw/Material.h"
#include "engine/motion/Skeleton.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(SpineSkeletonGraphicShadower);

void SpineSkeletonGraphicShadower::Initialize() {
  if (!_sourceSkeletonGraphic || !_material) return;
  // The offset counts in the character's own space, which may be mirrored.
  const Matrix& toWorld = _sourceSkeletonGraphic->GetRect().ToWorld();
  const std::shared_ptr<Material> own = _material->Copy();
  own->SetVector("_ShadowOffset", {toWorld.x.x < 0 ? -_offset.x : _offset.x,
                                   toWorld.y.y < 0 ? -_offset.y : _offset.y, 0, 0});
  own->SetColor("_ShadowColor", _color);
  _sourceSkeletonGraphic->SetMaterial(own);
}

void SpineSkeletonGraphicShadower::SetColor(Color color) {
  if (overrideSetColor) return;
  _color = color;
  if (_sourceSkeletonGraphic) _sourceSkeletonGraphic->OwnMaterial().SetColor("_ShadowColor", color);
}
