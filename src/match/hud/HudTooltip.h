#pragma once

#include "engine/scene/Component.h"

/// A few words about a tapped part of the match screen. They are wide and their parts are close
/// together, so the newest one sends the others away.
class HudTooltip : public Component {
 public:
  void Enabled() override;
  void Show();
  void Hide();

 private:
  struct Shown {};
  void OnShown(const Shown&) { Hide(); }

  BOOST_DESCRIBE_CLASS(HudTooltip, (Component), (Show), (), ())
};
