#pragma once

#include <map>

#include "cards/character/LayerRoots.h"
#include "engine/motion/Skeleton.h"
#include "ui/kit/effects/EffectSlot.h"

class Particles;

/// Turns the events of a character's animations into what is seen and heard, so that artists add
/// effects without code. An event is `[time, name, text]`:
///
///     [0.2, "puff", "!Puff"]
///     [0.2, "glow", "*FX_Glow armLeft @over"]
///     [0.9, "stop glow", "*FX_Glow armLeft @over"]
///     [0.2, "sfx_hop", "event:/Friends/Hop"]
///
/// The first makes the skeleton "VFX/Puff" play its "spawn". The second starts the particles
/// "VFX/FX_Glow" at a bone, on a layer; if they last, the third ends them, with the same text. The
/// fourth is a sound.
class SpineAnimEventHandler : public Component {
 public:
  static constexpr std::string_view kInjectedPrefix = "sfx_";

  /// What the text of a particle event says, without its star.
  struct ParticleEvent {
    std::string effect, bone, layer;
    static ParticleEvent Parse(std::string_view description);
  };

  /// Once. Effects that were stopped fade out under `stopParent`.
  void SetSkeletonGraphic(Skeleton& skeleton, Object* stopParent, const LayerRoots& layerRoots,
                          bool maskable);
  void StopPersistentParticles(bool inImmediately);
  void StopPersistentParticleSystem(Particles& particles, bool inImmediately);
  /// It hears nothing from now on, and goes with its effects.
  void Dismiss();

  void Destroyed() override { StopPersistentParticles(true); }

 private:
  void OnEvent(const SkeletonAnimations::Event& event);
  void PlaySkeleton(const std::string& name);
  void StartParticles(const std::string& text, const ParticleEvent& wanted);
  void SetUpParticles(Object& effect, const ParticleEvent& wanted);
  void Stop(EffectSlot& slot, bool immediately);
  Object& ParentFor(const std::string& layer) const;

  Ref<Skeleton> _skeletonGraphic;
  Ref<Object> _stopParent;
  LayerRoots _layerRoots;
  bool _maskable = true;
  std::map<std::string, EffectSlot> _persistentFX;  // by the event's text

  BOOST_DESCRIBE_CLASS(SpineAnimEventHandler, (Component), (), (), ())
};
