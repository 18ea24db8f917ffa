#pragma once

#include "core/AssetLoader.h"
#include "core/SceneLoader.h"
#include "engine/assets/Assets.h"
#include "engine/device/Texts.h"
#include "engine/draw/text/Font.h"
#include "engine/draw/text/Look.h"
#include "engine/scene/Template.h"
#include "engine/ui/Text.h"
#include "net/PresenceManager.h"
#include "tests/engine/ui/Finger.h"
#include "tests/net/OnlineTest.h"

/// A player in the game's real scenes, with a finger on the screen and a server of their own.
class PlayingTest : public OnlineTest {
 protected:
  /// What the data services know of the player.
  struct Me : Component, ILocalPlayer, IDeckValidation {
    const PlayerInfoAndStats& LocalPlayerInfo() const override { return info; }
    bool PreMatchDeckValidation() override { return hasDeck; }
    PlayerInfoAndStats info{.NameAndHash = {.Name = "Momo"}, .PlayerId = 1};
    bool hasDeck = true;
  };

  PlayingTest() {
    around.Destroy();
    Frame();
    LoadLook("build/content/Look.jsonc");
    LoadFonts("build/content/fonts");
    AssetLoader::BuiltInContent = "build/content";
    SignIn();
    Start();
    EXPECT_TRUE(ArriveIn("MainMenuMapScene")); for (auto& l : log) puts(l.c_str());
  }
  ~PlayingTest() override {
    Texts::Close();
    Assets::Close();
  }

  /// The game as it is after its start, or after another one.
  void Start() {
    game->Destroy();
    Frame();
    game = Object::Create("game");
    me = &game->Add<Me>();
    asking = &Object::Create("asking", &*game).Add<Component>();
    const auto* assets = asking->GetService<AssetLoader>();
    EXPECT_TRUE(PlayUntil(
        [&] { return assets->InitializationStatus() == AssetLoader::InitializeStatus::Ready; }));
    Await(Texts::Open());
    const auto container = Assets::Load<TemplateFile>("GameContainer");
    EXPECT_TRUE(PlayUntil([&] { return container.Done(); }));
    Instantiate(Template<>("GameContainer"), *game);
    Presence();
    Online();
  }

  PresenceManager& Presence() { return *asking->GetService<PresenceManager>(); }
  NetworkedConnection& Online() { return *asking->GetService<NetworkedConnection>(); }
  server::Player& Server() { return *server->LatestPlayer(); }

  bool ArriveIn(const std::string& scene) {
    return PlayUntil([&] {
      return asking->GetService<SceneLoader>()->CurrentScene() == scene &&
             !Presence().IsTransitioning() && Online().IsConnected();
    });
  }
  /// The active object of this name, or null.
  Object* Seen(std::string_view name) {
    Object* found = nullptr;
    game->Walk(Search::Active, [&](const Object& object) {
      if (object.Name() == name) found = const_cast<Object*>(&object);
      return found != nullptr;
    });
    return found;
  }
  std::string TextOf(std::string_view name) {
    Object* object = Seen(name);
    auto* text = object ? object->Find<Text>() : nullptr;
    return text ? text->GetText() : "";
  }

  Ref<Object> game{container};
  Me* me = nullptr;
  Component* asking = nullptr;
  Finger finger{world};
};
