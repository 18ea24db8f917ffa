#pragma once

#include <cstdint>
#include <vector>

#include "net/Command.h"

struct TrainingConfig {
  std::vector<int32_t> DefaultUnlockedProfessionals;  ///< the pros that everybody may train with
};

struct GetTrainingConfigRequest : IImmediateCommand {};
struct GetTrainingConfigResponse : IImmediateCommand {
  TrainingConfig Config;
};
