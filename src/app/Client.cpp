#include "app/Client.h"

#include <thread>

#include "app/AccountChooser.h"
#include "core/assets/AssetLoader.h"
#include "core/scenes/TrailerPlaying.h"
#include "core/settings/ServerEnvironment.h"
#include "core/settings/Settings.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/Future.h"
#include "engine/Log.h"
#include "engine/device/Files.h"
#include "engine/device/LocalIdentity.h"
#include "engine/device/Texts.h"
#include "engine/device/Uptime.h"
#include "engine/device/Window.h"
#include "engine/draw/Png.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/text/Font.h"
#include "engine/draw/text/Look.h"
#include "engine/scene/Template.h"
#include "engine/sound/MusicStream.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Painter.h"
#include "engine/ui/Screen.h"
#include "engine/ui/UiRoot.h"
#include "ui/loading/LoadingScreen.h"

namespace fs = std::filesystem;

namespace {
// The mocks are as high as today's phones; a screen must also do on shorter ones.
constexpr Vec2 kSmallestScreen{1080, 1920};
// After a pause, or a long load, things go on where they were.
constexpr Seconds kLongestFrame = 0.1;
constexpr int kPicturesPerSecond = 60;
// Each step of a load takes a frame, as does each answer with the player's data
// (`DatabaseLoader::DispatchOneByOne`). So behind a loading screen frames follow each other
// closely, and not all are seen. A load that lasts waits for something else.
constexpr std::chrono::milliseconds kHurriedStep{1}, kUnhurriedStep{4}, kLongestHurry{3000};

/// Behind the trailer a loading screen isn't seen either.
bool IsGameHidden() {
  return LoadingScreen::IsActive() && !TrailerPlaying;
}

Texture::Kept WhatToKeep(const Options& options, Vec2 screen) {
  if (options.windowless && !options.watched) return Texture::Kept::Size;
  const float scale = std::min(screen.x / kSmallestScreen.x, screen.y / kSmallestScreen.y);
  return scale < 0.6f ? Texture::Kept::Half : Texture::Kept::Whole;
}

/// Content that is needed before anything can be fetched stands beside the program.
fs::path ContentFolder(const std::string& place) {
  std::error_code none;
  return fs::is_directory(place, none) ? fs::path(place) : fs::path("build/content");
}

Device::Options DeviceFor(const Options& options) {
  Device::Options device{.folder = options.folder, .otherPlayer = options.player};
  device.application.version = options.version;
  const auto& builds = Settings::Current().BuildIdentifiers;
  const auto kind =
      builds.find(options.development ? BuildKind::Development : BuildKind::Production);
  if (kind != builds.end()) device.application.identifier = kind->second;
  return device;
}
}  // namespace

/// What a process has once, however many clients a test runs in it: styles, fonts, texts, loaded
/// assets and the sound.
struct Client::Shared {
  explicit Shared(const fs::path& folder) { LoadFonts((folder / "fonts").string()); }
  ~Shared() {
    Texts::Close();
    Assets::Close();
    Texture::Keep(Texture::Kept::Whole);
    MusicStream::SetHeard(true);
  }

  static std::shared_ptr<Shared> Get(const fs::path& folder) {
    static std::weak_ptr<Shared> inUse;
    std::shared_ptr<Shared> shared = inUse.lock();
    if (!shared) inUse = shared = std::make_shared<Shared>(folder);
    return shared;
  }

  std::optional<SoundSystem> sound;
};

Client::Client(Options options) : _options(std::move(options)), _device(DeviceFor(_options)) {
  MainThread::Claim();
  if (!_options.windowless || _options.watched) _heap.emplace();
  std::future<void> driver;
  if (!_options.windowless) driver = Window::LoadDriver();
  Texture::Keep(WhatToKeep(_options, _options.size));
  if (_options.seasoned) PrefsExtended::SetBool(StateKeys::kHasSeenTrailer, true);
  // A player who has seen the trailer needn't wait for its pictures.
  const bool isFirstStart = !PrefsExtended::GetBool(StateKeys::kHasSeenTrailer, false);
  _scene = !IsGame() ? _options.scene : isFirstStart ? "Boot/FirstStart" : "Boot/Bootstrapper";
  OpenContent();
  if (_options.windowless) {
    const Vec2 size = _options.size, insets = _options.insets;
    Screen::Of(_world).Resize(_world, size, Box{0, insets.y, size.x, size.y - insets.x - insets.y});
  } else {
    OpenWindow(driver);
  }
  Object::Create("Camera").Add<Camera>();
}

void Client::OpenWindow(const std::future<void>& driver) {
  const Clock::time_point begin = StartTimes::ProgramStart();
  // Each template names others, on this thread. Their pictures are decoded while the window opens.
  while (!(_template && Assets::OnlyPicturesAreLeft()) &&
         Clock::now() - begin < std::chrono::milliseconds(100)) {
    MainThread::Run();
    std::this_thread::sleep_for(std::chrono::microseconds(200));
  }

  driver.wait();
  // A picture has the same size on every machine.
  const bool keepsSize = _options.keepsSize || !_options.picture.empty();
  _window = Window::Open({.title = "Tavo Divuda",
                          .width = int(_options.size.x),
                          .height = int(_options.size.y),
                          .lowestShape = keepsSize ? 0 : kSmallestScreen.y / kSmallestScreen.x,
                          .insets = {0, _options.insets.y, 0, _options.insets.x}});
  if (!_window) return;
  _times.Reach("window");
  _renderer = Renderer::Create();
  _renderer->SetPatient(!_options.picture.empty());
  FollowDevice();

  Screen::Of(_world).Attach(_window.get());
  Painter::Of(_world).Attach(_renderer.get());
}

void Client::OpenContent() {
  const fs::path folder = ContentFolder(_options.content);
  AssetLoader::BuiltInContent = folder.string();
  if (folder.string() != _options.content) {
    CDN::Variables::SessionSuppliedRemoteLoadPath = _options.content;
  }
  // Pictures are read and decoded on other threads while the window opens. The web has time until
  // the game asks for it.
  const Future<void> opened = Assets::Open(AssetLoader::Content());
  _shared = Shared::Get(folder);
  opened.Then([this, inUse = std::weak_ptr(_shared)](const Future<void>&) {
    if (inUse.expired()) return;  // a test's client may end before its content is there
    LoadLook(Assets::PathOf("Look.jsonc").string());
    SortingLayers::Load(Assets::PathOf("SortingLayers.jsonc").string());
    _texts = Texts::Open();
    _template = Assets::Load<TemplateFile>(_scene);
  });
  if (auto* google = dynamic_cast<LocalGoogleSignIn*>(_device.google.get()); google && IsGame()) {
    google->chooseAccount = &AccountChooser::Ask;
  }
  // A game server on this machine can be reached without any network.
  const std::string server =
      ServerEnvironment::GetServerUrlFromLocation(ServerEnvironment::GetDefaultServerLocation());
  if (server.starts_with("ws://") && ServerEnvironment::IsTrustworthy(server)) {
    _device.assumedReachability = Reachability::LocalNetwork;
  }
}

Client::~Client() {
  // After a picture nobody has closed the window.
  if (!_world.IsQuitting()) _world.Quit();
  Painter::Of(_world).Attach(nullptr);
  Screen::Of(_world).Attach(nullptr);
  _template = {};
  _shared = nullptr;
}

int Client::Run() {
  if (!_window) return 1;
  Seconds last = Uptime();
  while (!Screen::Of(_world).WasClosed() && !_isBroken) {
    const Clock::time_point now = Clock::now();
    const Seconds before = std::exchange(last, Uptime());
    const bool isSeen = IsPictureDue(now);
    Painter::Of(_world).SetPaused(!isSeen);
    _times.BeginFrame();
    Frame(last - before);
    _times.EndFrame(_world, isSeen ? _renderer->Stats().driver : 0);
    if (_options.times && _times.Ended()) {
      fmt::print("{}", _times.Report());
      return 0;
    }
    if (isSeen && _isSceneOpen && !_options.picture.empty() &&
        _sceneTime >= _options.pictureAfter) {
      return SavePicture() && !_hasFaults ? 0 : 1;
    }
    if (_asleep) {
      // The window is hidden: as on a phone, the game stands still until it is shown again.
      _window->Rest();
    } else if (isSeen) {
      _window->Present();
      _lastPicture = Clock::now();
    } else {
      std::this_thread::sleep_for(now - _lastUncovered < kLongestHurry ? kHurriedStep
                                                                       : kUnhurriedStep);
    }
  }
  return _isBroken ? 1 : 0;
}

bool Client::IsPictureDue(Clock::time_point now) {
  if (!IsGameHidden()) _lastUncovered = now;
  return !IsGameHidden() ||
         now - _lastPicture >= Clock::duration(std::chrono::seconds(1)) / kPicturesPerSecond;
}

void Client::Frame(Seconds passed) {
  if (!_isSceneOpen && _template && _template.Done() && _texts.Ended()) {
    OpenScene(_template);
    // The boot scene is soon gone. Any other stays, and needs what its template has loaded.
    if (IsGame()) _template = {};
  }
  const Seconds delta = _asleep ? 0 : std::min(passed, kLongestFrame);
  _world.Step(delta, passed - delta);
  Texture::Keep(WhatToKeep(_options, Screen::Of(_world).Size()));
  if (_heap) _heap->Follow(LoadingScreen::IsActive());
  FollowApplication(passed);
  FollowDevice();
  if (!_isSceneOpen) return;
  _shared->sound->Step(delta);

  if (_sceneTime == 0) {
    _times.Reach("first frame");
  }
  _sceneTime += delta;
}

void Client::OpenScene(const AssetHandle<TemplateFile>& loaded) {
  _isSceneOpen = true;
  if (IsGame()) Assets::BeginTrial();
  // Services load their banks as soon as the scene is there.
  if (!_shared->sound) {
    MusicStream::SetHeard(!_options.windowless);
    using enum SoundOptions::Output;
    _shared->sound.emplace(
        SoundOptions{.find = [](const auto& file) { return Assets::PathOf("sounds/" + file); },
                     .output = _options.windowless ? Offline : Speakers});
  }
  if (IsGame() && loaded.Result()) {
    Instantiate(Template<>(_scene), nullptr);
    return;
  }
  if (IsGame()) {
    if (_window)
      Window::Tell("The game's content is missing or damaged. Please install the game again.");
    _isBroken = true;
    return;
  }
  _hasFaults = !loaded.Result() || !loaded.Result()->Faults().empty();
  Object& screen = Object::Create(_scene);
  screen.SetActive(false);
  screen.Add<UiRoot>();
  auto& scaler = screen.Add<UiRootScaler>();
  scaler.SetReferenceSize(kSmallestScreen);
  scaler.SetScreenMatch(UiRootScaler::ScreenMatch::Expand);
  if (loaded.Result()) Instantiate(Template<>(_scene), screen);
  screen.SetActive(true);
}

void Client::FollowDevice() {
  DisplaySettings wanted = _device.display;
  if (IsGameHidden()) wanted.frameRate = kPicturesPerSecond;
  if (!_window || _display == wanted) return;
  _display = wanted;
  _window->SetFrameRate(_display->frameRate);
  _window->SetVerticalSync(_display->verticalSync);
}

void Client::FollowApplication(Seconds passed) {
  for (const InputEvent& event : Screen::Of(_world).Events()) {
    const auto* app = std::get_if<AppEvent>(&event);
    if (!app || (*app != AppEvent::Paused && *app != AppEvent::Resumed)) continue;
    _asleep = *app == AppEvent::Paused;
    if (_shared->sound) _shared->sound->SetPaused(_asleep);
    Painter::Of(_world).Attach(_asleep ? nullptr : _renderer.get());
    // The phone may end the app in the background without warning.
    _device.preferences.Flush();
  }
  // Once a second: no crash costs the player more than that of his settings.
  const FrameTime& time = _world.Time();
  if (std::floor(time.realNow) > std::floor(time.realNow - passed)) {
    _device.preferences.BeginFlush();
    _device.identity->Flush();
  }
}

bool Client::SavePicture() {
  const std::vector<uint8_t> png = EncodePng(_renderer->ReadPixels());
  std::string error = "it can't be encoded";
  const std::string_view bytes(reinterpret_cast<const char*>(png.data()), png.size());
  if (!png.empty() && ReplaceFile(_options.picture, bytes, error)) return true;
  LogError("the picture {} isn't saved: {}", _options.picture, error);
  return false;
}
