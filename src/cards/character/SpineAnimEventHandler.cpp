/*
 * Turns the events of a skeleton's animations into effects and sounds. OnEvent goes by the first
 * character of the text: ! loads a skeleton that plays once, * starts or stops particles, and
 * otherwise a name with the injected prefix plays a sound. Particles are kept in _persistentFX
 * under the full event text, so a stop must carry the same text as its start. SetSkeletonGraphic
 * comes first and is accepted once; Dismiss ends the listening and the particles.
 */
#include "cards/character/SpineAnimEventHandler.h"

#include "core/StringExtensions.h"
#include "core/audio/AudioManagerService.h"
#include "engine/Letters.h"
#include "engine/motion/Particles.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(SpineAnimEventHandler);

using String_Extensions::Trim;

SpineAnimEventHandler::ParticleEvent SpineAnimEventHandler::ParticleEvent::Parse(
    std::string_view description) {
  const std::string text = Trim(description);
  size_t end = text.find_first_of(" ,");
  // Without a separator the end is npos, and the whole text is the effect.
  ParticleEvent event{.effect = text.substr(0, end)};
  if (event.effect.starts_with('@')) return {};  // a layer, and nothing to put there
  while (end != text.npos) {
    const size_t start = end + 1;
    end = text.find_first_of(" ,", start);
    // In "Spark hand @over" the pieces are hand, the bone, and @over, the layer; a later piece of
    // the same kind replaces an earlier one. For the last piece end is npos, and substr stops
    // where the text does.
    const std::string piece = text.substr(start, end - start);
    if (piece.starts_with('@')) {
      event.layer = piece.substr(1);
    } else {
      event.bone = piece;  // even an empty one, as between ", "
    }
  }
  return event;
}

void SpineAnimEventHandler::SetSkeletonGraphic(Skeleton& skeleton, Object* stopParent,
                                               const LayerRoots& layerRoots, bool maskable) {
  if (_skeletonGraphic) return LogError("modifying skeleton graphic is not allowed");
  _skeletonGraphic = skeleton;
  _stopParent = stopParent;
  _layerRoots = layerRoots;
  _maskable = maskable;
  skeleton.happened.Add(this, &SpineAnimEventHandler::OnEvent);
}

void SpineAnimEventHandler::Dismiss() {
  // Comes before the effects go, so that no event can start another one in between.
  if (_skeletonGraphic) _skeletonGraphic->happened.Remove(*this);
  StopPersistentParticles(true);
  Destroy();
}

void SpineAnimEventHandler::OnEvent(const SkeletonAnimations::Event& event) {
  if (event.text.starts_with('!')) {
    PlaySkeleton(Trim(event.text.substr(1)));
  } else if (event.text.starts_with('*')) {
    const auto wanted = ParticleEvent::Parse(event.text.substr(1));
    if (wanted.effect.empty()) return;
    if (InLowerCase(event.name).find("stop") == std::string::npos) {
      StartParticles(event.text, wanted);
    } else {
      // A stop without a start makes an empty slot, and Stop leaves that alone.
      Stop(_persistentFX[event.text], false);
    }
  } else if (event.name.starts_with(kInjectedPrefix)) {
    GetService<AudioManagerService>()->Play(event.text);
  } else {
    const Ref<SkeletonPlay> playing = _skeletonGraphic->Current();
    LogWarning("Unhandled animation event \"{}\" in \"{}\" of {}: \"{}\"", event.name,
               playing ? playing->Animation() : "", _skeletonGraphic->Data()->name, event.text);
  }
}

void SpineAnimEventHandler::PlaySkeleton(const std::string& name) {
  Assets::Load<SkeletonData>("VFX/" + name + "_SkeletonData")
      .Then([character = _skeletonGraphic, name](const AssetHandle<SkeletonData>& load) {
        // The load may finish after the character is gone, so the callback holds a Ref to it and
        // asks first.
        if (!character || !load.Result()) return;
        Object& effect = Object::Create("EventFX_" + name, character->GetObject().Parent());
        effect.GetRect().SetWorldPosition(character->GetRect().WorldPosition());
        Skeleton& skeleton = effect.Add<Skeleton>();
        skeleton.SetBlocksTouches(false);
        skeleton.SetData({load.Result()});
        const Ref<SkeletonPlay> spawn = skeleton.Play("spawn");
        // Without a spawn animation nothing would ever complete and remove the effect.
        if (!spawn) return effect.Destroy();
        spawn->OnComplete(&skeleton, [&effect] { effect.Destroy(); });
      });
}

Object& SpineAnimEventHandler::ParentFor(const std::string& layer) const {
  const eLayerDepth depth = layer == "under"  ? eLayerDepth::Under
                            : layer == "over" ? eLayerDepth::Over
                            : layer == "top"  ? eLayerDepth::Top
                                              : eLayerDepth::None;
  Object& character = _skeletonGraphic->GetObject();
  if (depth == eLayerDepth::None && !layer.empty()) {
    LogError("AnimEvent with layer code @{} is invalid. From {}", layer, character.Name());
  }
  // A known layer whose node is missing ends up beside the character without a message, an unknown
  // one after the error above.
  if (const Rect* root = _layerRoots.GetTransformFromDepth(depth)) return root->GetObject();
  return character.Parent() ? *character.Parent() : character;
}

void SpineAnimEventHandler::StartParticles(const std::string& text, const ParticleEvent& wanted) {
  // The callback keeps a reference to this slot, so entries must stay in place while a load runs.
  EffectSlot& slot = _persistentFX[text];
  // A repeated event, as from a looping animation, doesn't double the effect.
  if (slot.IsTaken()) return;
  slot.Show(*this, ParentFor(wanted.layer), "VFX/" + wanted.effect,
            [this, &slot, wanted](Object& effect) {
              auto* particles = effect.Get<Particles>();
              if (!_skeletonGraphic || !particles) return slot.Clear();
              // One that ends by itself can't be stopped, and may come again at once.
              if (!particles->looping && particles->stopAction == Particles::StopAction::Destroy) {
                slot.Detach();
              }
              SetUpParticles(effect, wanted);
            });
}

void SpineAnimEventHandler::SetUpParticles(Object& effect, const ParticleEvent& wanted) {
  effect.SetName(wanted.effect);
  effect.GetRect().SetWorldPosition(_skeletonGraphic->GetRect().WorldPosition());
  if (!wanted.bone.empty()) effect.Add<BoneFollower>().Follow(*_skeletonGraphic, wanted.bone);
  if (!wanted.layer.empty()) {
    for (Particles* each : effect.FindAll<Particles>(Search::All)) each->SetMaskable(_maskable);
  }
  // StartParticles has made sure that the effect itself has them.
  Particles& particles = *effect.Get<Particles>();
  particles.Clear();
  particles.Play();
}

void SpineAnimEventHandler::Stop(EffectSlot& slot, bool immediately) {
  // Detaching frees the slot at once, so the same text can start anew while the old particles
  // fade.
  if (Object* effect = slot.Detach()) {
    StopPersistentParticleSystem(*effect->Get<Particles>(), immediately);
  }
}

void SpineAnimEventHandler::StopPersistentParticles(bool inImmediately) {
  // The slots stay: a load under way looks at its own when it ends.
  for (auto& [text, slot] : _persistentFX) Stop(slot, inImmediately);
}

void SpineAnimEventHandler::StopPersistentParticleSystem(Particles& particles, bool inImmediately) {
  // Set before the emission stops, so that the object goes by itself once its last particles have.
  particles.stopAction = Particles::StopAction::Destroy;
  if (inImmediately) {
    particles.StopAndClear();
    return particles.GetObject().Destroy();
  }
  particles.StopEmitting();
  // Leftover particles keep their place in the world under the new parent while they fade, and
  // then stop following the bone.
  if (_stopParent) particles.GetObject().SetParent(_stopParent.Get(), Keep::World);
  if (auto* follower = particles.Get<BoneFollower>()) follower->SetEnabled(false);
}
