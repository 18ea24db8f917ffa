#include "ui/widgets/BusyGroup.h"

#include "core/scenes/ScreenManager.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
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
  _waiting = Run(EndWhen(std::move(ended)));
}

void BusyGroup::Rest() {
  BusyUntil([] { return true; });
}

Task BusyGroup::EndWhen(std::function<bool()> ended) {
  co_await Until(std::move(ended));
  if (_rest > 0) co_await Pause(_rest);
  // A window that goes with the answer doesn't light up once more.
  co_await Until([this] { return !ScreenManager::IsLeaving(GetObject()); });
  SetBusy(false);
}

Task BusyGroup::EndSometime() {
  co_await Pause(RPCService::kTimeout);
  SetBusy(false);
}
