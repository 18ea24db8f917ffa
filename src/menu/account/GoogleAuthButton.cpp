#include "menu/account/GoogleAuthButton.h"

#include "engine/reflect/Register.h"
#include "net/signin/GoogleAuthService.h"

REGISTER_COMPONENT(GoogleAuthButton);

void GoogleAuthButton::Created() {
  if (closeButton) {
    closeButton->clicked.Add(this,
                             [this] { GetService<GoogleAuthService>()->CancelTokenSubmission(); });
  }
  regionAuthCode->SetActive(false);
}
