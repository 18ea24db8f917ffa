#pragma once

#include <boost/json/fwd.hpp>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Random.h"
#include "engine/reflect/Json.h"
#include "protocol/Command.h"
#include "protocol/session/ChangeScene.h"
#include "server/GameData.h"
#include "server/LifeOfOthers.h"

namespace server {
class Player;
namespace match {
class Hall;
}

/// Everybody who plays on a server, by account.
struct Players : std::map<std::string, std::unique_ptr<Player>> {
  /// The same by the number in each one's profile, without those whose profile can't be read.
  std::map<uint32_t, Player*> byNumber;
};

/// One account: what it has, and what the server tells it. Whatever a service changes is kept under
/// the name of the answer that shows it.
class Player {
 public:
  /// Where a player's messages go, each with its command's name; nowhere while he isn't connected.
  using Line = std::function<void(std::string_view name, std::string text)>;

  /// `kept`: what he had before a restart, if anything.
  Player(std::string uid, const GameData& data, const Players& everybody, match::Hall& hall,
         const boost::json::value* kept = nullptr);
  ~Player();

  const std::string& Uid() const { return _uid; }
  /// He himself, too.
  const Players& Everybody() const { return _everybody; }
  /// Without what he has changed.
  const GameData& Data() const { return _data; }
  /// Where the server's matches are played.
  match::Hall& GetHall() const { return _hall; }
  bool IsConnected() const { return bool(_line); }
  /// While the game is in the background its line stays, but falls silent.
  bool IsLooking() const;
  /// The server has started anew a moment ago, and his client has had no time to come back.
  bool IsExpectedBack() const;
  /// When his client last said that it was running; none: not yet on this line.
  std::optional<DateTime> lastHeartbeat;
  /// The id of the phone on which his session is, or was last.
  std::string device;
  /// That phone has taken it up again by itself. It may just be lying around.
  bool hasComeByItself = false;

  /// An answer as it is for this player: the data's own until a service has changed it. Where the
  /// data are a map of answers, `key` says which one; of a week's list it is the one for the day in
  /// `key`, or today's. What is kept in a shape other than the record's throws, which fails the
  /// request.
  template <Command T>
  T Get(const std::string& key = {}) const {
    T answer;
    const std::string text = GetText(FindType(typeid(T))->name, key);
    if (!text.empty()) Read(text, TypeOf<T>(), &answer);
    return answer;
  }
  template <Command T>
  void Set(const T& answer, const std::string& key = {}) {
    SetText(FindType(typeid(T))->name, ToJson(answer), key);
  }
  /// The same for what has no record. Null: there are no such data.
  const boost::json::value* Find(std::string_view answer, const std::string& key = {}) const;
  void Set(std::string_view answer, boost::json::value value, const std::string& key = {});

  /// For his pulls and packs. Its seed is the time, so tests get the same luck every time.
  Random luck{uint64_t(DateTime::UtcNow().ticks)};
  /// When he last said something in a match, the latest at the end.
  std::array<DateTime, 3> lastEmotes = {};
  LifeOfOthers others;
  /// Counts up for lists that are taken in turn.
  size_t NextTurn(const std::string& answer);

  /// Tells him something unasked.
  void Send(const AnyCommand& command);
  void Send(std::string_view name, const boost::json::value& data);
  void ChangeScene(const std::string& scene, ChangeSceneReason reason);

  /// The next command of his match: numbered, and kept for when he comes back. The client shows it
  /// for this long before the one that follows.
  void Play(const AnyCommand& command, int milliseconds = 0);
  bool InMatch() const { return !_match.empty(); }
  /// How many milliseconds the commands after this one are shown for. None: it isn't of his match.
  std::optional<int> MissedSince(int lastSyncId) const;
  /// Sends all that he has missed since the command with this number. Only the last `longest`
  /// milliseconds of it are shown; what came before happens at once. Gives how many it is shown
  /// for.
  int Replay(int lastSyncId, int longest = std::numeric_limits<int>::max());
  /// When he hears this command again, it says what it says now.
  void TellAnew(const AnyCommand& command);
  void EndMatch();

  // For the server itself.
  void Connect(Line line, int session);
  /// What his messages name. It lasts from one start of his game to the next, over all cuts.
  int SessionId() const { return _session; }
  /// No start of his has had a higher one, even before a restart of the server.
  int NextSessionId() { return int(NextTurn("SessionStartResponse")) + 1; }
  /// Since this device last heard of it.
  bool HasPlayedElsewhere() const;
  /// What this device says shows that it has heard the session's answer. That he plays here shows
  /// in what he does, or in his having begun the session.
  void Says(bool isDeed);
  const boost::json::object& Kept() const { return *_kept; }
  /// The same as JSON, at the text's end.
  void AddKeptTo(std::string& text);
  bool HasChanges() const;
  /// What was changed since the last call of one of these stays, or never was. Gives whether there
  /// was anything.
  bool KeepChanges();
  /// His match goes on from where it is, so what it has played since then is told again.
  void DropChanges();

 private:
  struct Played {
    int syncId;
    int milliseconds;
    std::string name;
    std::string data;
  };

  void Read(const std::string& text, const TypeInfo& type, void* answer) const;
  std::string GetText(std::string_view answer, const std::string& key) const;
  void SetText(std::string_view answer, const std::string& text, const std::string& key);
  void SendEnvelope(std::string_view name, std::string_view data, int syncId);
  void Tell(const Played& played, int milliseconds);

  std::string _uid;
  const GameData& _data;
  const Players& _everybody;
  match::Hall& _hall;
  std::unique_ptr<boost::json::object> _kept;
  std::unique_ptr<boost::json::object> _before;  // the changes; null: there was nothing
  // Each answer that hasn't changed since it was last saved, as JSON with its name.
  std::map<std::string, std::string, std::less<>> _keptTexts;
  const DateTime _knownSince = DateTime::UtcNow();  // to this run of the server
  bool _hasCome = false;                            // since then
  Line _line;
  std::string _heardOn;  // by which device, last
  int _session = 0;
  int _lastSyncId = 0;
  int _keptSyncId = 0;  // when changes were last kept
  std::vector<Played> _match;
  // On a new line he hears nothing of his match until he has said where he left off: anything
  // earlier would be out of order, and come again with what he has missed.
  bool _awaitsRejoin = false;
};

}  // namespace server
