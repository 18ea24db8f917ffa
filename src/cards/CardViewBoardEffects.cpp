// The part of `CardViewBoard` that acts out what happens to a friend.

#include "cards/CardViewBoard.h"
#include "cards/character/SpineCharacter.h"
#include "cards/character/SpineSkeletonGraphicCloner.h"
#include "core/GameEventDispatcher.h"
#include "data/cards/CardUtilities.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/device/Alphabet.h"
#include "engine/draw/Material.h"
#include "engine/motion/Skeleton.h"
#include "engine/reflect/EnumName.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "protocol/match/MatchEvents.h"
#include "ui/text/TextAutoStyler.h"

namespace {

// White as a tint leaves a picture's own colours as they are.
constexpr Color kUntinted{1, 1, 1, 1};
// Shared by the destruction and the change of owner, so that both shake alike.
constexpr Shaking kShudder{.jolts = 30};

/// A time between the first two numbers of a material's setting.
Seconds TimeWithin(const Material& material, std::string_view setting) {
  // Only x and y count: {0.1, 0.3, 0, 0} gives a time between 0.1 and 0.3. Each call draws anew,
  // so whoever needs the same time twice must keep it.
  const Vec4 range = material.GetVector(setting);
  return Random::Current().Float(range.x, range.y);
}

}  // namespace

std::string CardViewBoard::ClassName() const {
  return CardUtilities::GetNameFromCardClass(_cardData.card_db_record.card_class);
}

// Ties the effect to one of the card's own layers, without a position, and passes the class of the
// card as the tag for its sounds.
void CardViewBoard::PlayEffect(const std::string& name, eLayerDepth depth,
                               const std::string& effectTag) {
  LoadAndPlayVFX(name, GetLayerRoot(depth), {}, effectTag, ClassName());
}

void CardViewBoard::RaiseStatus(std::string_view status) {
  const std::string text = TextAutoStyler::GetStatusText(status);
  // A status without a text raises nothing.
  if (!text.empty())
    DispatchEvent(NotificationCommand{.message = text, .anchorNode = *_statusAnchor});
}

void CardViewBoard::AnimateSpawn(int32_t fxLevel) {
  LogInfo("[Anim] Playing anim: {}", NameInLog());
  AnimateCharacter("spawn");
  // The character has its animation by now. Only the effect is left out while the card or
  // something above it is switched off.
  if (!GetObject().IsActiveInHierarchy()) {
    return LogInfo("[Spawn] Would've played spawn VFX, but not active in hierarchy: {}",
                   NameInLog());
  }
  // The level becomes part of the name: 2 asks for "FX_Spawn_LV2".
  PlayEffect("FX_Spawn", eLayerDepth::Under, fmt::format("_LV{}", fxLevel));
}

void CardViewBoard::DoAbilityAnimation(const std::string& abilityName,
                                       const std::string& triggerName, Seconds duration) {
  // "Bloom" and "Play" become "ability_bloom_play", as the names of animations are looked up in
  // lower case here.
  const std::string name =
      Alphabet::ToLower(fmt::format("ability_{}_{}", abilityName, triggerName));
  const bool isAtOne =
      _character->IsShowing() && _character->GetCurrentAnimationName().starts_with("ability");
  // An ability that is already being acted out goes on when this one has no animation of its own;
  // the generic one would only cut it short.
  if (isAtOne && !_character->HasAnimation(name)) return;
  const char* generic = abilityName == "Bloom" ? "health_gain" : "ability";
  // The generic animation stands in when the character lacks this one. With no character at all
  // the picture swells instead, and only there does the duration count.
  AnimateCharacter(name, {.FallbackAnimMissing = [&] { AnimateCharacter(generic); },
                          .FallbackNoCharacter =
                              [&] {
                                PunchScale(*characterImage, {0.3f, 0.3f}, duration);
                              }});
}

// Its end.

void CardViewBoard::ClearRoom() {
  HideStats();
  // The stand takes a quarter of a second to fade, while the cracks are gone at once.
  FadeTo(*_stand, 0, 0.25);
  fracturedSkeletonGraphic->GetObject().SetActive(false);
}

void CardViewBoard::Die() {
  // The action is taken out before it runs. Several ways of dying may end here, and a second call,
  // even one from within the action, finds nothing left to do.
  if (const auto action = std::exchange(OnDestroyAction, nullptr)) action();
}

void CardViewBoard::DoDestroyAnimation(Seconds duration) {
  PlayEffect("FX_Destroy", eLayerDepth::None);
  ClearRoom();
  const auto shudder = [&] {
    // Dies only when the shaking has ended, so the card stays for the whole duration.
    ShakeMove(*this, {_shake, _shake, 0}, duration, kShudder).OnEnd(this, &CardViewBoard::Die);
  };
  AnimateCharacter("destroy", {shudder, [this] { Die(); }, true});
}

void CardViewBoard::DoRemoveAnimation(Seconds duration, RemoveCardReason removeReason) {
  const std::string reason = TextAutoStyler::GetRemoveReasonText(removeReason);
  // A reason without a text gets neither the words nor the effect, but the friend goes all the
  // same.
  if (!reason.empty()) {
    RaiseStatus(reason);
    PlayEffect("FX_Remove_" + EnumName(removeReason), eLayerDepth::None);
  }
  ClearRoom();
  const auto die = [this] { Die(); };
  const auto flatten = [&] {
    ScaleTo(*this, 0, duration).Along(Axis::Vertical).OnEnd(this, &CardViewBoard::Die);
  };
  // A chain: "remove" may hand over to "lose", and that to the flattening. Each way comes to
  // `Die`, which keeps the action from running twice.
  AnimateCharacter("remove", {[&] { AnimateCharacter("lose", {flatten, die, true}); }, die, true});
}

// Health and Bloom.

Sequence CardViewBoard::Pulse(Text& number, float scale, Color color, Seconds time) {
  // The badge that swells is the parent of the number, so the template must keep them nested like
  // that.
  Rect& badge = number.GetObject().Parent()->GetRect();
  StopTweens(number);
  const auto rest = [&number, &badge] {
    number.SetColor(kUntinted);
    badge.SetScale(1);
  };
  // A pulse that was stopped halfway may leave the badge at 1.1. Without this the next one would
  // start from there and swing back to it.
  rest();
  // Two loops there and back make the whole twice as long as `time`: 0.25 gives half a second. The
  // tint runs alongside the scale.
  return Sequence(number)
      .Append(ScaleTo(badge, scale, time).Ease(Ease::InOutCubic).Loops(2, Loop::Yoyo))
      .Join(TintTo(number, color, time).Loops(2, Loop::Yoyo))
      .OnEnd(rest);
}

void CardViewBoard::AnimateAddHealthAbility(bool selfInflicted, bool isBlooming) {
  // When the friend did it to itself its character doesn't react, but number and sound still do.
  if (!selfInflicted) AnimateCharacter("health_gain");
  Pulse(*healthText, 1.2f, {0.5f, 1, 0.5f, 1}, 0.25);
  PlaySFX("FX_Health_Gain");

  Image& glare = *bloomIconOverlayOverbright;
  StopTweens(glare);
  if (!isBlooming) return;
  glare.GetObject().SetActive(true);
  glare.SetColor(kUntinted);
  bloomText->SetFontMaterial(bloomEnergizedFontMaterial);
  // The glare stays full for 0.3 seconds and is gone at 0.425. Only then does the number get its
  // plain font back.
  FadeTo(glare, 0, 0.125).Delay(0.3).OnEnd(this, [this] {
    bloomIconOverlayOverbright->GetObject().SetActive(false);
    bloomText->SetFontMaterial(bloomDefaultFontMaterial);
  });
}

void CardViewBoard::AnimateAddBloomify(bool selfInflicted) {
  if (!selfInflicted) AnimateCharacter("health_gain");
  Pulse(*bloomText, 1.2f, {0, 1, 0, 1}, 0.25);
  PlayEffect("FX_Health_Gain", eLayerDepth::Over);
  PlaySFX("FX_Bloom_Gain");
  RaiseStatus("bloom");
}

void CardViewBoard::AnimateApplyDamageHealthAbility(bool selfInflicted) {
  if (!selfInflicted) AnimateCharacter("health_loss");
  // Below 1 the badge shrinks. At half a second each way this takes a full second, twice as long
  // as a gain.
  Pulse(*healthText, 0.8f, {1, 0.5f, 0.5f, 1}, 0.5);
  // The sound of a loss differs by class, unlike that of a gain.
  PlaySFX("FX_Health_Loss_" + ClassName());
}

// The night.

Sequence CardViewBoard::LightHeart(Color color, Seconds afterglow) {
  // The sequence below belongs to the heart's icon, so this stops the one before, and two never
  // fade the same overlays.
  StopTweens(*healthIcon);
  const auto show = [this](bool shown) {
    healthIconOverlayOverbright->GetObject().SetActive(shown);
    healthIconOverlayEnergized->GetObject().SetActive(shown);
  };
  show(true);
  // Setting the colour also brings back the opacity, which the last fade left at 0.
  healthIconOverlayOverbright->SetColor(color);
  healthIconOverlayEnergized->SetColor(color);
  // The overbright layer is gone at 0.45 seconds. The energized one starts to fade at 0.6 and ends
  // after the afterglow: at 2.1 with 1.5, at 1.1 with 0.5.
  return Sequence(*healthIcon)
      .Insert(0.3, FadeTo(*healthIconOverlayOverbright, 0, 0.15))
      .Insert(0.6, FadeTo(*healthIconOverlayEnergized, 0, afterglow).Ease(Ease::InQuad))
      .OnEnd([show] { show(false); });
}

void CardViewBoard::AnimateActivation() {
  PlayEffect("FX_Energize_Slot_Hit", eLayerDepth::Under);
  AnimateCharacter("activate", {.FallbackAnimMissing = [this] { AnimateCharacter("energize"); }});
  PlaySFX("FX_Energize", false);
  LightHeart(kUntinted, 1.5);
}

void CardViewBoard::AnimateActivationSuspended() {
  // The heart lights up grey and fades sooner, and the character doesn't move. The effect needs
  // the place of the heart, so it goes past `PlayEffect`, and the place is read only when the
  // effect starts.
  LightHeart({0.5f, 0.5f, 0.5f, 1}, 0.5).CallAt(0.1, [this] {
    LoadAndPlayVFX("FX_Energize_HeartSuspended", GetLayerRoot(eLayerDepth::Top),
                   healthIcon->GetRect().WorldPosition(), {}, ClassName());
  });
}

void CardViewBoard::AnimateActivationFractured() {
  PlayEffect("FX_Energize_Slot_Hit_Fracture", eLayerDepth::Under);
  // The slot hits it, but it hurts: the heart stays dark, and "energize" is played only when there
  // is no "health_loss".
  AnimateCharacter("health_loss",
                   {.FallbackAnimMissing = [this] { AnimateCharacter("energize"); }});
  PlaySFX("FX_Energize", false);
}

// Hacked, glitched, fractured.

Sequence CardViewBoard::AnimateChangeOwner(Seconds duration) {
  PlaySFX("Friend Hacked");
  SetIdlesUntilVar(0);
  RaiseStatus("hacked");
  // Shaking takes 0.7 of the duration and the punch 0.3. The colours change in between: with 2
  // seconds, after 1.4. The new owner must be set by then.
  return Sequence(this)
      .Append(ShakeMove(*this, {_shake, _shake, 0}, 0.7 * duration, kShudder))
      .Call([this] {
        SetShadowColor(ShadowColor());
        ShowOwner();
      })
      .Append(PunchScale(*this, {0.4f, 0.4f}, 0.3 * duration));
}

void CardViewBoard::AnimateGlitched(bool glitched) {
  // Without anything to show it on, it begins when the friend has loaded.
  _showsGlitch = glitched && _isReady;
  // Heard even when there is nothing to see yet.
  PlaySFX("Friend Glitched");
  if (glitched) RaiseStatus("glitched");
  if (!glitchMaterial || !_isReady || !GetObject().IsActiveInHierarchy()) return;
  // One handle holds both the loop and its end, so the old task stops before the new one touches
  // the material.
  _glitch.Stop();
  _glitch = Run(glitched ? Glitch() : EndGlitch());
}

Task CardViewBoard::Flash(std::shared_ptr<Material> material) {
  // Both times are drawn once, so the two flashes are alike. The material comes by value, which
  // keeps it alive through the pauses.
  const Seconds white = TimeWithin(*glitchMaterial, "_ConstantTimeFlashWhite");
  const Seconds normal = TimeWithin(*glitchMaterial, "_ConstantTimeFlashNormal");
  for (int flash = 0; flash < 2; ++flash) {
    material->SetFloat("_FlashPct", 1);
    co_await Pause(white);
    material->SetFloat("_FlashPct", 0);
    co_await Pause(normal);
  }
}

Task CardViewBoard::Glitch() {
  // A copy, because the settings written below change all the time and must not end up in the
  // template's material.
  const std::shared_ptr<Material> torn = glitchMaterial->Copy();
  _character->IsShowing() ? _character->SetMaterial(torn) : characterImage->SetMaterial(torn);
  _glitchEchoes->SetActive(_character->IsShowing());
  for (auto* echo : _glitchEchoes->FindAll<SpineSkeletonGraphicCloner>()) echo->Initialize();
  co_await Flash(torn);

  const Vec4 offset = torn->GetVector("_ConstantOffsetValues");
  const std::array offsets{offset.x, offset.y, offset.z, offset.w};
  std::array<Seconds, 4> waits;
  // Each offset gets its own wait, drawn once and kept for as long as the loop runs.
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
    // Steps 0 to 3 give 0, 1, 0, 1, and steps 4 to 7 give 2, 3, 2, 3. The loop has no end of its
    // own: it runs until its handle is stopped.
    const size_t which = step / 4 * 2 + step % 2;
    torn->SetFloat("_OffsetAmount", offsets[which]);
    torn->SetTexture("_DistortTex", torn->GetTexture(step % 2 ? "_DistortTex1" : "_DistortTex2"));
    co_await Pause(waits[which]);
  }
}

Task CardViewBoard::EndGlitch() {
  const bool alive = _character->IsShowing();
  const auto torn = alive ? _character->GetMaterial() : characterImage->GetMaterial();
  // Anything with another shader isn't the glitch's, so it is neither flashed nor taken off.
  if (!torn || torn->ShaderName() != glitchMaterial->ShaderName()) co_return;
  co_await Flash(torn);
  _glitchEchoes->SetActive(false);
  if (alive) {
    _character->ResetMaterialToDefault();
  } else {
    characterImage->SetMaterial(nullptr);
  }
}

void CardViewBoard::AnimateFractured(bool fractured) {
  _showsCracks = fractured;
  fracturedSkeletonGraphic->GetObject().SetActive(true);
  fracturedSkeletonGraphic->Play(fractured ? "in" : "out");
  // What follows holds the state: the cracks idle once they are in, and stay hidden once they are
  // out.
  fracturedSkeletonGraphic->Queue(fractured ? "idle" : "hidden");
  if (!fractured) return;
  PlaySFX("Friend Fractured");
  RaiseStatus("fractured");
}

void CardViewBoard::AnimateGameOver(bool won) {
  if (!_character->IsShowing() || _inDeathAnim) return;
  const std::string base = won ? "win" : "lose";
  const std::string first = _character->ResolveAnim(base);
  const std::string hold = _character->ResolveAnim(base + "_hold");
  if (first.empty()) return;
  // With no animation to hold, the first one loops itself, so the friend doesn't freeze after it.
  _currentTrackEntry = _character->PlayAnimation(first, hold.empty());
  _character->QueueAnimation(hold, true);
}
