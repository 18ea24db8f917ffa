#pragma once

#include "server/match/Teller.h"

namespace server::match {

/// What the parts of one match work with.
struct Table {
  const Catalogue& catalogue;
  Plan& plan;
  State& state;
  Audience& audience;
  Teller& teller;
};

/// Both players pick cards at the same time, each from his own and unseen by the other. The
/// computer picks for its own seat, and for a player whose time is up.
class Draft {
 public:
  explicit Draft(Table table) : _table(table) {}
  virtual ~Draft() = default;

  /// Lays out the first cards: they are there when the board is revealed.
  void Open();
  /// The first picks begin.
  void Start();
  /// A card that isn't on offer changes nothing.
  void Pick(Side side, int cardId);
  /// The computer makes all picks that are left.
  void PickAll();
  void Tick();
  /// What he was told before was true then. He sees it after this delay.
  void TellTimeLeft(PlayerId viewer, TimeSpan delay);
  bool IsOver() const { return _offers[0].empty() && _offers[1].empty(); }
  /// Clears the screens.
  virtual void Close() = 0;

 protected:
  struct Offered {
    Card card;
    int place;
  };

  virtual void Begin(Side side) = 0;
  /// In milliseconds.
  virtual int TimeToPick() const = 0;
  /// It has left the offer already. An offer that stays empty ends the side's draft.
  virtual void Take(Side side, const Offered& picked) = 0;

  Offered Lay(Side side, const PrintedCard& printed, int place, int pair, bool selectable);
  /// If there is any.
  void StartTimer(Side side, int milliseconds);

  Table _table;
  std::array<std::vector<Offered>, 2> _offers;
  std::array<std::vector<int32_t>, 2> _picks;

 private:
  void PickFor(Side side);
  void LetComputerThink(Side side, DateTime from);

  std::array<std::optional<DateTime>, 2> _deadlines;
};

/// The first hand, from the top six cards of the deck.
std::unique_ptr<Draft> MakeHandDraft(Table table);
/// The team builder's whole deck, one of two cards at a time, with the next two in sight.
std::unique_ptr<Draft> MakeDeckDraft(Table table);

}  // namespace server::match
