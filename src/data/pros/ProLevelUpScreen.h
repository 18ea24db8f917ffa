#pragma once

#include <cstdint>

struct ProfessionalDbRecord;

/// The screen that celebrates a pro who has become better: `ScreenProLevelUp`.
class IProLevelUpScreen {
 public:
  virtual ~IProLevelUpScreen() = default;
  /// Fills itself and takes its turn among the presentations.
  virtual void Initialize(const ProfessionalDbRecord& record, uint32_t newLevel) = 0;
};
