#pragma once

#include "engine/ui/controls/Control.h"

/// On the button that signs in with Google: lets the player stop waiting for it.
class GoogleAuthButton : public Component {
 public:
  void Created() override;

 private:
  // Set in the template.
  Ref<Object> regionAuthCode;
  Ref<Button> closeButton = MayBeMissing;

  BOOST_DESCRIBE_CLASS(GoogleAuthButton, (Component), (), (), (regionAuthCode, closeButton))
};
