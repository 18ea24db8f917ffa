#pragma once

#include <set>

#include "engine/net/WebSocket.h"
#include "protocol/Command.h"
#include "protocol/board/CardData.h"
#include "protocol/match/GameOver.h"

namespace server::match {

/// Stands in for a client at the end of a real socket. It keeps what a screen would show, fails the
/// test on a command that a client couldn't follow or mustn't get, and can play by itself: the
/// first of every offer, and the first card that it may drag into the last room that takes it.
class ScriptedSeat {
 public:
  /// Has a session afterwards, and has rejoined if the server says so.
  ScriptedSeat(std::string url, std::string uid, std::string token);

  void Send(const AnyCommand& command);
  /// Until all that the server has said so far is here.
  void CatchUp();
  /// Answers what it has been asked, if anything.
  void Act();
  /// Without a goodbye.
  void Disconnect() { _socket.reset(); }
  void Connect();

  /// Cards, coins, scores, marks and whose turn it is, as lines.
  std::set<std::string> Picture() const;
  /// The id of its first card of this name.
  int32_t CardId(std::string_view name) const;
  /// Of this kind, in their order.
  template <Command T>
  std::vector<T> Heard() const {
    std::vector<T> found;
    for (const AnyCommand& each : heard) {
      if (const T* command = each.As<T>()) found.push_back(*command);
    }
    return found;
  }

  std::vector<AnyCommand> heard;  ///< without the wrappers that tell their time
  std::vector<double> nights;     ///< how many seconds each took
  int32_t turn = -1;
  std::optional<GameOverCommandV2> results;

 private:
  void Hear(const AnyCommand& command);
  void FollowCards(const AnyCommand& command);
  void FollowTable(const AnyCommand& command);
  void FollowQuestions(const AnyCommand& command);
  CardData& Known(int32_t cardId);
  void Place(CardData& card, int32_t slotId);

  const std::string _url, _uid, _token;
  std::unique_ptr<WebSocket> _socket;
  int _lastSyncId = -1;
  int _heartbeats = 0;

  PlayerId _id = PlayerId::Null;
  std::map<int32_t, CardSlotData> _slots;
  std::map<int32_t, CardData> _cards;
  std::map<std::string, int> _numbers;
  std::vector<AnyCommand> _answers;
  bool _isMyTurn = false;
  bool _isNight = false;
};

}  // namespace server::match
