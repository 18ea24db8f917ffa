#pragma once

#include "engine/scene/Component.h"

/// One challenge against other players: its rewards, and the way into its matches.
class PVPChallengeScreen : public Component {
 public:
  void Init(uint32_t challengeId);
  void Open();
  std::function<void()> actionClosed;

 private:
  BOOST_DESCRIBE_CLASS(PVPChallengeScreen, (Component), (), (), ())
};
