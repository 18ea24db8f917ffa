#pragma once

#include "core/GameEventDispatcher.h"

struct ConnectionStateChanged;

/// On the buttons that ask the server for something. After a tap they are pale and inert, and the
/// cover shows that something is under way, until the answer comes:
///
///     void OfferScreen::OnClickBuy() {
///       if (_buttons->Begin()) GetService<ShopDatabaseService>()->PurchaseEmote(_offer);
///     }
///     void OfferScreen::OnBought(const EmoteProductPurchased&) { _buttons->End(); }
///
/// A refusal is an answer too. Without any they are free again after the longest time that a
/// request takes, and when the player is back after a lost connection.
class BusyGroup : public Component {
 public:
  /// False: the player has asked already.
  bool Begin();
  void End();
  bool IsBusy() const { return _busy; }

  void Enabled() override { Listen(&BusyGroup::OnConnection); }
  void Disabled() override { End(); }

 private:
  void OnConnection(const ConnectionStateChanged& event);
  void SetBusy(bool busy);
  Task EndSometime();

  Ref<Object> _cover;
  bool _busy = false;
  TaskHandle _waiting;

  BOOST_DESCRIBE_CLASS(BusyGroup, (Component), (Begin, End), (), (_cover))
};
