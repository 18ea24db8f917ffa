/*
 * Runs a server and any number of phones in one process, on one clock. `Frame` moves them all;
 * `Play`, `PlayUntil` and `WaitFor` just repeat it, so nothing happens in the game between their
 * calls. `Hear` gets each log line and sorts it into lists under a mutex. An error doesn't throw
 * where it is logged, but at the `CheckLog` that ends the frame. `Fail` adds the end of the log
 * and the screen to the reason and throws.
 */
#include "tests/harness/Game.h"

#include <cstdlib>

#include "engine/Random.h"
#include "net/playback/CommandScheduler.h"
#include "tests/harness/Photographer.h"
#include "tests/harness/Sight.h"

namespace fs = std::filesystem;

namespace harness {
namespace {
constexpr size_t kLinesShown = 20, kLongestLineShown = 220;
// What the audio service logs of each sound, and right after that of one that it doesn't have.
constexpr std::string_view kSoundTried = "AudioManager: Trying event '";
constexpr std::string_view kSoundMissing = "AudioManager: there is no event";

fs::path NewFolder() {
  // Each change of a player is saved, and a disk would make the game wait for that.
  const fs::path place = fs::is_directory("/dev/shm") ? "/dev/shm" : fs::temp_directory_path();
  std::string name = place / "game-XXXXXX";
  // `mkdtemp` writes over the X's in the string's own buffer, so `name` is the finished path
  // afterwards, and games in several processes get different folders.
  if (!mkdtemp(name.data())) throw Failure("no folder can be made in " + place.string());
  return name;
}

bool Has(std::string_view line, std::string_view text) {
  return line.find(text) != line.npos;
}
}  // namespace

Game::Game(Options wanted)
    : options(std::move(wanted)),
      _folder(NewFolder()),
      _photographer(std::make_unique<Photographer>(*this)) {
  MainThread::Claim();
  Random::Current().Seed(1);
  CommandScheduler::ClearCommandSession();  // the process's, which may hold the last game's match
  // The sink comes before the server and the first phone, so that what they log while they start
  // is heard. The server then comes before the settings, which need its URL, and these before the
  // phone.
  SetLogSink([this](LogLevel level, std::string_view line) { Hear(level, line); });
  StartServer();
  Settings::Current().ProdServerUrl = Settings::Current().DevServerUrl = _server->Url();
  Take("me");
  if (options.drawsEvery > 0) _photographer->StartMeter();
}

Game::~Game() {
  // Watchers go first, as they may refer to anything in the game, then the phones, the newest
  // first, then the server. The sink holds `this` and is removed only after them, so what they log
  // while they end still has a place to go.
  _watchers.clear();
  while (!_phones.empty()) _phones.pop_back();
  _server = nullptr;
  _photographer = nullptr;
  SetLogSink({});
  Settings::Current() = _settings;
  // With an error code `remove_all` doesn't throw, which would end the process if it happened in a
  // destructor.
  std::error_code ignored;
  fs::remove_all(_folder, ignored);
}

Phone& Game::Begin() {
  _inHand->Start();
  _inHand->Arrive();
  return *_inHand;
}

Phone& Game::Take(const std::string& name) {
  // A known name gives the same phone again. The list holds pointers, so a `Phone&` stays good
  // when more are added.
  const auto known = std::ranges::find(_phones, name, &Phone::Name);
  Phone& phone = known != _phones.end()
                     ? **known
                     : *_phones.emplace_back(std::make_unique<Phone>(*this, name));
  phone.TakeInHand();
  return phone;
}

server::GameServer& Game::Server() {
  if (!_server) Fail("the server is stopped");
  return *_server;
}

void Game::StartServer() {
  // The old server must be gone before the new one is made, since both keep the players in the
  // same file. The assignment alone would build the new one first.
  _server = nullptr;
  _server = std::make_unique<server::GameServer>(
      server::GameServer::Options{.state = _folder / "players.json",
                                  .newcomers = options.newcomers,
                                  .development = options.development,
                                  .direct = true,
                                  .deviceFolder = _folder});
  _server->terse = options.terse;
  _server->latency = TimeSpan::FromSeconds(options.latency);
}

std::vector<std::string> Game::Received(std::string_view name) {
  std::vector<std::string> texts;
  for (const auto& each : Server().received) {
    if (each.name == name) texts.push_back(each.text);
  }
  return texts;
}

void Game::Frame(Seconds length) {
  // The clock gets a null pointer while the server is stopped. What the web and the line bring is
  // there before the phones have their frame, so they can use it in the same one.
  _clock.Advance(length, _server.get());
  if (web) web->Step(length);
  line.Step(length);
  // The one in hand comes last: its world and its device are the current ones between frames.
  for (const auto& phone : _phones) {
    if (phone.get() != _inHand) phone->Frame(length);
  }
  _inHand->Frame(length);
  // An error of this frame throws here, before the watchers are called.
  CheckLog();
  std::erase_if(_watchers, [](const auto& watcher) { return !watcher(); });
}

void Game::Play(Seconds length) {
  PlayUntil([] { return false; }, length);
}

bool Game::PlayUntil(const std::function<bool()>& happened, Seconds longest) {
  // The question comes before each frame and once more after the last: 0.5 s are 15 frames and up
  // to 16 questions. What is already true costs no frame.
  for (long frames = std::lround(longest / kFrame); !happened(); --frames) {
    if (frames <= 0) return false;
    Frame();
  }
  return true;
}

void Game::WaitFor(std::string_view what, const std::function<bool()>& happened, Seconds longest) {
  if (!PlayUntil(happened, longest)) Fail(fmt::format("waited {} s in vain for {}", longest, what));
}

void Game::Hear(LogLevel level, std::string_view text) {
  const char* mark = level == LogLevel::Info      ? ""
                     : level == LogLevel::Warning ? "warning: "
                                                  : "error: ";
  const std::string line = mark + std::string(text);
  if (options.printsLog) fmt::print("{}\n", line);
  const std::scoped_lock lock(_logMutex);
  if (text.starts_with(kSoundTried)) {
    // Cuts off the words before the path and the quote after it. These lines go to the sounds
    // alone, not to the log, so `Logged` doesn't find them.
    _sounds.emplace_back(text.substr(kSoundTried.size(), text.size() - kSoundTried.size() - 1));
    return;
  }
  // The sound noted last turns out not to exist and is taken back; the message itself stays in the
  // log.
  if (text.starts_with(kSoundMissing) && !_sounds.empty()) _sounds.pop_back();
  _log.push_back(line);
  if (level != LogLevel::Info) _complaints.push_back(line);
  if (level == LogLevel::Error) _errors.push_back(line);
}

void Game::ForgetLog() {
  const std::lock_guard lock(_logMutex);
  // Swapping with an empty vector gives its memory back, where `clear` would keep the capacity.
  std::vector<std::string>().swap(_log);
  Server().received = {};
}

int Game::Logged(std::string_view text) const {
  const std::scoped_lock lock(_logMutex);
  return int(std::ranges::count_if(_log, [&](const auto& line) { return Has(line, text); }));
}

std::vector<std::string> Game::LinesWith(std::string_view text) const {
  const std::scoped_lock lock(_logMutex);
  std::vector<std::string> lines;
  for (const std::string& line : _log) {
    if (Has(line, text)) lines.push_back(line);
  }
  return lines;
}

std::vector<std::string> Game::TakeComplaints() {
  const std::scoped_lock lock(_logMutex);
  // The caller has these errors in the complaints now, so the next `CheckLog` mustn't fail for
  // them.
  _errors.clear();
  return std::exchange(_complaints, {});
}

void Game::CheckLog() {
  std::vector<std::string> errors;
  {
    const std::scoped_lock lock(_logMutex);
    // The errors are taken out under the lock and judged after it, because `Fail` locks the same
    // mutex, which can't be locked twice by one thread.
    errors.swap(_errors);
  }
  std::erase_if(errors, [this](const std::string& line) {
    return std::ranges::any_of(_allowedErrors, [&](const auto& text) { return Has(line, text); });
  });
  if (!errors.empty()) Fail(fmt::format("the log has an {}", fmt::join(errors, "\n  and an ")));
}

void Game::Fail(const std::string& why) {
  std::string report = why + "\nThe end of the log:\n";
  {
    const std::scoped_lock lock(_logMutex);
    // The `min` keeps the start from falling below zero: of 50 lines it begins at 30, of 5 at 0.
    for (size_t i = _log.size() - std::min(_log.size(), kLinesShown); i < _log.size(); ++i) {
      report += fmt::format("  {}\n", _log[i].substr(0, kLongestLineShown));
    }
  }
  if (_inHand->IsRunning()) {
    report += fmt::format("On the screen:\n  \"{}\"\n",
                          fmt::join(Sight(_inHand->GetWorld()).Texts(), "\" \""));
    const fs::path folder = options.pictures.empty() ? "build/pictures" : options.pictures;
    const fs::path file = folder / (options.name + "-failed.png");
    if (Photographer::Save(_photographer->Shoot(), file)) report += "Picture: " + file.string();
  }
  throw Failure(report);
}

}  // namespace harness
