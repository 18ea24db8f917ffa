/*
 * Tells a view which half of the match screen it is in by the nearest `PlayerOwner`, and derives
 * the player's id and the pro's colour from that side. Nothing is kept between calls, so each
 * answer is as new as what `Player` and `pros` know.
 */
#include "ui/widgets/PlayerOwner.h"

#include "core/ServiceLocator.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "net/playback/Player.h"
#include "protocol/match/ProsAndColors.h"

REGISTER_COMPONENT(PlayerOwner);

PlayerSide PlayerOwner::SideOf(const Component& view) {
  if (const auto* owner = view.FindAbove<PlayerOwner>()) return owner->Owner;
  LogWarning("No PlayerOwner in parent? ({})", view.GetObject().Name());
  return PlayerSide::Player;
}

PlayerId PlayerOwner::IdOf(const Component& view) {
  return view.GetService<Player>()->GetIdFromOwner(SideOf(view));
}

Color PlayerOwner::ProColorOf(const Component& view, const SetPlayerProfessionalsAndColor& pros,
                              bool primary) {
  const PlayerSide side = SideOf(view);
  return pros.GetProRecord(side).GetColor(pros.ShouldOwnerUseHomeColors(side), primary);
}
