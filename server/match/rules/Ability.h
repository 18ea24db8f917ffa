#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "protocol/collection/CardKinds.h"

namespace server::match {

// The words in which `data/abilities.json` says what cards do: when, what, to whom, how much. A new
// card needs code only when it needs a new word.

enum class Floor : int32_t { Basement, Lobby, Mezzanine, Penthouse };

enum class When : int32_t {
  Played,
  Morning,
  Night,
  Energized,
  Destroyed,
  Damaged,  ///< and not destroyed
  Moved,
  YouPlay,  ///< another card
  OtherDestroyed,
  AllyBlooms,
  InHand,  ///< for as long as it is held
};

enum class Effect : int32_t {
  // To Friends.
  AddHealth,
  DoubleHealth,
  SetHealth,
  Heal,         ///< up to its starting Health
  ResetHealth,  ///< up or down to it
  Damage,
  Absorb,  ///< damage, which the card gains as Health
  AddBloom,
  Bloom,
  Destroy,
  Delete,
  Eject,
  Transform,
  Copy,  ///< the card becomes what this Friend is now; in a hand, the opponent's last card
  Reset,
  Hack,
  Glitch,
  Fracture,
  Reposition,
  ToPenthouse,
  FloorUp,
  // To the card itself, when it has been destroyed.
  ComeBack,
  ReturnToHand,
  // To the players.
  Draw,
  Receive,
  Coins,
  Collect,
  Zap,
  Block,  ///< the opponent collects nothing tonight
  PlayAgain,
  // To tonight's light.
  Override,
  Suspend,
  SuspendOthers,
};

/// Seen from the Friend's room, or from where the Power was dropped. Only `Self` includes the card.
enum class Where : int32_t {
  Nowhere,
  Self,
  Here,
  Other,  ///< the card that set the ability off
  NextDoor,
  Column,
  Floor,
  House,
  Basement,
  Lobby,
  Mezzanine,
};
enum class Whose : int32_t { Anyones, Own, Enemy };
/// Which of those who are there.
enum class Pick : int32_t { All, Random, Weakest, Strongest };

/// Says which cards are meant. What isn't set doesn't matter.
struct CardKind {
  int32_t id = 0;
  CardClass cardClass = CardClassNil;
  CardType type = CardType::Nil;
  bool sameCost = false;  ///< as the Friend that is transformed

  bool IsAny() const { return id == 0 && cardClass == CardClassNil && type == CardType::Nil; }
};

struct Ability {
  When when = When::Played;
  /// What the other card has to be: the one that set the ability off, or that was just drawn.
  CardKind other;
  std::optional<Floor> onlyOn;
  bool onceADay = false;

  Effect does = Effect::AddHealth;
  /// What is drawn, received, or transformed into. Of several, one at random.
  CardKind card;

  Where where = Where::Nowhere;
  Whose whose = Whose::Anyones;
  CardKind only;
  int32_t maxHealth = 0;  ///< 0: any
  Pick pick = Pick::All;

  int32_t amount = 1;
  int32_t upTo = 0;  ///< above `amount`: any number between the two
  /// The Friends are only counted: the card or its player gets `amount` for each.
  bool perFriend = false;
  /// For this other card or, without one, for such a Friend, `favouriteAmount` counts instead.
  CardKind favourite;
  int32_t favouriteAmount = 0;
};

/// The abilities of each card, by its id, in the order in which they happen.
struct Abilities {
  std::map<int32_t, std::vector<Ability>> Cards;
};

}  // namespace server::match
