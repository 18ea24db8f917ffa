#pragma once

#include "engine/scene/Component.h"
#include "protocol/collection/ProfessionalCommands.h"

/// Explains what a pro's level brings.
class ProLevelRewardDetails : public Component {
 public:
  void Initialize(const ProfessionalLevel& level) { _level = level; }

 private:
  ProfessionalLevel _level;

  BOOST_DESCRIBE_CLASS(ProLevelRewardDetails, (Component), (), (), ())
};
