#pragma once

#include "engine/scene/Component.h"

// The screen of the account's road has come, or begins to go.
struct DiscoveryRoadOpened {};
struct DiscoveryRoadClosed {};

/// For a screen that the road may open over: set aside there, it isn't drawn until the player is
/// back.
class HideDuringDiscoveryRoadSequence : public Component {
 public:
  void Created() override;

 private:
  void OnOpened(const DiscoveryRoadOpened& event);
  void OnClosed(const DiscoveryRoadClosed&) { Hide(false); }
  void Hide(bool hidden);

  BOOST_DESCRIBE_CLASS(HideDuringDiscoveryRoadSequence, (Component), (), (), ())
};
