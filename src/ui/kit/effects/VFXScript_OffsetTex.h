#pragma once

#include "engine/scene/Component.h"

/// Makes the texture of the picture beside it run. Its material has a shader that repeats the
/// texture, such as "Tiled".
class VFXScript_OffsetTex : public Component {
 public:
  void EachFrame() override;

 private:
  // Textures a second.
  float ScrollX = 0;
  float ScrollY = 0.5;

  BOOST_DESCRIBE_CLASS(VFXScript_OffsetTex, (Component), (), (), (ScrollX, ScrollY))
};
