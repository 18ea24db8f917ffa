#pragma once

#include "engine/scene/Component.h"

/// The player chooses the backdrop of the profile.
class ScreenSelectPlayerCardTheme : public Component {
 public:
  void Init();
  void Open();

 private:
  BOOST_DESCRIBE_CLASS(ScreenSelectPlayerCardTheme, (Component), (), (), ())
};
