#pragma once

#include <functional>
#include <memory>
#include <string>
#include <typeindex>
#include <utility>
#include <vector>

#include "engine/assets/Catalogue.h"

/// A file on its way to becoming an asset.
struct AssetFile {
  std::string key;
  Catalogue::Entry entry;
  std::string bytes;
  /// For a reader that gives no asset: what is wrong with the file.
  std::string error;

  /// Loads this key too, before the asset counts as loaded, and keeps it loaded as long as the
  /// asset lives. A key that fails is logged and doesn't hold the asset up. The type is needed only
  /// where a kind has several.
  void Need(std::string needed) { needs.emplace_back(std::move(needed), typeid(void)); }
  template <class T>
  void Need(std::string needed) {
    needs.emplace_back(std::move(needed), typeid(T));
  }

  std::vector<std::pair<std::string, std::type_index>> needs;
};

using AnyAssetReader = std::function<std::shared_ptr<const void>(AssetFile& file)>;
void RegisterAssetType(std::type_index type, Catalogue::Kind kind, AnyAssetReader reader);

/// Makes a kind of content loadable. Each module registers its own, beside the class:
///
///     static const AssetType<SkeletonData> registered(Catalogue::Kind::Skeleton, ReadSkeleton);
///
/// The reader runs on another thread, for several files at a time.
template <class T>
struct AssetType {
  using Reader = std::shared_ptr<const T> (*)(AssetFile& file);

  AssetType(Catalogue::Kind kind, Reader reader) {
    RegisterAssetType(typeid(T), kind, [reader](AssetFile& file) -> std::shared_ptr<const void> {
      return reader(file);
    });
  }
};
