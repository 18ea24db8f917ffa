#include "engine/device/Window.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <SDL.h>
#include <dlfcn.h>

#include <chrono>
#include <csignal>
#include <thread>

#include "engine/Log.h"

namespace {
using Clock = std::chrono::steady_clock;

KeyPress ToKeyPress(const SDL_KeyboardEvent& event) {
  using enum KeyPress::Key;
  SDL_Keysym key = event.keysym;
  KeyPress press;
  press.shift = key.mod & KMOD_SHIFT;
  press.command = key.mod & (KMOD_CTRL | KMOD_GUI);
  press.repeated = event.repeat != 0;
  // Greek, Russian and other keyboards have the shortcuts where the Latin letters are printed.
  constexpr SDL_Keycode kLastLatin = 0x24F;
  if (press.command && key.sym > kLastLatin && key.scancode >= SDL_SCANCODE_A &&
      key.scancode <= SDL_SCANCODE_Z) {
    key.sym = 'a' + (key.scancode - SDL_SCANCODE_A);
  }
  if (key.sym >= SDLK_F1 && key.sym <= SDLK_F12) {
    press.key = Function;
    press.character = char(key.sym - SDLK_F1 + 1);
    return press;
  }
  if ((key.sym >= 'a' && key.sym <= 'z') || (key.sym >= '0' && key.sym <= '9') || key.sym == ' ') {
    press.key = Letter;
    press.character = char(std::toupper(key.sym));
    return press;
  }
  static const std::map<SDL_Keycode, KeyPress::Key> keys = {
      {SDLK_RETURN, Enter},   {SDLK_KP_ENTER, Enter}, {SDLK_ESCAPE, Escape},
      {SDLK_AC_BACK, Escape}, {SDLK_TAB, Tab},        {SDLK_BACKSPACE, Backspace},
      {SDLK_DELETE, Delete},  {SDLK_LEFT, Left},      {SDLK_RIGHT, Right},
      {SDLK_UP, Up},          {SDLK_DOWN, Down},      {SDLK_HOME, Home},
      {SDLK_END, End},
  };
  const auto found = keys.find(key.sym);
  if (found != keys.end()) press.key = found->second;
  return press;
}

/// Where the window stands on the display with all that belongs to it, and how large.
SDL_Rect PlaceFor(const Window::Options& options) {
  // Title bars differ, and can't be measured before there is one.
  constexpr int kTitleBar = 40;
  SDL_Rect place{SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width, options.height};
  SDL_Rect room;
  if (options.offscreen || options.lowestShape <= 0 || SDL_GetDisplayUsableBounds(0, &room) != 0 ||
      place.h <= room.h - kTitleBar)
    return place;
  place.h = std::max(room.h - kTitleBar, 1);
  place.w = std::clamp(int(float(place.h) / options.lowestShape), 1, place.w);
  place.x = room.x + (room.w - place.w) / 2;
  place.y = room.y;
  return place;
}

class SdlWindow : public Window {
 public:
  SdlWindow(SDL_Window* window, SDL_GLContext context, Vec4 insets)
      : _window(window), _context(context), _insets(insets) {}

  ~SdlWindow() override {
    SDL_GL_DeleteContext(_context);
    SDL_DestroyWindow(_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }

  Vec2 DrawableSize() const override {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(_window, &width, &height);
    return {float(width), float(height)};
  }

  float PixelDensity() const override {
    int width = 0, height = 0;
    SDL_GetWindowSize(_window, &width, &height);
    return width > 0 ? DrawableSize().x / float(width) : 1;
  }

  Box SafeArea() const override {
    const Vec2 size = DrawableSize();
    return {_insets.x, _insets.y, std::max(0.f, size.x - _insets.x - _insets.z),
            std::max(0.f, size.y - _insets.y - _insets.w)};
  }

  std::vector<InputEvent> TakeEvents() override {
    // To the very end: what is left over would hold newer events back.
    SDL_Event event;
    while (SDL_PollEvent(&event)) Translate(event);
    return std::exchange(_events, {});
  }

  void Push(InputEvent event) override { _events.push_back(std::move(event)); }

  void Present() override {
    SDL_GL_SwapWindow(_window);
    if (_framesPerSecond <= 0) return;
    const auto period = Clock::duration(std::chrono::seconds(1)) / _framesPerSecond;
    const auto due = _lastFrame + period, now = Clock::now();
    // A display that keeps the time itself is nearly in step: waiting on top would skip its beat.
    const auto near = _verticalSync ? period * 2 / 5 : Clock::duration::zero();
    if (due - now > near) {
      std::this_thread::sleep_until(due);
      _lastFrame = due;
    } else {
      _lastFrame = _verticalSync || now - due > period ? now : due;
    }
  }

  void Rest() override { SDL_WaitEventTimeout(nullptr, 50); }

  void SetFrameRate(int framesPerSecond) override { _framesPerSecond = framesPerSecond; }

  void SetVerticalSync(bool on) override {
    // Not every driver can, and some only say so: `Present` keeps the time in any case.
    SDL_GL_SetSwapInterval(on ? 1 : 0);
    _verticalSync = on;
  }

  void StartTextInput(Box field) override {
    const float density = PixelDensity();
    const SDL_Rect area{int(field.x / density), int((DrawableSize().y - field.Top()) / density),
                        int(field.width / density), int(field.height / density)};
    SDL_SetTextInputRect(&area);
    SDL_StartTextInput();
  }

  void StopTextInput() override { SDL_StopTextInput(); }

 private:
  /// From the desktop's units and the upper left.
  Vec2 ToPixels(int x, int y) const {
    const float density = PixelDensity();
    return {float(x) * density, DrawableSize().y - float(y) * density};
  }

  void Finger(int64_t finger, Touch::Phase phase, Vec2 position, uint32_t time) {
    const auto held = std::find_if(_held.begin(), _held.end(),
                                   [&](const Touch& touch) { return touch.finger == finger; });
    const Touch touch{finger, phase, position, (SDL_GetTicks() - time) / 1000.0};
    if (phase == Touch::Phase::Began) {
      if (held != _held.end()) return;
      _held.push_back(touch);
    } else if (phase != Touch::Phase::Hovering) {
      // Its beginning was cancelled, or fell outside.
      if (held == _held.end()) return;
      *held = touch;
      if (phase != Touch::Phase::Moved) _held.erase(held);
    }
    _events.push_back(touch);
  }

  /// Whoever leaves the game with a finger down has not tapped.
  void CancelFingers() {
    for (const Touch& touch : std::exchange(_held, {}))
      _events.push_back(Touch{touch.finger, Touch::Phase::Cancelled, touch.position});
  }

  void Translate(const SDL_Event& event) {
    const uint32_t time = event.common.timestamp;
    switch (event.type) {
      case SDL_FINGERDOWN:
      case SDL_FINGERMOTION:
      case SDL_FINGERUP: {
        const Vec2 size = DrawableSize();
        const Touch::Phase phase = event.type == SDL_FINGERDOWN ? Touch::Phase::Began
                                   : event.type == SDL_FINGERUP ? Touch::Phase::Ended
                                                                : Touch::Phase::Moved;
        // The mouse has 0.
        return Finger(event.tfinger.fingerId + 1, phase,
                      {event.tfinger.x * size.x, (1 - event.tfinger.y) * size.y}, time);
      }
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        if (event.button.button != SDL_BUTTON_LEFT) return;
        return Finger(Touch::Mouse,
                      event.type == SDL_MOUSEBUTTONDOWN ? Touch::Phase::Began : Touch::Phase::Ended,
                      ToPixels(event.button.x, event.button.y), time);
      case SDL_MOUSEMOTION: {
        const bool pressed = event.motion.state & SDL_BUTTON_LMASK;
        return Finger(Touch::Mouse, pressed ? Touch::Phase::Moved : Touch::Phase::Hovering,
                      ToPixels(event.motion.x, event.motion.y), time);
      }
      case SDL_MOUSEWHEEL:
        return Push(Wheel{ToPixels(event.wheel.mouseX, event.wheel.mouseY),
                          {event.wheel.preciseX, event.wheel.preciseY}});
      case SDL_KEYDOWN:
        return Push(ToKeyPress(event.key));
      case SDL_TEXTINPUT: {
        // Of a shortcut, SDL leaves out only the Latin letter.
        const auto* key = _events.empty() ? nullptr : std::get_if<KeyPress>(&_events.back());
        if (!key || !key->command) Push(TypedText{event.text.text});
        return;
      }
      case SDL_APP_WILLENTERBACKGROUND:
        return SetPaused(true);
      case SDL_APP_DIDENTERFOREGROUND:
        return SetPaused(false);
      case SDL_APP_LOWMEMORY:
        return Push(AppEvent::LowMemory);
      case SDL_QUIT:
        return Push(AppEvent::Quit);
      case SDL_WINDOWEVENT:
        return Translate(event.window);
    }
  }

  void Translate(const SDL_WindowEvent& event) {
    switch (event.event) {
      case SDL_WINDOWEVENT_SIZE_CHANGED:
        return Push(AppEvent::Resized);
      case SDL_WINDOWEVENT_FOCUS_GAINED:
        return Push(AppEvent::FocusGained);
      case SDL_WINDOWEVENT_FOCUS_LOST:
        CancelFingers();
        return Push(AppEvent::FocusLost);
      case SDL_WINDOWEVENT_MINIMIZED:
        return SetPaused(true);
      case SDL_WINDOWEVENT_RESTORED:
        return SetPaused(false);
    }
  }

  /// Phones say it twice, as an app and as a window.
  void SetPaused(bool paused) {
    if (std::exchange(_paused, paused) == paused) return;
    if (paused) CancelFingers();
    Push(paused ? AppEvent::Paused : AppEvent::Resumed);
  }

  SDL_Window* _window;
  SDL_GLContext _context;
  Vec4 _insets;
  std::vector<InputEvent> _events;
  std::vector<Touch> _held;
  bool _paused = false;
  bool _verticalSync = false;
  int _framesPerSecond = 60;
  Clock::time_point _lastFrame = Clock::now();
};
}  // namespace

void Window::Tell(const std::string& text) {
  LogError("{}", text);
  const char* driver = SDL_GetHint(SDL_HINT_VIDEODRIVER);
  if (driver && driver == std::string_view("offscreen")) return;  // nobody sees it
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Tavo Divuda", text.c_str(), nullptr);
}

std::future<void> Window::LoadDriver() {
  return std::async(std::launch::async, [] {
    // A display that shows nothing needs the same driver, which then stays. SDL brings its own
    // library in the same way; if there is none, `Open` says so.
    void* library = dlopen("libEGL.so.1", RTLD_NOW);
    const auto find = [&]<class Function>(Function*& function, const char* name) {
      function = library ? reinterpret_cast<Function*>(dlsym(library, name)) : nullptr;
      return function != nullptr;
    };
    decltype(&eglGetPlatformDisplay) getDisplay;
    decltype(&eglInitialize) initialize;
    decltype(&eglTerminate) terminate;
    if (!find(getDisplay, "eglGetPlatformDisplay") || !find(initialize, "eglInitialize") ||
        !find(terminate, "eglTerminate")) {
      return;
    }
    const EGLDisplay display = getDisplay(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
    if (display && initialize(display, nullptr, nullptr)) terminate(display);
  });
}

std::unique_ptr<Window> Window::Open(const Options& options) {
  if (options.offscreen)
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
  // A finger is a finger, the mouse is the mouse: neither plays the other as well.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  // The click that brings the window to the front counts, too.
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
  SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
  SDL_SetHint(SDL_HINT_ORIENTATIONS, "Portrait PortraitUpsideDown");
  std::string fault;
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
    fault = SDL_GetError();
  } else if (const char* asked = SDL_GetHint(SDL_HINT_VIDEODRIVER);
             (!asked || !*asked) && SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) {
    // SDL's own last resort, with which the game would run on unseen.
    fault = "the display can't be reached";
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }
  if (!fault.empty()) {
    LogError("no window can be opened: {}. To run without one: SDL_VIDEODRIVER=offscreen ./play",
             fault);
    return nullptr;
  }
  // Closing the terminal ends the game as Ctrl+C does, so that it keeps what it has to remember.
  // With `nohup` this is ignored.
  if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN)
    std::signal(SIGHUP, SIG_IGN);
  // The log may be piped to a program that has ended before.
  std::signal(SIGPIPE, SIG_IGN);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  const SDL_Rect place = PlaceFor(options);
  SDL_Window* window =
      SDL_CreateWindow(options.title.c_str(), place.x, place.y, place.w, place.h,
                       SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  const SDL_GLContext context = window ? SDL_GL_CreateContext(window) : nullptr;
  if (!context) {
    LogError("the graphics driver offers no OpenGL ES 3: {}", SDL_GetError());
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return nullptr;
  }
  // It is on from the start on desktops.
  SDL_StopTextInput();
  auto result = std::make_unique<SdlWindow>(window, context, options.insets);
  result->SetVerticalSync(true);
  return result;
}
