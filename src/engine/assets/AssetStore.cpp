/*
 * Turns requests for keys into finished assets and shares them among all who ask. A request goes
 * from Load to Begin, which demands an asset for each key; Make then hands it to a registered
 * reader or, for a sprite, lets it wait for its sheet. Endings travel back through End, which
 * calls the waiters: NeedEnded counts down what an asset waits for, OnEnded what a load waits for,
 * until the load's promise ends. The table of catalogue assets holds weak pointers, so they vanish
 * with their last user, while added ones are owned here. Until Open has heard from its sources,
 * loads of catalogue keys wait in a list.
 */
#include "engine/assets/AssetStore.h"

#include <thread>

#include "engine/Log.h"
#include "engine/device/Crypto.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Template.h"

namespace {
struct RegisteredType {
  Catalogue::Kind kind;
  AnyAssetReader read;
};

// Built at the first call, because registrations run while the program's static objects are still
// being set up, in no fixed order between modules.
std::map<std::type_index, RegisteredType>& Types() {
  static std::map<std::type_index, RegisteredType> types;
  return types;
}

// All entries of a sheet share its texture, so that is known by its file.
bool IsWholeFile(std::type_index type) {
  return type == typeid(Texture);
}

bool IsPicture(Catalogue::Kind kind) {
  return kind == Catalogue::Kind::Sprite || kind == Catalogue::Kind::Skeleton;
}

// Sprites are answered first, since the type registered for their kind is the texture. A kind
// without a reader gives void, which Make turns into a failure.
std::type_index TypeOf(Catalogue::Kind kind) {
  if (kind == Catalogue::Kind::Sprite) return typeid(Sprite);
  for (const auto& [type, registered] : Types()) {
    if (registered.kind == kind) return type;
  }
  return typeid(void);
}

std::shared_ptr<const Sprite> MakeSprite(const std::string& key, const Catalogue::Entry& entry,
                                         std::shared_ptr<const Texture> texture) {
  float width = texture->Width(), height = texture->Height();
  // An entry without a part stands for the whole texture.
  Box part = entry.part.width > 0 ? entry.part : Box{0, 0, width, height};
  auto sprite = std::make_shared<Sprite>();
  sprite->texture = std::move(texture);
  // As fractions of the texture: a part at x 64 that is 32 wide, in a texture of 256, gives 0.25
  // and 0.125.
  sprite->uv = {part.x / width, part.y / height, part.width / width, part.height / height};
  sprite->size = entry.size.x > 0 ? entry.size : part.Size();
  sprite->trimmed = entry.trimmed;
  sprite->border = entry.border;
  sprite->key = key;
  return sprite;
}
}  // namespace

void RegisterAssetType(std::type_index type, Catalogue::Kind kind, AnyAssetReader reader) {
  Types().insert_or_assign(type, RegisteredType{kind, std::move(reader)});
}

// Half of the hardware threads, but one to four: 2 give 1, 6 give 3, 16 give 4, and an unknown
// number, reported as 0, gives 1. The workers are declared before the sources, so Nothing() can
// already pass them on.
AssetStore::AssetStore()
    : _workers(std::make_shared<Workers>(
          std::clamp<int>(int(std::thread::hardware_concurrency()) / 2, 1, 4))),
      _sources{Nothing()} {}

// There is always a source to ask.
std::shared_ptr<ContentSource> AssetStore::Nothing() const {
  return std::make_shared<ContentSource>([] { return std::string(); }, "", _workers);
}

AssetStore::~AssetStore() {
  _workers->End();
  // Waiters and callbacks that hold the store weakly can't lock it any more by now, so no load
  // would end by itself. The list is taken out first, so nothing that runs on cancelling can
  // change it during the walk.
  for (const auto& each : std::exchange(_loads, {})) {
    if (auto load = each.lock()) load->promise.Cancel();
  }
}

// Opens all sources side by side; the callback of the last one to answer switches over, begins the
// waiting loads and ends the promise. The three settings joined by line breaks identify what is
// open, so even empty settings give a text that isn't empty.
Future<void> AssetStore::Open(const AssetOptions& options) {
  const std::string place = fmt::format("{}\n{}\n{}", options.base ? options.base() : "",
                                        options.builtIn.string(), options.cache.string());
  if (_open && place == _place) {
    // Whoever starts the game has opened the same already.
    Promise<void> done;
    done.Complete();
    return done.GetFuture();
  }

  // Shared by the callbacks of all sources, and alive until the last of them is gone.
  struct Opening {
    std::vector<std::shared_ptr<ContentSource>> sources;
    size_t awaited;
    std::string error;
    Promise<void> promise;
  };
  auto opening = std::make_shared<Opening>();
  auto& sources = opening->sources;
  if (options.base) {
    // The base goes first: lookups ask the sources in order, and Base() is the front one.
    sources.push_back(std::make_shared<ContentSource>(options.base, options.cache, _workers));
  }
  if (!options.builtIn.empty()) {
    auto folder = [path = options.builtIn.string()] { return path; };
    sources.push_back(std::make_shared<ContentSource>(folder, "", _workers));
    if (options.base) sources.front()->SpareDownloadsOf(sources.back());
  }
  if (sources.empty()) sources.push_back(Nothing());
  opening->awaited = sources.size();
  // What is asked for meanwhile waits for the catalogues; what is under way still has the old ones.
  const bool isFirst = _place.empty();
  // With the application's own content it can begin, and the rest may come later.
  const bool isUsable = !options.builtIn.empty();
  _open = false;
  // At first there is nothing older to keep, so the new sources count at once. Later the old ones
  // stay in place until the new ones have answered.
  if (isFirst) _sources = sources;

  Future<void> result = opening->promise.GetFuture();
  for (const auto& source : std::vector(sources)) {
    source->Open().Then([self = weak_from_this(), opening, place, isFirst,
                         isUsable](const Future<void>& opened) {
      auto here = self.lock();
      if (!here) return;
      if (!opened.Succeeded()) {
        LogError("content: {}", opened.Error());
        opening->error = opened.Error();
      }
      // A source that failed is counted too, or the opening would never end.
      if (--opening->awaited > 0) return;
      here->_open = true;
      // A later opening that had an error replaces the old sources only if there is built-in
      // content to fall back on. The former ones are kept because assets refer to their source
      // only weakly.
      if (!isFirst && (isUsable || opening->error.empty())) {
        here->_formerSources = std::exchange(here->_sources, opening->sources);
      }
      // Only an opening without errors is remembered; otherwise the shortcut at the top would skip
      // another try.
      if (opening->error.empty()) here->_place = place;
      // Walks a copy, since beginning a load can call receivers that ask for more and so change
      // the list. A count of 0 on a load that hasn't ended means that it hasn't begun.
      for (const auto& each : std::vector(here->_loads)) {
        auto load = each.lock();
        if (load && load->awaited == 0 && !load->promise.GetFuture().Ended()) here->Begin(load);
      }
      // Fails if any source did, even when the built-in content has been taken into use.
      opening->error.empty() ? opening->promise.Complete() : opening->promise.Fail(opening->error);
    });
  }
  return result;
}

void AssetStore::Load(const std::shared_ptr<detail::AssetLoad>& load) {
  // Ended loads are dropped only when the list is full, say with 8 entries in room for 8, so most
  // calls don't pay for a sweep.
  if (_loads.size() == _loads.capacity()) {  // before it grows
    std::erase_if(_loads, [](const auto& each) {
      auto load = each.lock();
      return !load || load->promise.GetFuture().Ended();
    });
  }
  _loads.push_back(load);
  // Others begin when the catalogues are there.
  if (_open || _added.contains(load->key)) Begin(load);
}

// Finds the assets for a load and subscribes to those still under way. The load must not have
// begun before, as its list and count are set anew.
void AssetStore::Begin(const std::shared_ptr<detail::AssetLoad>& load) {
  std::vector<std::shared_ptr<Asset>> assets;
  for (const std::string& key : KeysOf(load->key)) {
    // Whoever asks for `void` takes what the catalogue says it is.
    const std::type_index type = load->type == typeid(void) ? UsualType(key) : load->type;
    const bool isNewer = load->newest && HasNewer(key);
    assets.push_back(isNewer ? DemandNewest(key, type) : Demand(key, type));
  }
  // The loop below walks the local list, because a receiver may release the load and thereby empty
  // this one.
  load->assets = assets;
  // One more than there are assets, held by this method until its last line. With two that are
  // loaded already it goes 3, 2, 1, 0, so the load can't end before all have been looked at.
  load->awaited = assets.size() + 1;
  if (assets.empty()) {
    load->error = "there is no such key";
    Report(load->key, load->error);
  }
  for (const auto& asset : assets) {
    // One that has ended calls no more waiters, so it is counted here.
    if (asset->state != Asset::State::Loading) {
      OnEnded(*load, asset);
      continue;
    }
    // The asset must not keep its load alive, hence the weak pointer. The list is copied for the
    // walk because the receiver may release the load in the middle.
    asset->waiters.push_back([self = weak_from_this(), weak = std::weak_ptr(load)](Asset& ended) {
      auto here = self.lock();
      auto load = weak.lock();
      if (!here || !load) return;
      for (const auto& each : std::vector(load->assets)) {
        if (each.get() == &ended) here->OnEnded(*load, each);
      }
    });
  }
  OnEnded(*load, nullptr);
}

// Counts one asset of a load as ended; null stands for the count that Begin holds. One failure
// doesn't stop the others: they are still handed over, and the load fails at the end with the
// first error.
void AssetStore::OnEnded(detail::AssetLoad& load, const std::shared_ptr<Asset>& asset) {
  if (load.released) return;
  if (asset && asset->state == Asset::State::Failed && load.error.empty())
    load.error = asset->error;
  if (asset && asset->state == Asset::State::Loaded && load.onEach) {
    // An exception must not get past here, or the count below would be skipped and the load would
    // never end.
    try {
      load.onEach(Asset::Object(asset));
    } catch (const std::exception& e) {
      LogError("asset {}: its receiver failed: {}", asset->key, e.what());
    }
  }
  // Asked again because the receiver may just have released the load, whose promise is cancelled
  // then.
  if (--load.awaited > 0 || load.released) return;
  load.onEach = nullptr;
  load.error.empty() ? load.promise.Complete() : load.promise.Fail(load.error);
}

// Gives only what is there now and begins no reading. An added object hides the catalogue's entry
// of the same key, even if its type is another one and the answer is therefore null.
std::shared_ptr<const void> AssetStore::Find(std::string_view key, std::type_index type) {
  std::shared_ptr<Asset> asset = Alive({type, key});
  if (auto added = _added.find(key); added != _added.end()) {
    asset = added->second->type == type ? added->second : nullptr;
  } else if (!asset && (type == typeid(Sprite) || IsWholeFile(type))) {
    // Textures are listed by file and checksum, not by key, so they are looked up that way here.
    const Found found = Locate(key);
    asset = found.entry ? Alive({typeid(Texture), WholeFile(found)}) : nullptr;
    // For a picture, its sheet is enough.
    if (asset && asset->state == Asset::State::Loaded && type == typeid(Sprite)) {
      // Ends before the call returns, since the sheet is loaded and there is nothing to wait for.
      asset = Demand(std::string(key), type);
    }
  }
  if (!asset || asset->state != Asset::State::Loaded || asset->type != type) return nullptr;
  return Asset::Object(asset);
}

// Replaces what was added under the key before; whoever still holds the former object keeps it.
void AssetStore::Add(std::string key, std::type_index type, std::shared_ptr<const void> object) {
  auto asset = std::make_shared<Asset>();
  asset->key = key;
  asset->type = type;
  asset->object = std::move(object);
  asset->state = Asset::State::Loaded;
  _added.insert_or_assign(std::move(key), std::move(asset));
}

// False until the catalogues are open, as nobody knows before what will be asked for. An asset
// that has its object and only waits for others counts as read.
bool AssetStore::OnlyPicturesAreLeft() const {
  return _open && std::ranges::none_of(_assets, [](const auto& each) {
           const auto asset = each.second.lock();
           const bool isUnread = asset && asset->state == Asset::State::Loading && !asset->object;
           return isUnread && asset->type != typeid(Texture) && asset->type != typeid(Sprite);
         });
}

// Loads that wait for the catalogues have no assets yet and don't count.
bool AssetStore::IsLoading() const {
  return std::ranges::any_of(_assets, [](const auto& each) {
    const auto asset = each.second.lock();
    return asset && asset->state == Asset::State::Loading;
  });
}

// The first source with a path for the file decides; an empty path means that none has it.
std::filesystem::path AssetStore::PathOf(const std::string& file) const {
  for (const auto& source : _sources) {
    ContentSource& begun = source->Begun();
    auto place = begun.Locate(file);
    // Without its tables the game can't be used. A damaged sound is only silent.
    const bool isTable = file.ends_with(".json") || file.ends_with(".jsonc");
    // Only tables with a known checksum are compared. After a mismatch the copy is forgotten and
    // the source is asked once more; if it then has no path, the next source gets its turn.
    if (isTable && !place.sha256.empty() && Sha256OfFile(place.path) != place.sha256) {
      begun.ForgetFile(file);
      place = begun.Locate(file);
    }
    if (!place.path.empty()) return place.path;
  }
  return {};
}

std::vector<std::string> AssetStore::Keys(std::string_view prefix) const {
  // A set, because several sources may offer the same key; it also sorts the result.
  std::set<std::string> keys;
  auto take = [&](const auto& from) {
    // The keys are in order, so those with the prefix lie together: for "ui/" among "a", "ui/x",
    // "ui/y" and "v" the walk starts at "ui/x" and stops at "v".
    for (auto at = from.lower_bound(prefix); at != from.end(); ++at) {
      if (!at->first.starts_with(prefix)) break;
      keys.insert(at->first);
    }
  };
  for (const auto& source : _sources) {
    take(source->Offers().keys);
    take(source->Begun().Offers().keys);
  }
  take(_added);
  return {keys.begin(), keys.end()};
}

// The newest picture that the device has. The player waits for the web's only if there is no other.
// Pages name each other and their texts, so they stay those that the game has begun with.
AssetStore::Found AssetStore::Locate(std::string_view key) const {
  Found newest;
  for (const auto& source : _sources) {
    for (ContentSource* version : {source.get(), &source->Begun()}) {
      const auto& offered = version->Offers().keys;
      const auto found = offered.find(key);
      if (found == offered.end()) continue;
      const Found copy{version, &found->second};
      // The first hit is kept for the case that no copy is at hand.
      if (!newest.entry) newest = copy;
      // Anything but a picture is taken only from the version begun with. Both versions may be the
      // same one, hence the comparison of pointers.
      if (version != &source->Begun() && !IsPicture(copy.entry->kind)) continue;
      // A copy of another kind can't stand in for the newest one, since the key would change its
      // type.
      if (copy.entry->kind == newest.entry->kind && version->IsAtHand(copy.entry->file))
        return copy;
    }
  }
  return newest;
}

// Looks only at the latest catalogues and doesn't ask whether the file is at hand.
AssetStore::Found AssetStore::Newest(std::string_view key) const {
  for (const auto& source : _sources) {
    const auto found = source->Offers().keys.find(key);
    if (found != source->Offers().keys.end()) return {source.get(), &found->second};
  }
  return {};
}

bool AssetStore::HasNewer(std::string_view key) const {
  const Found newest = Newest(key);
  // Locate searches the same catalogues and more, so it has an entry whenever Newest has one. The
  // same file name with another checksum counts as newer.
  return newest.entry && WholeFile(newest) != WholeFile(Locate(key));
}

// With its checksum: the places in a newer sheet don't fit the older one, which may still be shown.
std::string AssetStore::WholeFile(const Found& found) {
  const auto& files = found.source->Offers().files;
  const auto file = files.find(found.entry->file);
  // A file that isn't listed is known by its name alone.
  return found.entry->file + (file == files.end() ? "" : file->second.sha256);
}

// The key itself, or all entries of the sheet that it names.
std::vector<std::string> AssetStore::KeysOf(std::string_view key) const {
  if (key.empty()) return {};
  // If "icons" is no key itself, it stands for "icons[a]", "icons[b]" and so on; the bracket keeps
  // "icons2[a]" out.
  if (_added.contains(key) || Locate(key).entry) return {std::string(key)};
  return Keys(std::string(key) + "[");
}

// Null both for what was never demanded and for what has vanished since, as old entries stay in
// the table.
std::shared_ptr<Asset> AssetStore::Alive(const IdView& id) const {
  auto found = _assets.find(id);
  return found == _assets.end() ? nullptr : found->second.lock();
}

// The asset under a key, which may be loaded, under way or begun just now.
std::shared_ptr<Asset> AssetStore::Demand(const std::string& key, std::type_index type) {
  const auto added = _added.find(key);
  if (added == _added.end()) return Demand(key, type, Locate(key));
  // An added object isn't replaced from the catalogue: the empty find makes the demand fail with a
  // message about the type.
  return added->second->type == type ? added->second : Demand(key, type, {});
}

std::shared_ptr<Asset> AssetStore::Demand(const std::string& key, std::type_index type,
                                          const Found& found) {
  // Two sprites on one sheet thus lead to the same texture, which is read once.
  Id id{type, found.entry && IsWholeFile(type) ? WholeFile(found) : key};
  // What failed is tried again.
  if (auto alive = Alive(id); alive && alive->state != Asset::State::Failed) return alive;
  auto asset = std::make_shared<Asset>();
  asset->key = key;
  asset->type = type;
  // Entered before it is made, so a demand for the same thing meanwhile gets this asset and
  // doesn't start another.
  _assets[id] = asset;
  if (found.entry) {
    Make(asset, found);
  } else {
    Fail(*asset, _added.contains(key) ? "it is of another type" : "there is no such key");
  }
  return asset;
}

// Nobody else finds it under its key.
std::shared_ptr<Asset> AssetStore::DemandNewest(const std::string& key, std::type_index type) {
  auto asset = std::make_shared<Asset>();
  asset->key = key;
  asset->type = type;
  // Begin comes here only after HasNewer, so there is an entry. The older asset stays in the
  // table, and Find goes on giving that one.
  Make(asset, Newest(key));
  return asset;
}

// Starts the work on an asset, or starts it over from another copy after a failure; that is why
// the old needs are cleared.
void AssetStore::Make(const std::shared_ptr<Asset>& asset, const Found& found) {
  asset->source = found.source->weak_from_this();
  // Copied, since the pointer leads into a catalogue that the asset may outlive.
  asset->entry = *found.entry;
  asset->needs.clear();
  const auto known = Types().find(asset->type);
  if (asset->type == typeid(Sprite) && found.entry->kind == Catalogue::Kind::Sprite) {
    // The sheet comes from the same copy as the entry, or the sprite's place in it might not fit.
    Await(asset, std::vector{Demand(asset->key, typeid(Texture), found)});
  } else if (known != Types().end() && known->second.kind == found.entry->kind) {
    Read(asset, known->second.read);
  } else {
    Fail(*asset, asset->type == typeid(void) ? "nothing here reads files of its kind"
                                             : "it is of another type");
  }
}

// After a failure, from a copy that can be had, if there is one. What has failed may be its sheet.
void AssetStore::MakeFromOther(const std::shared_ptr<Asset>& asset, const Asset& failed) {
  const Found other = Locate(asset->key);
  // The source that has just failed isn't tried again. If it is gone, the pointer is null and any
  // copy will do.
  const bool isThere = other.entry && other.source != asset->source.lock().get();
  // The entries of a sheet look for themselves: elsewhere they may be in several files.
  if (isThere && !IsWholeFile(asset->type)) return Make(asset, other);
  asset->error = failed.error;
  // While there is another copy nothing is reported, as the sprites waiting for this sheet will
  // turn to it.
  if (!isThere) Report(failed.key, failed.error);
  End(*asset, Asset::State::Failed);
}

std::type_index AssetStore::UsualType(const std::string& key) const {
  if (auto added = _added.find(key); added != _added.end()) return added->second->type;
  // The key must come from KeysOf, which gives only keys that were added or have an entry.
  return TypeOf(Locate(key).entry->kind);
}

// Lets an asset wait for others and ends it when they have ended. The count starts at 1, given
// back in the last line, so it can't reach 0 while needs are still being added.
void AssetStore::Await(const std::shared_ptr<Asset>& asset,
                       const std::vector<std::shared_ptr<Asset>>& needs) {
  asset->awaited = 1;
  for (const auto& need : needs) {
    // If A waits for B and B then names A, that need is left out of B. B ends without it, and A
    // after B.
    if (Reaches(*need, *asset)) {
      Report(asset->key, fmt::format("it needs itself, by way of {}", need->key));
      continue;
    }
    // Kept even if it has ended already, because this is what keeps it loaded.
    asset->needs.push_back(need);
    if (need->state != Asset::State::Loading) continue;
    ++asset->awaited;
    // Weak, because the asset owns its needs: a strong pointer back would keep both alive.
    need->waiters.push_back([self = weak_from_this(), weak = std::weak_ptr(asset)](Asset&) {
      auto here = self.lock();
      auto asset = weak.lock();
      if (here && asset) here->NeedEnded(asset);
    });
  }
  NeedEnded(asset);
}

// Whether `from` waits for `to`, directly or by way of others. Only what is still loading can wait.
bool AssetStore::Reaches(const Asset& from, const Asset& to) {
  std::vector<const Asset*> open{&from};
  std::set<const Asset*> seen;
  while (!open.empty()) {
    const Asset* each = open.back();
    open.pop_back();
    if (each == &to) return true;
    // Marking what was seen keeps shared needs from being searched twice.
    if (each->state != Asset::State::Loading || !seen.insert(each).second) continue;
    for (const auto& need : each->needs) open.push_back(need.get());
  }
  return false;
}

// Called once for each need that ended and once by Await. Only a sprite cares whether its need
// failed; others count as loaded without it.
void AssetStore::NeedEnded(const std::shared_ptr<Asset>& asset) {
  if (--asset->awaited > 0) return;
  if (asset->type == typeid(Sprite)) {
    // A copy of the pointer, as making the sprite anew clears the needs while the failed sheet is
    // still in use.
    const std::shared_ptr<Asset> sheet = asset->needs.front();
    if (sheet->state == Asset::State::Failed) return MakeFromOther(asset, *sheet);
    // Copies of the sprite keep the sheet known, too: what is still shown isn't loaded a second
    // time.
    asset->object = MakeSprite(asset->key, asset->entry,
                               std::static_pointer_cast<const Texture>(Asset::Object(sheet)));
  }
  End(*asset, Asset::State::Loaded);
}

void AssetStore::Fail(Asset& asset, std::string error) {
  asset.error = std::move(error);
  Report(asset.key, asset.error);
  End(asset, Asset::State::Failed);
}

// The state is set first because the waiters read it. They are taken out of the asset, so each is
// called once.
void AssetStore::End(Asset& asset, Asset::State state) {
  asset.state = state;
  for (const auto& waiter : std::exchange(asset.waiters, {})) waiter(asset);
}

void AssetStore::Report(const std::string& key, const std::string& error) {
  // The same error for the same key is told once in the store's life; a different error is told
  // again.
  if (!_reported.insert(key + "\n" + error).second) return;
  if (onError) {
    onError(key, error);
  } else {
    LogError("asset {}: {}", key, error);
  }
}
