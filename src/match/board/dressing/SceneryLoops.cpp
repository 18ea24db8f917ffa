// Scenery that never stands still. Templates put these on their nodes; no code calls them.

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"

namespace scenery {

void Turn(const Component& thing, double degrees) {
  const float angle = thing.GetRect().Rotation().z + float(degrees);
  thing.GetRect().SetRotation({0, 0, std::fmod(angle, 360.0f)});
}

/// Turns by this many degrees in each frame, however long that takes.
struct Sigil_Rotation1 : Component {
  void EachFrame() override { Turn(*this, z_speed); }
  float z_speed = 1;
  BOOST_DESCRIBE_CLASS(Sigil_Rotation1, (Component), (z_speed), (), ())
};
REGISTER_COMPONENT(Sigil_Rotation1);

/// Turns by this many degrees a second, slowly unless told otherwise.
struct SigilRotation2 : Component {
  void EachFrame() override { Turn(*this, zSpeed * GetWorld().Time().delta); }
  float zSpeed = 1;
  BOOST_DESCRIBE_CLASS(SigilRotation2, (Component), (zSpeed), (), ())
};
REGISTER_COMPONENT(SigilRotation2);

/// Turns by this many degrees a second.
struct Rotate : Component {
  void EachFrame() override { Turn(*this, speed * GetWorld().Time().delta); }
  float speed = 0;
  BOOST_DESCRIBE_CLASS(Rotate, (Component), (speed), (), ())
};
REGISTER_COMPONENT(Rotate);

/// Swings this many degrees to either side.
struct rotateSwing2 : Component {
  void EachFrame() override {
    const double phase = swingSpeed * (GetWorld().Time().now + sinOffset);
    GetRect().SetRotation({0, 0, swingRange * float(std::sin(phase))});
  }
  float swingRange = 0;
  float swingSpeed = 1;
  float sinOffset = 0;
  BOOST_DESCRIBE_CLASS(rotateSwing2, (Component), (swingRange, swingSpeed, sinOffset), (), ())
};
REGISTER_COMPONENT(rotateSwing2);

}  // namespace scenery
