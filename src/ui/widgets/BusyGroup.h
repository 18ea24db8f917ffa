#pragma once

#include <optional>

#include "core/GameEventDispatcher.h"
#include "engine/motion/Tween.h"
#include "protocol/shop/Currency.h"

struct ConnectionStateChanged;

/// On the buttons that ask the server for something. After a tap they are inert, and the cover
/// takes the touches, until the answer comes. Only if that takes a while do they turn pale, and
/// stay so for a moment longer:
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
  /// What the buttons are for has changed by itself: a thumb may be on its way to what was there,
  /// or on it. They are inert for a moment.
  void Rest();
  /// What a tap costs, for whoever writes it on them: they rest when that changes.
  void SetPrice(int64_t cost, Currency currency);

  // For a wait that ends with an event instead. Without an `End` the buttons are free again after
  // the longest time that a request takes, and when the player is back after a lost connection.

  /// False: the player has asked already.
  bool Begin();
  void End();
  /// Something is under way. They may be inert without that.
  bool IsBusy() const { return _busy && !_isResting; }

  void Enabled() override;
  void Disabled() override { End(); }

 private:
  void OnConnection(const ConnectionStateChanged& event);
  void SetBusy(bool busy);
  Task EndOnceAnswered();
  Task EndSometime();

  Ref<Object> _cover = MayBeMissing;
  bool _busy = false;       // inert
  bool _isResting = false;  // nothing is under way
  Seconds _restsUntil = 0;
  bool _awaitsEvent = false;  // which may have got lost with a connection
  std::function<bool()> _isAnswered;
  std::optional<std::pair<int64_t, Currency>> _price;
  TaskHandle _waiting;
  Tween _turningPale;

  BOOST_DESCRIBE_CLASS(BusyGroup, (Component), (Begin, End), (), (_cover))
};
