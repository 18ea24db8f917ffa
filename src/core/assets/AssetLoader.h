#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/ServiceLocator.h"
#include "engine/assets/Assets.h"

/// Loads pictures, templates and characters by key, for whoever needs them, and keeps them until
/// they are released. Before that, it finds out where the content lives and downloads what the
/// device lacks, with a loading screen where the player has to wait.
///
///     GetService<AssetLoader>()->Load<Sprite>(
///         {.RequestingContext = this, .AssetKey = "Icons[Coin]", .OnLoadSuccessAction = ...});
class AssetLoader : public Component, public IContainerService {
 public:
  /// The folder or address of the content that the application itself brings. It is all there is
  /// when the settings name no other place.
  static inline std::string BuiltInContent = "build/content";

  /// What the game opens: that, and the web's, if anybody knows by now where it is.
  static AssetOptions Content();

  enum class InitializeStatus { NotInitialized, Initializing, Ready };

  void Initialize() override;
  InitializeStatus InitializationStatus() const;

  // Downloads, by label.

  static constexpr const char* assetLabelASAP = "asap";
  static constexpr const char* assetLabelSecondary = "secondary";

  struct AssetLoadingProgressed {
    int64_t DownloadedBytes = 0;
    int64_t TotalBytes = 0;
    bool Synchronous = false;  ///< the player waits for it
    std::string Label;         ///< "asap.secondary"
  };
  struct AssetLoadRoutine {
    bool Synchronous = false;
    bool CoversScreen = false;
  };

  /// Downloads what the device lacks of the labels. `onComplete` is called however it ended: what
  /// is still missing then comes once its place can be reached again, or when it is first needed.
  /// One call at a time for each label.
  void PrepareAssetCache(std::vector<std::string> labels, bool synchronous,
                         std::function<void()> onComplete = {});
  /// The downloads under way, by label. Whoever makes the player wait for one marks it.
  std::map<std::string, AssetLoadRoutine> AssetLoadTracking;
  /// The player sees how far the download is, and nothing of the game.
  bool IsCoveringScreen() const;
  /// Removes all downloads from the device.
  void ClearAssetCache();

  // Loads, by key.

  template <class T>
  struct LoadParams {
    Ref<Entity> RequestingContext;  ///< mostly the caller; once it is gone, nothing is called
    std::string AssetKey;
    /// For each asset that the key stands for.
    std::function<void(const std::shared_ptr<const T>&)> OnLoadSuccessAction;
    std::function<void()> OnLoadFailedAction;
    bool WarnOnLoadFailed = true;
    bool Verbose = false;
  };
  struct LoadOperation;
  using LoadOperationHandle = std::shared_ptr<LoadOperation>;

  template <class T>
  LoadOperationHandle Load(LoadParams<T> loadParams);
  /// To be called once for each load, even while it is still under way.
  void Release(const LoadOperationHandle& inLoadOperationHandle);

  /// All loads of the key, whoever asked.
  void ReleaseAll(const std::string& inAssetKey);
  void ReleaseAllAssets();
  void ReleaseAnyContaining(std::string_view inAssetKey);
  /// Keeps loads under way, and keys that contain one of the texts. `olderThan` is the `LoadCount`
  /// from before a new scene was made: what the scene has asked for since then stays, too.
  void UnloadAllExcept(const std::vector<std::string>& inAssetsToKeep,
                       uint64_t olderThan = UINT64_MAX);
  uint64_t LoadCount() const;

  /// The first one under the key, or an empty one.
  AnyAssetHandle GetLoadedAsset(const std::string& inAssetKey) const;
  bool DoesKeyExist(std::string_view key) const { return Assets::Exists(key); }
  /// None before the catalogue is there.
  std::vector<std::string> GetInitializedKeysWithPrefix(std::string_view prefix) const;
  /// "Icons[Star]", or "Icons/Star" when only that exists.
  std::string TryToGetValidAssetKeyForSprite(const std::string& key) const;

 private:
  using AnyAsset = std::shared_ptr<const void>;
  struct State;

  State& Shared() const;

  Task OpenContent();
  /// From now on nobody waits for the content's place. Once it is back, the rest comes.
  void GiveUpForNow();
  Task AwaitContent();
  /// Asks for the web's address, unless it is known.
  Task FindContentPath();
  Task Precache(std::vector<std::string> labels, bool synchronous,
                std::function<void()> onComplete);
  /// What isn't there yet goes on arriving while he plays.
  void LetPlayerGo(const std::vector<std::string>& labels);
  Task UpdateCatalogue(std::vector<std::string> labels);
  Task TakeNewestCatalogue();
  Task Download(std::vector<std::string> labels);

  LoadOperationHandle Begin(LoadOperation operation);
  Task RunLoad(LoadOperationHandle load);
  /// True when somebody has taken it.
  bool HandOver(const LoadOperation& load, const AnyAsset& asset) const;
  void TellFailure(const LoadOperation& load) const;
  void LogStep(std::string_view step, const LoadOperation& load) const;
  /// `caller` names the operation in the log.
  void ReleaseWhere(
      std::string_view caller,
      const std::function<bool(const AnyAssetHandle& load, uint64_t number)>& condition);

  bool _isAway = false;
  TaskHandle _awaiting;
  bool _isNowhere = false;  ///< the endpoint knows no place on the web
  Seconds _rest = 1;        // before its place is asked again

  // Set for a developer who wants to see every step.
  bool _logAll = false;

  BOOST_DESCRIBE_CLASS(AssetLoader, (Component), (), (), (_logAll))
};

/// One call of `Load`, without its type.
struct AssetLoader::LoadOperation {
  Ref<Entity> context;
  std::string key;
  std::function<void(const AnyAsset&)> succeeded;
  std::function<void()> failed;
  bool warn = true;
  bool verbose = false;

  std::function<AnyAssetHandle(std::function<void(const AnyAsset&)> onEach)> start;
  /// The first asset of a load that has succeeded, if that was for the same type.
  AnyAsset (*firstOf)(const AnyAssetHandle& loaded) = nullptr;

  uint64_t number = 0;
  AnyAssetHandle handle;  // empty until the load has been started
  bool released = false;
};

template <class T>
AssetLoader::LoadOperationHandle AssetLoader::Load(LoadParams<T> params) {
  LoadOperation load{.context = params.RequestingContext,
                     .key = std::move(params.AssetKey),
                     .failed = std::move(params.OnLoadFailedAction),
                     .warn = params.WarnOnLoadFailed,
                     .verbose = params.Verbose};
  if (params.OnLoadSuccessAction) {
    load.succeeded = [action = std::move(params.OnLoadSuccessAction)](const AnyAsset& asset) {
      action(std::static_pointer_cast<const T>(asset));
    };
  }
  load.start = [key = load.key](std::function<void(const AnyAsset&)> onEach) {
    return AssetHandle<T>(Assets::LoadAny(key, typeid(T), std::move(onEach)));
  };
  load.firstOf = [](const AnyAssetHandle& loaded) -> AnyAsset {
    return AssetHandle<T>(loaded).Result();
  };
  return Begin(std::move(load));
}
