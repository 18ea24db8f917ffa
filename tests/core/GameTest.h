#pragma once

#include <string>
#include <vector>

#include "core/GameEventDispatcher.h"
#include "core/settings/Settings.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "tests/engine/Waiting.h"

/// A game with its services on a fresh device, and all that it logs.
class GameTest : public testing::Test {
 protected:
  GameTest() {
    MainThread::Claim();
    SetLogSink([this](LogLevel, std::string_view line) { log.emplace_back(line); });
  }
  ~GameTest() override {
    // Tokens begin like the one, e-mail addresses have the other.
    for (const char* secret : {"eyJ", "@"})
      EXPECT_EQ(Logged(secret), 0) << "a secret is in the log";
    SetLogSink({});
    Settings::Current() = _settings;
  }

  void Frame(Seconds delta = 1 / 60.0) { world.Step(delta); }
  /// Steps the game until something has happened. False: it doesn't.
  bool PlayUntil(const std::function<bool()>& happened, Seconds delta = 1 / 60.0) {
    return WaitUntil([&] {
      if (!happened()) Frame(delta);
      return happened();
    });
  }
  template <class T>
  T& Service() {
    return *view.GetService<T>();
  }
  /// How many lines have this in them.
  int Logged(std::string_view text) const {
    return int(std::count_if(log.begin(), log.end(), [&](const std::string& line) {
      return line.find(text) != std::string::npos;
    }));
  }

  TestFolder folder;
  std::vector<std::string> log;
  Device device{{.folder = folder.path}};
  World world;
  Object& container = Object::Create("game");
  Component& view = Object::Create("view", &container).Add<Component>();

 private:
  Settings _settings = Settings::Current();
};
