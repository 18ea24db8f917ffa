/*
 * Small components for animation clips to drive: they pass an animated number to an image's
 * material, set a text's font material, switch their object off and raise an event, or invoke a
 * call stored under a key.
 */
#include "ui/spare/AnimationEvents.h"

#include "engine/draw/Material.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(ScreenStripeMaterialAnimator);
REGISTER_COMPONENT(AnimatorSetTMPMaterial);
REGISTER_COMPONENT(MechanimAnimationEvents);
REGISTER_COMPONENT(AnimationEventPassthrough);

void ScreenStripeMaterialAnimator::ShowThickness() {
  const float larger = std::max(std::abs(stripeThickness), std::abs(cachedStripeThickness));
  // The tolerance is relative: around 0.4, changes up to 0.0000004 count as none.
  if (std::abs(stripeThickness - cachedStripeThickness) <= 1e-6f * larger) return;
  if (!_img) _img = Get<Image>();
  if (!_img || !_img->GetMaterial()) return;
  _img->OwnMaterial().SetFloat("Stripe_Thickness", stripeThickness);
  // Stored only once the material has the value, so while the image or material is missing each
  // frame tries again.
  cachedStripeThickness = stripeThickness;
}

void AnimatorSetTMPMaterial::SetMaterial(const std::string& material) {
  if (_text) _text->SetFontMaterial(material);
}

void MechanimAnimationEvents::DeactivateSelf() {
  GetObject().SetActive(false);
  DeactivateCallbacks.Raise();
}

void AnimationEventPassthrough::CallMethod(const std::string& key) {
  const auto found = methods.find(key);
  // By value: it may fill the list anew.
  if (found != methods.end()) Call(found->second).Invoke();
}
