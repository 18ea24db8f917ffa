#pragma once

#include <vector>

#include "engine/motion/Particles.h"
#include "engine/scene/Template.h"

class Image;

// Effects that run by themselves, for templates.

/// Something freezes in a flash: the picture is all there at once and fades to its own alpha.
class VFXFreeze : public Component {
 public:
  void Created() override;
  void Enabled() override;

 private:
  Ref<Image> _boxFlash = MayBeMissing;
  Seconds _boxFlashTime = 0.4;

  float _boxFlashAlpha = 0;

  BOOST_DESCRIBE_CLASS(VFXFreeze, (Component), (), (), (_boxFlash, _boxFlashTime))
};

/// Two streams of sparks chase each other around the edge of the parent.
class VFXGuaranteedResult : public Component {
 public:
  void Started() override;
  void Destroyed() override;

 private:
  void RunFrom(size_t startCorner);

  Template<Particles> _diamondsVFX;
  // Along the upper or the lower edge; along the others they run at the same speed.
  Seconds _horizontalTime = 1;

  std::vector<Ref<Particles>> _activeVFX;

  BOOST_DESCRIBE_CLASS(VFXGuaranteedResult, (Component), (), (), (_diamondsVFX, _horizontalTime))
};
