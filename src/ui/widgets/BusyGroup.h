#pragma once

#include "core/GameEventDispatcher.h"

struct ConnectionStateChanged;

/// On the buttons that ask the server for something. After a tap they are pale and inert, and the
/// cover shows that something is under way, until the answer comes:
///
///     void OfferScreen::OnClickBuy() {
///       _buttons->While(GetService<ShopDatabaseService>()->PurchaseEmote(_offer));
///     }
class BusyGroup : public Component {
 public:
  /// Busy until the request, or any other future, has ended. Gives it back, for a `Then`.
  template <class F>
  F While(F future) {
    BusyUntil([future] { return future.Ended(); });
    return future;
  }
  void BusyUntil(std::function<bool()> ended);
  /// What the buttons are for has changed by itself: a thumb may be on its way to what was there.
  void Rest();

  // For a wait that ends with an event instead. Without an `End` the buttons are free again after
  // the longest time that a request takes, and when the player is back after a lost connection.

  /// False: the player has asked already.
  bool Begin();
  void End();
  bool IsBusy() const { return _busy; }

  void Enabled() override;
  void Disabled() override { End(); }

 private:
  void OnConnection(const ConnectionStateChanged& event);
  void SetBusy(bool busy);
  Task EndWhen(std::function<bool()> ended);
  Task EndSometime();

  Ref<Object> _cover = MayBeMissing;
  Seconds _rest = 0;  // after an answer, where the screen stays: what it brings isn't up at once
  bool _busy = false;
  bool _awaitsEvent = false;  // which may have got lost with a connection
  TaskHandle _waiting;

  BOOST_DESCRIBE_CLASS(BusyGroup, (Component), (Begin, End), (), (_cover, _rest))
};
