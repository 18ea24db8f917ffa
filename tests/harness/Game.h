#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "core/settings/Settings.h"
#include "engine/Log.h"
#include "server/GameServer.h"
#include "tests/harness/Clock.h"
#include "tests/harness/ContentHost.h"
#include "tests/harness/Line.h"
#include "tests/harness/Phone.h"

namespace harness {
class Photographer;

/// What was expected didn't happen. Its text says what, and what the screen and the log said then.
struct Failure : std::runtime_error {
  using runtime_error::runtime_error;
};

/// The whole game, for tests, flows and benchmarks: the real server and the real client, or
/// several, in this process. One clock moves them all, frame by frame, and nothing waits in real
/// time. Each run is like the last: the same date, the same chance, files loaded between two
/// frames.
///
///     harness::Game game;
///     harness::Phone& phone = game.Begin();  // at the dashboard
///     game.Server().replies["PurchaseCosmeticRequest"] = server::GameServer::Reply::Error;
///     phone.Tap("ShopTab");
///     phone.See("Pager > Shop");
///     EXPECT_TRUE(phone.Service<ShopDatabaseService>().IsLoaded());
///
/// What goes wrong throws a `Failure`, and so does an error in the log that isn't expected. There
/// is one game at a time, and it is played in the repository's folder.
class Game {
 public:
  struct Options {
    /// Players start with the tutorial.
    bool newcomers = false;
    /// As with `--dev`: the debug panel, and a server that honours cheats.
    bool development = false;
    /// The dashboard has its announcements, which pop up after a player's first match.
    bool announcements = false;
    Vec2 size{540, 1080};
    /// What a notch covers of it above (x), and a home bar below (y).
    Vec2 insets;
    std::string language = "en";
    /// How much later the server hears and answers everything.
    Seconds latency = 0;
    /// The server tells only what it is asked for.
    bool terse = false;
    /// Where pictures go. None: they aren't drawn.
    std::filesystem::path pictures;
    /// Begins the names of its pictures.
    std::string name = "game";
    /// The log is printed as it comes.
    bool printsLog = false;
    /// Pictures are decoded as they are loaded, as in the client; else only when one is taken.
    bool watched = false;
    /// Every so many frames one is drawn, and each picture says what its screen costs. 0: never.
    int drawsEvery = 0;
  };
  static constexpr Seconds kFrame = 1.0 / 30;

  Game() : Game(Options()) {}
  explicit Game(Options options);
  ~Game();

  Options options;

  /// Starts the game on the phone in hand and plays until the player has arrived.
  Phone& Begin();
  /// The one that was used last.
  Phone& InHand() { return *_inHand; }
  /// Takes another player's phone in hand; a new name is a new player, whose game isn't started
  /// yet. The first one is "me". All games that run go on meanwhile.
  Phone& Take(const std::string& name);

  server::GameServer& Server();
  /// As if it were killed. What players have is still there after `StartServer`.
  void StopServer() { _server = nullptr; }
  void StartServer();
  Line line;
  /// Without it the application has all the content itself.
  std::optional<ContentHost> web;
  /// The texts of what it has received of this kind, since its start.
  std::vector<std::string> Received(std::string_view name);

  void Frame(Seconds length = kFrame);
  void Play(Seconds length);
  /// False: it didn't happen within this much of the game's time.
  bool PlayUntil(const std::function<bool()>& happened, Seconds longest = kPatience);
  /// The same, but it fails; `what` goes on after "waited in vain for".
  void WaitFor(std::string_view what, const std::function<bool()>& happened,
               Seconds longest = kPatience);
  /// Sets the date forward without playing: an offer runs out, the next day comes.
  void Skip(TimeSpan span) { _clock.Skip(span); }
  /// Called after each frame, for as long as it returns true.
  void Watch(std::function<bool()> watcher) { _watchers.push_back(std::move(watcher)); }

  /// Errors with this in them are no failure from now on.
  void AllowError(std::string text) { _allowedErrors.push_back(std::move(text)); }
  /// How many lines have this in them.
  int Logged(std::string_view text) const;
  std::vector<std::string> LinesWith(std::string_view text) const;
  /// The paths of the sounds that have started since a finger last came down, on any phone.
  const std::vector<std::string>& Sounds() const { return _sounds; }
  /// Frees the lines so far, and what the server has received: for whoever measures memory.
  void ForgetLog();
  /// The warnings and errors since the last call; they fail nothing any more.
  std::vector<std::string> TakeComplaints();
  /// Fails for an error that isn't allowed. Every frame does.
  void CheckLog();
  [[noreturn]] void Fail(const std::string& why);

  Photographer& GetPhotographer() { return *_photographer; }
  /// For all that is kept; gone with the game.
  const std::filesystem::path& Folder() const { return _folder; }

 private:
  friend class Phone;
  void Hear(LogLevel level, std::string_view line);

  std::filesystem::path _folder;
  const Settings _settings = Settings::Current();  // as they were before
  Clock _clock;

  mutable std::mutex _logMutex;
  std::vector<std::string> _log, _errors, _complaints;
  std::vector<std::string> _allowedErrors;
  std::vector<std::string> _sounds;

  std::unique_ptr<Photographer> _photographer;
  std::unique_ptr<server::GameServer> _server;
  std::vector<std::unique_ptr<Phone>> _phones;
  Phone* _inHand = nullptr;
  std::vector<std::function<bool()>> _watchers;
};

}  // namespace harness
