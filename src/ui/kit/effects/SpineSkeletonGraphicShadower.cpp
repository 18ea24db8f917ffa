/*
 * Gives the skeleton its own copy of the material, so that shadow offset and colour don't reach
 * others that use the original.
 */
#include "ui/kit/effects/SpineSkeletonGraphicShadower.h"

#include "engine/draw/Material.h"
#include "engine/motion/Skeleton.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(SpineSkeletonGraphicShadower);

void SpineSkeletonGraphicShadower::Initialize() {
  if (!_sourceSkeletonGraphic || !_material) return;
  // The offset counts in the character's own space, which may be mirrored.
  const Matrix& toWorld = _sourceSkeletonGraphic->GetRect().ToWorld();
  _own = _material->Copy();
  // Mirrored at scale -1, an offset of 5 is stored as -5, which the mirroring turns back into 5 on
  // the screen.
  _own->SetVector("_ShadowOffset", {toWorld.x.x < 0 ? -_offset.x : _offset.x,
                                    toWorld.y.y < 0 ? -_offset.y : _offset.y, 0, 0});
  _own->SetColor("_ShadowColor", _color);
  _sourceSkeletonGraphic->SetMaterial(_own);
}

void SpineSkeletonGraphicShadower::SetColor(Color color) {
  if (overrideSetColor) return;
  _color = color;
  // Before `Initialize` the colour is only remembered, and written when the copy is made.
  if (_own) _own->SetColor("_ShadowColor", color);
}
