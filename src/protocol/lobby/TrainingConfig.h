#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "protocol/Command.h"

struct TrainingConfig {
  std::vector<int32_t> DefaultUnlockedProfessionals;  ///< the pros that everybody may train with
};

struct GetTrainingConfigRequest : IImmediateCommand {};
struct GetTrainingConfigResponse : IImmediateCommand {
  std::optional<TrainingConfig> Config;
};
