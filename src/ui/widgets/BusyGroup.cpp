#include "ui/widgets/BusyGroup.h"

#include "core/scenes/ScreenManager.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/touch/Pointers.h"
#include "net/RPCService.h"
#include "protocol/session/ConnectionEvents.h"
#include "ui/kit/animation/TavoSpinner.h"

REGISTER_COMPONENT(BusyGroup);

namespace {
constexpr Seconds kTurnPale = 0.15;
/// How long a thumb that is on its way takes to stop. The time for which they must then be seen
/// comes on top.
constexpr Seconds kToStop = 0.3;
}  // namespace

void BusyGroup::Enabled() {
  Listen(&BusyGroup::OnConnection);
}

bool BusyGroup::Begin() {
  if (_busy) return false;
  SetBusy(true);
  _awaitsEvent = true;
  _waiting = Run(EndSometime());
  return true;
}

void BusyGroup::End() {
  _waiting.Stop();
  if (_busy) SetBusy(false);
}

void BusyGroup::OnConnection(const ConnectionStateChanged& event) {
  if (event.IsConnected && _awaitsEvent) End();
}

void BusyGroup::SetBusy(bool busy) {
  _busy = busy;
  _isResting = false;
  if (_cover) _cover->SetActive(busy);
  auto& group = GetObject().GetOrAdd<GroupFade>();
  _turningPale.Stop();
  if (busy) {
    group.SetInert();
    _turningPale = Sequence(this)
                       .Interval(TavoSpinner::kUnnoticed)
                       .Call([&group] { group.SetInteractable(false); })
                       .Append(FadeTo(group, 0.66f, kTurnPale))
                       .Unscaled();
  } else {
    group.SetAlpha(1);
    group.SetInteractable(true);
  }
}

void BusyGroup::BusyUntil(std::function<bool()> ended) {
  if (!IsActiveAndEnabled()) return;
  _waiting.Stop();
  SetBusy(true);
  _awaitsEvent = false;
  _isAnswered = std::move(ended);
  _waiting = Run(EndOnceAnswered());
}

void BusyGroup::Rest() {
  Pointers::Of(GetWorld()).LetGoOf(GetObject());
  if (IsBusy()) return;
  _restsUntil = GetWorld().Time().now + kToStop;
  BusyUntil([] { return true; });
  _isResting = true;
  if (_cover) _cover->SetActive(false);
}

void BusyGroup::SetPrice(int64_t cost, Currency currency) {
  const std::pair price(cost, currency);
  if (_price && _price != price) Rest();
  _price = price;
}

Task BusyGroup::EndOnceAnswered() {
  const FrameTime& time = GetWorld().Time();
  const Seconds asked = time.now;
  co_await Until(_isAnswered);
  _turningPale.Stop();
  // Whoever has seen them wait may be tapping again, and means what was there.
  if (time.now - asked > TavoSpinner::kUnnoticed) _restsUntil = time.now + kToStop;
  // What it brings comes up over them first, and a window that goes with it doesn't light up again.
  co_await GetService<ScreenManager>()->Covered();
  co_await Until([this] { return !ScreenManager::IsLeaving(GetObject()); });
  _isResting = true;
  co_await Until([&] { return time.now >= _restsUntil; });
  SetBusy(false);
  // The same button may be for something else by now.
  Pointers::Of(GetWorld()).LetGoOf(GetObject());
}

Task BusyGroup::EndSometime() {
  co_await Pause(RPCService::kTimeout);
  SetBusy(false);
}
