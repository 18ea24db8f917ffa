#pragma once

#include "core/assets/AssetLoader.h"
#include "core/scenes/SceneLoader.h"
#include "engine/assets/Assets.h"
#include "engine/device/Texts.h"
#include "engine/draw/text/Font.h"
#include "engine/draw/text/Look.h"
#include "net/presence/InvitingPlayer.h"
#include "net/presence/PresenceManager.h"
#include "tests/engine/ui/Finger.h"
#include "tests/engine/ui/Seen.h"
#include "tests/net/OnlineTest.h"
#include "ui/popups/NewsFeedService.h"

/// What the data services know of the player.
struct LocalPlayer : Component, ILocalPlayer, IDeckValidation {
  const PlayerInfoAndStats& LocalPlayerInfo() const override { return info; }
  bool PreMatchDeckValidation() override { return hasDeck; }
  PlayerInfoAndStats info{.NameAndHash = {.Name = "Momo"}, .PlayerId = 1};
  bool hasDeck = true;
};

/// A player in the game's real scenes, with a finger on the screen and a server of their own.
class PlayingTest : public OnlineTest {
 protected:
  PlayingTest() {
    LoadLook("build/content/Look.jsonc");
    LoadFonts("build/content/fonts");
    AssetLoader::BuiltInContent = "build/content";
    SignIn();
    StartGame();
    EXPECT_TRUE(ArriveIn("MainMenuMapScene"));
    Await(Texts::Open());
  }
  ~PlayingTest() override {
    Texts::Close();
    Assets::Close();
  }

  /// In place of the one that runs.
  void StartGame() {
    game->Destroy();
    Frame();
    game = Object::Create("game");
    me = &game->Add<LocalPlayer>();
    me->GetService<NewsFeedService>();
    Presence();
    Online();
  }

  PresenceManager& Presence() { return *me->GetService<PresenceManager>(); }
  NetworkedConnection& Online() { return *me->GetService<NetworkedConnection>(); }
  server::Player& Server() { return *server->LatestPlayer(); }

  bool ArriveIn(const std::string& scene) {
    return PlayUntil([&] {
      return me->GetService<SceneLoader>()->CurrentScene() == scene &&
             !Presence().IsTransitioning();
    });
  }
  /// The active object of this name, or null.
  Object* Seen(std::string_view name) { return FindSeen(*game, name); }
  std::string TextOf(std::string_view name) { return ReadText(Seen(name)); }

  Ref<Object> game{container};
  LocalPlayer* me = nullptr;
  Finger finger{world};
};
