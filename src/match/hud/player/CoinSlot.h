#pragma once

#include <functional>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

class GroupFade;

struct CoinSlotData {
  bool willHaveCoinTomorrow = false;
  bool hasCoin = false;
  bool canCarryOver = false;
};

/// One socket of the coin counter. A coin drops in with a bounce and is lifted out when it is
/// spent; marks say that one comes next round, that it is kept overnight, and that the dragged card
/// would cost it. A new movement completes the one before.
class CoinSlot : public Component {
 public:
  void ReceiveCoin(bool animate, Seconds delay = 0, std::function<void()> onEnd = {});
  void SpendCoin(bool animate, Seconds delay = 0, std::function<void()> onEnd = {});
  /// As the last call has left it, while the coin may still be on its way.
  bool GetHasCoin() const { return _coinSlotData.hasCoin; }

  void SetGlow(bool glows);
  void SetCoinsTomorrowIcon(bool comes);
  void SetCanCarryOver(bool isKept);

 private:
  void AnimateReceiveCoin(Seconds delay, std::function<void()> onEnd);
  void AnimateSpendCoin(Seconds delay, std::function<void()> onEnd);
  void PutCoin(const Rect& place, float alpha);
  void HideSpentCoin();

  Ref<Rect> _animationOrigin;
  Ref<Rect> _animationTarget;
  Ref<Object> _carryOverIcon;
  Ref<GroupFade> _coinIcon;
  Ref<Object> _glow;
  Ref<Object> _slotIcon;

  CoinSlotData _coinSlotData;
  Sequence _motion;

  BOOST_DESCRIBE_CLASS(CoinSlot, (Component), (), (),
                       (_animationOrigin, _animationTarget, _carryOverIcon, _coinIcon, _glow,
                        _slotIcon))
};
