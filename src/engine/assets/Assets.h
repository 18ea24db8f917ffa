#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <utility>
#include <vector>

#include "engine/Future.h"
#include "engine/assets/Catalogue.h"
#include "engine/draw/Sprite.h"

namespace detail {
struct AssetLoad;
}

/// A load under way or done, whatever its type. Copies mean the same load. What it loaded stays
/// loaded until it is released or its last copy is gone; what is on screen by then keeps what it
/// shows.
class AnyAssetHandle {
 public:
  AnyAssetHandle() = default;

  /// Whether it stands for a load; no longer after `Release`.
  explicit operator bool() const;
  bool operator==(const AnyAssetHandle&) const = default;

  const std::string& Key() const;
  /// Ended, well or not.
  bool Done() const;
  /// All that the key stands for is there.
  bool Succeeded() const;
  const std::string& Error() const;
  /// For tasks, which wait with `co_await`. A load released before its end ends as cancelled.
  Future<void> Ended() const;
  /// Once for all copies. A second time is the caller's mistake: it changes nothing and is
  /// logged.
  void Release();

 protected:
  explicit AnyAssetHandle(std::shared_ptr<detail::AssetLoad> load) : _load(std::move(load)) {}
  bool Is(std::type_index type) const;
  std::vector<std::shared_ptr<const void>> Objects() const;

  std::shared_ptr<detail::AssetLoad> _load;
};

template <class T>
class AssetHandle : public AnyAssetHandle {
 public:
  AssetHandle() = default;
  explicit AssetHandle(std::shared_ptr<detail::AssetLoad> load) : AnyAssetHandle(std::move(load)) {}
  /// Empty when the load was for another type.
  explicit AssetHandle(const AnyAssetHandle& any) : AnyAssetHandle(any) {
    if (!Is(typeid(T))) _load = nullptr;
  }

  /// What has been loaded. A sheet's name ("Icons") gives all of its entries.
  std::vector<std::shared_ptr<const T>> Results() const {
    std::vector<std::shared_ptr<const T>> results;
    for (auto& each : Objects()) results.push_back(std::static_pointer_cast<const T>(each));
    return results;
  }
  /// The first one, or none.
  std::shared_ptr<const T> Result() const {
    auto results = Results();
    return results.empty() ? nullptr : results.front();
  }
  /// Calls back however the load ended; within this call when it has.
  void Then(std::function<void(const AssetHandle&)> callback) const {
    Ended().Then([copy = *this, callback = std::move(callback)](auto&) { callback(copy); });
  }
};

/// The download of some labels' files, in bytes. It goes on whether or not somebody watches.
struct ContentDownload {
  std::function<int64_t()> done;
  int64_t total = 0;
  Future<void> result;
};

struct AssetOptions {
  /// Where content comes from: a folder, or an http(s) address. Asked anew for each file. Empty:
  /// the web, but nobody knows its address; what the device has of it will do.
  std::function<std::string()> base;
  /// A folder that comes with the application, for what must be there before the first download.
  /// Keys that the base has too are taken from the base, but files that are the same in both
  /// needn't be downloaded.
  std::filesystem::path builtIn;
  /// Keeps what was downloaded.
  std::filesystem::path cache;
};

/// Everything that is looked up by key: pictures, templates, characters. A key is "Folder/Name" or
/// "Sheet[Entry]"; a catalogue beside the files says what there is. Belongs to the main thread;
/// files are read, checked and decoded on others.
///
///     Assets::Open({.base = [] { return "build/content"; }});
///     Assets::Load<Sprite>("Icons[Coin]").Then([](const AssetHandle<Sprite>& coin) { ... });
///     if (auto coin = Assets::Find<Sprite>("Icons[Coin]")) ...  // loaded already?
///
/// What can't be loaded is a failed handle and one line in the log with its key.
namespace Assets {

/// Reads the catalogues. Loads asked for earlier wait for it. Without a connection last time's
/// catalogue is used.
Future<void> Open(AssetOptions options);
/// Ends all loads and forgets everything. What others hold stays valid.
void Close();

/// Takes over the newest catalogue, which may take a slow line half a minute. Loaded assets stay as
/// they are. Pictures that are loaded next are new as soon as the device has them; pages, texts and
/// sounds belong together and are new after the next start, if the device has all by then.
Future<void> Update();

/// Before and after the making of the game. If that has twice not ended with the same content from
/// the web, the next start uses what comes with the application.
void BeginTrial();
void EndTrial();
/// A menu has opened, so all is well. Trials that haven't ended no longer count: the player may
/// have closed the game himself.
void EndTrials();

/// All that the present loads need is known. What is left to do is pictures, on other threads:
/// the main thread needn't come by for them to go on.
bool OnlyPicturesAreLeft();
/// Something that has been asked for is still on its way.
bool IsLoading();

/// What the device still lacks of the files with one of these labels.
int64_t MissingBytes(const std::vector<std::string>& labels);
ContentDownload Download(const std::vector<std::string>& labels);
/// Removes a label's downloaded files from the device.
void ClearCache(std::string_view label);

/// Whether the key stands for anything, of whatever type.
bool Exists(std::string_view key);
/// All keys that begin with this, in alphabetical order.
std::vector<std::string> Keys(std::string_view prefix = {});
/// Where a file of the content can be read, such as "Look.jsonc", for code that needs no key.
/// Empty: nowhere.
std::filesystem::path PathOf(const std::string& file);

std::shared_ptr<detail::AssetLoad> LoadAny(
    std::string key, std::type_index type,
    std::function<void(const std::shared_ptr<const void>&)> onEach);
std::shared_ptr<const void> FindAny(std::string_view key, std::type_index type);
void AddAny(std::string key, std::type_index type, std::shared_ptr<const void> object);

/// Loads all that the key stands for, and what that needs in turn. `onEach` gets each asset as it
/// arrives: within this call what is loaded already.
template <class T>
AssetHandle<T> Load(std::string key,
                    std::function<void(const std::shared_ptr<const T>&)> onEach = nullptr) {
  std::function<void(const std::shared_ptr<const void>&)> untyped;
  if (onEach) {
    untyped = [onEach = std::move(onEach)](const std::shared_ptr<const void>& object) {
      onEach(std::static_pointer_cast<const T>(object));
    };
  }
  return AssetHandle<T>(LoadAny(std::move(key), typeid(T), std::move(untyped)));
}

/// After an update: the text that the next start will find under this key. An empty handle if that
/// is the one that the game has begun with.
AssetHandle<std::string> LoadNewerText(const std::string& key);

/// What is loaded under this key by now, or none.
template <class T>
std::shared_ptr<const T> Find(std::string_view key) {
  return std::static_pointer_cast<const T>(FindAny(key, typeid(T)));
}

/// Puts something made by code under a key, before all catalogues, until `Close`.
template <class T>
void Add(std::string key, std::shared_ptr<const T> object) {
  AddAny(std::move(key), typeid(T), std::move(object));
}

/// Gets each failure once, instead of the log, until `Close`.
using ErrorHook = std::function<void(const std::string& key, const std::string& error)>;
void SetErrorHook(ErrorHook hook);

}  // namespace Assets
