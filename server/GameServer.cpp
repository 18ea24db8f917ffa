/*
 * Takes messages from sessions, works out the answers and saves what they changed before it sends
 * them. Received parses a message, or lays it into _delayed until Tick finds it due; both run
 * Handle inside Work, which collects in _unsent what is said, saves, and then sends. Try wraps a
 * single step, so that one that throws loses its own changes and words, but not those of the steps
 * before. _sessions leads from a session to its player, or to null while none has started; the
 * accounts themselves stay in _players.
 */
#include "server/GameServer.h"

#include <algorithm>
#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include "engine/Log.h"
#include "engine/ThreadTime.h"
#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "engine/device/IdentityToken.h"
#include "protocol/CommandConverter.h"
#include "protocol/session/Session.h"
#include "protocol/shop/CurrencyExchange.h"
#include "server/OldPlayers.h"
#include "server/People.h"
#include "server/Profile.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"

namespace json = boost::json;

namespace server {
namespace {
constexpr size_t kMessagesKept = 1000;
// Of a request's name, which may be as long as its sender likes.
constexpr int kLoggedLetters = 100;
// A client's start asks for about a quarter of this.
constexpr int kLongestBatch = 128;
constexpr std::string_view kBatchRequest = "DatabaseInitializationRequest";

/// The reverse of `CommandConverter::AnswerTo`.
std::string RequestFor(std::string_view answer) {
  std::string name(answer);
  if (const size_t at = name.rfind("Response"); at != std::string::npos) {
    return name.replace(at, 8, "Request");
  }
  // Only the last letter changes: "BuyRes" becomes "BuyReq". A name with neither ending gives an
  // empty text.
  return name.ends_with("Res") ? name.replace(name.size() - 1, 1, "q") : "";
}

/// The field as the data's keys have it. One that is missing, or has its default, is 0.
std::string KeyFrom(const JsonValue* field) {
  int64_t number = 0;
  if (field && field->IsText()) return std::string(field->AsText());
  if (field) field->GetInteger(number);
  return std::to_string(number);
}

/// What the game also asks for by itself, so no deed of the player's may be named "Get...". Its
/// answer may begin a new day, or give what he has reached.
bool IsReading(std::string_view request) {
  return request.starts_with("Get") || request == "CheckPlayerMilestonesRequest" ||
         request == kBatchRequest;
}

/// Something that the player does in a match, or to get into one.
bool IsMove(std::string_view request) {
  const TypeInfo* type = FindRecord(request);
  return type && (type->flags & (QueuedForInGameReconnect | PreloadMatchScene)) != 0;
}

std::string Text(const JsonValue& record, std::string_view name) {
  const JsonValue* member = record.Find(name);
  return std::string(member ? member->AsText() : "");
}

/// Gives the file's new name, which no earlier one has. Throws when it can't be moved.
std::string MoveAside(const std::filesystem::path& file) {
  for (int number = 1;; ++number) {
    const std::string aside = fmt::format("{}.aside-{}", file.string(), number);
    if (std::filesystem::exists(aside)) continue;
    std::filesystem::rename(file, aside);
    return aside;
  }
}

/// For matches, which only measure how long things take: a clock that is put back holds none up.
/// All copies of it show the same time.
match::Clock ClockThatNeverGoesBack() {
  struct Time {
    DateTime last = DateTime::UtcNow();
    TimeSpan ahead;
  };
  return [time = std::make_shared<Time>()] {
    const DateTime now = DateTime::UtcNow() + time->ahead;
    // If the last time was 12:00 and the machine is put back to 11:50, `ahead` grows by ten
    // minutes and 12:00 is given again. A minute later it is 12:01, so time goes on at once
    // instead of standing still until the machine has caught up.
    if (now < time->last) time->ahead = time->ahead + (time->last - now);
    return time->last = std::max(time->last, now);
  };
}
}  // namespace

GameServer::GameServer(Options options)
    : _options(std::move(options)),
      _identityKey(LocalIdentityKey(_options.deviceFolder.empty() ? Device::Current().folder
                                                                  : _options.deviceFolder)),
      _began(DateTime::UtcNow()),
      _listener(Listen()) {
  // Has to come before GameData is made: Load may set _began back to the first start, from which
  // the data's dates count.
  json::object state = Load();
  _data = std::make_unique<GameData>(_options.data, _began);
  for (const DataFile& each : Service::Files()) _data->Read(each.file, each.answer);
  if (_options.newcomers) _data->Read("newcomer.json");
  if (const json::object* edits = state["Edits"].if_object()) _data->Redo(*edits);
  _hall = std::make_unique<match::Hall>(*_data, ClockThatNeverGoesBack());
  // The brackets add a null for a name that is missing, so a new or empty state ends here without
  // accounts.
  if (!state["Players"].is_object()) return;
  const json::value* version = state.if_contains("Version");
  const Player somebodyNew("", *_data, _players, *_hall);
  for (const auto& each : state["Players"].get_object()) {
    const std::string uid = each.key();
    Player& player =
        *(_players[uid] = std::make_unique<Player>(uid, *_data, _players, *_hall, &each.value()));
    TakeOver(player, somebodyNew, version ? int(version->to_number<int64_t>()) : 0);
    // A profile that can't be read only keeps the account out of byNumber. It stays in _players,
    // and GetPlayer allows for such accounts when it gives out numbers.
    try {
      _players.byNumber.emplace(Profile(player).PlayerId, &player);
    } catch (const std::exception& error) {
      LogError("server: {}", error.what());
    }
  }
}

GameServer::~GameServer() = default;

Listener GameServer::Listen() {
  // A session is entered with null as soon as it opens, so SendText and CutSockets reach it before
  // anybody has signed in.
  Listener::Events events{[this](int session) { _sessions[session] = nullptr; },
                          [this](int session, const std::string& text) { Received(session, text); },
                          [this](int session) { Closed(session); }, [this] { Tick(); }};
  if (_options.direct) return Listener(std::move(events));
  return Listener(_options.port, _options.content, std::move(events));
}

void GameServer::CutSockets() {
  for (const auto& [session, player] : _sessions) _listener.Cut(session);
}
void GameServer::SendText(const std::string& text) {
  for (const auto& [session, player] : _sessions) _listener.Send(session, text);
}

void GameServer::Received(int session, const std::string& text) {
  const JsonDocument message(text);
  const JsonValue* data =
      message && message.Root().IsObject() ? message.Root().Find("command_data") : nullptr;
  if (!data) {
    LogError("server: not a message: {}", message ? "it has no command_data" : message.Error());
    return;
  }
  const std::string name = Text(message.Root(), "command_type");
  if (received.size() == kMessagesKept) received.pop_front();
  if (_options.keepsMessages) received.push_back({session, name, text});
  // Asked after the message is recorded, so `received` also shows what a silent server ignores.
  if (silent) return;
  const auto own = delays.find(name);
  const TimeSpan delay = own == delays.end() ? latency : latency + own->second;
  if (delay > TimeSpan()) {
    // Only the text is kept, since `data` points into a document that ends with this method; Tick
    // parses it again. The delay depends on the name, so a later message may be due before an
    // earlier one.
    _delayed.emplace(DateTime::UtcNow() + delay, Message{session, name, text});
    return;
  }
  Work([&] { Handle(session, name, *data); });
}

void GameServer::Work(const std::function<void()>& work) {
  const Seconds before = ThreadTime();
  // From here until the exchange below, LineTo collects instead of sending. That keeps the order:
  // first the changes are written, then the clients hear of them.
  _unsent.emplace();
  _asked.clear();
  try {
    work();
  } catch (const std::exception& error) {
    LogError("server: {}", error.what());
  }
  const auto unsent = *std::exchange(_unsent, std::nullopt);
  SaveChanges();
  if (_isUnsaved) CutOffMenus();
  _worked += ThreadTime() - before;
  // Comes after the saving: the work is done and stays done, and only the answers are lost.
  if (losesAnswers) return;
  for (const auto& [session, text] : unsent) _listener.Send(session, text);
}

void GameServer::CutOffMenus() {
  for (const auto& [session, player] : _sessions) {
    // Whoever is in a match plays on. The others are cut off, and StartSession refuses them until
    // a save succeeds.
    if (player && !player->InMatch()) _listener.Cut(session);
  }
}

std::string GameServer::Try(const std::function<void()>& step) {
  // What earlier steps changed is kept first, so that DropChanges below takes back this step
  // alone. Needs a running Work, as _unsent has no value outside it.
  KeepChanges();
  const size_t said = _unsent->size();
  try {
    step();
    return "";
  } catch (const std::exception& error) {
    // If three answers were waiting and the step added two before it threw, the first three
    // remain. The changes of all players are dropped, because a step for one of them may have
    // touched others.
    _unsent->resize(said);
    for (const auto& [uid, player] : _players) player->DropChanges();
    return error.what();
  }
}

void GameServer::TryEachTick(const std::function<void()>& step) {
  const std::string error = Try(step);
  // The same error would come back with every tick, so each text is logged once.
  if (!error.empty() && _reported.insert(error).second) LogError("server: {}", error);
}

void GameServer::KeepChanges() {
  // With |= each player is asked even when _changed is already true; || would stop asking, and
  // leave the changes of the rest unkept.
  for (const auto& [uid, player] : _players) _changed |= player->KeepChanges();
}

Player::Line GameServer::LineTo(int session) {
  return [this, session](std::string_view name, std::string text) {
    if (terse) {
      const std::string request = RequestFor(name);
      // With `terse`, an answer is dropped if its request has a record but this session didn't
      // send it during the present Work. What answers no known request still passes.
      if (FindRecord(request) && !_asked.contains({session, request})) return;
    }
    if (_unsent) {
      _unsent->emplace_back(session, std::move(text));
    } else {
      _listener.Send(session, std::move(text));
    }
  };
}

void GameServer::Handle(int session, const std::string& name, const JsonValue& data) {
  Player* player = _sessions[session];
  // Entered before anything is answered, because LineTo looks here while the answers are being
  // made.
  _asked.emplace(session, name);
  if (name == "SessionStartRequest") {
    StartSession(session, data);
  } else if (!player) {
    LogWarning("server: {:.{}} came without a session", name, kLoggedLetters);
  } else if (name == "SessionEndRequest") {
    player->Connect({}, 0);
    // The socket stays open and its entry stays as null, so a new SessionStartRequest can follow
    // on it.
    _sessions[session] = nullptr;
  } else {
    Answer(session, name, data);
    // A request counts as the player's own deed if it isn't a reading one and has changed
    // something or is a move. So a "Get..." that begins a new day doesn't count, though it changes
    // him.
    player->Says(!IsReading(name) && (player->HasChanges() || IsMove(name)));
  }
}

void GameServer::Closed(int session) {
  if (Player* player = _sessions[session]) player->Connect({}, 0);
  // Unlike the end of a session, this forgets the number, by which Tick knows to leave out
  // messages that still wait.
  _sessions.erase(session);
}

void GameServer::Tick() {
  if (silent) return;
  while (!_delayed.empty() && _delayed.begin()->first <= DateTime::UtcNow()) {
    const Message due = std::move(_delayed.extract(_delayed.begin()).mapped());
    // The session closed while its message waited. Handle would give it a new entry that no
    // closing removes.
    if (!_sessions.contains(due.session)) continue;
    const JsonDocument message(due.text);
    // Received found command_data in this same text before it was delayed, so Find gives no null
    // here.
    Work([&] { Handle(due.session, due.name, *message.Root().Find("command_data")); });
  }
  // Runs even when there is nothing to do, and so tries a failed save again, for which _changed is
  // still set. Each happening of each player is a step of its own, so one that throws doesn't hold
  // up the next.
  Work([this] {
    _hall->Tick([this](const auto& step) { TryEachTick(step); });
    for (const auto& [session, player] : _sessions) {
      if (!player) continue;
      for (const auto happening : Service::Happenings()) TryEachTick([&] { happening(*player); });
    }
  });
}

Player& GameServer::AccountFor(const SessionStartRequest& asked) {
  // Makes the account if it is new, even when a developer then plays another one.
  Player& own = GetPlayer(asked.Uid);
  if (!_options.development || asked.DevOverrideId == 0) return own;
  Player* other = FindAccount(own, uint32_t(asked.DevOverrideId));
  return other ? *other : own;
}

void GameServer::StartSession(int session, const JsonValue& request) {
  const auto refuse = [&](const std::string& why) {
    LogInfo("server: session {} refused: {}", session, why);
    // Lives only for this refusal and isn't entered in _players. _sessions isn't touched either,
    // so a player who already had this session keeps it.
    Player nobody("", *_data, _players, *_hall);
    nobody.Connect(LineTo(session), session);
    nobody.Send(SessionStartResponse{.Error = why});
  };
  if (!refusal.empty()) return refuse(refusal);
  SessionStartRequest asked;
  FromJson(request, asked);
  const std::optional<IdentityToken> token = IdentityToken::Read(asked.Token, _identityKey);
  // A second game of the same account, in a developer's editor, has a number after the id.
  const std::string account =
      _options.development ? asked.Uid.substr(0, asked.Uid.find("_EDITOR")) : asked.Uid;
  // Has to come before AccountFor, which makes an account for any id that it doesn't know. The
  // shortened id is for this comparison alone: "ann_EDITOR2" is checked as "ann", but plays an
  // account of its own.
  if (!token || account != token->userId) return refuse("The city doesn't know this sign-in.");

  Player& player = AccountFor(asked);
  if (_isUnsaved && !player.InMatch()) {
    return refuse("The city can't write anything down. Maybe its disk is full.");
  }
  // The game that was begun last wins. The one that is cut off comes back by itself, and is refused
  // for as long as the winner plays, or the two would take turns for ever.
  const bool comesBack = asked.SessionId > 0;
  // If the winner has session 8, a game that comes back with 7 is refused. One that merely lost
  // its connection comes back with 8 and goes on.
  if (comesBack && player.IsLooking() && asked.SessionId < player.SessionId()) {
    return refuse("This account is playing somewhere else.");
  }
  for (auto& [other, present] : _sessions) {
    if (present != &player || other == session) continue;
    // Set to null before the cut: otherwise Closed would find the player there and disconnect him
    // from the session that is just beginning.
    present = nullptr;
    _listener.Cut(other);
  }
  // This socket may have had a player already, even the same one, so he is disconnected before the
  // new line is set.
  if (Player* before = _sessions[session]) before->Connect({}, 0);
  _sessions[session] = _latest = &player;
  player.device = asked.DeviceId;
  player.hasComeByItself = comesBack;
  player.Connect(LineTo(session), comesBack ? asked.SessionId : player.NextSessionId());
  const match::Match* match = _hall->MatchOf(player);
  player.Send(
      SessionStartResponse{.RejoinMatch = player.InMatch(),
                           .Spectating = match && match->Find(player) == PlayerId::Spectator,
                           .PlayedElsewhere = player.HasPlayedElsewhere()});
  // Comes after the SessionStartResponse, so the client hears of its session before anything that
  // the hall says.
  if (!player.InMatch()) _hall->Welcome(player);
}

void GameServer::Answer(int session, std::string_view name, const JsonValue& data) {
  Player& player = *_sessions[session];
  const auto reply = replies.find(std::string(name));
  const Reply how = reply == replies.end() ? Reply::Normal : reply->second;
  if (how == Reply::None) return;
  if (how == Reply::Error) return AnswerError(player, name);
  if (how == Reply::Normal) {
    // Stands outside Try: each request of a batch goes through Answer and has its own Try, so one
    // that fails leaves the others' changes and answers alone.
    if (name == kBatchRequest) return AnswerBatch(session, data);
    bool isAnswered = false;
    const std::string error = Try([&] {
      // Services go first; the data answer only what no service handles.
      isAnswered = AnswerWithService(player, name, data) || AnswerWithData(player, name, data);
    });
    if (isAnswered) return;
    if (error.empty()) {
      LogWarning("server: nothing answers {:.{}}", name, kLoggedLetters);
    } else {
      LogError("server: {:.{}} can't be answered: {}", name, kLoggedLetters, error);
    }
  }
  // Said after Try has ended, or it would be taken back with the failed step's other words.
  player.Send(RequestFailedCommand{.CommandType = std::string(name)});
}

void GameServer::AnswerBatch(int session, const JsonValue& data) {
  Player& player = *_sessions[session];
  const JsonValue* requests = data.Find("RequestBatch");
  if (requests && requests->Count() > kLongestBatch) {
    return player.Send(RequestFailedCommand{.CommandType = std::string(kBatchRequest)});
  }
  // Marks where the batch's words begin. What was said before it isn't gathered into the response.
  const size_t said = _unsent->size();
  // Without a RequestBatch the client gets an empty ResponseBatch, not a failure.
  for (int i = 0; requests && i < requests->Count(); ++i) {
    const JsonValue& each = (*requests)[i];
    const std::string name = Text(each, "command_type");
    if (name == kBatchRequest) {
      // Each level would double the backslashes of all quotes within it.
      player.Send(RequestFailedCommand{.CommandType = name});
    } else if (const JsonValue* fields = each.Find("command_data")) {
      _asked.emplace(session, name);
      Answer(session, name, *fields);
    }
  }
  // Requests may also have said something to other sessions. For session 1, the words 1a, 2b, 1c
  // are sorted to 2b, 1a, 1c: 1a and 1c go into the batch, and 2b stays in _unsent to be sent by
  // itself. Stable, so that both groups keep their order.
  const auto own = std::stable_partition(_unsent->begin() + ptrdiff_t(said), _unsent->end(),
                                         [=](const auto& each) { return each.first != session; });
  json::array batch;
  for (auto each = own; each != _unsent->end(); ++each) batch.push_back(json::string(each->second));
  _unsent->erase(own, _unsent->end());
  player.Send("DatabaseInitializationResponse", json::object{{"ResponseBatch", std::move(batch)}});
}

bool GameServer::AnswerWithService(Player& player, std::string_view name, const JsonValue& data) {
  const TypeInfo* type = FindRecord(name);
  const Service::Handler* handler = type ? Service::Find(*type, _options.development) : nullptr;
  if (!handler) return false;
  // The record's type is known only at run time, so its own `free` has to be the deleter.
  const std::shared_ptr<void> request(type->make(), type->free);
  ReadJson(data, *type, request.get());
  (*handler)(player, AnyCommand(request, *type));
  return true;
}

bool GameServer::AnswerWithData(Player& player, std::string_view name, const JsonValue& data) {
  const std::string answer = CommandConverter::AnswerTo(name);
  std::string key;
  for (const ChosenBy& choice : Service::Choices()) {
    // For an answer that isn't chosen by a field the key stays empty.
    if (choice.answer == answer) key = KeyFrom(data.Find(choice.field));
  }
  const json::value* found = player.Find(answer, key);
  if (!found) return false;
  if (const json::array* list = found->if_array()) {
    // With three entries, the turns 3, 4 and 5 give the entries 0, 1 and 2. For an empty list the
    // 1 prevents a division by zero; at(0) then throws, and Try makes a failed request of it.
    const size_t turn = player.NextTurn(answer) % std::max<size_t>(list->size(), 1);
    found = &player.Find(answer)->as_array().at(turn);
  }
  player.Send(answer, *found);
  return true;
}

/// Older answers have the text alone, newer ones a result with it.
void GameServer::AnswerError(Player& player, std::string_view name) {
  const std::string answer = CommandConverter::AnswerTo(name);
  constexpr const char* kText = "The server was told to fail.";
  json::object error{{"Error", kText}};
  const TypeInfo* type = FindRecord(answer);
  for (const FieldInfo& field : type ? type->fields : std::vector<FieldInfo>()) {
    if (field.name != "Result") continue;
    if (field.Type().kind == TypeInfo::Kind::Record) {
      error = {{"Result",
                {{"Result", 1}, {"ResultCode", int(ResultCode::DebitError)}, {"Error", kText}}}};
      continue;
    }
    const std::vector<EnumValue>& results = field.Type().values;
    // An enum has its own numbers for failures, so the first value whose name ends in "Error" is
    // taken, or 1 if there is none.
    const auto general = std::ranges::find_if(
        results, [](const EnumValue& each) { return each.name.ends_with("Error"); });
    error["Result"] = general == results.end() ? 1 : general->value;
  }
  player.Send(answer, error);
}

Player& GameServer::GetPlayer(const std::string& uid) {
  if (const auto had = _players.find(uid); had != _players.end()) return *had->second;
  auto player = std::make_unique<Player>(uid, *_data, _players, *_hall);
  // The data are about the first one; the others are told apart from him.
  PlayerInfoAndStats profile = Profile(*player);
  const uint32_t first = profile.PlayerId;
  // If the data's number is 1000, the highest known 1004 and there are 8 accounts, 1005 is raised
  // to 1008 below. Then numbers that people in the data already have are passed over.
  if (const auto& known = _players.byNumber; !known.empty()) {
    profile.PlayerId = std::max(first, known.rbegin()->first + 1);
  }
  // Past those whose number can't be read, too.
  profile.PlayerId = std::max(profile.PlayerId, first + uint32_t(_players.size()));
  const ContactMap people = PeopleOfData(*player);
  while (people.contains(profile.PlayerId)) ++profile.PlayerId;
  // The distance from the first number also tells hash ids and names apart. Names count from 1, so
  // a distance of 8 adds " 9".
  const auto number = int32_t(profile.PlayerId - first);
  profile.NameAndHash.HashId += number;
  // A newcomer chooses his own name.
  if (number > 0 && !_options.newcomers) profile.NameAndHash.Name += fmt::format(" {}", number + 1);
  if (!_players.empty()) SetProfile(*player, profile);
  _players.byNumber.emplace(profile.PlayerId, player.get());
  // Entered last, so that the size above counts the others alone. Moving the unique_ptr doesn't
  // move the player, so the pointer in byNumber stays valid.
  return *(_players[uid] = std::move(player));
}

json::object GameServer::Load() {
  if (_options.state.empty()) return {};
  const std::optional<std::string> text = ReadWholeFileIfThere(_options.state);
  if (!text) return {};
  boost::system::error_code wrong;
  json::value state = json::parse(*text, wrong);
  // Text that can't be parsed leaves `state` null, so all three pointers are null and the file
  // counts as damaged.
  const json::value* began = state.is_object() ? state.get_object().if_contains("Began") : nullptr;
  json::value* players = state.is_object() ? state.get_object().if_contains("Players") : nullptr;
  const json::value* version =
      state.is_object() ? state.get_object().if_contains("Version") : nullptr;
  // A state without a version passes, and the constructor hands it to TakeOver as version 0.
  const bool isKnown = !version || (version->is_int64() && version->get_int64() <= kPlayersVersion);
  if (!isKnown || !began || !began->is_int64() || !players || !players->is_object()) {
    // Moved away, because the next save would write over it.
    LogError("server: {} is damaged, or a newer server's, and is kept as {}; everybody begins anew",
             _options.state.string(), MoveAside(_options.state));
    return {};
  }
  // Days count from the first start, or nothing would ever run out.
  _began = DateTime::FromBinary(began->get_int64());
  return std::move(state.get_object());
}

void GameServer::SaveChanges() {
  KeepChanges();
  _changed |= _data->TakeChanged();
  // The flag is cleared before writing and set again below if that fails. Without a state file the
  // changes live in memory only.
  if (!std::exchange(_changed, false) || _options.state.empty()) return;
  // Everything is written after each request that changes something, so it is kept ready as text.
  _state = fmt::format(R"({{"Version":{},"Began":{},"Edits":{},"Players":{{)", kPlayersVersion,
                       _began.ToBinary(), json::serialize(_data->Edits()));
  for (const auto& [uid, player] : _players) {
    // Only before the first player does the text still end with the opening brace; all others need
    // a comma.
    if (_state.back() != '{') _state += ',';
    _state += json::serialize(json::string(uid)) + ":";
    player->AddKeptTo(_state);
  }
  _state += "}}";
  std::string error;
  _changed = !ReplaceFile(_options.state, _state, error);  // then again with the next tick
  // _isUnsaved still tells of the save before, so a full disk is logged once and not with every
  // try. It has to be set after this line.
  if (_changed && !_isUnsaved) LogError("server: nothing can be saved: {}", error);
  _isUnsaved = _changed;
}

}  // namespace server
