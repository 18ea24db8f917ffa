#pragma once

#include <gtest/gtest.h>

#include <stdexcept>
#include <string_view>

#include "engine/scene/World.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Screen.h"
#include "engine/ui/touch/Pointers.h"

/// A player's finger on the screen of a world that is stepped by hand.
///
///     Finger finger(world);
///     finger.Tap("PlayButton");
///     finger.Drag("Card", "Slot");
///     finger.Fling("DeckList", {0, 600});
///
/// Objects are touched in their middle, and the test fails when something else lies over that.
/// Every movement takes a frame of 1/60 s.
class Finger {
 public:
  explicit Finger(World& world, int64_t id = Touch::Mouse) : _world(world), _id(id) {}

  void Tap(std::string_view name) {
    Press(name);
    Release();
  }
  void Press(std::string_view name) {
    ExpectInReach(name);
    Press(Pixel(name));
  }
  void Press(Vec2 pixel) {
    // Nobody taps what he hasn't seen.
    int frames = 0;
    do _world.Step(frame);
    while (++frames < 45 && IsNew(pixel));
    PressAtOnce(pixel);
  }
  void PressAtOnce(Vec2 pixel) { Do(Touch::Phase::Began, pixel); }
  void MoveTo(Vec2 pixel) { Do(Touch::Phase::Moved, pixel); }
  void MoveBy(Vec2 pixels) { MoveTo(_at + pixels); }
  void Release() { Do(Touch::Phase::Ended, _at); }
  void Cancel() { Do(Touch::Phase::Cancelled, _at); }
  void Hold(Seconds time) {
    for (Seconds passed = 0; passed < time; passed += frame) _world.Step(frame);
  }

  /// Onto another object, and lets go there.
  void Drag(std::string_view name, std::string_view target) {
    Press(name);
    Glide(Pixel(target) - _at);
    Release();
  }
  /// By this many pixels, slowly enough that nothing rolls on.
  void Drag(std::string_view name, Vec2 pixels) {
    Press(name);
    Glide(pixels);
    Hold(0.2);
    Release();
  }
  /// Lets go while still moving.
  void Fling(std::string_view name, Vec2 pixels) {
    Press(name);
    Glide(pixels);
    Release();
  }

  /// The first active object of this name.
  Object& Find(std::string_view name) const {
    Object* object = nullptr;
    for (Object* root : _world.Roots()) {
      root->Walk(Search::Active, [&](const Object& each) {
        if (!object && each.Name() == name) object = const_cast<Object*>(&each);
        return object != nullptr;
      });
    }
    if (!object) throw std::invalid_argument("nothing to touch is named " + std::string(name));
    return *object;
  }
  /// The middle of an object that can be seen.
  Vec2 Pixel(std::string_view name) const {
    const Rect& rect = Find(name).GetRect();
    const Vec2 middle = rect.LocalBox().Center();
    return ViewOf(rect).WorldToScreen(rect.ToWorld(Vec3(middle)));
  }

  static constexpr Seconds frame = 1.0 / 60;

 private:
  void ExpectInReach(std::string_view name) const {
    const Object& object = Find(name);
    const std::vector<Object*> there = Pointers::Of(_world).ObjectsAt(_world, Pixel(name));
    if (there.empty()) {
      ADD_FAILURE() << name << " can't be touched";
      return;
    }
    // The picture of a button stands for its label, and a row for its list.
    Object& front = *there.front();
    const Object* taker = FindHandler<ClickHandler>(&front);
    if (front.IsBelow(object) || object.IsBelow(taker ? *taker : front)) return;
    ADD_FAILURE() << name << " lies below " << front.Name();
  }
  bool IsNew(Vec2 pixel) const {
    const std::vector<Object*> there = Pointers::Of(_world).ObjectsAt(_world, pixel);
    return !there.empty() && !Pointers::Of(_world).IsMeant(*there.front(), pixel);
  }
  void Glide(Vec2 pixels) {
    constexpr int steps = 6;
    for (int i = 0; i < steps; ++i) MoveBy(pixels / steps);
  }
  void Do(Touch::Phase phase, Vec2 pixel) {
    _at = pixel;
    Screen::Of(_world).Push(Touch{_id, phase, pixel});
    _world.Step(frame);
  }

  World& _world;
  int64_t _id;
  Vec2 _at;
};
