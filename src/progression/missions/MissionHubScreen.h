#pragma once

#include "engine/scene/Component.h"

/// The player's missions, on three tabs.
class MissionHubScreen : public Component {
 public:
  enum class Tab { Timed, Deck, NearingCompletion };

  void Open();
  void GoToTab(Tab tab);

 private:
  BOOST_DESCRIBE_CLASS(MissionHubScreen, (Component), (), (), ())
};
