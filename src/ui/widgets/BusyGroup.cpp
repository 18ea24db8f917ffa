#include "ui/widgets/BusyGroup.h"

#include "core/scenes/ScreenManager.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/touch/Pointers.h"
#include "net/RPCService.h"
#include "protocol/session/ConnectionEvents.h"

REGISTER_COMPONENT(BusyGroup);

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
  auto& group = GetObject().GetOrAdd<GroupFade>();
  group.SetAlpha(busy ? 0.66f : 1);
  group.SetInteractable(!busy);
  if (_cover) _cover->SetActive(busy);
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
  if (IsBusy()) {
    if (!_awaitsEvent) BusyUntil(_isAnswered);  // and then for the whole rest
    return;
  }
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
  co_await Until(_isAnswered);
  if (_rest > 0) co_await Pause(_rest);
  // A window that goes with the answer doesn't light up once more.
  co_await Until([this] { return !ScreenManager::IsLeaving(GetObject()); });
  SetBusy(false);
}

Task BusyGroup::EndSometime() {
  co_await Pause(RPCService::kTimeout);
  SetBusy(false);
}
