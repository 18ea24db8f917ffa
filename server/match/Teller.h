#pragma once

#include <set>
#include <span>

#include "protocol/board/CardPlaces.h"
#include "server/match/Audience.h"

namespace server::match {

/// Turns what happens in a match into the client's commands, each with the time that it takes to
/// see, and for each viewer only what he may know: of a hand, others get the backs.
class Teller {
 public:
  Teller(const Catalogue& catalogue, const Plan& plan, const State& state, Audience& audience)
      : _catalogue(catalogue), _plan(plan), _state(state), _audience(audience) {}

  /// What has led to the state as it is now.
  void Tell(const Events& events);
  /// Whose turn it is, and what he can play. That it is his is said once, not after each card.
  void TellTurn();
  /// A card of the draft goes into its player's hand.
  void TellDrafted(const Card& card, const CardSlotData& from);
  /// A card that can't be played glides back into the hand.
  void TellRefused(Side side, int cardId);
  /// The player's pro passes on the scenario's hint, if it has one, and explains his first clock.
  void TellHint();
  /// Takes the state as what everybody knows, instead of the events that have led to it.
  void TakeAsTold();
  /// It is no longer in its pack, even when nobody has seen it played.
  void NotePlayed(const CardPlayed& event);

  // How things are now, for everybody or for one who has just come.

  /// Which match it is, and who the viewer is in it.
  void ShowMatch(Audience& to, const std::string& matchId) const;
  void ShowMode(Audience& to, int length) const;
  void ShowMap(Audience& to, int length) const;
  void ShowPros(Audience& to, int length) const;
  /// The empty house and the scoreboards, behind the start screen.
  void ShowBoard(Audience& to) const;
  /// All cards and coins, in the middle of a day.
  void ShowDay(Audience& to) const;
  void ShowPacks(Audience& to) const;
  void Reveal(Audience& to) const;
  /// Whose turn it is, and what he can play. Nobody's, once the match is decided.
  void ShowTurn(Audience& to, bool isNew = true) const;

 private:
  void Tell(const MorningCame& event);
  void Tell(const CoinsChanged& event);
  void Tell(const CardCame& event);
  void Tell(const HandWasFull& event);
  void Tell(const CardCopied& event);
  void Tell(const CardPlayed& event);
  void Tell(const PowerSpent& event);
  void Tell(const Passed& event);
  void Tell(const PlaysAgain& event);
  void Tell(const AbilityUsed& event);
  void Tell(const HealthChanged& event);
  void Tell(const Absorbed& event);
  void Tell(const BloomAdded& event);
  void Tell(const GlitchChanged& event);
  void Tell(const GlitchBlocked& event);
  void Tell(const Fractured& event);
  void Tell(const DailyUseChanged& event);
  void Tell(const Hacked& event);
  void Tell(const FriendMoved& event);
  void Tell(const FriendLeft& event);
  void Tell(const FriendCame& event);
  void Tell(const TavosChanged& event);
  void Tell(const BlockChanged& event);
  void Tell(const LightChanged& event);
  void Tell(const NightFell& event);
  void Tell(const ColumnLit& event);
  void Tell(const Energized& event);
  void Tell(const NightEnded& event);

  /// To his own player only.
  void ProSays(Side side, const std::string& text);
  void TellForHistory(const AnyCommand& command, int length = 0);
  void TellDaybreak();
  void TellPacks();
  /// What the side's player, or everybody else, knows to have left its pack.
  std::vector<int32_t> GoneFromPack(Side side, bool forItself) const;
  void ShowPack(Audience& to, Side side, bool forItself) const;
  void ShowInHand(Audience& to, const Card& card) const;
  void ShowHandSizes(Audience& to) const;
  void ShowLight(Audience& to, int column, Light light, int length = 0) const;
  void ShowMusic(Audience& to) const;
  /// Of an event that may be one of several alike: those are seen together.
  int Together(int length) const { return _nextIsAlike ? 0 : length; }
  void LockHand(Side side);
  /// Until the player's next turn.
  void DarkenHand(Audience& to, Side side) const;
  /// The slot of a card in a hand; with 0, the first free one.
  CardSlotData SlotInHand(Side side, int cardId) const;
  CardSlotData PutInHand(const Card& card);

  const Catalogue& _catalogue;
  const Plan& _plan;
  const State& _state;
  Audience& _audience;

  // What the clients have, which is behind the state while events are told.
  std::array<std::array<int, kHandSize>, 2> _hands = {};  // card ids by place
  std::set<int> _onBoard;  // Friends, and the Power that is being played
  std::vector<CardSlotData> _lit;
  std::array<std::vector<int32_t>, 2> _playedFromPack;
  std::array<std::array<std::vector<int32_t>, 2>, 2> _goneAsTold;  // by side, for others or itself
  std::vector<AnyCommand> _history;   // rounds, cards and passes, for whoever comes later
  PlayerId _turnOf = PlayerId::Null;  // as told
  bool _isDusk = false;
  bool _isDaybreakDue = false;

  std::span<const AnyEvent> _next;  // after the one that is being told
  bool _nextIsAlike = false;
};

}  // namespace server::match
