#pragma once

#include "engine/scene/Component.h"

/// A few words about a tapped part of the match screen. They are wide and their parts are close
/// together, so the newest one sends the others away. So does somebody who begins to speak, and a
/// card that is carried to the rooms behind them.
class HudTooltip : public Component {
 public:
  void Enabled() override;
  void Show();
  void Hide();

  /// Something else comes up where they are.
  struct Covered {};

 private:
  void OnCovered(const Covered&) { Hide(); }

  BOOST_DESCRIBE_CLASS(HudTooltip, (Component), (Show), (), ())
};
