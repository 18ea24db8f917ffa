/*
 * Runs one player's client in a folder of its own and plays it by sight and touch. Waiting is done
 * by letting the game play frames until a condition holds, and a gesture becomes touches that are
 * pushed to the screen, each followed by a frame. Access to the world goes through GetClient,
 * which takes this phone in hand first and fails if the client isn't started. Settings and
 * identity pass from one start to the next through the folder, so whatever changes the folder
 * quits the client first.
 */
#include "tests/harness/Phone.h"

#include <fstream>

#include "app/Client.h"
#include "core/GameContainer.h"
#include "core/scenes/TrailerPlaying.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/Background.h"
#include "engine/ThreadTime.h"
#include "engine/reflect/Property.h"
#include "engine/ui/Screen.h"
#include "engine/ui/touch/Pointers.h"
#include "net/presence/PresenceManager.h"
#include "protocol/menu/Articles.h"
#include "tests/harness/Game.h"
#include "tests/harness/Sight.h"
#include "ui/loading/LoadingScreen.h"

namespace fs = std::filesystem;

namespace harness {
namespace {
constexpr float kDesignWidth = 1080;
// A list takes a finger that has stood for this long as standing.
constexpr Seconds kRest = 0.2;
/// From when a player sees a button in its place to his tap on it, if he knows his way.
constexpr Seconds kToFindIt = 0.3;
// In pixels from one look to the next: anything slower counts as standing in TapAtOnce.
constexpr float kStill = 2;
// The blanks keep a name that merely contains these letters from being split.
constexpr std::string_view kOn = " on ";

// Takes off one pair. A single quote mark is too short to be a pair and stays.
std::string_view WithoutQuotes(std::string_view target) {
  const bool isQuoted = target.size() > 1 && target.front() == '"' && target.back() == '"';
  return isQuoted ? target.substr(1, target.size() - 2) : target;
}
}  // namespace

Phone::Phone(Game& game, std::string name)
    : _game(game), _name(std::move(name)), _folder(game.Folder() / "phones" / _name) {
  Wipe();
  Device device({.folder = _folder});
  // This device lives only until the constructor ends, so the setting must be flushed to the
  // folder, where the later client finds it.
  PrefsExtended::SetBool(StateKeys::kHasSeenTrailer, true);
  device.preferences.Flush();
  const Future<IdentityResult> guest = device.identity->SignInAnonymously();
  // The sign-in is completed in the background; its value is there only after this.
  Background::Finish();
  _uid = guest.Value().user->id;
  if (!game.options.announcements) ReadAnnouncements();
}

Phone::~Phone() {
  Quit();
}

void Phone::ReadAnnouncements() {
  // A copy, so the server sees nothing of the marks until Set.
  auto news = OnServer().Get<GetDashboardArticlesResponse>();
  const auto read = [](auto& articles) {
    for (auto& [id, article] : articles) article.HasBeenRead = true;
  };
  ForEachKindOfArticle(read, news);
  OnServer().Set(news);
}

// A running client may have changed its user, so the id is refreshed here; otherwise the last
// known one serves. It asks `_client` directly, because GetDevice would take the phone in hand and
// could cost a frame.
server::Player& Phone::OnServer() {
  if (_client) {
    if (const Identity::User user = _client->GetDevice().identity->CurrentUser()) _uid = user->id;
  }
  return _game.Server().GetPlayer(_uid);
}

void Phone::Wipe() {
  Quit();
  fs::remove_all(_folder);
  fs::create_directories(_folder);
  // The server believes tokens that are signed with its key.
  fs::copy(_game.Folder() / "identity.key", _folder);
  // Named after the phone, so two phones differ and a wiped one keeps its id.
  std::ofstream(_folder / "machine-id") << _name;
  // Stands in for the language that the phone is set to.
  Device device({.folder = _folder});
  device.preferences.SetString("Language", _game.options.language);
  device.preferences.Flush();
}

// The id is taken over as well, so that OnServer finds the other's player even before the next
// start.
void Phone::TakeAccountOf(const Phone& other) {
  Quit();
  fs::copy(other._folder / "identity.json", _folder, fs::copy_options::overwrite_existing);
  _uid = other._uid;
}

void Phone::Start() {
  Quit();
  _game._inHand = this;
  _client = std::make_unique<Client>(
      Options{.content = _game.web ? ContentHost::kAddress : Options().content,
              .size = _game.options.size,
              .insets = _game.options.insets,
              .development = _game.options.development,
              .folder = _folder,
              .windowless = true,
              .watched = _game.options.watched});
  // Exchanged before the first frame, so that the game's frames meet this identity from the start.
  _client->GetDevice().identity = std::make_unique<DistantIdentity>(_folder, identityLine);
  _client->GetDevice().browser = [](const std::string& address) {
    LogInfo("the browser opens {}", address);
    return true;
  };
  Background::Finish();
  Frame(Game::kFrame);  // before any other phone's, so that the boot scene is made in this world
  _game.CheckLog();
}

bool Phone::HasArrived() {
  // The container is checked first, because Service would wait for it, and this method must answer
  // at once.
  if (!GetWorld().Find<GameContainer>() || LoadingScreen::IsActive() || TrailerPlaying)
    return false;
  const SceneLoader& scenes = Service<SceneLoader>();
  return !scenes.CurrentScene().empty() && !scenes.IsLoading() &&
         !Service<PresenceManager>().IsTransitioning();
}

void Phone::Arrive(Seconds longest) {
  _game.WaitFor(
      "a scene without a loading screen", [this] { return HasArrived(); }, longest);
}

void Phone::ArriveIn(std::string_view scene) {
  _game.WaitFor(scene,
                [&] { return HasArrived() && Service<SceneLoader>().CurrentScene() == scene; });
}

void Phone::Quit() {
  if (!_client) return;
  // A stalled phone's Frame returns before it makes the device current, so the stall has to end
  // first.
  _isStalled = false;
  Frame(Game::kFrame);  // its world and its device become the current ones
  _client->GetWorld().Quit();
  // Background work is finished while the client still exists, and again after its end for
  // whatever that set going.
  Background::Finish();
  _client = nullptr;
  // The next client brings a new audio service, which has to be told again.
  _logsSounds = false;
  // This flag outlives the client; left on, it would keep HasArrived false after the next start.
  TrailerPlaying = false;
  Background::Finish();
}

void Phone::UpdateApplication() {
  Quit();
  // They begin with the checksum of what the application brings.
  for (const char* file : {"content/version", "content/trial"}) {
    // Opened for reading and writing, the file isn't emptied: only its first seven characters
    // change. A missing file isn't created either.
    std::fstream(_folder / file, std::ios::in | std::ios::out) << "another";
  }
}

// Quitting may still save preferences, so they are copied beforehand and put back over the newer
// ones.
void Phone::Crash() {
  const fs::path kept = _folder / "preferences", saved = _folder / "crashed";
  fs::copy(kept, saved);
  Quit();
  fs::rename(saved, kept);
}

void Phone::TakeInHand() {
  // Only a change of phone costs a frame; the phone already in hand goes on without one.
  if (std::exchange(_game._inHand, this) != this && _client) _game.Frame();
}

// Skipped time adds up while the phone is stalled and comes in one piece afterwards: three skipped
// frames of 0.02 s and the next one make a frame of 0.08 s.
void Phone::Frame(Seconds length) {
  if (!_client) return;
  _sinceFrame += length;
  if (_isStalled) return;
  _client->GetDevice().MakeCurrent();
  // A phone doesn't do the server's work.
  const auto computed = [this] {
    return ThreadTime() - (_game._server ? _game._server->Worked() : 0);
  };
  const Seconds before = computed();
  _client->Frame(std::exchange(_sinceFrame, 0));
  // What this frame has asked for comes back while its world is still the current one.
  Background::Finish();
  _frameWork = computed() - before;
  // Tried after each frame until the container exists.
  if (!_logsSounds) _logsSounds = LogSounds();
}

bool Phone::LogSounds() {
  // Container() would wait by playing frames, and this already runs inside one.
  GameContainer* game = _client->GetWorld().Find<GameContainer>();
  if (!game) return false;
  for (const char* field : {"logAllEvents", "logMissingEvents"}) {
    Property::Find(game->GetObject(), fmt::format("AudioManagerService.{}", field)).Set(1.f);
  }
  return true;
}

Client& Phone::GetClient() {
  TakeInHand();
  if (!_client) _game.Fail("the game isn't started on this phone");
  return *_client;
}
World& Phone::GetWorld() {
  return GetClient().GetWorld();
}
Device& Phone::GetDevice() {
  return GetClient().GetDevice();
}

Component& Phone::Container() {
  _game.WaitFor("the game's container", [this] { return GetWorld().Find<GameContainer>(); });
  return *GetWorld().Find<GameContainer>();
}

// The full search is made only if MayFind doesn't rule the target out.
bool Phone::Sees(std::string_view target) {
  return Sight::MayFind(GetWorld(), target) && !Sight(GetWorld()).Find(target).empty();
}

// If several match, the first is taken. The reference points into the world, so it shouldn't be
// kept over later frames.
Object& Phone::See(std::string_view target, Seconds longest) {
  _game.WaitFor(
      fmt::format("\"{}\" to be seen", target), [&] { return Sees(target); }, longest);
  return *Sight(GetWorld()).Find(target).front();
}

void Phone::DontSee(std::string_view target, Seconds longest) {
  _game.WaitFor(
      fmt::format("\"{}\" to go", target), [&] { return !Sees(target); }, longest);
}

std::string Phone::TextOf(std::string_view target) {
  const Object& object = See(target);
  return fmt::format("{}", fmt::join(Sight(GetWorld()).Texts(&object), " "));
}

// Units count downwards but pixels upwards, hence the minus. On a screen 540 pixels wide, {100,
// 200} becomes {50, -100}.
Vec2 Phone::Way(Vec2 units) {
  return Vec2{units.x, -units.y} * (Screen::Of(GetWorld()).Size().x / kDesignWidth);
}

// Empty if the target isn't a place.
std::optional<Vec2> Phone::Place(std::string_view target) {
  const size_t on = target.find(kOn);
  const std::string spot(target.substr(0, on));
  Vec2 units;
  int length = 0;
  // `length` is set only once both numbers are read, and it must cover the whole text: "540"
  // leaves it 0, and "540,1080x" stops one short. Both are then names.
  std::sscanf(spot.c_str(), "%f,%f%n", &units.x, &units.y, &length);
  if (length == 0 || size_t(length) != spot.size()) return {};
  // Starts from the upper left corner, which is at full height: on 1080 by 1920 pixels, "540,1080"
  // is {540, 840}.
  const Vec2 place = Vec2{0, Screen::Of(GetWorld()).Size().y} + Way(units);
  if (on == target.npos) return place;
  const std::string miss = Sight(GetWorld()).MissAt(target.substr(on + kOn.size()), place);
  if (!miss.empty()) _game.Fail(miss);
  return place;
}

Vec2 Phone::Reach(std::string_view target) {
  // Asked before the quotes go, since "540,1080" in quotes has to count as a text.
  if (const std::optional<Vec2> place = Place(target)) return *place;
  target = WithoutQuotes(target);
  Sight::Touchable now, before;
  int moving = 0;
  const bool isReached = _game.PlayUntil([&] {
    // Shifts the last look into `before`. The first look has no predecessor, so at least two are
    // needed.
    before = std::exchange(now, Sight::MayFind(GetWorld(), target)
                                    ? Sight(GetWorld()).Reach(target)
                                    : Sight::Touchable{{}, "it isn't seen"});
    if (!now.pixel || !before.pixel) return false;
    // What bobs or pulses for good is touched as it moves.
    return (*now.pixel - *before.pixel).Length() < 0.5f || ++moving * Game::kFrame > 1;
  });
  if (!isReached) _game.Fail(fmt::format("\"{}\" can't be touched: {}", target, now.obstacle));
  return *now.pixel;
}

Vec2 Phone::Locate(std::string_view target) {
  if (const std::optional<Vec2> place = Place(target)) return *place;
  target = WithoutQuotes(target);
  const Object& object = See(target);
  return Sight(GetWorld()).BoxOf(object).Center();
}

void Phone::Hold(std::string_view target, Seconds length) {
  Vec2 place = Reach(target);
  // A second tap there would count as a double tap, so frames pass until it wouldn't. The target
  // may move meanwhile, hence the new aim.
  while (Pointers::Of(GetWorld()).IsJustTapped(place)) {
    _game.Frame();
    place = Reach(target);
  }
  Press(place);
  _game.Play(length);
  Release();
}

void Phone::TapAtOnce(std::string_view target) {
  target = WithoutQuotes(target);
  const auto look = [&] {
    const Object& object = See(target);
    return Sight(GetWorld()).BoxOf(object).Center();
  };
  Vec2 place = look();
  // The first still comparison brings this to 0, as one look doesn't show that anything has stood
  // for a while.
  Seconds stood = -Game::kFrame;
  _game.PlayUntil([&] {
    const Vec2 before = std::exchange(place, look());
    stood = (place - before).Length() < kStill ? stood + Game::kFrame : 0;
    // Half a frame of slack, so that rounding in the sum doesn't cost another frame.
    return stood > kToFindIt - Game::kFrame / 2;
  });
  const Object& object = See(target);
  // Unlike Reach, this doesn't wait for an obstacle to go.
  const std::string obstacle = Sight(GetWorld()).ObstacleAt(object, place);
  if (!obstacle.empty()) _game.Fail(fmt::format("a tap on \"{}\" is lost: {}", target, obstacle));
  Press(place);
  Release();
}

void Phone::Drag(std::string_view target, std::string_view onto) {
  Press(Reach(target));
  // Located only after the press, which may itself change what is on the screen.
  MoveTo(Locate(onto));
  _game.Play(kRest);
  Release();
}

void Phone::Swipe(std::string_view target, Vec2 units) {
  Press(Reach(target));
  MoveTo(FingerPosition() + Way(units));
  Release();
}

void Phone::Press(Vec2 pixel) {
  // What is collected from here on belongs to this touch.
  _game._sounds.clear();
  MoveFinger(Touch::Phase::Began, pixel);
}

void Phone::MoveTo(Vec2 pixel, Seconds length) {
  const Vec2 from = FingerPosition();
  // One step per frame: with frames of 0.02 s, 0.2 s make ten. A length of 0 still gives one step,
  // a jump.
  const int steps = std::max(1, int(std::lround(length / Game::kFrame)));
  for (int step = 1; step <= steps; ++step) {
    MoveFinger(Touch::Phase::Moved, Lerp(from, pixel, float(step) / float(steps)));
  }
}

void Phone::Release() {
  MoveFinger(Touch::Phase::Ended, FingerPosition());
}

void Phone::MoveFinger(Touch::Phase phase, Vec2 pixel) {
  // Kept because MoveTo and Release start from the finger's last position.
  _fingers[_finger] = pixel;
  Do(Touch{.finger = _finger, .phase = phase, .position = pixel});
}

void Phone::Do(InputEvent event) {
  Screen::Of(GetWorld()).Push(std::move(event));
  _game.Frame();
}

void Phone::Stall(Seconds length) {
  _isStalled = true;
  // One frame less, since the frame at the end belongs to the length too.
  _game.Play(length - Game::kFrame);
  _isStalled = false;
  _game.Frame();
}

void Phone::StayAway(Seconds length) {
  // The fingers are lifted while the game still takes input; once it is stalled, no frame would
  // handle them.
  for (const auto& [finger, place] : _fingers)
    Do(Touch{.finger = finger, .phase = Touch::Phase::Cancelled, .position = place});
  Do(AppEvent::Paused);
  _isStalled = true;
  _game.Play(length);
  _isStalled = false;
  // Comes after the stall ends, so its frame carries all the time spent away.
  Do(AppEvent::Resumed);
}

}  // namespace harness
