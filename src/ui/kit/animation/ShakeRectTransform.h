#pragma once

#include "engine/scene/Component.h"

/// Makes something tremble when it is hit, less and less. Hits add up.
class ShakeRectTransform : public Component {
 public:
  /// From 0 (rest) up to 1.8.
  void Shake(float intensity);
  /// Replaces what is left of earlier hits, and may be as hard as wanted.
  void SetIntensity(float intensity) { shake_intensity = intensity; }

  void Enabled() override;
  void Disabled() override;
  void EachFrame() override;

 private:
  // How much intensity is lost each second.
  float shake_decay = 1;
  // How far an intensity of 1 throws it, in units.
  float _reach = 0.25;

  float shake_intensity = 0;
  Vec2 originPosition;

  BOOST_DESCRIBE_CLASS(ShakeRectTransform, (Component), (Shake), (), (shake_decay, _reach))
};
