#pragma once

#include "engine/scene/Component.h"
#include "ui/popups/PopUpPayload.h"

struct ConnectionStateChanged;

/// "We can't reach the city": the pop-up closes by itself as soon as there is a session again.
class FailedToConnectPayload : public Component, public IPopUpInitializer {
 public:
  void Initialize(PopUp& popUp) override;

 private:
  void OnConnection(const ConnectionStateChanged& state);

  Ref<PopUp> _popUp;

  BOOST_DESCRIBE_CLASS(FailedToConnectPayload, (Component), (), (), ())
};
