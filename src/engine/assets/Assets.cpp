/*
 * Passes the public calls on to one shared store and registers the readers for pages, textures and
 * texts. A load is a record that the handle and the store share: it is filled in here, the store
 * works it off, and the handle reads its state or releases it. The store is made at the first call
 * that needs it and again after Close, so later calls find an empty one.
 */
#include "engine/assets/Assets.h"

#include "engine/Log.h"
#include "engine/assets/AssetStore.h"
#include "engine/assets/AssetType.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Template.h"

namespace {
std::shared_ptr<AssetStore> store;

std::shared_ptr<const Texture> ReadTexture(AssetFile& file) {
  return Texture::Read(std::move(file.bytes), file.entry.file, file.error);
}

std::shared_ptr<const std::string> ReadText(AssetFile& file) {
  return std::make_shared<std::string>(std::move(file.bytes));
}

// Faulty ones are assets too: they say what is wrong when first used, and the rest of them works.
std::shared_ptr<const TemplateFile> ReadTemplate(AssetFile& file) {
  auto read = TemplateFile::Read(file.key, std::move(file.bytes), file.entry.file);
  // Asked for here so that the pages it names are there when findLoadedTemplate looks for them.
  for (const std::string& key : read->Needs()) file.Need(key);
  return read;
}

const AssetType<TemplateFile> templates(Catalogue::Kind::Template, ReadTemplate);
// What matters is the initialiser: it runs at program start and lets pages find each other through
// the loaded assets.
const bool templatesFindEachOther = [] {
  findLoadedTemplate = [](std::string_view key) { return Assets::Find<TemplateFile>(key); };
  return true;
}();

// The files of sprites are read as textures; the store cuts the sprites out of them without a
// reader.
const AssetType<Texture> textures(Catalogue::Kind::Sprite, ReadTexture);
const AssetType<std::string> texts(Catalogue::Kind::Text, ReadText);

// The store must be owned by a shared pointer, since its callbacks hold it weakly.
AssetStore& Current() {
  if (!store) store = std::make_shared<AssetStore>();
  return *store;
}

}  // namespace

// Stays true after the load has ended, even with a failure, until it is released.
AnyAssetHandle::operator bool() const {
  return _load && !_load->released;
}
// The handle must have a load; LoadNewerText may return one without.
const std::string& AnyAssetHandle::Key() const {
  return _load->key;
}
bool AnyAssetHandle::Done() const {
  return Ended().Ended();
}
bool AnyAssetHandle::Succeeded() const {
  return Ended().Succeeded();
}
const std::string& AnyAssetHandle::Error() const {
  return _load->error;
}
Future<void> AnyAssetHandle::Ended() const {
  return _load ? _load->promise.GetFuture() : Future<void>();
}

void AnyAssetHandle::Release() {
  if (!_load) return;
  if (_load->released) return LogError("asset {}: released twice", _load->key);
  // Set first, so that an asset ending from now on is ignored by the store.
  _load->released = true;
  _load->onEach = nullptr;
  // Held until the function returns, after the promise is cancelled. Assets that nobody else needs
  // go then.
  auto assets = std::exchange(_load->assets, {});
  _load->promise.Cancel();
}

bool AnyAssetHandle::Is(std::type_index type) const {
  return _load && _load->type == type;
}

// Can be asked while the load is under way and then gives those loaded so far. Each object keeps
// its asset alive, even after a release.
std::vector<std::shared_ptr<const void>> AnyAssetHandle::Objects() const {
  std::vector<std::shared_ptr<const void>> objects;
  if (!_load) return objects;
  for (const auto& asset : _load->assets) {
    if (asset->state == Asset::State::Loaded) objects.push_back(Asset::Object(asset));
  }
  return objects;
}

Future<void> Assets::Open(AssetOptions options) {
  return Current().Open(options);
}
void Assets::Close() {
  // The store cancels its open loads as it goes. Objects held elsewhere stay valid, because they
  // share ownership of their assets.
  store = nullptr;
}

Future<void> Assets::Update() {
  return Current().Base().Update();
}
void Assets::BeginTrial() {
  Current().Base().BeginTrial();
}
void Assets::EndTrial() {
  Current().Base().EndTrial();
}
void Assets::EndTrials() {
  Current().Base().EndTrials();
}
bool Assets::OnlyPicturesAreLeft() {
  return Current().OnlyPicturesAreLeft();
}
bool Assets::IsLoading() {
  return Current().IsLoading();
}
int64_t Assets::MissingBytes(const std::vector<std::string>& labels) {
  return Current().Base().MissingBytes(labels);
}

ContentDownload Assets::Download(const std::vector<std::string>& labels) {
  ContentDownload download;
  // Asked before the fetching begins, while all that is missing still counts.
  download.total = MissingBytes(labels);
  download.result = Current().Base().FetchAll(labels, download.done);
  return download;
}

void Assets::ClearCache(std::string_view label) {
  Current().Base().ForgetLabel(label);
}

bool Assets::Exists(std::string_view key) {
  return Current().Exists(key);
}
std::vector<std::string> Assets::Keys(std::string_view prefix) {
  return Current().Keys(prefix);
}
std::filesystem::path Assets::PathOf(const std::string& file) {
  return Current().PathOf(file);
}

// The store keeps the load only weakly, so it lasts as long as somebody holds the returned
// pointer. For assets that are loaded already, the receiver is called before this returns.
std::shared_ptr<detail::AssetLoad> Assets::LoadAny(
    std::string key, std::type_index type,
    std::function<void(const std::shared_ptr<const void>&)> onEach) {
  auto load = std::make_shared<detail::AssetLoad>();
  load->key = std::move(key);
  load->type = type;
  load->onEach = std::move(onEach);
  Current().Load(load);
  return load;
}

AssetHandle<std::string> Assets::LoadNewerText(const std::string& key) {
  // Without a newer copy the handle is empty, so test it before use.
  if (!Current().HasNewer(key)) return {};
  auto load = std::make_shared<detail::AssetLoad>();
  load->key = key;
  load->type = typeid(std::string);
  // Makes the store read the latest copy apart from the one in use, which Find still returns.
  load->newest = true;
  Current().Load(load);
  return AssetHandle<std::string>(load);
}

std::shared_ptr<const void> Assets::FindAny(std::string_view key, std::type_index type) {
  return Current().Find(key, type);
}

void Assets::AddAny(std::string key, std::type_index type, std::shared_ptr<const void> object) {
  Current().Add(std::move(key), type, std::move(object));
}

// Belongs to the current store and has to be set again after Close.
void Assets::SetErrorHook(ErrorHook hook) {
  Current().onError = std::move(hook);
}
