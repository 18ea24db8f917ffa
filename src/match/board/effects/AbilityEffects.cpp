/*
 * Turns one use of an ability into a picture and sounds. Play goes through the fallback names in
 * order and settles the launch sound, the effect and the hit sound each by itself; the launch
 * sound starts during that search. The effect is then loaded, and Launch puts it at the target,
 * tints it, fires its projectile if it has one and schedules the hit. At the hit its remaining
 * children move to a friend's layer or to this object, and the emptied effect is destroyed.
 */
#include "match/board/effects/AbilityEffects.h"

#include "cards/CardViewBoard.h"
#include "core/assets/AssetLoader.h"
#include "core/audio/AudioManagerService.h"
#include "data/cards/CardUtilities.h"
#include "data/cards/ColorPalette.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Graphic.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "match/board/effects/Projectile.h"
#include "ui/kit/effects/EffectSlot.h"

REGISTER_ENUM(eLayerDepth, None, Under, Over, Top);
REGISTER_COMPONENT(AbilityEffects);
REGISTER_COMPONENT(CardLayerInfo);
REGISTER_COMPONENT(ClassTinted);

void AbilityEffects::Created() {
  for (const char* family : {"VFX/Ability/", "VFX/FX_"}) {
    for (const std::string& key : GetService<AssetLoader>()->GetInitializedKeysWithPrefix(family)) {
      _atHand.push_back(Assets::Load<TemplateFile>(key));
    }
  }
}

void AbilityEffects::Disabled() {
  if (auto* locator = ServiceLocator::I()) locator->RemoveService(*this);
}

void AbilityEffects::Play(const Use& use, size_t startAtIndex) {
  const std::vector<std::string> names = CardUtilities::GetAbilityVFXFallbackList(
      use.card, use.ability, use.trigger, use.skin, use.skinSet, _abilityFxFallbackSettings);
  auto& audio = *GetService<AudioManagerService>();
  std::string effect, hitSound;
  bool launched = false;
  for (size_t i = startAtIndex; i < names.size(); ++i) {
    const std::string& name = names[i];
    if (_abilityFxFallbackSettings.NoVFXForFallback(name)) return;

    // Only what follows the last slash names the effect: "a/b/c" gives "VFX/Ability/c", and a name
    // without a slash stays whole, since npos + 1 is 0. The sounds are looked up by the full name.
    const std::string key = "VFX/Ability/" + name.substr(name.rfind('/') + 1);
    if (effect.empty() && Assets::Exists(key)) effect = key;
    const std::string launch = AudioManagerService::GetPathSfxAbilityLaunch(name);
    if (!launched && audio.DoesEventExist(launch)) {
      audio.Play(launch);
      launched = true;
    }
    const std::string hit = AudioManagerService::GetPathSfxAbilityHit(name);
    if (hitSound.empty() && audio.DoesEventExist(hit)) hitSound = hit;
  }
  // Without an effect nothing hits, so a hit sound that was found stays unheard.
  if (!effect.empty()) return PlayAbilityVFXAtPath(effect, use, hitSound);
  LogInfo("PlayAbilityVFX failed to resolve to an asset. Most specific path searched was: {}",
          names.front());
}

void AbilityEffects::PlayAbilityVFXAtPath(const std::string& path, const Use& use,
                                          const std::string& hitSound) {
  LogInfo("[VFX] Playing: {}", path);
  // The callback holds copies of the use and the sound, because the caller's may be gone once the
  // effect is loaded.
  LoadEffect(*this, path, [=, this](const Template<>& effect) { Launch(effect, use, hitSound); });
}

void AbilityEffects::Launch(const Template<>& effect, const Use& use, const std::string& hitSound) {
  Object& whole = Instantiate(effect, *this);
  whole.GetRect().SetWorldPosition(use.to);
  const Color tint = ColorPalette::GetColorFromCardClass(use.card.card_class);
  for (const ClassTinted* part : whole.FindAll<ClassTinted>(Search::All)) {
    if (auto* graphic = part->Get<Graphic>()) graphic->SetColor(tint.WithAlpha(graphic->Alpha()));
  }

  // Stays zero without a projectile, so that the hit comes at once; with one, a use of 2 s hits
  // after 1.4 s.
  Seconds hitTime = 0;
  if (auto* projectile = whole.Find<Projectile>()) {
    hitTime = 0.7 * use.duration;
    // It leaves the effect before the hit, which destroys the rest and would cut off its dying
    // sparks and trails.
    projectile->GetObject().SetParent(&GetObject(), Keep::World);
    // What a friend does to itself has no way to go.
    const bool stays = (use.from - use.to).Length() < 1e-3f;
    stays ? projectile->GetObject().Discard() : projectile->Fire(use.from, use.to, hitTime);
  }

  // The friend is looked for at the hit: until then it may come or go.
  Sequence(whole.GetRect()).CallAt(hitTime, [this, &whole, room = use.room, hitSound] {
    if (!hitSound.empty()) GetService<AudioManagerService>()->Play(hitSound);
    for (Object* part : whole.Children()) {
      part->SetParent(&PlaceFor(*part, room.Get()), Keep::World);
      part->SetActive(true);
    }
    whole.Destroy();
  });
}

Object& AbilityEffects::PlaceFor(const Object& part, const CardSlot* room) const {
  const auto* layer = part.Find<CardLayerInfo>(Search::All);
  if (!layer || !room) return GetObject();
  for (const auto* card :
       GetService<CardManager>()->GetFriendCardsInSlotId(room->GetCardSlotData().id)) {
    const CardMatchController& controller = *card->MatchController();
    // A friend that isn't on the board is passed over, and so is one whose view lacks this layer;
    // the next in the room is tried.
    if (!controller.IsOnBoard()) continue;
    if (Rect* root = controller.BoardView()->GetLayerRoot(layer->Depth)) return root->GetObject();
  }
  return GetObject();
}
