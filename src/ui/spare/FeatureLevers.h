#pragma once

#include <string>
#include <vector>

#include "engine/scene/Object.h"

/// Whether the server has switched a feature on, as it was when the node was made.
class FeatureLeverObserver : public Component {
 public:
  void Created() override;
  bool IsLeverEnabled() const { return _isLeverEnabled; }

 private:
  std::string _leverName;
  bool _isLeverEnabled = false;

  BOOST_DESCRIBE_CLASS(FeatureLeverObserver, (Component), (), (), (_leverName))
};

struct LeveredUI {
  Ref<Object> Element;
  bool EnableIfLeverTrue = true;
};

/// Shows some objects only with a feature, others only without. Sits beside the observer.
class FeatureLeverUISwitch : public Component {
 public:
  void Started() override;

 private:
  std::vector<LeveredUI> _leveredUIElements;

  BOOST_DESCRIBE_CLASS(FeatureLeverUISwitch, (Component), (), (), (_leveredUIElements))
};
