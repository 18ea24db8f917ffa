#pragma once

#include "cards/character/LayerRoots.h"
#include "cards/character/SpineView.h"
#include "core/ServiceLocator.h"

class SpineAnimEventHandler;
class SpineSkeletonGraphicShadower;

/// Knows the characters that have no skeleton of their own, but are skins of a shared one. The
/// table stands in the game container's template.
class CardCharacterSkinRedirector : public Component, public IContainerService {
 public:
  struct SkinOptions {
    std::string CardName;
    std::string SharedSkeletonName;
    float ScaleFactor = 0;  ///< 0 or less: 1

    bool IsValid() const { return !SharedSkeletonName.empty(); }
    BOOST_DESCRIBE_CLASS(SkinOptions, (), (CardName, SharedSkeletonName, ScaleFactor), (), ())
  };

  /// Not valid for a character with its own skeleton.
  SkinOptions GetSharedSkeletonRedirectOptions(std::string_view charName) const;
  float GetScaleFactor(std::string_view charName) const;

 private:
  std::vector<SkinOptions> _sharedSkeletonOptions;

  BOOST_DESCRIBE_CLASS(CardCharacterSkinRedirector, (Component), (), (), (_sharedSkeletonOptions))
};

/// A living friend or pro, loaded by name and dressed in a skin. Characters and skins may have
/// animations of their own, "idle_volt_golden": ask `ResolveAnim` for the name to play.
///
///     _character->Load("CardCharacters", "Volt", "Volt_Golden", _layerRoots, ink,
///                      [this](auto state, Skeleton*) { _character->Show(true); });
class SpineCharacter : public SpineView {
 public:
  /// The skeleton is null after a failure.
  using Loaded = std::function<void(eLoadState, Skeleton*)>;

  /// The former character goes at once, and only the latest load reports: within this call when the
  /// character is in memory or doesn't exist.
  void Load(const std::string& path, const std::string& canonicalName,
            const std::string& cosmeticName, const LayerRoots& layerRoots, Color shadowColor,
            Loaded onComplete = {});

  /// The most special one that there is; empty when there is none.
  std::string ResolveAnim(const std::string& baseName) const;
  void PauseOnIdle() { PauseOn(ResolveAnim(AnimIdle)); }

  /// Showing it starts what it plays anew.
  void Show(bool show);
  bool IsShowing() const { return _showing; }
  /// Covers its own look, the shadow included; null takes that off again.
  void Wear(const std::shared_ptr<Material>& costume);
  void SetSkeletonColor(Color color);
  void SetShadowColor(Color color);
  bool HasSkin(std::string_view name) const;

  /// "_golden"; empty in the plain skin.
  const std::string& CosmeticSkinSuffix() const { return _cosmeticSkinSuffix; }
  /// "_volt"
  const std::string& CardCharSuffix() const { return _cardCharSuffix; }

 private:
  void Dress(Skeleton& skeleton, const std::string& name, const std::string& cosmeticName);
  void HandleEvents(Skeleton& skeleton, const LayerRoots& layerRoots);

  // Set in the template.
  Ref<SpineSkeletonGraphicShadower> _shadower = MayBeMissing;
  bool _maskParticles = true;

  Ref<SpineAnimEventHandler> _animEventHandler;
  std::string _cosmeticSkinSuffix;
  std::string _cardCharSuffix;
  Color _shadowColor;
  bool _showing = false;

  BOOST_DESCRIBE_CLASS(SpineCharacter, (SpineView), (), (), (_shadower, _maskParticles))
};
