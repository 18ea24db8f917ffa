#pragma once

#include <deque>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "server/GameData.h"
#include "server/Listener.h"
#include "server/Player.h"

class JsonValue;
struct SessionStartRequest;

namespace server {

/// The game server of this machine: it stands in for the real one, so that the client can be
/// played, developed and tested. It lets in whoever this machine's identity provider vouches for,
/// tells the client where to go, and answers its requests from `server/data` and the functions in
/// `server/services`.
///
/// It belongs to the main thread and works in `MainThread::Run`, which every frame of a test calls.
class GameServer {
 public:
  struct Options {
    uint16_t port = 0;  ///< 0: any free one
    std::filesystem::path data = "server/data";
    std::filesystem::path content = "build/content";
    /// Players are kept here and are the same after a restart. None: everybody begins anew.
    std::filesystem::path state;
    /// Players start with the tutorial.
    bool newcomers = false;
    /// Cheats, impersonation and the editors are honoured.
    bool development = false;
    /// Fills `received`, which only tests read.
    bool keepsMessages = true;
    /// Only clients in this process reach it, without a port, and its owner calls `Tick`.
    bool direct = false;
    /// Holds the key that sign-in tokens are checked with. None: the current device's folder.
    std::filesystem::path deviceFolder;
  };
  explicit GameServer(Options options);
  /// As if it were killed: nobody gets a goodbye.
  ~GameServer();

  uint16_t Port() const { return _listener.Port(); }
  /// Without "/connect", as the client's settings have it.
  std::string Url() const { return _listener.Url(); }

  /// Does what is due by `DateTime::UtcNow`, which is the server's only clock. With a port it calls
  /// this itself, every `Listener::kTick`.
  void Tick();

  /// The player who came last, connected or not. Null before the first.
  Player* LatestPlayer() const { return _latest; }
  /// How long it has computed for its players so far. In a test it shares their thread.
  Seconds Worked() const { return _worked; }
  /// Somebody unknown begins anew.
  Player& GetPlayer(const std::string& uid);

  // What can go wrong, for tests.

  /// Sessions are refused with this text.
  std::string refusal;
  /// Hears everything and says nothing.
  bool silent = false;
  /// Does what is asked, but nothing that it says arrives.
  bool losesAnswers = false;
  /// What a client can ask for is told only to those who have asked. Not every server says more.
  bool terse = false;
  /// How a request is answered: `Error` is an answer with an error's text in it, `Failure` the
  /// server's word that it can't.
  enum class Reply { Normal, None, Error, Failure };
  std::map<std::string, Reply> replies;
  /// How long everything takes on its way here.
  TimeSpan latency;
  /// Requests of these names lie about for this long before they are looked at.
  std::map<std::string, TimeSpan> delays;

  void CutSockets();
  /// Any text at all, to everybody.
  void SendText(const std::string& text);

  /// What has arrived, the latest thousand messages.
  struct Message {
    int session;       ///< each connection is one of its own
    std::string name;  ///< "HeartbeatRequest"
    std::string text;  ///< all of it
  };
  std::deque<Message> received;

 private:
  Listener Listen();
  void Received(int session, const std::string& text);
  void Handle(int session, const std::string& name, const JsonValue& data);
  void Closed(int session);
  /// What is sent during the work leaves once its changes are saved: what a player was told stays
  /// true. While they can't be saved, only matches go on.
  void Work(const std::function<void()>& work);
  void CutOffMenus();
  /// A part of the work that happens whole or not at all: what it changes and says counts once it
  /// has returned. Gives what went wrong, or nothing.
  std::string Try(const std::function<void()>& step);
  /// The same for what comes again with every tick: an error is reported once.
  void TryEachTick(const std::function<void()>& step);
  void KeepChanges();
  Player::Line LineTo(int session);
  void StartSession(int session, const JsonValue& request);
  /// His own, or in development the one that he asks to be.
  Player& AccountFor(const SessionStartRequest& asked);
  void Answer(int session, std::string_view name, const JsonValue& data);
  void AnswerBatch(int session, const JsonValue& data);
  /// False: nothing answers it.
  bool AnswerWithService(Player& player, std::string_view name, const JsonValue& data);
  bool AnswerWithData(Player& player, std::string_view name, const JsonValue& data);
  void AnswerError(Player& player, std::string_view name);
  /// Gives the players, and the developers' edits.
  boost::json::object Load();
  void SaveChanges();

  const Options _options;
  const std::string _identityKey;
  DateTime _began;
  std::unique_ptr<GameData> _data;
  std::unique_ptr<match::Hall> _hall;
  Players _players;
  std::map<int, Player*> _sessions;  // none: not accepted yet
  Player* _latest = nullptr;
  Seconds _worked = 0;
  bool _changed = false;
  bool _isUnsaved = false;  ///< the disk is full, for instance
  std::string _state;       // what was last saved; its memory is reused
  std::optional<std::vector<std::pair<int, std::string>>> _unsent;  // during `Work`, with sessions
  std::set<std::pair<int, std::string>> _asked;                     // during `Work`, with sessions
  std::set<std::string> _reported;                                  // what goes wrong on every tick
  std::multimap<DateTime, Message> _delayed;                        // by when they are due
  Listener _listener;
};

}  // namespace server
