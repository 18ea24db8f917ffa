/*
 * Loads a skeleton by character name, dresses it in a skin and keeps the name suffixes by which
 * its special animations are found. Load first clears the former character; when the data arrives,
 * its callback runs Dress, then HandleEvents, then colours the shadow, and only then reports to
 * the caller. The redirector is asked both for the asset to load and for the scale, because
 * several characters can be skins of one skeleton. ResolveAnim depends on the suffixes that Load
 * and Dress have set.
 */
#include "cards/character/SpineCharacter.h"

#include "cards/character/SpineAnimEventHandler.h"
#include "core/StringExtensions.h"
#include "engine/Letters.h"
#include "engine/reflect/Register.h"
#include "ui/kit/effects/SpineSkeletonGraphicShadower.h"

REGISTER_RECORD(LayerRoots);
REGISTER_RECORD(CardCharacterSkinRedirector::SkinOptions);
REGISTER_COMPONENT(CardCharacterSkinRedirector);
REGISTER_COMPONENT(SpineCharacter);

namespace {
/// Of a shared skeleton's skins, the character's are only those that begin with its name.
std::string ChooseSkin(const SkeletonData& data, bool isShared, const std::string& name,
                       const std::string& cosmeticName) {
  // Collects the candidates, then prefers the cosmetic, the plain name and the first candidate, in
  // that order. With shared skins "Nova", "Volt" and "Volt_Golden" and the name "Volt", "Nova"
  // drops out; the cosmetic "Volt_Golden" is taken as it is, while an unknown "Volt_Ice" ends as
  // "Volt" with a warning.
  std::vector<std::string> skins;
  for (const SkeletonData::Skin& skin : data.skins) {
    if (!isShared || skin.name.starts_with(name)) skins.push_back(skin.name);
  }
  if (skins.empty()) {
    LogError("Could not derive any skin name for card: {} / {}", name, cosmeticName);
    return {};
  }
  if (std::ranges::count(skins, cosmeticName)) return cosmeticName;
  if (!std::ranges::count(skins, name)) {
    LogWarning("Could not find cosmetic for {}. Falling back to default skin", name);
    return skins.front();
  }
  if (!cosmeticName.empty()) {
    LogWarning("Could not find cosmetic for {}. Falling back to {}", cosmeticName, name);
  }
  return name;
}
}  // namespace

CardCharacterSkinRedirector::SkinOptions
CardCharacterSkinRedirector::GetSharedSkeletonRedirectOptions(std::string_view charName) const {
  const auto found = std::ranges::find(_sharedSkeletonOptions, charName, &SkinOptions::CardName);
  // An unlisted character gets default options, whose empty skeleton name makes IsValid false;
  // callers test that rather than a null.
  return found == _sharedSkeletonOptions.end() ? SkinOptions{} : *found;
}

float CardCharacterSkinRedirector::GetScaleFactor(std::string_view charName) const {
  const SkinOptions options = GetSharedSkeletonRedirectOptions(charName);
  return options.IsValid() && options.ScaleFactor > 0 ? options.ScaleFactor : 1;
}

void SpineCharacter::Load(const std::string& path, const std::string& canonicalName,
                          const std::string& cosmeticName, const LayerRoots& layerRoots,
                          Color shadowColor, Loaded onComplete) {
  // Empties the handle too, so the result of an earlier load no longer matches it in the callback
  // below.
  Unload();
  _shadowColor = shadowColor;
  if (_animEventHandler) _animEventHandler->StopPersistentParticles(true);
  _cardCharSuffix = "_" + InLowerCase(canonicalName);
  const auto redirect =
      GetService<CardCharacterSkinRedirector>()->GetSharedSkeletonRedirectOptions(canonicalName);
  _skeletonLoadHandle = Assets::Load<SkeletonData>(
      fmt::format("{}/{}_SkeletonData", path,
                  redirect.IsValid() ? redirect.SharedSkeletonName : canonicalName));

  // The handle is already stored when the callback is attached, so the comparison holds even if it
  // runs at once. `self` is tested first because the other operands read members. After
  // destruction, a newer load or a missing skeleton, `onComplete` isn't called at all.
  _skeletonLoadHandle.Then([=, this, self = Ref(this)](const AssetHandle<SkeletonData>& load) {
    Skeleton* skeleton = self && load == _skeletonLoadHandle ? SkeletonGraphic() : nullptr;
    if (!skeleton) return;
    if (!load.Result()) {
      _loadState = eLoadState::CompletedUnsuccessfully;
      if (onComplete) onComplete(_loadState, nullptr);
      return;
    }
    _loadState = eLoadState::CompletedSuccessfully;
    // Dress reads the data from the handle and gives it to the skeleton, so it comes before the
    // events are connected and before the caller may play anything.
    Dress(*skeleton, canonicalName, cosmeticName);
    HandleEvents(*skeleton, layerRoots);
    SetShadowColor(_shadowColor);
    if (onComplete) onComplete(_loadState, skeleton);
  });
}

void SpineCharacter::Dress(Skeleton& skeleton, const std::string& name,
                           const std::string& cosmeticName) {
  const auto& redirector = *GetService<CardCharacterSkinRedirector>();
  const std::shared_ptr<const SkeletonData> data = _skeletonLoadHandle.Result();
  const std::string skin = ChooseSkin(
      *data, redirector.GetSharedSkeletonRedirectOptions(name).IsValid(), name, cosmeticName);
  // "Volt_Golden" without "Volt" becomes "_golden", and plain "Volt" becomes empty. A skin called
  // "Volt_" would leave a lone "_", which the next line clears so that no animation name ends in
  // it.
  _cosmeticSkinSuffix = InLowerCase(String_Extensions::RemovePrefix(skin, name));
  if (_cosmeticSkinSuffix == "_") _cosmeticSkinSuffix.clear();

  const float scale = redirector.GetScaleFactor(name);
  _skeletonNormalizedHeight = data->size.y * scale;
  skeleton.GetRect().SetScale(scale);
  skeleton.SetSkin(skin);
  skeleton.SetData({data});

  // The pictures of all skins but the first may still be on their way.
  const bool mayBeFetching = !skin.empty() && skin != data->skins.front().name;
  // A skin that isn't empty was taken from the data's own list, so `front()` above has an element
  // to give.
  if (!skeleton.IsValid() && !mayBeFetching) {
    LogError("Skeleton {}/{} isn't valid?!", data->name, skin);
  }
}

void SpineCharacter::HandleEvents(Skeleton& skeleton, const LayerRoots& layerRoots) {
  // A handler accepts its skeleton only once, so each successful load retires the old one and adds
  // another.
  if (_animEventHandler) _animEventHandler->Dismiss();
  _animEventHandler = GetObject().Add<SpineAnimEventHandler>();
  _animEventHandler->SetSkeletonGraphic(skeleton, GetObject().Parent(), layerRoots, _maskParticles);
}

// Tries the names from the most special to the plainest and returns the first that the skeleton
// has. For "idle" with "_volt" and "_golden" that is "idle_volt_golden", "idle_volt",
// "idle_golden", "idle".
std::string SpineCharacter::ResolveAnim(const std::string& baseName) const {
  // Without a skin's suffix, names come twice; that changes nothing.
  for (const std::string& name :
       {baseName + _cardCharSuffix + _cosmeticSkinSuffix, baseName + _cardCharSuffix,
        baseName + _cosmeticSkinSuffix, baseName}) {
    if (HasAnimation(name)) return name;
  }
  return {};
}

void SpineCharacter::Show(bool show) {
  _showing = show;
  if (Skeleton* skeleton = SkeletonGraphic()) {
    // Switching off first makes a skeleton that is already enabled start anew; with `show` false,
    // both calls leave it off.
    skeleton->SetEnabled(false);
    skeleton->SetEnabled(show);
  }
  if (show && _shadower) _shadower->Initialize();
  if (!show && _animEventHandler) _animEventHandler->StopPersistentParticles(true);
}

void SpineCharacter::Wear(const std::shared_ptr<Material>& costume) {
  if (Skeleton* skeleton = SkeletonGraphic()) skeleton->SetMaterial(costume);
  if (!costume && _shadower) _shadower->Initialize();
}

void SpineCharacter::SetSkeletonColor(Color color) {
  if (Skeleton* skeleton = SkeletonGraphic()) skeleton->SetColor(color);
}

void SpineCharacter::SetShadowColor(Color color) {
  _shadowColor = color;
  // The colour is kept even without a shadower, and Load applies the kept colour again once the
  // skeleton is dressed.
  if (_shadower) _shadower->SetColor(color);
}

bool SpineCharacter::HasSkin(std::string_view name) const {
  const Skeleton* skeleton = SkeletonGraphic();
  return skeleton && skeleton->HasSkin(name);
}
