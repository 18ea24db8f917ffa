#pragma once

#include "engine/scene/World.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiRoot.h"
#include "tests/engine/ui/Finger.h"

/// Something to touch.
class Plate : public Graphic {
  void BuildMesh(Mesh&) override {}
};

/// A world with a screen of 1080 x 2160 and one root that fills it, a unit for a pixel.
struct Stage {
  World world;
  Object& root = Object::Create("Root");
  Finger finger{world};

  Stage() { root.Add<UiRoot>(); }

  void Frame(Seconds delta = Finger::frame) { world.Step(delta); }
  void Run(Seconds time) {
    for (Seconds passed = 0; passed < time; passed += Finger::frame) Frame();
  }

  /// An object with its middle at a place from the parent's middle.
  static Object& Box(std::string name, Object& parent, Vec2 size, Vec2 at = {}) {
    Object& object = Object::Create(std::move(name), &parent);
    object.GetRect().SetSizeDelta(size);
    object.GetRect().SetAnchoredPosition(at);
    return object;
  }
  static Object& Plated(std::string name, Object& parent, Vec2 size, Vec2 at = {}) {
    Object& object = Box(std::move(name), parent, size, at);
    object.Add<Plate>();
    return object;
  }
};
