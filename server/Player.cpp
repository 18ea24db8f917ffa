#include "server/Player.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include "engine/Log.h"

namespace json = boost::json;

namespace server {

Player::Player(std::string uid, const GameData& data, json::object kept)
    : _uid(std::move(uid)), _data(data), _kept(std::move(kept)) {}

const json::value* Player::Find(std::string_view answer) const {
  const json::value* own = _kept.if_contains(answer);
  return own ? own : _data.Find(answer);
}
void Player::Set(std::string_view answer, json::value value) {
  _kept[answer] = std::move(value);
  _changed = true;
}

std::string Player::GetText(std::string_view answer) const {
  const json::value* found = Find(answer);
  return found ? json::serialize(*found) : "";
}
void Player::SetText(std::string_view answer, std::string_view text) {
  Set(answer, json::parse(text));
}

size_t Player::NextTurn(const std::string& answer) {
  const std::string name = answer + " turns";
  const json::value* turns = _kept.if_contains(name);
  const int64_t turn = turns ? turns->as_int64() : 0;
  Set(name, turn + 1);
  return size_t(turn);
}

void Player::Connect(Line line, int session) {
  _line = std::move(line);
  _session = session;
}
void Player::SendEnvelope(std::string_view name, std::string_view data, int syncId) {
  if (!_line) return;
  _line(fmt::format(R"({{"command_type":"{}","command_data":{},"SessionId":{},"syncId":{}}})", name,
                    data, _session, syncId));
}
void Player::Send(const AnyCommand& command) {
  SendEnvelope(command.Name(), command.ToJson(), 0);
}
void Player::Send(std::string_view name, const json::value& data) {
  SendEnvelope(name, json::serialize(data), 0);
}
void Player::ChangeScene(std::string_view scene, ChangeSceneReason reason) {
  Send("ChangeSceneCommand",
       json::object{{"Scene", {{"Scene", scene}, {"Payload", ""}}}, {"Reason", int(reason)}});
}

void Player::Play(const AnyCommand& command, int milliseconds) {
  Played played{++_lastSyncId, std::string(command.Name()), command.ToJson()};
  if (milliseconds != 0) {
    played.data = fmt::format(R"({{"command_sequence_data":{{"delay":0,"duration":{}}},)"
                              R"("command_header":{{"command_type":"{}","command_data":{}}}}})",
                              milliseconds, played.name, played.data);
    played.name = "SequencedCommand";
  }
  SendEnvelope(played.name, played.data, played.syncId);
  _match.push_back(std::move(played));
}

void Player::Replay(int lastSyncId) {
  for (const Played& each : _match) {
    if (each.syncId > lastSyncId) SendEnvelope(each.name, each.data, each.syncId);
  }
}

}  // namespace server
