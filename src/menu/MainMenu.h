#pragma once

#include <map>
#include <vector>

#include "core/scenes/SceneContainer.h"
#include "core/scenes/ScreenManager.h"

/// The main menu's scene: it fetches the first screens, waits behind the loading screen until all
/// that they show is there, and puts them in their places. What can't be loaded is tried once more;
/// without the navigation the player is asked to try again.
class MainMenu : public Component, public ISceneController {
 public:
  bool IsReady() const override { return _isReady; }

  void Started() override;
  void Disabled() override;

 private:
  struct ScreenOptions {
    const ComponentType* type;
    int Index;
    bool StartsActive;
    Ref<Component> Screen = {};
    int attempts = 0;
    bool isMissing = false;
  };

  Task CreateMenu();
  Task WaitOn(const char* what, Until condition);
  void RequestScreen(size_t index);
  void InitializeScreen(const ScreenOptions& options);
  void OpenNavigation();
  void TellThatMenuIsMissing();

  std::vector<ScreenOptions> _screens;
  bool _isReady = false;

  BOOST_DESCRIBE_CLASS(MainMenu, (Component), (), (), ())
};
