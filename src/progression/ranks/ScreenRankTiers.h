#pragma once

#include "engine/scene/Component.h"

/// The ranks of ranked play, and what each brings.
class ScreenRankTiers : public Component {
 public:
  void Open();

 private:
  BOOST_DESCRIBE_CLASS(ScreenRankTiers, (Component), (), (), ())
};
