#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Task.h"

class Component;

/// Explains the game to newcomers: a service of the tutorial.
class IHints {
 public:
  virtual ~IHints() = default;
  /// `forceShow`: even to a player who knows it. True: it shows, or will when those before it have
  /// gone. `about`: a part of the page or screen that is explained.
  virtual bool ShowFtue(const std::string& key, bool forceShow, std::function<void()> onFinish,
                        const Component* about) = 0;
};

/// Explains something when the player first meets it, or once more when he asks for it:
///
///     Explain(*this, StateKeys::kFtueEditDeck);         // each time the screen opens
///     Explain(*this, StateKeys::kFtueEditDeck, true);   // the info button
bool Explain(const Component& asker, std::string_view key, bool forceShow = false,
             std::function<void()> onFinish = {});
/// For tasks: goes on when he has closed it, or at once when he knows it.
Until Explained(const Component& asker, std::string_view key);
