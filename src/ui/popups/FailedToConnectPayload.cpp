/*
 * Shows its own title only when the pop-up has none, and replaces the template's words only when
 * there is a body text.
 */
#include "ui/popups/FailedToConnectPayload.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "ui/popups/PopUpScreen.h"

REGISTER_COMPONENT(FailedToConnectPayload);

void FailedToConnectPayload::Initialize(PopUp& popUp) {
  const Popup& popup = *popUp.CurrentPopup();
  _title->GetObject().SetActive(popup.Title.empty());
  if (!popup.Data.BodyText.empty()) _words->SetText(popup.Data.BodyText);
}
