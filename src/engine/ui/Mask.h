#pragma once

#include "engine/ui/Clip.h"

class Graphic;

/// Cuts what is below along the shape of the graphic beside it, with its smooth edges. The graphic
/// itself is drawn as well; give it no colour to hide it.
class Mask : public Clip {
 public:
  virtual Graphic* GetGraphic() const;
  bool Contains(Vec3 world) const override;
  Box WorldBox() const override;

 private:
  BOOST_DESCRIBE_CLASS(Mask, (Clip), (), (), ())
};
