#pragma once

#include "engine/scene/Component.h"

/// Plays "Stamp" when it is switched on before the player's eyes. What comes along with its
/// page has long been there.
class StampsInSight : public Component {
 public:
  void Enabled() override;

 private:
  bool IsInSight() const;

  BOOST_DESCRIBE_CLASS(StampsInSight, (Component), (), (), ())
};
