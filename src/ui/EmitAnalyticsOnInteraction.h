#pragma once

#include <string>

#include "engine/scene/Component.h"

/// Reports each use of the button, toggle or input field that it sits on.
class EmitAnalyticsOnInteraction : public Component {
 public:
  void Created() override;

 private:
  void Report(const std::string& use) const;

  // What the reports call it. Empty: the object's own name.
  std::string _interactableName;

  BOOST_DESCRIBE_CLASS(EmitAnalyticsOnInteraction, (Component), (), (), (_interactableName))
};
