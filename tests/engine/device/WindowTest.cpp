/*
 * Puts raw SDL events into the queue and checks what an offscreen window makes of them: touches,
 * key presses and changes in the application's life. It also covers the pace of frames, the end by
 * a hang-up signal and the refusal to open without a display. The fixture opens a window of 200 x
 * 100 and empties its events before the test begins, so what a test takes out comes from what it
 * put in.
 */
#include <SDL.h>
#include <fcntl.h>
#include <unistd.h>

#include <chrono>
#include <csignal>

#include "engine/LogOutput.h"
#include "engine/device/Window.h"

namespace {
struct WindowTest : testing::Test {
  void SetUp() override {
    std::signal(SIGHUP, SIG_DFL);  // whoever runs the tests may have it ignored
    window = Window::Open({.title = "test",
                           .width = 200,
                           .height = 100,
                           .offscreen = true,
                           .insets = {0, 10, 0, 30}});
    ASSERT_TRUE(window);
    window->TakeEvents();
  }

  // Works for buttons and motion. SDL keeps the two in different members of the event, and motion
  // needs the left button marked as held to count as a drag.
  static void Mouse(uint32_t type, int x, int y) {
    SDL_Event event{};
    event.type = type;
    if (type == SDL_MOUSEMOTION) {
      event.motion.x = x, event.motion.y = y;
      event.motion.state = SDL_BUTTON_LMASK;
    } else {
      event.button.button = SDL_BUTTON_LEFT;
      event.button.x = x, event.button.y = y;
    }
    SDL_PushEvent(&event);
  }
  // SDL gives fingers as fractions of the window, from 0 to 1, and mice in whole units; both count
  // from the upper left.
  static void Finger(uint32_t type, int64_t finger, float x, float y) {
    SDL_Event event{};
    event.type = type;
    event.tfinger.fingerId = finger;
    event.tfinger.x = x, event.tfinger.y = y;
    SDL_PushEvent(&event);
  }
  // Takes everything that is waiting and drops what isn't a touch.
  std::vector<Touch> Touches() {
    std::vector<Touch> touches;
    for (const InputEvent& event : window->TakeEvents())
      if (const auto* touch = std::get_if<Touch>(&event)) touches.push_back(*touch);
    return touches;
  }

  std::unique_ptr<Window> window;
};
}  // namespace

TEST_F(WindowTest, MouseAndFingersAreTouchesFromTheLowerLeft) {
  Mouse(SDL_MOUSEBUTTONDOWN, 20, 10);
  Finger(SDL_FINGERDOWN, 0, 0.5f, 0.25f);
  Mouse(SDL_MOUSEMOTION, 30, 10);
  Mouse(SDL_MOUSEBUTTONUP, 30, 10);
  const std::vector<Touch> touches = Touches();
  ASSERT_EQ(touches.size(), 4u);
  // The y axis is turned over: 100 - 10 = 90. For the finger, half of 200 is 100 and a quarter
  // down from the top leaves 75.
  EXPECT_EQ(touches[0].position, (Vec2{20, 90}));
  EXPECT_EQ(touches[1].position, (Vec2{100, 75}));
  // The finger has SDL's number 0 and must still not be mistaken for the mouse, which is down at
  // the same time.
  EXPECT_NE(touches[1].finger, touches[0].finger);
  EXPECT_EQ(touches[2].phase, Touch::Phase::Moved);
  EXPECT_EQ(touches[3].phase, Touch::Phase::Ended);
  // Insets of 10 below and 30 above leave 100 - 10 - 30 = 60 of the height, starting at 10.
  EXPECT_EQ(window->SafeArea(), (Box{0, 10, 200, 60}));
}

TEST_F(WindowTest, LeavingTheGameCancelsFingersThatAreDown) {
  Finger(SDL_FINGERDOWN, 3, 0.5f, 0.5f);
  SDL_Event leave{};
  leave.type = SDL_APP_WILLENTERBACKGROUND;
  SDL_PushEvent(&leave);
  Finger(SDL_FINGERUP, 3, 0.5f, 0.5f);
  const std::vector<InputEvent> events = window->TakeEvents();
  // Down, cancelled, paused. Lifting the finger afterwards adds nothing, as its touch is already
  // over, and the game hears of the cancelling before the pause.
  ASSERT_EQ(events.size(), 3u);
  EXPECT_EQ(std::get<Touch>(events[1]).phase, Touch::Phase::Cancelled);
  EXPECT_EQ(std::get<AppEvent>(events[2]), AppEvent::Paused);
}

TEST_F(WindowTest, ShortcutsAreTheSameOnEveryKeyboardAndTypeNothing) {
  const struct {
    const char* layout;
    SDL_Scancode place;
    SDL_Keycode sign;
    uint16_t held;
    char letter;
    size_t events;
  } cases[] = {{"Russian", SDL_SCANCODE_V, 0x43C, KMOD_LCTRL, 'V', 1},
               {"Russian", SDL_SCANCODE_V, 0x43C, KMOD_NONE, 0, 2},
               {"French", SDL_SCANCODE_Q, 'a', KMOD_LCTRL, 'A', 1},
               {"Turkish F", SDL_SCANCODE_X, 0xF6, KMOD_LCTRL, 0, 1}};
  // With Ctrl held, a key that gives a Latin letter counts as that letter, so the French key in
  // the place of Q is A. The Russian key gives none and counts by its place, V. The Turkish one
  // gets no letter.
  for (const auto& [layout, place, sign, held, letter, count] : cases) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym = {.scancode = place, .sym = sign, .mod = held, .unused = 0};
    SDL_PushEvent(&event);
    // SDL sends text after a key press. It must come through only when Ctrl isn't held, which is
    // why that row expects two events.
    event = {.type = SDL_TEXTINPUT};
    SDL_PushEvent(&event);
    const std::vector<InputEvent> events = window->TakeEvents();
    ASSERT_EQ(events.size(), count) << layout;
    EXPECT_EQ(std::get<KeyPress>(events[0]).character, letter) << layout;
  }
}

TEST_F(WindowTest, KeepsTheFrameRateItself) {
  using Clock = std::chrono::steady_clock;
  window->SetFrameRate(100);
  // One frame before the clock starts, so that the ten that follow each have a predecessor to keep
  // their distance from. At 100 a second they take about 100 ms; 85 leaves room for rounding.
  window->Present();
  const auto start = Clock::now();
  for (int i = 0; i < 10; ++i) window->Present();
  EXPECT_GE(Clock::now() - start, std::chrono::milliseconds(85));
}

TEST_F(WindowTest, WithItsTerminalClosedItEndsInOrder) {
  // Writing to /dev/full fails, as it would on a terminal that is gone.
  const int terminal = dup(STDERR_FILENO), closed = open("/dev/full", O_WRONLY);
  dup2(closed, STDERR_FILENO);
  std::raise(SIGHUP);
  const std::vector<InputEvent> events = window->TakeEvents();
  EXPECT_NO_THROW(PrintLogLine(LogLevel::Info, "nobody reads this"));
  // Error output is put back before the remaining checks, or their messages would be lost.
  dup2(terminal, STDERR_FILENO);
  close(terminal);
  close(closed);
  ASSERT_FALSE(events.empty());
  EXPECT_EQ(std::get<AppEvent>(events.back()), AppEvent::Quit);
}

TEST_F(WindowTest, WithoutADisplayItDoesntRunOnUnseen) {
  window.reset();
  // The driver must be chosen afresh, with no hint or variable asking for one that draws unseen,
  // and both display names lead nowhere. Open then has to return null.
  SDL_ResetHint(SDL_HINT_VIDEODRIVER);
  unsetenv("SDL_VIDEODRIVER");
  setenv("DISPLAY", "nowhere:1", 1);
  setenv("WAYLAND_DISPLAY", "nowhere", 1);
  EXPECT_FALSE(Window::Open({.title = "test", .width = 200, .height = 100}));
}
