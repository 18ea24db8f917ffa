#pragma once

#include "engine/scene/Component.h"
#include "protocol/players/PlayerInfoAndStats.h"

/// A player's whole profile.
class PlayerStatsFullScreen : public Component {
 public:
  void Init(const PlayerInfoAndStats& player);
  void Open();

 private:
  BOOST_DESCRIBE_CLASS(PlayerStatsFullScreen, (Component), (), (), ())
};
