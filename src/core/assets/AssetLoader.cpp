/*
 * Keeps the downloadable content up to date and hands single assets to those who ask for them.
 * Initialize opens the catalogue once for the process; loads and downloads begun earlier wait
 * until the shared status is Ready. PrepareAssetCache updates the catalogue and downloads what its
 * labels lack, covering the screen only while that is urgent and quick enough; when the content is
 * out of reach, a loop tries again at growing intervals. Begin starts a load, which is then
 * tracked in the shared State by key and number until Release or one of the bulk releases drops
 * it.
 */
#include "core/assets/AssetLoader.h"

#include "core/GameEventDispatcher.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/settings/ServerEnvironment.h"
#include "core/settings/Settings.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Texts.h"
#include "engine/net/Http.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Guard.h"
#include "protocol/session/LoadingScreenCommands.h"

REGISTER_COMPONENT(AssetLoader);
using AssetLoadingProgressed = AssetLoader::AssetLoadingProgressed;
BOOST_DESCRIBE_STRUCT(AssetLoadingProgressed, (), (DownloadedBytes, TotalBytes, Synchronous, Label))
REGISTER_RECORD(AssetLoadingProgressed);

namespace {
struct RemotePathData {
  std::string Platform;
  std::string Version;
  std::string Environment;
};
// A reply that can be read but has an empty RemoteLoadPath means that there is no content server
// for this game, which FindContentPath keeps apart from a failed request.
struct RemotePathReply {
  std::string Error;
  std::string RemoteLoadPath;
};
BOOST_DESCRIBE_STRUCT(RemotePathData, (), (Platform, Version, Environment))
BOOST_DESCRIBE_STRUCT(RemotePathReply, (), (Error, RemoteLoadPath))
REGISTER_RECORD(RemotePathData);
REGISTER_RECORD(RemotePathReply);

// A slow line takes half a minute for the catalogue alone, and much longer for the pictures. The
// game has older ones of both, so the player waits a little to see how fast they come, and longer
// only for pictures that will all be there in time. The others come while he plays.
constexpr Seconds kPatience = 5;
constexpr Seconds kLongestWait = 30;

// A place that has long been out of reach is asked once a minute.
constexpr Seconds kLongestRest = 60;

/// The place named by the configuration service or the settings; empty when neither does.
std::string RemoteContent() {
  const bool named = !CDN::Variables::SessionSuppliedRemoteLoadPath.empty() ||
                     !CDN::Variables::GetEnvironment().empty();
  return named ? CDN::Variables::RemoteLoadPath() : "";
}

// Empty when the load can be carried out. A load with neither key nor context gives
// "MissingAssetKey, MissingRequestingContext".
std::string ErrorsOf(const AssetLoader::LoadOperation& load) {
  std::vector<std::string> errors;
  if (load.key.empty()) errors.push_back("MissingAssetKey");
  if (!load.succeeded) errors.push_back("MissingLoadSuccessAction");
  if (!load.context) errors.push_back("MissingRequestingContext");
  return fmt::format("{}", fmt::join(errors, ", "));
}
}  // namespace

/// What all games of the process share: one catalogue, and the loads by key, the oldest first.
struct AssetLoader::State : Singleton<State> {
  // The number tells apart several loads of one key, and also their age: Release looks for the
  // exact number, UnloadAllExcept compares it with a limit.
  struct Loaded {
    AnyAssetHandle handle;
    uint64_t number;
  };

  // Moves only forward, from NotInitialized through Initializing to Ready.
  InitializeStatus status = InitializeStatus::NotInitialized;
  // A key without loads is removed at once, since GetLoadedAsset takes the first load of a key it
  // finds without looking whether there is one.
  std::map<std::string, std::vector<Loaded>> loads;
  uint64_t loadCount = 0;
};

AssetLoader::State& AssetLoader::Shared() const {
  return *State::I();
}

AssetLoader::InitializeStatus AssetLoader::InitializationStatus() const {
  return Shared().status;
}
// Also the number that the next load will get. Kept and later given to UnloadAllExcept as
// olderThan, a count of 12 lets loads 0 to 11 go and spares those begun since.
uint64_t AssetLoader::LoadCount() const {
  return Shared().loadCount;
}

// The status is shared, so a second call does nothing, even on another AssetLoader. It is set
// before the task runs, which keeps a call during the opening from starting another.
void AssetLoader::Initialize() {
  if (Shared().status != InitializeStatus::NotInitialized) return;
  Shared().status = InitializeStatus::Initializing;
  Run(OpenContent());
}

// Asks the configuration service where the content is, until it has named a place; from then on
// the supplied path is kept and the question is skipped. When the request fails, the path and
// _isNowhere stay as they were, and the next catalogue update asks again.
Task AssetLoader::FindContentPath() {
  const std::string endpoint =
      ServerEnvironment::OnlyTrustworthy(Settings::Current().ContentPathEndpoint);
  if (endpoint.empty() || !CDN::Variables::SessionSuppliedRemoteLoadPath.empty()) co_return;
  const RemotePathData question{ServerEnvironment::GetPlatformString(),
                                Device::Current().application.version,
                                EnumName(ServerEnvironment::GetDefaultServerLocation())};
  const Future<std::string> answer = co_await Http::PostJson(endpoint, ToJson(question), 10);
  if (!answer.Succeeded()) {
    LogWarning(
        "Error retrieving remote load path, Defaulting to Variables.GetFallbackRemoteLoadPath(). "
        "Make sure this environment has a remote config set up for this platform/version in its "
        "GameData/Settings/RemoteContent table. Error:{}",
        answer.Error());
    co_return;
  }
  RemotePathReply reply;
  const bool isRead = FromJson(answer.Value(), reply);
  if (isRead) LogInfo("RemoteLoadPath set to {}", answer.Value());
  // An answer that can't be read doesn't count as "no server", so a failed update after it still
  // leads to new attempts.
  _isNowhere = isRead && reply.RemoteLoadPath.empty();
  if (reply.RemoteLoadPath.empty()) co_return;
  if (ServerEnvironment::IsTrustworthy(reply.RemoteLoadPath)) {
    CDN::Variables::SessionSuppliedRemoteLoadPath = reply.RemoteLoadPath;
  } else {
    LogWarning("the answer names an unencrypted content server, which isn't used");
  }
}

// With neither a named place nor an endpoint to ask, the built-in content is all there is, and no
// cache is set up. Otherwise the base is a function, so a path supplied after the opening takes
// effect without opening the content again. Until then it gives the place known at the opening,
// which is empty when only the endpoint is set.
AssetOptions AssetLoader::Content() {
  const std::string remote = RemoteContent();
  if (remote.empty() && Settings::Current().ContentPathEndpoint.empty()) {
    return {.base = [] { return BuiltInContent; }};
  }
  // The endpoint may answer while he plays.
  return {.base =
              [remote] {
                const std::string& supplied = CDN::Variables::SessionSuppliedRemoteLoadPath;
                return supplied.empty() ? remote : supplied;
              },
          .builtIn = BuiltInContent,
          .cache = Device::Current().folder / "content"};
}

Task AssetLoader::OpenContent() {
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "asset_loader_prepare");
  co_await Assets::Open(Content());
  // Lets go of the loads and downloads that wait for Ready, so it has to come after the opening.
  Shared().status = InitializeStatus::Ready;
  LogInfo("AssetLoader initialized {}", Assets::Keys().size());
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "asset_loader_initialized");
}

// Begins the loop of new attempts unless it already runs, so that several failures share one loop
// and one interval.
void AssetLoader::GiveUpForNow() {
  _isAway = true;
  if (!_awaiting.Running()) _awaiting = Run(AwaitContent());
}

// Starting from a rest of 1 s, the pauses are 1, 2, 4, 8, 16, 32 and then 60 s each. The loop ends
// when TakeNewestCatalogue clears _isAway.
Task AssetLoader::AwaitContent() {
  while (_isAway) {
    LogWarning("[Assets] the content can't be brought up to date, trying again in {} s", _rest);
    co_await Pause(_rest, Pause::Clock::Real);
    _rest = std::min(_rest * 2, kLongestRest);
    co_await Run(TakeNewestCatalogue());
  }
  _awaiting = {};  // the next failure begins it anew, even one within this call
  // Fetches in the background what was left out while the content was out of reach.
  PrepareAssetCache({assetLabelASAP, assetLabelSecondary}, false);
}

// Needs at least one label, as Precache looks at the first.
void AssetLoader::PrepareAssetCache(std::vector<std::string> labels, bool synchronous,
                                    std::function<void()> onComplete) {
  // Overwrites the entry of a label that is already being downloaded. This is how a running
  // background download learns that it has become urgent.
  for (const std::string& label : labels) AssetLoadTracking[label] = {synchronous};
  Run(Precache(std::move(labels), synchronous, std::move(onComplete)));
}

// Runs in this order: catalogue, size, loading screen, texts, download. Each step may fail or be
// skipped and the task still reaches its end, so the loading screen goes and the callback is
// called in each case.
Task AssetLoader::Precache(std::vector<std::string> labels, bool synchronous,
                           std::function<void()> onComplete) {
  // The labels "a" and "b" give "a.b", and so the event "asset_loader_precache_a.b_start".
  const std::string tracking = fmt::format("{}", fmt::join(labels, "."));
  const std::string event = "asset_loader_precache_" + tracking;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, event + "_start");
  co_await Until([this] { return InitializationStatus() == InitializeStatus::Ready; });
  // While the content is out of reach, AwaitContent already tries to update it, and the player
  // isn't made to wait for another attempt.
  if (!_isAway) co_await UpdateCatalogue(labels);

  // Being out of reach counts as nothing to download: no loading screen and no download, and the
  // game goes on with what it has.
  const int64_t size = _isAway ? 0 : Assets::MissingBytes(labels);
  // Read from the tracking and not from the parameter: a slow catalogue update may have reset the
  // entry through LetPlayerGo, and a player who was let go isn't held up again. A later call may
  // also have made it urgent.
  const bool coversScreen = size > 0 && AssetLoadTracking[labels.front()].Synchronous;
  for (const std::string& label : labels) AssetLoadTracking[label].CoversScreen = coversScreen;
  if (coversScreen) DispatchEvent(ShowLoadingScreenCommand{*this, LoadingStyle::Splash, {}});
  LogInfo("AssetLoader size {}", size);
  if (!_isAway) {
    const Future<void> texts = Texts::AddNewer();
    Pause patience(kPatience, Pause::Clock::Real);
    // Whichever comes first: after five seconds the download of the pictures begins even if the
    // texts aren't there yet.
    co_await Until([&] { return texts.Ended() || patience.Over(); });
  }
  // Even when the texts were all that was missing: it ends the update.
  if (size > 0) co_await Download(labels);

  // The progress bar ends whether or not the download worked.
  DispatchEvent(AssetLoadingProgressed{size, size, synchronous, tracking});
  // Does nothing more if the player was let go during the download. It has to come before the
  // erasing below, because it looks labels up with [], which would enter them again.
  LetPlayerGo(labels);
  // Before the callback, which may begin the next download of the same labels.
  for (const std::string& label : labels) AssetLoadTracking.erase(label);
  // Only a complete set of files counts as success. The rest then goes back to 1 s, so that the
  // next failure is retried quickly again.
  if (!_isAway && Assets::MissingBytes(labels) == 0) {
    _rest = 1;
    AnalyticsWrapper::PublishAnalyticsEvent(*this, event + "_complete");
  }
  // Called after a failure too: it says that the attempt is over, not that the files are there.
  if (onComplete) onComplete();
}

bool AssetLoader::IsCoveringScreen() const {
  return std::ranges::any_of(AssetLoadTracking,
                             [](const auto& each) { return each.second.CoversScreen; });
}

// Takes each entry out and leaves a fresh one, so the screen is uncovered once however often this
// is called. The fresh entry is no longer urgent either, and from then on the download counts as
// one in the background.
void AssetLoader::LetPlayerGo(const std::vector<std::string>& labels) {
  bool coveredScreen = false;
  for (const std::string& label : labels) {
    coveredScreen |= std::exchange(AssetLoadTracking[label], {}).CoversScreen;
  }
  if (coveredScreen) DispatchEvent(HideLoadingScreenCommand{*this});
}

// Holds the player for five seconds at most, but waits for the update itself to its end, since the
// size of the download depends on the catalogue.
Task AssetLoader::UpdateCatalogue(std::vector<std::string> labels) {
  const TaskHandle update = Run(TakeNewestCatalogue());
  Pause patience(kPatience, Pause::Clock::Real);
  co_await Until([&] { return update.Ended() || patience.Over(); });
  // Precache hasn't covered the screen for these labels yet. What matters here is that they stop
  // being urgent, so that it won't do so afterwards.
  if (update.Running()) LetPlayerGo(labels);
  co_await update;
  if (_isAway) GiveUpForNow();
}

// The path comes first, so that the update can already use a place that the endpoint has just
// named.
Task AssetLoader::TakeNewestCatalogue() {
  co_await FindContentPath();
  const Future<void> updated = co_await Assets::Update();
  // Where there is no content server, a failed update is expected and nothing is retried.
  _isAway = !updated.Succeeded() && !_isNowhere;
  if (_isAway) LogWarning("[Assets] the catalogue stays as it is: {}", updated.Error());
}

Task AssetLoader::Download(std::vector<std::string> labels) {
  const std::string tracking = fmt::format("{}", fmt::join(labels, "."));
  const ContentDownload download = Assets::Download(labels);
  // Taken before the loop, which runs until the result is there. A download that ended at once
  // never got going, and the failure branch below doesn't retry it.
  const bool hasBegun = !download.result.Ended();
  const Seconds begin = GetWorld().Time().realNow;
  while (!download.result.Ended()) {
    // It may have become urgent meanwhile.
    const bool synchronous =
        !AssetLoadTracking.empty() && AssetLoadTracking.begin()->second.Synchronous;
    const int64_t done = download.done();
    const Seconds waited = GetWorld().Time().realNow - begin;
    // Too slow means that at the present speed the whole would take longer than 30 s. With 60 MB
    // in total and 6 s gone, 10 MB done is too slow (6 * 60 = 360 is more than 30 * 10 = 300),
    // while 12 MB is just enough (360 against 360). Multiplying instead of dividing also covers
    // the case that nothing has arrived yet. The first five seconds are never judged.
    const bool isTooSlow = synchronous && waited > kPatience &&
                           waited * Seconds(download.total) > kLongestWait * Seconds(done);
    // When the player is let go, the bar is shown as full, although the download goes on.
    DispatchEvent(AssetLoadingProgressed{isTooSlow ? download.total : done, download.total,
                                         synchronous, tracking});
    if (isTooSlow) LetPlayerGo(labels);
    co_await NextFrame();
  }
  if (download.result.Status() == Outcome::Failed) {
    LogWarning("[Assets] the download of {} failed: {}", tracking, download.result.Error());
    // The device has no room for it, and won't have in a moment either.
    if (hasBegun) GiveUpForNow();
  }
}

void AssetLoader::ClearAssetCache() {
  for (const char* label : {assetLabelASAP, assetLabelSecondary}) Assets::ClearCache(label);
}

// The number is given before RunLoad starts, as the load is logged and tracked by it. The caller
// and the task share the operation, so Release can mark it while the task still waits.
AssetLoader::LoadOperationHandle AssetLoader::Begin(LoadOperation operation) {
  auto load = std::make_shared<LoadOperation>(std::move(operation));
  load->verbose |= _logAll;
  load->number = Shared().loadCount++;
  Run(RunLoad(load));
  return load;
}

Task AssetLoader::RunLoad(LoadOperationHandle load) {
  // Stays valid across the waits below, because the task holds its own share of the load.
  const std::string& key = load->key;
  if (load->verbose) LogInfo("[Assets] Attempting Load : {}", key);
  if (InitializationStatus() != InitializeStatus::Ready) {
    LogWarning(
        "[Assets] Attempting to load {} before AssetLoader is done initializing, load will be "
        "deferred",
        key);
    co_await Until([this] { return InitializationStatus() == InitializeStatus::Ready; });
  }
  // Released while it waited for the catalogue: nothing was started, so there is nothing to undo.
  if (load->released) co_return;
  // Checked after the wait, since the context may have been destroyed meanwhile.
  if (const std::string errors = ErrorsOf(*load); !errors.empty()) {
    LogError("[Assets] Invalid load params: {}", errors);
    co_return;
  }
  if (!DoesKeyExist(key)) {
    TellFailure(*load);
    if (load->warn) LogWarning("[Assets] Asset key is not valid: {}", key);
    co_return;
  }

  LogStep("LS", *load);
  bool served = false;
  // The first load of this key may still be under way or have failed, hence the check. If it has
  // an asset that suits this load, the receiver gets it at once.
  if (const AnyAssetHandle earlier = GetLoadedAsset(key); earlier && earlier.Succeeded()) {
    if (const AnyAsset asset = load->firstOf(earlier)) {
      LogInfo("AssetLoader cached {}", key);
      served = HandOver(*load, asset);
    }
  }
  // Even when it was served: each load keeps the asset until the load itself is released.
  load->handle = load->start([this, self = Ref<Component>(*this), weak = std::weak_ptr(load),
                              served](const AnyAsset& asset) {
    const LoadOperationHandle load = weak.lock();
    if (!self || !load) return;
    LogStep("LE", *load);
    if (!served) HandOver(*load, asset);
  });
  // A receiver that calls Release before the handle is stored only sets the flag, as Release finds
  // nothing started. The handle is given back here instead, and the load is never tracked.
  if (load->released) {  // by its own receiver
    load->handle.Release();
    co_return;
  }
  // Tracked while still loading, and kept after a failure until it is released.
  Shared().loads[key].push_back({load->handle, load->number});
  const Future<void> ended = co_await load->handle.Ended();
  if (ended.Status() == Outcome::Failed) {
    LogWarning("[Assets] Asset load failed: {}", key);
    TellFailure(*load);
  }
}

void AssetLoader::LogStep(std::string_view step, const LoadOperation& load) const {
  if (!load.verbose) return;
  LogInfo("{} ({}::{}) F ({})", step, load.key, load.number, GetWorld().Time().frame);
}

// False when there was no asset or the context is gone; RunLoad then leaves the handing over to
// the load's own callback.
bool AssetLoader::HandOver(const LoadOperation& load, const AnyAsset& asset) const {
  if (!asset) return false;
  if (!load.context) {
    LogWarning("[Assets] Load context was destroyed during load operation: {}", load.key);
    return false;
  }
  Guarded(this, "the receiver of an asset", [&] { load.succeeded(asset); });
  if (load.verbose) LogInfo("[Assets] Loaded : {}", load.key);
  return true;
}

void AssetLoader::TellFailure(const LoadOperation& load) const {
  if (load.context && load.failed) load.failed();
}

// Does nothing while the object of this loader is inactive in the scene.
void AssetLoader::Release(const LoadOperationHandle& load) {
  if (!load || !GetObject().IsActiveInHierarchy()) return;
  if (_logAll) LogInfo("[Assets] Attemping to release : {}", load->key);
  // Set before the checks below, so that a load still waiting for the catalogue gives up in
  // RunLoad.
  load->released = true;
  auto& all = Shared().loads;
  auto tracked = all.find(load->key);
  // A handle equal to an empty one means that RunLoad hasn't stored any yet.
  const bool started = load->handle != AnyAssetHandle();
  if (!started || tracked == all.end()) return;
  const auto isIt = [&](const State::Loaded& each) { return each.number == load->number; };
  // Finds nothing when a bulk release has already dropped this load while others of the same key
  // remain. Its handle was given back then and isn't released again.
  if (std::erase_if(tracked->second, isIt) == 0) {
    return LogWarning("[Assets] Failed to find internal load handle for Release call? {}",
                      load->key);
  }
  if (tracked->second.empty()) all.erase(tracked);
  load->handle.Release();
}

// Takes the matching loads out of the map first and releases them afterwards, so that whatever a
// release sets off finds the map complete and not in the middle of a loop. The remaining count in
// the log is one of keys, not of loads. An empty caller leaves that line out.
void AssetLoader::ReleaseWhere(
    std::string_view caller,
    const std::function<bool(const AnyAssetHandle& load, uint64_t number)>& condition) {
  std::vector<AnyAssetHandle> released;
  auto& all = Shared().loads;
  for (auto& [key, loads] : all) {
    std::erase_if(loads, [&](const State::Loaded& each) {
      if (!condition(each.handle, each.number)) return false;
      released.push_back(each.handle);
      return true;
    });
  }
  std::erase_if(all, [](const auto& entry) { return entry.second.empty(); });
  for (AnyAssetHandle& handle : released) {
    handle.Release();
    if (_logAll) LogInfo("[Assets] Unloaded: {}", handle.Key());
  }
  if (!caller.empty()) LogInfo("[Assets] {}. Asset count remaining: {}", caller, all.size());
}

// Drops the loads of this key for everyone who asked for it, unlike Release, which drops a single
// one.
void AssetLoader::ReleaseAll(const std::string& inAssetKey) {
  if (_logAll) LogInfo("[Assets] Attemping to unload : {}", inAssetKey);
  if (!Shared().loads.contains(inAssetKey)) {
    return LogError(
        "[Assets] Attempted to unload asset with key {} but key had no cached load "
        "operation handle; unload failed",
        inAssetKey);
  }
  ReleaseWhere("", [&](const AnyAssetHandle& load, uint64_t) { return load.Key() == inAssetKey; });
}

// Includes loads that are still under way, which UnloadAllExcept spares.
void AssetLoader::ReleaseAllAssets() {
  ReleaseWhere("ReleaseAll", [](const AnyAssetHandle&, uint64_t) { return true; });
}

// An empty text is contained in every key and so releases everything.
void AssetLoader::ReleaseAnyContaining(std::string_view inAssetKey) {
  ReleaseWhere("ReleaseAnyContaining", [&](const AnyAssetHandle& load, uint64_t) {
    return load.Key().find(inAssetKey) != std::string::npos;
  });
}

// The names to keep are parts of keys: "cards/" keeps each key that contains it. A load goes only
// if it is older than the limit, done, and matched by none of them.
void AssetLoader::UnloadAllExcept(const std::vector<std::string>& inAssetsToKeep,
                                  uint64_t olderThan) {
  ReleaseWhere("UnloadAllExcept", [&](const AnyAssetHandle& load, uint64_t number) {
    // Loads that are under way are kept: their callers still wait.
    return number < olderThan && load.Done() &&
           std::none_of(inAssetsToKeep.begin(), inAssetsToKeep.end(), [&](const std::string& kept) {
             // An empty entry is passed over, as it would be found in every key and keep all
             // loads.
             return !kept.empty() && load.Key().find(kept) != std::string::npos;
           });
  });
}

// Gives the earliest tracked load of the key, which may be unfinished or failed, or an empty
// handle when there is none.
AnyAssetHandle AssetLoader::GetLoadedAsset(const std::string& inAssetKey) const {
  const auto& all = Shared().loads;
  auto tracked = all.find(inAssetKey);
  return tracked == all.end() ? AnyAssetHandle() : tracked->second.front().handle;
}

std::vector<std::string> AssetLoader::GetInitializedKeysWithPrefix(std::string_view prefix) const {
  if (InitializationStatus() != InitializeStatus::Ready) return {};
  return Assets::Keys(prefix);
}

// Tries the key as it is, then as a path: "atlas[card]" becomes "atlas/card". If that doesn't
// exist either, the answer is "atlas/card.png", which isn't looked up, so the caller can't take it
// as proof that the asset exists.
std::string AssetLoader::TryToGetValidAssetKeyForSprite(const std::string& key) const {
  if (DoesKeyExist(key)) return key;
  std::string path = key;
  std::replace(path.begin(), path.end(), '[', '/');
  std::erase(path, ']');
  return DoesKeyExist(path) ? path : path + ".png";
}
