/*
 * Lets a character, or the picture in its place, flash and then tear in a loop until it is told to
 * stop. `Begin` dresses it in a copy of the glitch material, and `End` flashes that copy again
 * before `Clear` takes it off. All of them stop the one task handle first, so that two tasks never
 * write to the same copy. `_torn` holds the copy while it is worn.
 */
#include "cards/FriendGlitch.h"

#include "cards/character/SpineCharacter.h"
#include "cards/character/SpineSkeletonGraphicCloner.h"
#include "engine/Random.h"
#include "engine/draw/Material.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"

REGISTER_COMPONENT(FriendGlitch);

namespace {
/// A time between the first two numbers of a material's setting.
Seconds TimeWithin(const Material& material, std::string_view setting) {
  const Vec4 range = material.GetVector(setting);
  return Random::Current().Float(range.x, range.y);
}
}  // namespace

void FriendGlitch::Begin() {
  _isOn = true;
  _glitch.Stop();
  _glitch = Run(Tear());
}

void FriendGlitch::End() {
  _isOn = false;
  _glitch.Stop();
  // Without a worn copy there is nothing to flash or take off.
  if (_torn) _glitch = Run(Heal());
}

void FriendGlitch::Clear() {
  _isOn = false;
  _glitch.Stop();
  if (!std::exchange(_torn, nullptr)) return;
  _glitchEchoes->SetActive(false);
  // Both are reset, as nothing records which of them wore the copy, and the character may have
  // come or gone since.
  characterImage->SetMaterial(nullptr);
  _character->Wear(nullptr);
}

Task FriendGlitch::Flash(std::shared_ptr<Material> material) {
  const Seconds white = TimeWithin(*glitchMaterial, "_ConstantTimeFlashWhite");
  const Seconds normal = TimeWithin(*glitchMaterial, "_ConstantTimeFlashNormal");
  for (int flash = 0; flash < 2; ++flash) {
    material->SetFloat("_FlashPct", 1);
    co_await Pause(white);
    material->SetFloat("_FlashPct", 0);
    co_await Pause(normal);
  }
}

Task FriendGlitch::Tear() {
  // Kept before the first pause, so that `End` finds it even during the opening flash.
  const std::shared_ptr<Material> torn = _torn = glitchMaterial->Copy();
  _character->IsShowing() ? _character->Wear(torn) : characterImage->SetMaterial(torn);
  _glitchEchoes->SetActive(_character->IsShowing());
  for (auto* echo : _glitchEchoes->FindAll<SpineSkeletonGraphicCloner>()) echo->Initialize();
  co_await Flash(torn);

  const Vec4 offset = torn->GetVector("_ConstantOffsetValues");
  const std::array offsets{offset.x, offset.y, offset.z, offset.w};
  std::array<Seconds, 4> waits;
  for (Seconds& wait : waits) wait = TimeWithin(*torn, "_ConstantTimeBetweenGlitch");
  const Seconds rest = TimeWithin(*torn, "_ConstantTimeZeroOffset");
  torn->SetFloat("_HardMixOpacity", torn->GetFloat("_ConstantHardMixValue"));
  torn->SetFloat("_PatternOverlayOpacity", torn->GetFloat("_ConstantPatternOverlayValue"));

  // The first two offsets twice, a rest, then the other two twice.
  for (size_t step = 0;; step = (step + 1) % 8) {
    if (step == 4) {
      torn->SetFloat("_OffsetAmount", 0);
      co_await Pause(rest);
    }
    // Steps 0 to 3 pick 0, 1, 0, 1, and steps 4 to 7 pick 2, 3, 2, 3.
    const size_t which = step / 4 * 2 + step % 2;
    torn->SetFloat("_OffsetAmount", offsets[which]);
    torn->SetTexture("_DistortTex", torn->GetTexture(step % 2 ? "_DistortTex1" : "_DistortTex2"));
    co_await Pause(waits[which]);
  }
}

Task FriendGlitch::Heal() {
  co_await Flash(_torn);
  Clear();
}
