#pragma once

#include "engine/scene/Component.h"

/// The ears of a game: sounds are heard while one of these is switched on. Where there never was
/// any, all is heard.
class SoundListener : public Component {
 public:
  void Enabled() override;
  void Disabled() override;

  BOOST_DESCRIBE_CLASS(SoundListener, (Component), (), (), ())
};
