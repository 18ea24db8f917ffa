#pragma once

#include "engine/scene/Component.h"
#include "protocol/collection/ProfessionalDbRecord.h"

/// Celebrates a pro who has become better.
class ScreenProLevelUp : public Component {
 public:
  void Initialize(const ProfessionalDbRecord& record, uint32_t newLevel);
  int32_t ProId() const { return _proRecord.id; }
  uint32_t Level() const { return _level; }

 private:
  ProfessionalDbRecord _proRecord;
  uint32_t _level = 0;

  BOOST_DESCRIBE_CLASS(ScreenProLevelUp, (Component), (), (), ())
};
