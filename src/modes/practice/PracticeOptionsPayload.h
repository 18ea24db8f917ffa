#pragma once

#include "engine/scene/Component.h"

/// The player chooses an opponent to practise against.
class PracticeOptionsPayload : public Component {
 public:
  void Initialize(bool allowGameModeSelection);
  void Open();

 private:
  BOOST_DESCRIBE_CLASS(PracticeOptionsPayload, (Component), (), (), ())
};
