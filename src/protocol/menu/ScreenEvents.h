#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "protocol/Command.h"
#include "protocol/tutorial/FtueRecord.h"

/// The part of the screen without notches and rounded corners has changed.
struct SafeAreaUpdated : ICommand {};

struct JourneyScreenToggled : ICommand {
  bool isVisible = false;
  Ref<Component> Context;
};

/// A signal that is known by its name.
struct NamedEvent {
  std::string EventName;
  Ref<Component> Context;
};

/// Slides for those who see something for the first time.
struct GetFtueSlideshowContent : ICommand {
  FtueRecord Record;
};

/// Nobody sends it.
struct SetModalScreenVisible : ICommand {
  std::string screenName;
  bool isVisible = false;
};
