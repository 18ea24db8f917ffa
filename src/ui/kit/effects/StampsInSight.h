#pragma once

#include "engine/scene/Component.h"

/// Plays "Stamp" when it is switched on before the player's eyes. What comes in with its page
/// counts as having been there.
class StampsInSight : public Component {
 public:
  void Enabled() override;

 private:
  bool IsInSight() const;

  BOOST_DESCRIBE_CLASS(StampsInSight, (Component), (), (), ())
};
