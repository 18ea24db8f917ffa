#pragma once

#include <functional>
#include <string>

#include "engine/scene/Component.h"

class AudioManagerService;
class SkeletonPlay;
class SpineCharacter;

/// What goes with the wish that a card's character play an animation.
struct AnimateCharacterParams {
  std::function<void()> FallbackAnimMissing;  ///< in its place, when the character lacks it
  std::function<void()> FallbackNoCharacter;  ///< in its place, when no character is shown
  bool FlagAsDeathAnim = false;               ///< nothing follows it
  bool RetainTrackTime = false;               ///< it goes on at the time that the last one reached
};

/// Which idle a character plays next: some plain ones, then a variation, and so on.
class IdleCycle {
 public:
  /// For a character that has just appeared: the first variation takes longer.
  void Restart();
  void SetIdlesUntilVar(int idles) { _idlesUntilVar = idles; }
  /// "idle", "idle_var" or "idle_hurt"; the last doesn't count.
  std::string Next(bool wounded);

 private:
  int _idlesUntilVar = 5;
};

/// What the sounds of a card in a skin are called. For "Volt" in "Volt_Beach":
struct CosmeticSoundNames {
  CosmeticSoundNames() = default;
  /// `assetName` is empty for the card's default look.
  CosmeticSoundNames(const std::string& canonicalName, const std::string& assetName);

  std::string SetName;      ///< "Beach"
  std::string SetBankName;  ///< "Beach Cosmetic"
  std::string EventPrefix;  ///< "Volt Beach"
  std::string BankName;     ///< "Volt Beach Cosmetic"
};

/// The acting of a card's character: it plays what it is told to, idles in between, looks hurt
/// while the card is, and dies once. A view of a card is one by deriving from this, too, and says
/// which character acts:
///
///     class Statue : public Component, public CharacterActor {
///       Statue() : CharacterActor(this) {}
class CharacterActor {
 public:
  /// For `PlayNextIdle`: the idle goes on where it is.
  static const AnimateCharacterParams kDefaultIdleParams;

  /// Once; then it idles again. `onEnd` is called when something else has taken its place.
  void AnimateCharacter(const std::string& name, const AnimateCharacterParams& how = {},
                        std::function<void()> onEnd = {});
  /// It does its trick. False: it can't, and `onEnd` won't be called.
  bool AnimateTapEmote(std::function<void()> onEnd = {});
  void PlayNextIdle(const AnimateCharacterParams* how = nullptr, bool inRetainCurrentIdle = false);
  void SetIdlesUntilVar(int idles) { _idles.SetIdlesUntilVar(idles); }
  void StartAnimatingCharacter();
  /// "win", and then "win_hold" for ever.
  void AnimateAndHold(const std::string& name);

  /// Its skin's own sound of that name, or that of the skin's set, or everybody's.
  void PlaySFX(const std::string& name, bool doGenericFallback = true);

  /// Of its skin, "Volt_Beach"; empty without one.
  std::string CosmeticCanonicalName;
  CosmeticSoundNames CosmeticNames;

 protected:
  explicit CharacterActor(Component* self) : _self(*self) {}
  ~CharacterActor() = default;

  virtual SpineCharacter& Character() = 0;
  virtual bool IsWounded() = 0;
  /// Its last animation has ended.
  virtual void Die() = 0;

  /// For a character that has just appeared: its first variation takes longer.
  void RestartIdles() { _idles.Restart(); }
  /// Names the sounds of the card in its skin, and has them ready until `UnloadSoundBanks`.
  void LoadSoundBanks(const std::string& canonicalName, const std::string& skin);
  void UnloadSoundBanks();
  /// Friends have a sound of that name.
  bool HasSFX(const std::string& name) const;

 private:
  Component& _self;
  Ref<AudioManagerService> _audio;  // that has its banks
  IdleCycle _idles;
  Ref<SkeletonPlay> _currentTrackEntry;
  bool _inDeathAnim = false;
};
