/*
 * Moves one coin icon between two placed rects, the origin where it is unseen and the target where
 * it rests, and switches the socket's marks. ReceiveCoin and SpendCoin complete the running
 * _motion, then animate or jump, and drop the glow. The flag for the coin changes at once, so the
 * counter can rely on it while the tween still runs.
 */
#include "match/hud/player/CoinSlot.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/GroupFade.h"

REGISTER_COMPONENT(CoinSlot);

void CoinSlot::ReceiveCoin(bool animate, Seconds delay, std::function<void()> onEnd) {
  // Otherwise the end of an earlier spending could hide the coin that has just come in.
  _motion.Complete();
  _coinIcon->GetObject().SetActive(true);
  // Delay and onEnd count only for an animated coin; a jump doesn't call onEnd.
  animate ? AnimateReceiveCoin(delay, std::move(onEnd)) : PutCoin(*_animationTarget, 1);
  SetGlow(false);
  _coinSlotData.hasCoin = true;
}

void CoinSlot::SpendCoin(bool animate, Seconds delay, std::function<void()> onEnd) {
  _motion.Complete();
  animate ? AnimateSpendCoin(delay, std::move(onEnd)) : _coinIcon->GetObject().SetActive(false);
  SetGlow(false);
  _coinSlotData.hasCoin = false;
}

void CoinSlot::AnimateReceiveCoin(Seconds delay, std::function<void()> onEnd) {
  PutCoin(*_animationOrigin, 0);
  const Rect& rest = *_animationTarget;
  GroupFade& coin = *_coinIcon;
  _motion = Sequence(this)
                .Insert(delay, FadeTo(coin, 1, 0.3).Ease(Ease::OutQuart))
                .Join(MoveLocalTo(coin, rest.LocalPosition(), 0.8).Ease(Ease::OutBounce))
                .Join(ScaleTo(coin, rest.Scale().Flat(), 0.3).Ease(Ease::OutQuart));
  // Called when the coin is fully visible and at its size, while it still bounces until 0.8 s
  // after the delay.
  if (onEnd) _motion.CallAt(delay + 0.3, std::move(onEnd));
}

void CoinSlot::AnimateSpendCoin(Seconds delay, std::function<void()> onEnd) {
  PutCoin(*_animationTarget, 1);
  const Rect& away = *_animationOrigin;
  GroupFade& coin = *_coinIcon;
  // Without delay the coin moves from 0 to 0.8 s and shrinks and fades from 0.5 to 0.8 s, so all
  // three end together. It is hidden next, and onEnd follows that.
  _motion = Sequence(this)
                .Insert(delay, MoveLocalTo(coin, away.LocalPosition(), 0.8).Ease(Ease::OutCirc))
                .Insert(delay + 0.5, ScaleTo(coin, away.Scale().Flat(), 0.3).Ease(Ease::InQuart))
                .Join(FadeTo(coin, 0, 0.3).Ease(Ease::InQuart))
                .Call(&CoinSlot::HideSpentCoin);
  if (onEnd) _motion.Call(std::move(onEnd));
}

void CoinSlot::PutCoin(const Rect& place, float alpha) {
  _coinIcon->GetRect().SetLocalPosition(place.LocalPosition());
  _coinIcon->GetRect().SetScale(place.Scale());
  _coinIcon->SetAlpha(alpha);
}

void CoinSlot::HideSpentCoin() {
  // Read at the end and not when the coin leaves, so a mark that changes during the movement is
  // respected.
  _slotIcon->SetActive(_coinSlotData.willHaveCoinTomorrow);
  _coinIcon->GetObject().SetActive(false);
}

void CoinSlot::SetGlow(bool glows) {
  _glow->SetActive(glows);
}

void CoinSlot::SetCoinsTomorrowIcon(bool comes) {
  _coinSlotData.willHaveCoinTomorrow = comes;
  _slotIcon->SetActive(comes);
}

void CoinSlot::SetCanCarryOver(bool isKept) {
  _coinSlotData.canCarryOver = isKept;
  _carryOverIcon->SetActive(isKept);
}
