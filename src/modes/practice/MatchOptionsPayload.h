#pragma once

#include "engine/scene/Component.h"
#include "protocol/players/PlayerInfoAndStats.h"

/// The player chooses how to play against a friend, and invites them.
class MatchOptionsPayload : public Component {
 public:
  void Initialize(const PlayerInfoAndStats& opponent);
  void Open();

 private:
  BOOST_DESCRIBE_CLASS(MatchOptionsPayload, (Component), (), (), ())
};
