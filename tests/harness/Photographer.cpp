/*
 * Draws the world of the phone in hand without a visible window and saves it as PNG files, singly
 * or as a sheet of small frames. Picture works at once, while Film only registers a watcher that
 * shoots as later frames pass, so FinishFilms has to run before the sheets can be relied on.
 * Window and renderer are made at the first drawing and then shared.
 */
#include "tests/harness/Photographer.h"

#include <cstdlib>

#include "engine/Background.h"
#include "engine/device/Files.h"
#include "engine/device/Window.h"
#include "engine/draw/Png.h"
#include "engine/draw/Renderer.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Painter.h"
#include "tests/harness/Game.h"
#include "tests/harness/Meter.h"

namespace harness {
namespace {
constexpr int kColumns = 6, kGap = 4;

/// Puts a frame, half as large, into its place on a film's sheet of `count`.
void Mount(const Pixels& frame, int place, int count, Pixels& sheet) {
  const int width = frame.width / 2, height = frame.height / 2;
  if (sheet.bytes.empty()) {
    // The rows are rounded up, and the last gap is dropped. Eight frames of 540 by 960, already
    // halved, need six columns and two rows: 3260 by 1924.
    sheet = Pixels(std::min(count, kColumns) * (width + kGap) - kGap,
                   (count + kColumns - 1) / kColumns * (height + kGap) - kGap);
    // White gaps, and full opacity everywhere: the loop below writes only three of the four bytes.
    std::ranges::fill(sheet.bytes, 255);
  }
  const int left = place % kColumns * (width + kGap), top = place / kColumns * (height + kGap);
  for (int y = 0; y < height; ++y) {
    const uint8_t *upper = frame.At(0, 2 * y), *lower = frame.At(0, 2 * y + 1);
    uint8_t* to = sheet.At(left, top + y);
    for (int x = 0; x < width; ++x, upper += 8, lower += 8, to += 4) {
      for (int i = 0; i < 3; ++i) {
        // The mean of two by two pixels; the next pixel is four bytes on. The sum is an int, so
        // 1020 fits.
        to[i] = uint8_t((upper[i] + upper[i + 4] + lower[i] + lower[i + 4]) / 4);
      }
    }
  }
}
}  // namespace

Photographer::Photographer(Game& game) : _game(game) {}
Photographer::~Photographer() = default;

void Photographer::Picture(const std::string& name) {
  // Icons in texts and rare letters are asked for only when they are first drawn.
  for (int frame = 0; frame < 2; ++frame) {
    for (const auto& item : DrawOrder::Now(_game.InHand().GetWorld()).Items()) {
      item.graphic->GetMesh();
    }
    Background::Finish();
    _game.Frame();
  }
  if (_meter) _meter->Tell(name);
  if (!_game.options.pictures.empty()) Keep(Shoot(), name);
}

void Photographer::Film(const std::string& name, int every, int count) {
  ++_filmsUnderWay;
  // The counters and the sheet live in the watcher, which stays as long as it returns true. With
  // `every` 3 and `count` 4 it shoots at its calls 0, 3, 6 and 9.
  _game.Watch([=, this, frame = 0, taken = 0, sheet = Pixels()]() mutable {
    if (frame++ % every != 0) return true;
    const bool isWanted = !_game.options.pictures.empty();
    if (isWanted) {
      // A failed shot leaves its place white but still counts.
      if (const Pixels shot = Shoot(); shot.width > 0) Mount(shot, taken, count, sheet);
    }
    if (++taken < count) return true;
    if (isWanted) Keep(sheet, name);
    --_filmsUnderWay;
    return false;
  });
}

void Photographer::FinishFilms() {
  while (_filmsUnderWay > 0) _game.Frame();
}

void Photographer::StartMeter() {
  _meter = std::make_unique<Meter>(_game);
}

bool Photographer::Draw(bool isKept) {
  if (!_window) {
    // Has to be set before SDL starts its video for the window.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    const Vec2 size = _game.options.size;
    _window = Window::Open({.width = int(size.x), .height = int(size.y), .offscreen = true});
    if (!_window) return false;
    _renderer = Renderer::Create();
  }
  World& world = _game.InHand().GetWorld();
  Painter& painter = Painter::Of(world);
  _renderer->SetPatient(isKept);
  painter.Attach(_renderer.get());
  painter.Step(world);
  // The painter belongs to the world and the renderer doesn't, so the pointer is taken back after
  // each drawing.
  painter.Attach(nullptr);
  return true;
}

Pixels Photographer::Shoot() {
  return Draw(true) ? _renderer->ReadPixels() : Pixels();
}

bool Photographer::Save(const Pixels& pixels, const std::filesystem::path& file) {
  // Empty if there was no window, or if a film got no shot at all; Keep then fails.
  if (pixels.bytes.empty()) return false;
  const std::vector<uint8_t> png = EncodePng(pixels);
  std::string error;
  return ReplaceFile(file, {reinterpret_cast<const char*>(png.data()), png.size()}, error);
}

void Photographer::Keep(const Pixels& pixels, const std::string& name) {
  const auto file = _game.options.pictures / fmt::format("{}-{}.png", _game.options.name, name);
  if (!Save(pixels, file)) _game.Fail(file.string() + " can't be saved");
  if (!_meter) fmt::print("{}\n", file.string());
}

}  // namespace harness
