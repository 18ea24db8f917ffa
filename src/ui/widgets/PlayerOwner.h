#pragma once

#include "engine/Math.h"
#include "engine/scene/Component.h"
#include "protocol/match/PlayerId.h"

struct SetPlayerProfessionalsAndColor;

/// Stands at the root of one half of the match screen and says whose half it is. The views below
/// ask it which commands are meant for them:
///
///     if (command.player_id != PlayerOwner::IdOf(*this)) return;
class PlayerOwner : public Component {
 public:
  /// The side of the nearest owner on the view's object or above. A view without one is a fault of
  /// its template: it gets a warning and the player's side.
  static PlayerSide SideOf(const Component& view);
  /// The player whom that side shows. Ask anew for every command: a spectator is told late.
  static PlayerId IdOf(const Component& view);
  /// The colour that the pro of that side wears in this match.
  static Color ProColorOf(const Component& view, const SetPlayerProfessionalsAndColor& pros,
                          bool primary = true);

  PlayerSide Owner = PlayerSide::Player;

  BOOST_DESCRIBE_CLASS(PlayerOwner, (Component), (Owner), (), ())
};
