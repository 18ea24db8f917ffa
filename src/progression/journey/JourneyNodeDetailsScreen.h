#pragma once

#include <functional>

#include "engine/scene/Component.h"

/// After a match of the journey: its challenge, and the way to claim, go on or try again.
class JourneyNodeDetailsScreen : public Component {
 public:
  void Init(int32_t nodeId, bool won);
  void SetOnClose(std::function<void()> inAction);
  void Open();

 private:
  BOOST_DESCRIBE_CLASS(JourneyNodeDetailsScreen, (Component), (), (), ())
};
