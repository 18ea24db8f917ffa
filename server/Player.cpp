/*
 * Keeps an account's changed answers as JSON on top of the shared GameData, and the commands of
 * its current match as a numbered list. Find prefers a kept answer to the data's, and Set saves
 * the old value in `_before`, so that KeepChanges or DropChanges can end a batch of changes either
 * way. Play adds to `_match` and sends at once, unless a new line still waits for Replay.
 * `_keptSyncId` ties the two halves together: KeepChanges notes the last number played, and
 * DropChanges replays what came after it.
 */
#include "server/Player.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include "engine/Log.h"
#include "server/Days.h"

namespace json = boost::json;

namespace server {
namespace {
constexpr size_t kDaysOfWeek = 7;
/// A client says every ten seconds that it is running.
constexpr TimeSpan kLongestSilence = {25 * TimeSpan::kTicksPerSecond};
/// Clients try again every few seconds.
constexpr TimeSpan kLongestReturn = {15 * TimeSpan::kTicksPerSecond};
/// On which he last played.
constexpr std::string_view kDevice = "SessionStartRequest device";
}  // namespace

Player::Player(std::string uid, const GameData& data, const Players& everybody, match::Hall& hall,
               const json::value* kept)
    : _uid(std::move(uid)),
      _data(data),
      _everybody(everybody),
      _hall(hall),
      _kept(std::make_unique<json::object>()),
      _before(std::make_unique<json::object>()) {
  // Anything but an object is ignored, and he starts with nothing kept.
  if (kept && kept->is_object()) *_kept = kept->get_object();
}
Player::~Player() = default;

void Player::Read(const std::string& text, const TypeInfo& type, void* answer) const {
  if (ReadJson(JsonDocument(text).Root(), type, answer)) return;
  throw std::runtime_error(fmt::format("the {} of {} is damaged", type.name, _uid));
}

std::string Player::GetText(std::string_view answer, const std::string& key) const {
  const json::value* found = Find(answer, key);
  return found ? json::serialize(*found) : "";
}
void Player::SetText(std::string_view answer, const std::string& text, const std::string& key) {
  Set(answer, json::parse(text), key);
}

const json::value* Player::Find(std::string_view answer, const std::string& key) const {
  const json::value* own = _kept->if_contains(answer);
  const json::value* found = own ? own : _data.Find(answer);
  if (found && found->is_object() && !key.empty()) {
    const json::object& answers = found->get_object();
    // The answer under the key comes first, then the one under the empty key, which serves as the
    // default. With neither there, the whole map is given.
    for (const std::string& each : {key, std::string()}) {
      if (const json::value* chosen = answers.if_contains(each)) return chosen;
    }
  }
  const json::array* list = found ? found->if_array() : nullptr;
  if (!list || list->size() != kDaysOfWeek) return found;
  // Only lists of exactly seven get here. Key "9" picks element 9 % 7 = 2; a key that isn't a
  // number makes std::stoll throw.
  return &(*list)[size_t(key.empty() ? Today() : std::stoll(key)) % kDaysOfWeek];
}

void Player::Set(std::string_view answer, json::value value, const std::string& key) {
  if (!key.empty()) {
    const json::value* all = Find(answer);
    json::object answers = all && all->is_object() ? all->get_object() : json::object();
    answers[key] = std::move(value);
    value = std::move(answers);
  }
  // For an answer not kept before, this enters a null, and that null in `_before` later tells
  // DropChanges to erase the entry.
  json::value& kept = (*_kept)[answer];
  if (kept == value) return;
  // emplace leaves an existing entry alone, so `_before` holds the value from the start of the
  // batch: set 1 and then 2 over a kept 0, and it still has 0.
  _before->emplace(answer, std::exchange(kept, std::move(value)));
  // AddKeptTo would otherwise write the old text again.
  if (const auto text = _keptTexts.find(answer); text != _keptTexts.end()) _keptTexts.erase(text);
}

bool Player::HasChanges() const {
  return !_before->empty();
}

bool Player::KeepChanges() {
  const bool changed = !_before->empty();
  _before->clear();
  _keptSyncId = _lastSyncId;
  return changed;
}

void Player::DropChanges() {
  for (auto& [answer, value] : *_before) {
    if (value.is_null()) {
      _kept->erase(answer);
    } else {
      (*_kept)[answer] = std::move(value);
    }
    _keptTexts.erase(std::string(answer));
  }
  _before->clear();
  // Replay ends the waiting, so it mustn't run before he has said where he left off.
  if (!_awaitsRejoin) Replay(_keptSyncId);
}

void Player::AddKeptTo(std::string& text) {
  text += '{';
  for (const auto& [answer, value] : *_kept) {
    // An answer without a text yet gets an empty one here, and only such answers are serialized;
    // the others are copied from the last time.
    std::string& kept = _keptTexts[answer];
    if (kept.empty()) kept = json::serialize(json::string(answer)) + ":" + json::serialize(value);
    if (text.back() != '{') text += ',';
    text += kept;
  }
  text += '}';
}

size_t Player::NextTurn(const std::string& answer) {
  const std::string name = answer + " turns";
  const json::value* turns = _kept->if_contains(name);
  // The first turn is 0, and the number grows without end, so a caller that picks from a list has
  // to bring it into range. The counter is kept like an answer, so DropChanges takes it back too.
  const int64_t turn = turns ? turns->as_int64() : 0;
  Set(name, turn + 1);
  return size_t(turn);
}

bool Player::HasPlayedElsewhere() const {
  const json::value* last = _kept->if_contains(kDevice);
  return last && last->as_string() != device && _heardOn != device;
}

void Player::Says(bool isDeed) {
  _heardOn = device;
  const json::value* last = _kept->if_contains(kDevice);
  if (last && last->as_string() == device) return;
  // A phone that came back by itself becomes the one he plays on only with a deed.
  if (isDeed || !hasComeByItself) Set(kDevice, json::value(device));
}

bool Player::IsLooking() const {
  // Until the first heartbeat on a line there is nothing to measure, and being connected is
  // enough.
  return IsConnected() && (!lastHeartbeat || DateTime::UtcNow() - *lastHeartbeat < kLongestSilence);
}

bool Player::IsExpectedBack() const {
  return !_hasCome && DateTime::UtcNow() - _knownSince < kLongestReturn;
}

void Player::Connect(Line line, int session) {
  lastHeartbeat.reset();
  // Once true it stays so: a cut, which sets an empty line, doesn't take it back.
  _hasCome |= bool(line);
  _line = std::move(line);
  _session = session;
  _awaitsRejoin = InMatch();
}
void Player::SendEnvelope(std::string_view name, std::string_view data, int syncId) {
  if (!_line) return;
  _line(name, fmt::format(R"({{"command_type":"{}","command_data":{},"SessionId":{},"syncId":{}}})",
                          name, data, _session, syncId));
}
void Player::Send(const AnyCommand& command) {
  SendEnvelope(command.Name(), command.ToJson(), 0);
}
void Player::Send(std::string_view name, const json::value& data) {
  SendEnvelope(name, json::serialize(data), 0);
}
void Player::ChangeScene(const std::string& scene, ChangeSceneReason reason) {
  Send(ChangeSceneCommand{.Scene = {.Scene = scene, .Payload = ""}, .Reason = reason});
}

void Player::Play(const AnyCommand& command, int milliseconds) {
  _match.push_back({++_lastSyncId, milliseconds, std::string(command.Name()), command.ToJson()});
  if (!_awaitsRejoin) Tell(_match.back(), milliseconds);
}

void Player::Tell(const Played& played, int milliseconds) {
  if (milliseconds == 0) return SendEnvelope(played.name, played.data, played.syncId);
  SendEnvelope("SequencedCommand",
               fmt::format(R"({{"command_sequence_data":{{"delay":0,"duration":{}}},)"
                           R"("command_header":{{"command_type":"{}","command_data":{}}}}})",
                           milliseconds, played.name, played.data),
               played.syncId);
}

std::optional<int> Player::MissedSince(int lastSyncId) const {
  // Numbers start at 1, so 0 is never found. With commands 1, 2 and 3 shown for 100, 200 and 300
  // milliseconds, a last number of 1 gives 500.
  const auto seen = std::ranges::find(_match, lastSyncId, &Played::syncId);
  if (seen == _match.end()) return {};
  int missed = 0;
  for (auto each = seen + 1; each != _match.end(); ++each) missed += each->milliseconds;
  return missed;
}

void Player::TellAnew(const AnyCommand& command) {
  // Only the first command of this name changes. It keeps its number and duration, and nothing is
  // sent now.
  const auto told = std::ranges::find(_match, command.Name(), &Played::name);
  if (told != _match.end()) told->data = command.ToJson();
}

void Player::EndMatch() {
  // `_lastSyncId` isn't reset, so a number from an earlier match is never found in the next one.
  _match.clear();
  _awaitsRejoin = false;
}

int Player::Replay(int lastSyncId, int longest) {
  _awaitsRejoin = false;
  int length = 0;
  for (const Played& each : _match) {
    if (each.syncId > lastSyncId) length += each.milliseconds;
  }
  // With 4000, 3000 and 5000 missed and `longest` 6000, `past` is 6000: the first is shown for 0,
  // the second for 1000, the third for all 5000, and 6000 is returned.
  int past = std::max(length - longest, 0);
  length -= past;
  for (const Played& each : _match) {
    if (each.syncId <= lastSyncId) continue;
    const int skipped = std::min(past, each.milliseconds);
    past -= skipped;
    Tell(each, each.milliseconds - skipped);
  }
  return length;
}

}  // namespace server
