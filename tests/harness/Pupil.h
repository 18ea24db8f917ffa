#pragma once

#include "tests/harness/Game.h"

namespace harness {

/// A new player who knows nothing of the tutorial's script, and does what the screen shows: he
/// drags the card that can be dragged into the framed room, taps where the hand taps, gives a name
/// when he is asked, and otherwise taps to read on.
class Pupil {
 public:
  Pupil(Game& game, Phone& phone) : _game(game), _phone(phone) {}

  /// One thing, and a moment for what comes of it.
  void Follow();
  /// Fails when he is stuck.
  void FollowUntil(std::string_view what, const std::function<bool()>& happened);
  void Finish();
  /// The server says so, and the menu is free.
  bool IsTaught();

 private:
  Vec2 PixelOf(const Component& thing);
  void Tap(Vec2 pixel);

  Game& _game;
  Phone& _phone;
};

/// Before the start, for stories of a newcomer that aren't about the tutorial. He gets no hints.
void SkipTutorial(Phone& phone);

}  // namespace harness
