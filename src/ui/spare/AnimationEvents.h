#pragma once

#include <map>
#include <string>

#include "engine/reflect/Call.h"
#include "engine/scene/Event.h"

class Image;
class Text;

// What clips of an `Animator` move and call beyond the fields of a node.

/// Closes and opens a screen of stripes: a clip moves `stripeThickness` from 0 (nothing) to 1
/// (all). The image has the shader "Stripes"; its own thickness holds until this one changes.
class ScreenStripeMaterialAnimator : public Component {
 public:
  void Enabled() override { ShowThickness(); }
  void EachFrame() override { ShowThickness(); }

  float stripeThickness = 0.4f;

 private:
  void ShowThickness();

  Ref<Image> _img = MayBeMissing;

  float cachedStripeThickness = 0.4f;

  BOOST_DESCRIBE_CLASS(ScreenStripeMaterialAnimator, (Component), (stripeThickness), (), (_img))
};

/// Gives a text the outline and shadow of another text style.
class AnimatorSetTMPMaterial : public Component {
 public:
  void SetMaterial(const std::string& material);

 private:
  Ref<Text> _text = MayBeMissing;

  BOOST_DESCRIBE_CLASS(AnimatorSetTMPMaterial, (Component), (SetMaterial), (), (_text))
};

/// Lets a clip end with its object switched off, and tells others.
class MechanimAnimationEvents : public Component {
 public:
  void DeactivateSelf();

  Event<> DeactivateCallbacks;

 private:
  BOOST_DESCRIBE_CLASS(MechanimAnimationEvents, (Component), (DeactivateSelf, DeactivateCallbacks),
                       (), ())
};

/// Calls with names of their own, so that clips stay as they are when a template changes what
/// happens: `"methods": { "Boom": ["@Sparks.Particles.Emit", 20] }`.
class AnimationEventPassthrough : public Component {
 public:
  /// A name without a call does nothing.
  void CallMethod(const std::string& key);

 private:
  std::map<std::string, Call> methods;

  BOOST_DESCRIBE_CLASS(AnimationEventPassthrough, (Component), (CallMethod), (), (methods))
};
