#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/draw/Texture.h"

class Renderer;
class Window;

namespace harness {
class Game;
class Meter;

/// Takes pictures of the phone in hand. Unless a `Meter` asks, nothing else of a game is ever
/// drawn, and the graphics driver isn't even opened before the first one.
class Photographer {
 public:
  explicit Photographer(Game& game);
  ~Photographer();

  /// Into the game's folder for pictures, if it has one. It takes two frames either way.
  void Picture(const std::string& name);
  /// From now on every so many frames, while the game is played on: all on one sheet, in rows.
  void Film(const std::string& name, int every, int count);
  /// Plays until all films are full.
  void FinishFilms();

  /// From now on, a picture is measured too.
  void StartMeter();
  Meter* GetMeter() { return _meter.get(); }

  /// False when this machine can't. What is kept waits for the full size of its pictures.
  bool Draw(bool isKept = false);
  /// The screen as it is. Empty when this machine can't draw.
  Pixels Shoot();
  static bool Save(const Pixels& pixels, const std::filesystem::path& file);

 private:
  void Keep(const Pixels& pixels, const std::string& name);

  Game& _game;
  std::unique_ptr<Window> _window;
  std::unique_ptr<Renderer> _renderer;
  std::unique_ptr<Meter> _meter;
  int _filmsUnderWay = 0;
};

}  // namespace harness
