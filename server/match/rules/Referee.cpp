/*
 * Carries out abilities on a State and reports each change as an event if someone listens. Trigger
 * puts a reaction in the queue, and Resolve works through the queue in order. React checks that
 * the card can still act, Use finds the targets, and DoToFriend or DoToMatch makes the change.
 * Their helpers may trigger more reactions, which join the end of the same queue instead of
 * running inside the current one. What is triggered has no effect until Resolve is called.
 */
#include "server/match/rules/Referee.h"

#include <algorithm>

namespace server::match {
namespace {
/// Doubling it again and again must not overflow, and the heart has room for three digits.
constexpr int kMostHealth = 999;

// The source itself is matched by Where::Self and by no other scope, so an ability for the whole
// house leaves out its own card. NextDoor doesn't wrap around: the first and last columns are not
// neighbours.
bool IsWithin(Where where, Room room, const Card& there, const Source& source) {
  const bool isSelf = there.id == source.card.id;
  if (where == Where::Self || isSelf) return where == Where::Self && isSelf;
  const bool sameFloor = FloorOf(room) == FloorOf(source.room);
  switch (where) {
    case Where::Here:
      return room == source.room;
    case Where::Other:
      return there.id == source.other.id;
    case Where::NextDoor:
      return sameFloor && std::abs(ColumnOf(room) - ColumnOf(source.room)) == 1;
    case Where::Column:
      return ColumnOf(room) == ColumnOf(source.room);
    case Where::Floor:
      return sameFloor;
    case Where::House:
      return true;
    case Where::Basement:
      return FloorOf(room) == Floor::Basement;
    case Where::Lobby:
      return FloorOf(room) == Floor::Lobby;
    case Where::Mezzanine:
      return FloorOf(room) == Floor::Mezzanine;
    case Where::Nowhere:
    case Where::Self:
      break;
  }
  return false;
}

// Relies on the order of the Effect enum: those up to FloorUp go to DoToFriend, the later ones to
// DoToMatch. An effect on the wrong side of FloorUp would reach a `default` and do nothing.
bool IsForFriends(Effect effect) {
  return effect <= Effect::FloorUp;
}

// An ability that asks for a certain other card doesn't apply when there is none.
bool Applies(const Ability& ability, const Source& source) {
  if (ability.onlyOn && FloorOf(source.room) != *ability.onlyOn) return false;
  if (ability.onceADay && source.card.usedToday) return false;
  return ability.other.IsAny() || (source.other && source.other.printed->Is(ability.other));
}
}  // namespace

// Weakest and Strongest are compared last, so they rank only Friends that pass the other
// conditions. Ties all stay, for chance to decide.
Rooms Candidates(const State& state, const Ability& ability, const Source& source) {
  Rooms rooms;
  if (ability.where == Where::Nowhere) return rooms;
  for (Room room = 0; room < kRooms; ++room) {
    const Card& there = state.rooms[room];
    if (!there || !IsWithin(ability.where, room, there, source)) continue;
    const Whose whose = there.owner == source.card.owner ? Whose::Own : Whose::Enemy;
    if (ability.whose != Whose::Anyones && ability.whose != whose) continue;
    if (ability.maxHealth != 0 && there.health > ability.maxHealth) continue;
    if (!there.printed->Is(ability.only)) continue;
    // Friends at full health are left out, so that a random pick isn't spent on one that can't be
    // healed.
    if (ability.does == Effect::Heal && there.health >= there.printed->record.health) continue;
    if (!rooms.empty() && (ability.pick == Pick::Weakest || ability.pick == Pick::Strongest)) {
      // All rooms kept so far have equal health, so the first stands for them. Strongest over 2,
      // 5, 5: the first 5 is better by 3 and clears the list, the second is level and joins it.
      const int stronger = there.health - state.rooms[rooms[0]].health;
      const int better = ability.pick == Pick::Strongest ? stronger : -stronger;
      if (better < 0) continue;
      if (better > 0) rooms.clear();
    }
    rooms.push_back(room);
  }
  return rooms;
}

// Abilities.

void Referee::Trigger(When when, const Source& source) {
  // Reactions already done still take up places until Resolve clears the queue, so the capacity
  // limits a whole chain. What comes after that is dropped.
  if (source.card.printed->Has(when) && _queue.size() < _queue.capacity()) {
    _queue.push_back({when, source});
  }
}

// Rooms are gone through in number order, which is also the order in which the Friends react.
void Referee::TriggerAll(When when, const Card& other, std::optional<Side> side) {
  for (Room room = 0; room < kRooms; ++room) {
    const Card& card = _state.rooms[room];
    if (card && card.id != other.id && (!side || card.owner == *side)) {
      Trigger(when, {card, room, other});
    }
  }
}

void Referee::Resolve() {
  // By index and with the size read anew each time, because React may add to the queue.
  for (size_t next = 0; next < _queue.size(); ++next) React(_queue[next].when, _queue[next].source);
  _queue.clear();
}

void Referee::React(When when, Source source) {
  const PrintedCard& printed = *source.card.printed;
  for (const Ability& ability : printed.abilities) {
    if (ability.when != when) continue;
    // Since it was set off, the Friend may have moved, changed or gone.
    if (printed.IsFriend() && when != When::Destroyed) {
      // Looked up by id before each ability, since the one before may have moved the card too. It
      // then acts from its new room and for its present owner. A destroyed Friend stands nowhere
      // and a card that isn't a Friend has no room to look up, so these act from the copy in the
      // queue.
      source.room = _state.RoomOf(source.card.id);
      if (source.room == kNoRoom) return;
      source.card = _state.rooms[source.room];
    }
    // For a destroyed Friend this is its state when it left: one destroyed while glitched doesn't
    // react.
    if (source.card.glitched) return;
    if (Applies(ability, source)) Use(ability, source);
  }
}

// `source` can be changed because a draw leaves its card in `source.other`, where the next ability
// of the same card may ask about it.
void Referee::Use(const Ability& ability, Source& source) {
  Rooms targets = Candidates(_state, ability, source);
  // An ability that finds nobody doesn't happen: no event is told and its daily use isn't spent.
  if (ability.where != Where::Nowhere && targets.empty()) return;
  if (ability.pick != Pick::All && !targets.empty()) targets = {_state.dice.OneOf(targets)};
  int times = 1;
  // The Friends found are only counted, and the effect turns to the source itself. With 3 found
  // and an amount of 2, it gets 6.
  if (ability.perFriend) {
    times = int(targets.size());
    targets.clear();
    if (_state.RoomOf(source.card.id) != kNoRoom) targets.push_back(source.room);
  }
  // Told before the effect, so that the changes follow their cause in the list of events.
  if (_events) Tell(AbilityUsed{source.card, &ability, Aims(ability, source, targets)});
  if (ability.onceADay && _state.RoomOf(source.card.id) != kNoRoom) {
    // Set on the card in the room, as `source.card` is a copy. It comes before the effect, which
    // may move or remove the card.
    _state.rooms[source.room].usedToday = true;
    Tell(DailyUseChanged{_state.rooms[source.room]});
  }

  if (!IsForFriends(ability.does)) {
    return DoToMatch(ability, source, times * Amount(ability, source.other));
  }
  // By id: one who is moved may take the room that another has left.
  Few<int, kRooms> ids;
  for (Room room : targets) ids.push_back(_state.rooms[room].id);
  for (int id : ids) {
    const Room room = _state.RoomOf(id);
    // Whoever has left the rooms in the meantime is passed over.
    if (room == kNoRoom) continue;
    // Worked out per Friend, so a random amount is rolled separately for each. The favourite is
    // looked for in the card that set this off, or in the target if there is none.
    const int amount = Amount(ability, source.other ? source.other : _state.rooms[room]);
    DoToFriend(ability, source, room, times * amount);
  }
}

// The favourite amount comes first and is fixed. The dice are used only if `upTo` is above
// `amount`: 1 and 3 give Between(1, 3), while 2 and 0 give 2.
int Referee::Amount(const Ability& ability, const Card& subject) {
  if (!ability.favourite.IsAny() && subject && subject.printed->Is(ability.favourite)) {
    return ability.favouriteAmount;
  }
  return ability.upTo > ability.amount ? _state.dice.Between(ability.amount, ability.upTo)
                                       : ability.amount;
}

// Uses no dice, so the match runs the same whether or not events are collected.
Rooms Referee::Aims(const Ability& ability, const Source& source, const Rooms& targets) const {
  if (IsForFriends(ability.does)) return targets;
  if (ability.does != Effect::SuspendOthers) return {source.room};
  Rooms aims;
  for (int column = 0; column < kColumns; ++column) {
    if (column != ColumnOf(source.room)) aims.push_back(RoomAt(column, FloorOf(source.room)));
  }
  return aims;
}

void Referee::DoToFriend(const Ability& ability, const Source& source, Room room, int amount) {
  // Refers to the room's place, not to the Friend. After Remove it is empty, so those cases go on
  // with the card that Remove returns.
  Card& card = _state.rooms[room];
  const int cause = source.card.id;
  const int printedHealth = card.printed->record.health;
  switch (ability.does) {
    case Effect::AddHealth:
      return SetHealth(room, card.health + amount, cause);
    case Effect::DoubleHealth:
      return SetHealth(room, card.health * 2, cause);
    case Effect::SetHealth:
      return SetHealth(room, amount, cause);
    case Effect::Heal:
      return SetHealth(room, std::max(card.health, printedHealth), cause);
    case Effect::ResetHealth:
      return SetHealth(room, printedHealth, cause);
    case Effect::Damage:
      return Damage(room, amount, cause);
    case Effect::Absorb: {
      // No more than the Friend has: an amount of 5 against health 3 moves 3.
      const int taken = std::min(amount, card.health);
      Tell(Absorbed{card, taken, cause});
      Damage(room, taken, cause);
      // The source gains only if it still stands in a room. SetHealth refuses the gain if it is
      // glitched.
      const Room own = _state.RoomOf(cause);
      if (own != kNoRoom) SetHealth(own, _state.rooms[own].health + taken, cause);
      return;
    }
    case Effect::AddBloom:
      if (card.glitched) return Tell(GlitchBlocked{room});
      card.bloom += amount;
      return Tell(BloomAdded{card, cause});
    case Effect::Bloom:
      return Bloom(room);
    case Effect::Destroy:
      return Destroy(room);
    case Effect::Delete:
      Remove(room, FriendLeft::How::Deleted);
      return;
    case Effect::Eject: {
      // The room is emptied first, so with a full hand the card is lost. In the hand it is a new
      // card, without the health or bloom it had.
      const Card gone = Remove(room, FriendLeft::How::Ejected);
      if (!AddToHand(gone.owner, *gone.printed, CardCame::From::Elsewhere, cause)) {
        Tell(HandWasFull{room});
      }
      return;
    }
    case Effect::Transform:
      return Transform(room, ability.card);
    case Effect::Copy:
      return Copy(room, cause);
    case Effect::Reset: {
      const Card gone = Remove(room, FriendLeft::How::Reset);
      // The new card has another id, so reactions still waiting for the old one find nobody and
      // end.
      return Put(_state.NewCard(*gone.printed, gone.owner), room);
    }
    case Effect::Hack:
      // The id stays, so reactions already waiting now work for the new owner.
      card.owner = Opponent(card.owner);
      return Tell(Hacked{card});
    case Effect::Glitch:
      if (!std::exchange(card.glitched, true)) Tell(GlitchChanged{card});
      return;
    case Effect::Fracture:
      if (!std::exchange(card.fractured, true)) Tell(Fractured{card});
      return;
    case Effect::Reposition:
      return Move(room, OpenRoomFor(*card.printed), source);
    case Effect::ToPenthouse:
      return Move(room, RoomAt(ColumnOf(room), Floor::Penthouse), source);
    case Effect::FloorUp:
      // From the last floor it goes round to the first: with 4 floors, (3 + 1) % 4 is 0.
      return Move(room, RoomAt(ColumnOf(room), Floor((int(FloorOf(room)) + 1) % kFloors)), source);
    default:
      return;
  }
}

void Referee::DoToMatch(const Ability& ability, Source& source, int amount) {
  const Side side = source.card.owner;
  const int cause = source.card.id;
  const int column = ColumnOf(source.room);
  switch (ability.does) {
    case Effect::ComeBack:
      if (const Room room = OpenRoomFor(*source.card.printed); room != kNoRoom) {
        Put(_state.NewCard(*source.card.printed, side), room);
      }
      return;
    case Effect::ReturnToHand:
      if (!AddToHand(side, *source.card.printed, CardCame::From::Elsewhere, cause)) {
        Tell(HandWasFull{source.room});
      }
      return;
    case Effect::Draw:
      // Only the last draw stays in `source.other`. With an amount of 2 and one free place, the
      // first card arrives and `other` ends empty.
      for (int i = 0; i < amount; ++i) source.other = Draw(side, cause, ability.card);
      if (!source.other && _state.sides[side].hand.size() == kHandSize) {
        Tell(HandWasFull{source.room});
      }
      return;
    case Effect::Receive:
      for (int i = 0; i < amount; ++i) {
        // Chosen anew in each round, so the cards may differ. A full hand ends the loop and is
        // told once.
        const PrintedCard* card = Choose(ability.card, nullptr);
        if (card && !AddToHand(side, *card, CardCame::From::Elsewhere, cause)) {
          return Tell(HandWasFull{source.room});
        }
      }
      return;
    case Effect::Coins:
      return SetCoins(side, _state.sides[side].coins + amount, CoinsChanged::Why::Ability);
    case Effect::Collect:
      // A block on the side counts only at night, a fracture at any time.
      if (source.card.fractured || (_state.isNight && _state.sides[side].blocked)) return;
      return ChangeScore(side, amount, cause);
    case Effect::Zap:
      return ChangeScore(Opponent(side), -amount, cause);
    case Effect::Block:
      _state.sides[Opponent(side)].blocked = true;
      return Tell(BlockChanged{Opponent(side), true});
    case Effect::PlayAgain:
      _playsAgain = true;
      return Tell(PlaysAgain{source.room});
    case Effect::Override:
      return SetLight(column, {Light::Kind::Overridden, FloorOf(source.room)});
    case Effect::Suspend:
      return SetLight(column, {Light::Kind::Suspended});
    case Effect::SuspendOthers:
      for (int other = 0; other < kColumns; ++other) {
        if (other != column) SetLight(other, {Light::Kind::Suspended});
      }
      return;
    default:
      return;
  }
}

// Hands, coins and scores.

Card Referee::Draw(Side side, int cause, const CardKind& kind) {
  // A full hand is checked first, so it costs no card. The deck is refilled only when empty, not
  // when it lacks the wanted kind. With a kind given, the first match is taken and the cards
  // before it keep their order.
  Holdings& own = _state.sides[side];
  if (own.hand.size() == kHandSize) return {};
  if (own.deck.empty()) {
    own.deck = own.pack;
    _state.dice.Shuffle(own.deck);
  }
  const auto next = std::find_if(own.deck.begin(), own.deck.end(),
                                 [&](const PrintedCard* card) { return card->Is(kind); });
  if (next == own.deck.end()) return {};
  // Refers to the card in the book, not to the place in the deck, so it stays valid after the
  // erase.
  const PrintedCard& printed = **next;
  own.deck.erase(next);
  return AddToHand(side, printed, CardCame::From::Deck, cause);
}

Card Referee::AddToHand(Side side, const PrintedCard& printed, CardCame::From from, int cause) {
  auto& hand = _state.sides[side].hand;
  if (hand.size() == kHandSize) return {};
  Card card = _state.NewCard(printed, side);
  if (printed.Has(When::InHand)) card.copycat = &printed;
  hand.push_back(card);
  Tell(CardCame{card, from, cause});
  // Comes after CardCame, so the card is known before it is told to have changed. The returned
  // `card` is the copy from before that change.
  if (card.copycat) UpdateCopies(side);
  return card;
}

// The opponent's last card is looked at only here, so call it again whenever `lastPlayed` changes.
// Cards that already show it are skipped and not told twice.
void Referee::UpdateCopies(Side side) {
  const PrintedCard* last = _state.sides[Opponent(side)].lastPlayed;
  for (Card& card : _state.sides[side].hand) {
    if (!card.copycat || !last || card.printed == last) continue;
    const PrintedCard* before = std::exchange(card.printed, last);
    card.health = last->record.health;
    Tell(CardCopied{card, before});
  }
}

void Referee::SetCoins(Side side, int coins, CoinsChanged::Why why) {
  // Limited before the comparison, so the event carries the real change: with a maximum of 10,
  // going from 9 by 3 tells 1.
  coins = std::clamp(coins, 0, _state.book->Settings().MaxCurrency);
  const int before = std::exchange(_state.sides[side].coins, coins);
  if (coins != before) Tell(CoinsChanged{side, coins, coins - before, why});
}

void Referee::ChangeScore(Side side, int delta, int cause) {
  const int before = _state.sides[side].score;
  _state.SetScore(side, before + delta);
  // Read back after SetScore, so the event tells what really changed, and nothing if the score
  // stayed.
  const int change = _state.sides[side].score - before;
  if (change != 0) Tell(TavosChanged{side, before, change, cause});
}

void Referee::SetLight(int column, Light light) {
  _state.lights[column] = light;
  Tell(LightChanged{column, light});
}

// Friends.

void Referee::SetHealth(Room room, int health, int cause, bool bloomed) {
  Card& card = _state.rooms[room];
  // At least 1, so this can't destroy a Friend; only Damage brings one to 0.
  health = std::clamp(health, 1, kMostHealth);
  if (health == card.health) return;
  // A glitch stops only a rise. Lower health still goes through.
  if (card.glitched && health > card.health) return Tell(GlitchBlocked{room});
  const int before = std::exchange(card.health, health);
  Tell(HealthChanged{card, before, cause, bloomed});
}

void Referee::Bloom(Room room) {
  const Card& card = _state.rooms[room];
  // Without bloom nothing happens, and the allies don't react either.
  if (card.bloom == 0 || card.glitched) return;
  SetHealth(room, card.health + card.bloom, card.id, true);
  TriggerAll(When::AllyBlooms, card, card.owner);
}

void Referee::Damage(Room room, int amount, int cause) {
  if (amount <= 0) return;
  Card& card = _state.rooms[room];
  const int before = std::exchange(card.health, std::max(card.health - amount, 0));
  // The fall to 0 is told before the Friend leaves. One that survives reacts to Damaged, one that
  // doesn't reacts to Destroyed instead.
  Tell(HealthChanged{card, before, cause, false});
  if (card.health == 0) return Destroy(room);
  Trigger(When::Damaged, {card, room});
}

// Removed first, so only those still standing are asked to react. Its own reaction is queued ahead
// of theirs, with the copy, since the room is now empty.
void Referee::Destroy(Room room) {
  const Card gone = Remove(room, FriendLeft::How::Destroyed);
  Trigger(When::Destroyed, {gone, room});
  TriggerAll(When::OtherDestroyed, gone);
}

Card Referee::Remove(Room room, FriendLeft::How how) {
  const Card gone = std::exchange(_state.rooms[room], {});
  Tell(FriendLeft{gone, how});
  return gone;
}

// Overwrites the room without looking: callers must have emptied it or found it open. It sets off
// no Played abilities.
void Referee::Put(const Card& card, Room room) {
  _state.rooms[room] = card;
  Tell(FriendCame{card, room});
}

void Referee::Transform(Room room, const CardKind& into) {
  if (_state.rooms[room].glitched) return Tell(GlitchBlocked{room});
  const PrintedCard* printed = Choose(into, _state.rooms[room].printed);
  // Checked before the removal, so a Friend for whom nothing fits stays as it was.
  if (!printed || !printed->IsFriend()) return;
  const Side owner = Remove(room, FriendLeft::How::Transformed).owner;
  Put(_state.NewCard(*printed, owner), room);
  Trigger(When::Played, {_state.rooms[room], room});
}

// The card with `cardId` becomes the model, with its present health, bloom and other marks, but
// keeps its owner. The new id makes it a card of its own, and its daily use is fresh.
void Referee::Copy(Room model, int cardId) {
  const Room room = _state.RoomOf(cardId);
  if (room == kNoRoom || room == model) return;
  Card copy = _state.rooms[model];
  copy.owner = Remove(room, FriendLeft::How::Transformed).owner;
  copy.id = ++_state.lastCardId;
  copy.usedToday = false;
  Put(copy, room);
}

void Referee::Move(Room from, Room to, const Source& source) {
  // Also covers a Friend already in the right place, because its own room is taken.
  if (to == kNoRoom || _state.rooms[to]) return;
  const Card& card = _state.rooms[to] = std::exchange(_state.rooms[from], {});
  Tell(FriendMoved{card, from, to, source.card.printed->record.card_class});
  Trigger(When::Moved, {card, to});
}

// Chance decides among the rooms that are open and on a floor the card allows. Without any, the
// dice aren't used.
Room Referee::OpenRoomFor(const PrintedCard& printed) {
  Rooms open;
  for (Room room = 0; room < kRooms; ++room) {
    if (!_state.rooms[room] && printed.FitsOn(FloorOf(room))) open.push_back(room);
  }
  return open.empty() ? kNoRoom : _state.dice.OneOf(open);
}

// A given id is taken as it is, even if the card isn't active or equals `inPlaceOf`. Otherwise one
// is drawn from the active cards that fit. `sameCost` means something only with a card to replace.
const PrintedCard* Referee::Choose(const CardKind& kind, const PrintedCard* inPlaceOf) {
  if (kind.id != 0) return _state.book->Find(kind.id);
  std::vector<const PrintedCard*> fitting;
  for (const PrintedCard& card : _state.book->Cards()) {
    if (!card.record.active || !card.Is(kind) || &card == inPlaceOf) continue;
    if (kind.sameCost && inPlaceOf && card.record.cost != inPlaceOf->record.cost) continue;
    fitting.push_back(&card);
  }
  return fitting.empty() ? nullptr : _state.dice.OneOf(fitting);
}

}  // namespace server::match
