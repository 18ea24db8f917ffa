/*
 * Draws pictures and class colours from published values. Most observers turn their value into an
 * asset key and hand it to a PictureLoad; the ones for plain keys and card pictures also compare
 * keys, so that a value published again starts no second load, and switch the image on after a
 * successful one. The halftone observer loads its texture itself and drops late results. Binding
 * comes before ObserverAwake, so a redraw may already have run when that hides an empty image.
 */
#include "ui/binding/ImageObservers.h"

#include "core/StringExtensions.h"
#include "data/cards/CardUtilities.h"
#include "data/cards/ColorPalette.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/game/GameModeMetaData.h"
#include "engine/draw/Material.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "ui/binding/ClassColors.h"

REGISTER_COMPONENT(AssetKeyDataObserver);
REGISTER_COMPONENT(MainImageObserver);
REGISTER_COMPONENT(HalftoneMaterialTextureAssetKeyDataObserver);
REGISTER_COMPONENT(SpriteDataObserver);
REGISTER_COMPONENT(RarityDataObserver);
REGISTER_COMPONENT(ClassIconDataObserver);
REGISTER_COMPONENT(ClassIconDataObserver_AltColor);
REGISTER_COMPONENT(MilestoneGameModeDataObserver);

namespace {
std::string IconOf(CardClass cardClass) {
  return "ClassIcons[" + CardUtilities::GetNameFromCardClass(cardClass) + "]";
}

void Present(Image& image, bool nativeSize) {
  image.SetEnabled(true);
  image.SetKeepAspect(true);
  if (nativeSize) image.SetNativeSize();
}

/// Without a picture it would be a white square, maybe for long: the server may have failed to tell
/// which one it is.
void HideEmpty(Image& image) {
  if (!image.GetSprite()) image.SetEnabled(false);
}
}  // namespace

void AssetKeyDataObserver::ObserverAwake() {
  HideEmpty(Target(_image));
}

void AssetKeyDataObserver::UpdateState() {
  Image& image = Target(_image);
  HideEmpty(image);
  const std::string& wanted = TypedData()->AssetKey();
  if (wanted.empty()) {
    _picture.Forget();
    image.SetSprite({});
    image.SetEnabled(false);
    return;
  }
  const std::string key = PictureLoad::ValidKey(wanted);
  if (key != _picture.Key()) {
    if (_hideWhileLoading) image.SetEnabled(false);
    _picture.Show(*this, image, key, [this](bool shown) { OnLoaded(shown); });
  } else if (_picture.IsShown()) {
    image.SetEnabled(true);
  }
}

void AssetKeyDataObserver::OnLoaded(bool shown) {
  if (shown) {
    Present(*_image, _setNativeSize);
  } else {
    _image->SetEnabled(false);
  }
}

void MainImageObserver::ObserverAwake() {
  HideEmpty(Target(_image));
}

void MainImageObserver::UpdateState() {
  Image& image = Target(_image);
  // Off until ShowReflection or OnLoaded decides anew, so a picture that is still loading stays
  // hidden.
  image.SetEnabled(false);
  const std::string& wanted = TypedData()->AssetKey();
  if (wanted.empty()) return _picture.Forget();
  const std::string key = PictureLoad::ValidKey(wanted);
  if (key == _picture.Key()) return ShowReflection();
  _picture.Show(*this, image, key, [this](bool shown) { OnLoaded(shown); });
}

void MainImageObserver::OnLoaded(bool shown) {
  if (!shown) return;
  Present(*_image, _setNativeSize);
  // Has to follow Present, which switches the image on: an unsupported reflection is switched off
  // again here.
  ShowReflection();
}

void MainImageObserver::ShowReflection() {
  if (!_picture.IsShown()) return;
  // Read at this moment, not when the load began, so that a flag that changed while the picture
  // was loading counts.
  const bool reflected = TypedData()->IsReflection();
  _image->SetEnabled(_supportsReflection || !reflected);
  if (!_supportsReflection) return;
  // A reflection gets a horizontal scale of -1 and an alpha of 0.5; the values of 1 undo both when
  // the same image shows an upright picture next.
  _image->GetRect().SetScale({reflected ? -1.f : 1.f, 1, 1});
  _image->SetAlpha(reflected ? 0.5f : 1);
}

void HalftoneMaterialTextureAssetKeyDataObserver::UpdateState() {
  const std::string& key = TypedData()->AssetKey();
  if (key == _cachedAssetKey) return;
  _cachedAssetKey = key;
  _load = {};
  if (key.empty()) return;
  _load = Assets::Load<Sprite>(key);
  _load.Then([self = Ref(*this)](const AssetHandle<Sprite>& load) {
    // A handle that is no longer the current one belongs to an earlier key, and its late result
    // must not replace the newer texture.
    if (self && load == self->_load) self->OnLoaded(load);
  });
}

void HalftoneMaterialTextureAssetKeyDataObserver::OnLoaded(const AssetHandle<Sprite>& load) {
  const auto texture = load.Result();
  if (!texture) {
    // Forgotten, so that publishing the same key again tries the load once more.
    _cachedAssetKey.clear();
  } else if (HasTarget(_image) && _image->GetMaterial()) {
    _image->OwnMaterial().SetTexture("_HalftonePattern", *texture);
  }
}

void SpriteDataObserver::ObserverAwake() {
  HideEmpty(Target(_image));
}

void SpriteDataObserver::UpdateState() {
  Image& image = Target(_image);
  image.SetSprite(TypedData()->Sprite());
  image.SetEnabled(bool(image.GetSprite()));
}

void RarityDataObserver::UpdateState() {
  // Only the file name is kept and put under _folder: a file name "Rare" would make the key
  // "StyleBytes/Rare".
  const std::string picture = String_Extensions::GetFileName(
      CosmeticDatabaseService::GetStyleByteBase(TypedData()->Value()));
  _picture.Show(*this, Target(_image), _folder + "/" + picture);
}

void ClassIconDataObserver::UpdateState() {
  const CardClass cardClass = TypedData()->Class();
  if (_backing) {
    // The shade is picked first and darkened after, so both flags can hold at once.
    const Color color = ClassColor(cardClass, _alternateColor);
    _backing->SetColor(_darkenColor ? Darker(color) : color);
  }
  if (_icon) _picture.Show(*this, *_icon, IconOf(cardClass));
}

void ClassIconDataObserver_AltColor::UpdateState() {
  const CardClass cardClass = TypedData()->Class();
  if (_backing) _backing->SetColor(ColorPalette::GetAlternateColorFromCardClass(cardClass));
  if (_icon) _picture.Show(*this, *_icon, IconOf(cardClass));
}

void MilestoneGameModeDataObserver::UpdateState() {
  const SharedList<GameType>& modes = TypedData()->GameMode();
  // Only the first mode counts. Unknown leaves the picture untouched, yet the object is on, as the
  // list isn't empty.
  if (!modes.empty() && modes.front() != GameType::Unknown) {
    _picture.Show(*this, Target(_gameIcon), GameModeMetaData::Get(modes.front()).LogoAssetKey);
  }
  GetObject().SetActive(!modes.empty());
}
