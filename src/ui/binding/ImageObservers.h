#pragma once

#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/PictureLoad.h"
#include "ui/binding/ProgressElements.h"
#include "ui/binding/ValueElements.h"

class Graphic;
class Image;

// Pictures, most of them loaded by their keys when they are to be shown.

class AssetKeyDataObserver : public DataObserver<AssetKeyDataElement> {
  void ObserverAwake() override;
  void UpdateState() override;
  void OnLoaded(bool shown);

  Ref<Image> _image = MayBeMissing;
  bool _setNativeSize = false;
  /// For cells that are used again: the former picture doesn't stay until the next has arrived.
  bool _hideWhileLoading = false;
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(AssetKeyDataObserver, (DataObserver<AssetKeyDataElement>), (), (),
                       (_dataTag, _image, _setNativeSize, _hideWhileLoading))
};

/// A card's picture, or its reflection on the ground: mirrored and half transparent. Where
/// reflections aren't supported, nothing is shown in their place.
class MainImageObserver : public DataObserver<MainImageDataElement> {
  void ObserverAwake() override;
  void UpdateState() override;
  void OnLoaded(bool shown);
  void ShowReflection();

  Ref<Image> _image = MayBeMissing;
  bool _setNativeSize = false;
  bool _supportsReflection = false;
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(MainImageObserver, (DataObserver<MainImageDataElement>), (), (),
                       (_dataTag, _image, _setNativeSize, _supportsReflection))
};

/// The dots of a halftone ground.
class HalftoneMaterialTextureAssetKeyDataObserver : public DataObserver<AssetKeyDataElement> {
  void UpdateState() override;
  void OnLoaded(const AssetHandle<Sprite>& load);

  Ref<Graphic> _image = MayBeMissing;
  std::string _cachedAssetKey;
  AssetHandle<Sprite> _load;

  BOOST_DESCRIBE_CLASS(HalftoneMaterialTextureAssetKeyDataObserver,
                       (DataObserver<AssetKeyDataElement>), (), (), (_dataTag, _image))
};

/// A picture that is there already.
class SpriteDataObserver : public DataObserver<SpriteDataElement> {
  void ObserverAwake() override;
  void UpdateState() override;

  Ref<Image> _image = MayBeMissing;

  BOOST_DESCRIBE_CLASS(SpriteDataObserver, (DataObserver<SpriteDataElement>), (), (),
                       (_dataTag, _image))
};

/// What is behind a skin's picture, by its rarity.
class RarityDataObserver : public DataObserver<IntDataElement> {
  void UpdateState() override;

  Ref<Image> _image = MayBeMissing;
  /// "SkinPlatforms" has what a skin stands on.
  std::string _folder = "StyleBytes";
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(RarityDataObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _image, _folder))
};

/// A card class: its icon, its colour behind that, or one of the two.
class ClassIconDataObserver : public DataObserver<ClassDataElement> {
  void UpdateState() override;

  Ref<Image> _backing = MayBeMissing;
  Ref<Image> _icon = MayBeMissing;
  bool _alternateColor = false;
  bool _darkenColor = false;
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(ClassIconDataObserver, (DataObserver<ClassDataElement>), (), (),
                       (_dataTag, _backing, _icon, _alternateColor, _darkenColor))
};

/// The same in the class's other colour.
class ClassIconDataObserver_AltColor : public DataObserver<ClassDataElement> {
  void UpdateState() override;

  Ref<Image> _backing = MayBeMissing;
  Ref<Image> _icon = MayBeMissing;
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(ClassIconDataObserver_AltColor, (DataObserver<ClassDataElement>), (), (),
                       (_dataTag, _backing, _icon))
};

/// The logo of the game mode that a milestone unlocks. Without one, its object is off.
class MilestoneGameModeDataObserver : public DataObserver<MilestoneGameModeDataElement> {
  void UpdateState() override;

  Ref<Image> _gameIcon = MayBeMissing;
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(MilestoneGameModeDataObserver, (DataObserver<MilestoneGameModeDataElement>),
                       (), (), (_dataTag, _gameIcon))
};
