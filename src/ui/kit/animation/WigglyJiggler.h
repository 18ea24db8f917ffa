#pragma once

#include "engine/scene/Component.h"

/// Never keeps still: it jiggles about its place and wiggles about its middle. It does so from its
/// first frame until it is switched off for the first time.
class WigglyJiggler : public Component {
 public:
  void Started() override { Run(Start()); }
  void Disabled() override;

 private:
  Task Start();
  void Jiggle();
  void Wiggle();

  // How far it may stray, in units and in degrees about z.
  Vec3 jiggleAmplitude{1.5, 1.5, 0};
  Vec3 wiggleAmplitude{0, 0, 2};
  float jigglesPerSecond = 8;
  float wigglesPerSecond = 5;

  bool _registered = false;
  Vec3 registeredPos;

  BOOST_DESCRIBE_CLASS(WigglyJiggler, (Component), (), (),
                       (jiggleAmplitude, wiggleAmplitude, jigglesPerSecond, wigglesPerSecond))
};
