#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/Future.h"
#include "engine/assets/AssetType.h"
#include "engine/assets/Assets.h"
#include "engine/assets/ContentSource.h"
#include "engine/assets/Workers.h"

/// One asset of one type. It lives while somebody needs it: a load, another asset, or whoever holds
/// the object itself.
struct Asset {
  enum class State { Loading, Loaded, Failed };

  std::string key;
  std::type_index type = typeid(void);
  State state = State::Loading;
  std::string error;
  /// The copy that it is made from.
  std::weak_ptr<ContentSource> source;
  Catalogue::Entry entry;
  std::shared_ptr<const void> object;
  std::vector<std::shared_ptr<Asset>> needs;
  int awaited = 0;
  std::vector<std::function<void(Asset& ended)>> waiters;

  /// The object, keeping all that it needs.
  static std::shared_ptr<const void> Object(const std::shared_ptr<Asset>& asset) {
    return {asset, asset->object.get()};
  }
};

/// What a handle stands for: everything under one key.
struct detail::AssetLoad {
  std::string key;
  std::type_index type = typeid(void);
  std::function<void(const std::shared_ptr<const void>&)> onEach;
  bool newest = false;
  std::vector<std::shared_ptr<Asset>> assets;
  size_t awaited = 0;
  std::string error;
  bool released = false;
  Promise<void> promise;
};

/// Keeps track of what is loaded and under way behind `Assets`.
class AssetStore : public std::enable_shared_from_this<AssetStore> {
 public:
  AssetStore();
  ~AssetStore();

  Future<void> Open(const AssetOptions& options);
  /// Where updates and downloads come from.
  ContentSource& Base() { return *_sources.front(); }

  void Load(const std::shared_ptr<detail::AssetLoad>& load);
  std::shared_ptr<const void> Find(std::string_view key, std::type_index type);
  void Add(std::string key, std::type_index type, std::shared_ptr<const void> object);

  bool OnlyPicturesAreLeft() const;
  bool IsLoading() const;
  bool Exists(std::string_view key) const { return !KeysOf(key).empty(); }
  /// An update has brought a copy other than the one that the game has begun with.
  bool HasNewer(std::string_view key) const;
  std::vector<std::string> Keys(std::string_view prefix) const;
  std::filesystem::path PathOf(const std::string& file) const;

  /// Gets each failure once; without it they are logged.
  Assets::ErrorHook onError;

 private:
  /// What an asset is found by. Looking up needs no copy of the key: `Find` is called for every
  /// picture of a screen.
  struct IdView {
    std::type_index type;
    std::string_view key;
    bool operator==(const IdView&) const = default;
  };
  struct Id {
    std::type_index type;
    std::string key;
    operator IdView() const { return {type, key}; }  // NOLINT
  };
  struct SameId {
    using is_transparent = void;
    bool operator()(const IdView& a, const IdView& b) const { return a == b; }
    size_t operator()(const IdView& id) const {
      return std::hash<std::string_view>()(id.key) ^ id.type.hash_code();
    }
  };
  struct Found {
    ContentSource* source = nullptr;
    const Catalogue::Entry* entry = nullptr;
  };
  struct Reading;

  std::shared_ptr<ContentSource> Nothing() const;
  Found Locate(std::string_view key) const;
  Found Newest(std::string_view key) const;
  static std::string WholeFile(const Found& found);
  std::vector<std::string> KeysOf(std::string_view key) const;
  std::shared_ptr<Asset> Alive(const IdView& id) const;
  std::type_index UsualType(const std::string& key) const;

  void Begin(const std::shared_ptr<detail::AssetLoad>& load);
  void OnEnded(detail::AssetLoad& load, const std::shared_ptr<Asset>& asset);
  std::shared_ptr<Asset> Demand(const std::string& key, std::type_index type);
  std::shared_ptr<Asset> Demand(const std::string& key, std::type_index type, const Found& found);
  std::shared_ptr<Asset> DemandNewest(const std::string& key, std::type_index type);
  void Make(const std::shared_ptr<Asset>& asset, const Found& found);
  void MakeFromOther(const std::shared_ptr<Asset>& asset, const Asset& failed);
  void Read(const std::shared_ptr<Asset>& asset, const AnyAssetReader& read);
  void ReadNext();
  void Fetch(const std::shared_ptr<Reading>& reading, ContentSource& source);
  void OnRead(const std::shared_ptr<Reading>& reading);
  void Await(const std::shared_ptr<Asset>& asset, const std::vector<std::shared_ptr<Asset>>& needs);
  static bool Reaches(const Asset& from, const Asset& to);
  void NeedEnded(const std::shared_ptr<Asset>& asset);
  void Fail(Asset& asset, std::string error);
  void End(Asset& asset, Asset::State state);
  void Report(const std::string& key, const std::string& error);

  std::shared_ptr<Workers> _workers;
  std::vector<std::shared_ptr<ContentSource>> _sources;
  std::vector<std::shared_ptr<ContentSource>> _formerSources;  // for what is still being read
  std::string _place;                                          // that is open
  bool _open = false;
  std::vector<std::weak_ptr<detail::AssetLoad>> _loads;
  std::map<std::string, std::shared_ptr<Asset>, std::less<>> _added;
  std::unordered_map<Id, std::weak_ptr<Asset>, SameId, SameId> _assets;
  std::deque<std::shared_ptr<Reading>> _waiting;
  int _underWay = 0, _othersUnderWay = 0;  // all files, and those that aren't pictures
  int64_t _pixelsThisFrame = 0;
  std::set<std::string> _reported;
};
