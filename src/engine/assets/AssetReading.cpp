#include "engine/assets/AssetStore.h"
#include "engine/device/Crypto.h"
#include "engine/device/Files.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Template.h"

// How the store's files are read and decoded on other threads.

namespace {
// The graphics card takes a texture over when it is first drawn, which takes up to 30 ms for a big
// one: hand out no more than two of those a frame.
constexpr int64_t kPixelsPerFrame = 2 * 2048 * 2048;
}  // namespace

/// A file on its way through the threads.
struct AssetStore::Reading {
  std::weak_ptr<Asset> asset;
  std::weak_ptr<ContentSource> source;
  AnyAssetReader read;
  AssetFile file;
  /// What has just come and has no room on the device.
  std::optional<std::string> unkept;
  std::shared_ptr<const void> object;
  std::shared_ptr<void> spareMemory;
  bool damaged = false;
  bool repeated = false;
};

void AssetStore::Read(const std::shared_ptr<Asset>& asset, const AnyAssetReader& read) {
  auto reading = std::make_shared<Reading>();
  reading->asset = asset;
  reading->source = asset->source;
  reading->read = read;
  reading->file.key = asset->key;
  reading->file.entry = asset->entry;
  if (asset->type == typeid(Texture)) reading->spareMemory = Texture::ExpectReading();
  _waiting.push_back(reading);
  ReadNext();
}

// Only a few at a time, so that what is asked for next needn't queue behind pictures. When nothing
// but pictures is under way, enough for the workers to go on while the main thread is busy.
void AssetStore::ReadNext() {
  while (_underWay < (_othersUnderWay > 0 ? 2 : 8) * _workers->Threads() && !_waiting.empty()) {
    // Pictures take long, and the other assets may name more of them.
    auto next = std::ranges::find_if(_waiting, [](const auto& each) {
      return each->file.entry.kind != Catalogue::Kind::Sprite;
    });
    if (next == _waiting.end()) next = _waiting.begin();
    auto reading = std::move(*next);
    _waiting.erase(next);
    auto source = reading->source.lock();
    auto asset = reading->asset.lock();
    if (!asset) continue;  // nobody wants it any more
    if (!source) {
      asset->error = "its content was closed";
      MakeFromOther(asset, *asset);
      continue;
    }
    const std::string& path = reading->file.entry.file;
    ContentSource::Place place = source->Locate(path);
    if (reading->unkept) {
      const auto about = source->Offers().files.find(path);
      place = {path, about == source->Offers().files.end() ? "" : about->second.sha256};
    } else if (place.path.empty()) {
      Fetch(reading, *source);
      continue;
    }
    ++_underWay;
    _othersUnderWay += reading->file.entry.kind != Catalogue::Kind::Sprite;
    _workers
        ->Run([reading, place] {
          AssetFile& file = reading->file;
          auto bytes = std::exchange(reading->unkept, {});
          if (!bytes) bytes = ReadWholeFile(place.path);
          if (!bytes || (!place.sha256.empty() && Sha256(*bytes) != place.sha256)) {
            reading->damaged = !place.sha256.empty();
            file.error = fmt::format("can't read {}", place.path.string());
            return;
          }
          file.bytes = *std::move(bytes);
          reading->object = reading->read(file);
          file.bytes = {};
          reading->spareMemory = nullptr;
        })
        .Then([self = weak_from_this(), reading](const Future<void>& result) {
          auto here = self.lock();
          if (!here) return;
          if (!result.Succeeded()) reading->file.error = result.Error();
          here->OnRead(reading);
        });
  }
}

void AssetStore::Fetch(const std::shared_ptr<Reading>& reading, ContentSource& source) {
  const auto goOn = [self = weak_from_this(), reading](const auto& fetched) {
    auto here = self.lock();
    auto asset = reading->asset.lock();
    if (!here || !asset) return;
    if (!fetched.Succeeded()) {
      asset->error = fetched.Error();
      return here->MakeFromOther(asset, *asset);
    }
    here->_waiting.push_back(reading);
    here->ReadNext();
  };
  const std::string& file = reading->file.entry.file;
  if (source.HasRoomFor(file)) return source.Fetch(file).Then(goOn);
  source.FetchUnkept(file).Then([reading, goOn](const Future<std::string>& fetched) {
    if (fetched.Succeeded()) reading->unkept = fetched.Value();
    goOn(fetched);
  });
}

void AssetStore::OnRead(const std::shared_ptr<Reading>& reading) {
  auto asset = reading->asset.lock();
  if (asset && reading->object && asset->type == typeid(Texture)) {
    if (_pixelsThisFrame >= kPixelsPerFrame) {
      MainThread::Post([self = weak_from_this(), reading] {
        if (auto here = self.lock()) here->OnRead(reading);
      });
      return;
    }
    if (_pixelsThisFrame == 0) {
      MainThread::Post([self = weak_from_this()] {
        if (auto here = self.lock()) here->_pixelsThisFrame = 0;
      });
    }
    auto* texture = static_cast<const Texture*>(reading->object.get());
    _pixelsThisFrame += int64_t(texture->Width()) * texture->Height();
  }
  --_underWay;
  _othersUnderWay -= reading->file.entry.kind != Catalogue::Kind::Sprite;
  ReadNext();
  if (!asset) return;
  if (reading->damaged && !reading->repeated) {
    // The kept copy was damaged on the device.
    reading->repeated = true;
    reading->damaged = false;
    reading->file.error.clear();
    if (auto source = reading->source.lock()) source->ForgetFile(reading->file.entry.file);
    _waiting.push_back(reading);
    return ReadNext();
  }
  if (!reading->object) {
    const std::string& error = reading->file.error;
    return Fail(*asset, fmt::format("{}: {}", reading->file.entry.file,
                                    error.empty() ? "it can't be used" : error));
  }
  asset->object = std::move(reading->object);
  std::vector<std::shared_ptr<Asset>> needs;
  for (const auto& [name, type] : reading->file.needs) {
    std::vector<std::string> keys = KeysOf(name);
    if (keys.empty() && !FindTemplate(name)) {  // code adds templates too
      Report(name, fmt::format("there is no such key, but {} names it", asset->key));
    }
    for (const std::string& key : keys) {
      needs.push_back(Demand(key, type == typeid(void) ? UsualType(key) : type));
    }
  }
  Await(asset, needs);
}
