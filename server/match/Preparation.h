#pragma once

#include "server/match/Drafts.h"

namespace server::match {

/// All that comes before the first morning: side 0 chooses what the plan has left open (mode, map,
/// the team builder's group), both choose their pros if they have none, the pros meet, the board is
/// revealed, and cards are drafted. For a player whose time is up the dice choose.
class Preparation {
 public:
  explicit Preparation(Table table) : _table(table) { Enter(Step::Mode); }

  /// Anything that isn't his to choose now is ignored.
  void Hear(Side side, const AnyCommand& command);
  void Tick();
  /// To a player who is back, and sees this only after this delay.
  void TellTimeLeft(PlayerId id, TimeSpan delay);
  /// Between computers, who have nothing to choose: ends their draft at once.
  void Skip();
  /// Both decks lie in the state.
  bool IsOver() const { return _step == Step::Over; }

 private:
  enum class Step { Mode, Map, Group, Pros, Draft, Over };

  void Enter(Step step);
  /// The other side sees the offer without its list, and waits.
  template <class Offer>
  void Ask(Offer offer);
  void StartWaiting();

  // Each shows the choice for this long, and goes on.
  void TakeMode(GameMode mode, int length);
  void TakeMap(const MapDbRecord& map, int length);
  void TakeGroup(const TeamBuilderDeckDbRecord& group);
  void OfferPros();
  void TakePro(Side side, int proId);
  void OpenBoard();

  Table _table;
  Step _step = Step::Mode;
  std::optional<DateTime> _deadline;
  std::array<std::vector<int>, 2> _offeredPros;
  /// Until he has chosen one. As long as the other hasn't, he may choose again.
  std::array<bool, 2> _awaitsPro = {};
  std::unique_ptr<Draft> _draft;
};

}  // namespace server::match
