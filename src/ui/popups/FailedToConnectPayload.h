#pragma once

#include "engine/scene/Component.h"
#include "ui/popups/PopUpPayload.h"

class Text;
struct ConnectionStateChanged;

/// "We can't reach the city", or the reason that the pop-up names: it closes by itself as soon as
/// there is a session again.
class FailedToConnectPayload : public Component, public IPopUpInitializer {
 public:
  void Initialize(PopUp& popUp) override;

 private:
  void OnConnection(const ConnectionStateChanged& state);

  // Set in the template.
  Ref<Text> _title, _words;

  Ref<PopUp> _popUp;

  BOOST_DESCRIBE_CLASS(FailedToConnectPayload, (Component), (), (), (_title, _words))
};
