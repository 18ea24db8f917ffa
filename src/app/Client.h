#pragma once

#include <memory>

#include "app/Heap.h"
#include "app/Options.h"
#include "app/StartTimes.h"
#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/scene/World.h"

class Renderer;
class TemplateFile;
class Window;

/// The running game: a window, what a world needs to live in it, and its frames, until the player
/// closes it. What is in the world begins with the boot scene, or is the template that a developer
/// wants to see.
class Client {
 public:
  explicit Client(Options options);
  ~Client();
  Client(const Client&) = delete;

  /// Until the end. Gives the program's exit code.
  int Run();

  /// One frame, this many seconds after the last: for tests, which have no time to wait.
  void Frame(Seconds passed);
  /// The scene is on the screen.
  bool IsOpen() const { return _isSceneOpen; }
  Device& GetDevice() { return _device; }
  World& GetWorld() { return _world; }
  Renderer& GetRenderer() { return *_renderer; }

 private:
  using Clock = StartTimes::Clock;
  struct Shared;

  bool IsGame() const { return _options.scene.empty(); }
  void OpenContent();
  void OpenWindow(const std::future<void>& driver);
  void OpenScene(const AssetHandle<TemplateFile>& loaded);
  void FollowDevice();
  void FollowApplication(Seconds passed);
  bool SavePicture();
  /// Whether the next frame is drawn.
  bool IsPictureDue(Clock::time_point now);

  const Options _options;
  StartTimes _times;
  Device _device;
  World _world;
  std::unique_ptr<Window> _window;
  std::unique_ptr<Renderer> _renderer;
  std::shared_ptr<Shared> _shared;
  std::optional<DisplaySettings> _display;  // as the window has it
  Future<void> _texts;
  AssetHandle<TemplateFile> _template;
  std::string _scene;  // the template's key
  bool _isSceneOpen = false;
  bool _isBroken = false;   // there is nothing to play
  bool _hasFaults = false;  // the template that a developer looks at
  Seconds _sceneTime = 0;   // that it has been seen
  /// None in a game that nobody watches.
  std::optional<Heap> _heap;
  Clock::time_point _lastPicture;
  Clock::time_point _lastUncovered = Clock::now();  // by a loading screen
  bool _asleep = false;
};
