#pragma once

#include "core/assets/AssetLoader.h"
#include "engine/assets/Assets.h"
#include "engine/draw/text/Font.h"
#include "engine/draw/text/Look.h"
#include "engine/scene/Template.h"
#include "engine/ui/UiRoot.h"
#include "tests/engine/ui/Finger.h"
#include "tests/engine/ui/Seen.h"
#include "tests/net/OfflineTest.h"

/// A scene on the phone's screen, with the game's real templates, and a finger on it.
class ScreenTest : public OfflineTest {
 protected:
  ScreenTest() {
    LoadLook("build/content/Look.jsonc");
    LoadFonts("build/content/fonts");
    AssetLoader::BuiltInContent = "build/content";
    scene.Add<UiRoot>();
    EXPECT_TRUE(PlayUntil([this] {
      return Service<AssetLoader>().InitializationStatus() == AssetLoader::InitializeStatus::Ready;
    })) << "there is no content: build the target \"content\"";
  }
  ~ScreenTest() override { Assets::Close(); }

  void Run(Seconds time) {
    for (Seconds passed = 0; passed < time; passed += Finger::frame) Frame();
  }
  /// The active object of this name, or null.
  Object* Seen(std::string_view name) { return FindSeen(container, name); }
  std::string TextOf(std::string_view name) { return ReadText(Seen(name)); }

  Object& scene = Object::Create("Scene", &container);
  Finger finger{world};
};
