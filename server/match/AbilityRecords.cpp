/*
 * Lists the values and fields of the types that describe what cards do in a match, so that
 * reflection can find them by name.
 */
#include "engine/reflect/Register.h"
#include "server/match/rules/Ability.h"

namespace server::match {

// The type comes first, then its values. Floor is a type here, and further down also a value of
// Where.
REGISTER_ENUM(Floor, Basement, Lobby, Mezzanine, Penthouse);
REGISTER_ENUM(When, Played, Morning, Night, Energized, Destroyed, Damaged, Moved, YouPlay,
              OtherDestroyed, AllyBlooms, InHand);
REGISTER_ENUM(Effect, AddHealth, DoubleHealth, SetHealth, Heal, ResetHealth, Damage, Absorb,
              AddBloom, Bloom, Destroy, Delete, Eject, Transform, Copy, Reset, Hack, Glitch,
              Fracture, Reposition, ToPenthouse, FloorUp, ComeBack, ReturnToHand, Draw, Receive,
              Coins, Collect, Zap, Block, PlayAgain, Override, Suspend, SuspendOthers);
REGISTER_ENUM(Where, Nowhere, Self, Here, Other, NextDoor, Column, Floor, House, Basement, Lobby,
              Mezzanine);
REGISTER_ENUM(Whose, Anyones, Own, Enemy);
REGISTER_ENUM(Pick, All, Random, Weakest, Strongest);

// The empty parentheses mean that there is no base class. Boost knows only the fields that are
// listed, so a new one has to be added here too.
BOOST_DESCRIBE_STRUCT(CardKind, (), (id, cardClass, type, sameCost))
BOOST_DESCRIBE_STRUCT(Ability, (),
                      (when, other, onlyOn, onceADay, does, card, where, whose, only, maxHealth,
                       pick, amount, upTo, perFriend, favourite, favouriteAmount))
BOOST_DESCRIBE_STRUCT(Abilities, (), (Cards))
REGISTER_RECORD(CardKind);
REGISTER_RECORD(Ability);
REGISTER_RECORD(Abilities);

}  // namespace server::match
