#pragma once

#include "server/match/rules/Events.h"

namespace server::match {

/// A card whose ability happens, and from where.
struct Source {
  Card card;
  Room room = kNoRoom;  ///< where it stands, stood last, or was dropped
  Card other = {};      ///< what set it off, or what it has just drawn
};

/// The Friends that an ability is about, before chance chooses among them.
Rooms Candidates(const State& state, const Ability& ability, const Source& source);

/// Makes the changes that the rules and the abilities ask for, and lets cards react to them. A
/// reaction waits until those before it are over.
class Referee {
 public:
  Referee(State& state, Events* events) : _state(state), _events(events) {}

  template <class E>
  void Tell(E event) {
    if (_events) _events->emplace_back(std::move(event));
  }

  /// The card's abilities of this kind join the queue.
  void Trigger(When when, const Source& source);
  /// Those of all Friends but `other`, or of one side's.
  void TriggerAll(When when, const Card& other, std::optional<Side> side = {});
  /// Until the queue is empty.
  void Resolve();
  /// Whether a card has asked for another turn.
  bool GrantsAnotherTurn() const { return _playsAgain; }

  /// Gives the card, or none: the hand is full, or the deck has no such card.
  Card Draw(Side side, int cause, const CardKind& kind = {});
  Card AddToHand(Side side, const PrintedCard& printed, CardCame::From from, int cause);
  /// Cards that copy in the hand follow the opponent's last one.
  void UpdateCopies(Side side);
  void SetCoins(Side side, int coins, CoinsChanged::Why why);
  void SetHealth(Room room, int health, int cause, bool bloomed = false);
  void Bloom(Room room);

 private:
  struct Reaction {
    When when;
    Source source;
  };

  void React(When when, Source source);
  void Use(const Ability& ability, Source& source);
  int Amount(const Ability& ability, const Card& subject);
  /// Where its effect is seen.
  Rooms Aims(const Ability& ability, const Source& source, const Rooms& targets) const;
  void DoToFriend(const Ability& ability, const Source& source, Room room, int amount);
  void DoToMatch(const Ability& ability, Source& source, int amount);

  void Damage(Room room, int amount, int cause);
  void Destroy(Room room);
  Card Remove(Room room, FriendLeft::How how);
  void Put(const Card& card, Room room);
  void Transform(Room room, const CardKind& into);
  void Copy(Room model, int cardId);
  void Move(Room from, Room to, const Source& source);
  Room OpenRoomFor(const PrintedCard& printed);
  const PrintedCard* Choose(const CardKind& kind, const PrintedCard* inPlaceOf);
  void ChangeScore(Side side, int delta, int cause);
  void SetLight(int column, Light light);

  State& _state;
  Events* _events;
  /// Cards that set each other off without end stop when it is full.
  Few<Reaction, 64> _queue;
  bool _playsAgain = false;
};

}  // namespace server::match
