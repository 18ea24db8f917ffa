#pragma once

#include <functional>
#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

/// `Splash` covers everything while the game loads; `Transition` is a move from one
/// place to another.
enum class LoadingStyle : int32_t { Splash, Transition };

/// Covers the screen until everybody who asked for it has taken it back.
struct ShowLoadingScreenCommand {
  Ref<Component> Context;  ///< who asks
  LoadingStyle Style = LoadingStyle::Splash;
  std::function<void()> LoadAction;  ///< runs when nothing can be seen; may be none

  /// "Show: Dashboard"
  std::string ToString() const;
};
struct HideLoadingScreenCommand {
  Ref<Component> Context;
};
