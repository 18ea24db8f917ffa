#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/ServiceLocator.h"
#include "engine/device/Input.h"
#include "tests/harness/DistantIdentity.h"

class Client;
class Device;
namespace server {
class Player;
}

namespace harness {
class Game;

/// How much of the game's time something may take before it counts as not coming.
inline constexpr Seconds kPatience = 15;

/// One player's phone with the game on it, his eyes and his finger. Whatever names a `target` waits
/// for it, and takes what `Sight` does: a text, a node's name, "Row[2] > Buy".
class Phone {
 public:
  /// The player has seen the trailer and is signed in as a guest.
  Phone(Game& game, std::string name);
  ~Phone();

  const std::string& Name() const { return _name; }
  /// What the server has of this player, even before his game starts.
  server::Player& OnServer();
  /// None shows by itself any more.
  void ReadAnnouncements();

  IdentityLine identityLine;

  /// Forgets all, as before the very first start.
  void Wipe();
  /// From the next start on.
  void TakeAccountOf(const Phone& other);
  /// As far as the first frame.
  void Start();
  /// Until a scene stands and no loading screen covers it.
  void Arrive(Seconds longest = 2 * kPatience);
  /// The same, for this scene alone: "MainMenuMapScene".
  void ArriveIn(std::string_view scene);
  bool HasArrived();
  void Quit();
  /// The same, but what hasn't reached the disk by now never will.
  void Crash();
  /// Another application comes, for the next start. What the web had for the old one stays behind.
  void UpdateApplication();
  bool IsRunning() const { return _client != nullptr; }

  World& GetWorld();
  Device& GetDevice();
  /// What the main thread has computed for this phone in the last frame.
  Seconds FrameWork() const { return _frameWork; }
  /// Stands in the game's container, to ask for services and to send events from.
  Component& Container();
  template <class T>
  T& Service() {
    return *Container().GetService<T>();
  }

  /// Now, without waiting.
  bool Sees(std::string_view target);
  Object& See(std::string_view target, Seconds longest = kPatience);
  /// Waits until it is gone.
  void DontSee(std::string_view target, Seconds longest = kPatience);
  /// All that is written there, without markup, joined by blanks.
  std::string TextOf(std::string_view target);

  /// Where a finger meets it, once it stands still, uncovered and switched on. "540,1080" is a
  /// place: from the upper left, of a screen that is 1080 wide; a text like that needs quotes.
  /// "540,1080 on Buy" fails where that isn't what a finger touches.
  Vec2 Reach(std::string_view target);
  /// The middle of what is seen of it, covered or not; or a place.
  Vec2 Locate(std::string_view target);
  /// Pixels for a way on a screen that is 1080 wide, to the right and down.
  Vec2 Way(Vec2 units);

  /// Aims anew each time: two taps on one place are no double tap.
  void Tap(std::string_view target) { Hold(target, 0); }
  void Hold(std::string_view target, Seconds length);
  /// As a brisk player does, as soon as it has stood there long enough for his thumb to find it.
  /// Whatever doesn't take that has lost him a tap: it fails.
  void TapAtOnce(std::string_view target);
  /// Lets go at rest.
  void Drag(std::string_view target, std::string_view onto);
  /// Lets go while still moving.
  void Swipe(std::string_view target, Vec2 units);
  /// Into the field that was tapped.
  void Type(std::string text) { Do(TypedText{std::move(text)}); }

  // The finger's single movements, in pixels.
  void Press(Vec2 pixel);
  void MoveTo(Vec2 pixel, Seconds length = 0.2);
  void Release();
  Vec2 FingerPosition() const { return _fingers.at(_finger); }
  /// Another one, from now on; the first is `Touch::Mouse`. The others stay where they are.
  void TakeFinger(int64_t finger) { _fingers[_finger = finger]; }
  /// Anything that a device reports; it takes a frame.
  void Do(InputEvent event);
  /// Its next frame comes only after this long. The server and everybody else go on.
  void Stall(Seconds length);
  /// In another application: his game stands still, the server and everybody else go on.
  void StayAway(Seconds length);

 private:
  friend class Game;
  Client& GetClient();
  void TakeInHand();
  void Frame(Seconds length);
  /// Has the audio service log each sound, and warn of missing ones. False: there is none yet.
  bool LogSounds();
  void MoveFinger(Touch::Phase phase, Vec2 pixel);
  std::optional<Vec2> Place(std::string_view target);

  Game& _game;
  const std::string _name;
  const std::filesystem::path _folder;
  std::string _uid;
  std::unique_ptr<Client> _client;
  bool _logsSounds = false;
  int64_t _finger = Touch::Mouse;
  std::map<int64_t, Vec2> _fingers = {{Touch::Mouse, {}}};
  Seconds _frameWork = 0;
  Seconds _sinceFrame = 0;
  bool _isStalled = false;
};

}  // namespace harness
