#pragma once

#include "engine/scene/Component.h"
#include "ui/popups/PopUpPayload.h"

class Text;

/// "We can't reach the city", or the reason that the pop-up names.
class FailedToConnectPayload : public Component, public IPopUpInitializer {
 public:
  void Initialize(PopUp& popUp) override;

 private:
  // Set in the template.
  Ref<Text> _title, _words;

  BOOST_DESCRIBE_CLASS(FailedToConnectPayload, (Component), (), (), (_title, _words))
};
