#include "ui/popups/FailedToConnectPayload.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "protocol/session/ConnectionEvents.h"
#include "ui/popups/PopUpScreen.h"

REGISTER_COMPONENT(FailedToConnectPayload);

void FailedToConnectPayload::Initialize(PopUp& popUp) {
  _popUp = popUp;
  const Popup& popup = *popUp.CurrentPopup();
  _title->GetObject().SetActive(popup.Title.empty());
  if (!popup.Data.BodyText.empty()) _words->SetText(popup.Data.BodyText);
  Listen(&FailedToConnectPayload::OnConnection);
}

void FailedToConnectPayload::OnConnection(const ConnectionStateChanged& state) {
  if (state.IsConnected && _popUp) _popUp->CloseOnceOpen();
}
