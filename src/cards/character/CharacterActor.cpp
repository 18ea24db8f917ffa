/*
 * Chooses and plays the animations of a card's character and the sounds of its skin. Requests go
 * through AnimateCharacter, which calls PlayNextIdle when an animation completes, so idling keeps
 * itself going; AnimateAndHold steps outside that loop. A death sets _inDeathAnim, and nothing
 * here clears it again. The names made by LoadSoundBanks serve PlaySFX and are needed once more to
 * unload the same banks.
 */
#include "cards/character/CharacterActor.h"

#include "cards/character/SpineCharacter.h"
#include "core/StringExtensions.h"
#include "core/audio/AudioManagerService.h"
#include "engine/Log.h"
#include "engine/Random.h"

void IdleCycle::Restart() {
  _idlesUntilVar = Random::Current().Int(8, 12);
}

std::string IdleCycle::Next(bool wounded) {
  if (wounded) return "idle_hurt";
  // A count of 2 gives two plain idles, then the variation at 0.
  if (_idlesUntilVar-- > 0) return "idle";
  _idlesUntilVar = Random::Current().Int(4, 8);
  return "idle_var";
}

CosmeticSoundNames::CosmeticSoundNames(const std::string& canonicalName,
                                       const std::string& assetName) {
  using String_Extensions::RemovePrefix;
  SetName = RemovePrefix(RemovePrefix(assetName, canonicalName), "_");
  SetBankName = SetName + " Cosmetic";
  EventPrefix = assetName.empty() ? canonicalName : assetName;
  std::ranges::replace(EventPrefix, '_', ' ');
  BankName = EventPrefix + " Cosmetic";
}

// Animations.

const AnimateCharacterParams CharacterActor::kDefaultIdleParams{.FallbackAnimMissing = [] {},
                                                                .RetainTrackTime = true};

void CharacterActor::AnimateCharacter(const std::string& name, const AnimateCharacterParams& how,
                                      std::function<void()> onEnd) {
  const bool dies = how.FlagAsDeathAnim;
  if (_inDeathAnim && !dies) return;
  SpineCharacter& character = Character();
  if (!character.IsShowing()) {
    _inDeathAnim = dies;
    if (how.FallbackNoCharacter) how.FallbackNoCharacter();
    return;
  }

  const std::string animation = character.ResolveAnim(name);
  // PlayNextIdle brings a fallback of its own by default, so this doesn't go round in circles.
  if (animation.empty() && !how.FallbackAnimMissing) return PlayNextIdle();
  _inDeathAnim = dies;
  if (animation.empty()) return how.FallbackAnimMissing();

  // Read before the new animation starts, since the entry is replaced below.
  const Seconds reached = _currentTrackEntry ? _currentTrackEntry->Time() : 0;
  const Ref<SkeletonPlay> play = character.PlayAnimation(animation, false, dies);
  if (!play) return;
  _currentTrackEntry = play;
  if (how.RetainTrackTime) play->SetTime(reached);
  play->OnComplete(&_self, [this, play, dies] {
    if (dies) return Die();
    // If something else plays by now, an idle would cut it short.
    if (play == Character().SkeletonGraphic()->Current()) PlayNextIdle();
  });
  if (onEnd) play->OnEnd(&_self, std::move(onEnd));
}

bool CharacterActor::AnimateTapEmote(std::function<void()> onEnd) {
  // While dying, AnimateCharacter returns early without calling either fallback, so this has to be
  // known beforehand.
  bool plays = !_inDeathAnim;
  const auto miss = [&] {
    plays = false;
    LogWarning("{}{}{} not found.", SpineView::AnimTapEmote, Character().CardCharSuffix(),
               Character().CosmeticSkinSuffix());
  };
  AnimateCharacter(SpineView::AnimTapEmote, {miss, miss}, std::move(onEnd));
  return plays;
}

void CharacterActor::PlayNextIdle(const AnimateCharacterParams* how, bool inRetainCurrentIdle) {
  std::string name = _currentTrackEntry ? _currentTrackEntry->Animation() : "";
  // An idle that is retained starts under the same name and doesn't use up the count in _idles.
  if (!inRetainCurrentIdle || name.find(SpineView::AnimIdle) == std::string::npos) {
    name = Character().ResolveAnim(_idles.Next(IsWounded()));
    if (name.empty()) name = SpineView::AnimIdle;
  }
  // A character without any idle stands still, rather than trying for ever.
  AnimateCharacter(name, how ? *how : AnimateCharacterParams{.FallbackAnimMissing = [] {}});
}

void CharacterActor::StartAnimatingCharacter() {
  _idles.Restart();
  PlayNextIdle();
}

void CharacterActor::AnimateAndHold(const std::string& name) {
  SpineCharacter& character = Character();
  if (!character.IsShowing() || _inDeathAnim) return;
  const std::string first = character.ResolveAnim(name);
  const std::string hold = character.ResolveAnim(name + "_hold");
  if (first.empty()) return;
  // No OnComplete is set here, so the hold lasts until another animation is asked for.
  _currentTrackEntry = character.PlayAnimation(first, hold.empty());
  character.QueueAnimation(hold, true);
}

// Sounds.

void CharacterActor::LoadSoundBanks(const std::string& canonicalName, const std::string& skin) {
  // Call UnloadSoundBanks before loading another skin: the names replaced here are the only record
  // of the banks to release.
  CosmeticCanonicalName = skin;
  CosmeticNames = CosmeticSoundNames(canonicalName, skin);
  _audio = _self.GetService<AudioManagerService>();
  _audio->LoadBanks({CosmeticNames.SetBankName, CosmeticNames.BankName});
}

void CharacterActor::UnloadSoundBanks() {
  // After the exchange a second call, or one without loaded banks, releases nothing.
  if (const auto audio = std::exchange(_audio, nullptr)) {
    audio->UnloadBanks({CosmeticNames.SetBankName, CosmeticNames.BankName});
  }
  // Cleared last, since the banks are released by these names.
  CosmeticNames = {};
  CosmeticCanonicalName.clear();
}

bool CharacterActor::HasSFX(const std::string& name) const {
  return _self.GetService<AudioManagerService>()->DoesEventExist("event:/SFX/Friends/" + name);
}

void CharacterActor::PlaySFX(const std::string& name, bool doGenericFallback) {
  auto& audio = *_self.GetService<AudioManagerService>();
  for (const std::string& prefix : {CosmeticNames.EventPrefix, CosmeticNames.SetName}) {
    // For "hit" in "Volt_Beach" this tries "Cosmetics/Volt Beach hit", then "Cosmetics/Beach hit",
    // and the fallback is plain "hit". An empty prefix is skipped, as SetName is for the default
    // look.
    const std::string own = fmt::format("Cosmetics/{} {}", prefix, name);
    if (!prefix.empty() && HasSFX(own) && audio.PlaySfxFriend(own)) return;
  }
  if (doGenericFallback) audio.PlaySfxFriend(name);
}
