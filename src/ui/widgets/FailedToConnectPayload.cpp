/*
 * Closes its pop-up by itself when an event says that there is a connection. It listens only from
 * `Initialize` on, which tells it the pop-up.
 */
#include "ui/widgets/FailedToConnectPayload.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "net/commands/ConnectionEvents.h"
#include "ui/widgets/PopUpScreen.h"

REGISTER_COMPONENT(FailedToConnectPayload);

void FailedToConnectPayload::Initialize(PopUp& popUp) {
  _popUp = popUp;
  Listen(&FailedToConnectPayload::OnConnection);
}

void FailedToConnectPayload::OnConnection(const ConnectionStateChanged& state) {
  if (state.IsConnected && _popUp) _popUp->CloseOnceOpen();
}
