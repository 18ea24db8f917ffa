/*
 * Lets a toggle change a picture or turn an object over.
 */
#include "ui/spare/ToggleGraphics.h"

#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Toggle.h"

REGISTER_COMPONENT(ToggleImageSwap);
REGISTER_COMPONENT(ToggleFlipGraphic);

void ToggleImageSwap::Created() {
  // A toggle on the same object takes precedence over the one from the template.
  if (Toggle* beside = Get<Toggle>()) toggle = beside;
  if (toggle) toggle->changed.Add(this, &ToggleImageSwap::SwapImage);
}

void ToggleImageSwap::Started() {
  // Shows the right picture before the toggle has changed at all.
  if (toggle) SwapImage(toggle->IsOn());
}

void ToggleImageSwap::SwapImage(bool value) {
  if (!target) return LogWarning("No target set for image: {}", GetObject().Name());
  target->SetSprite(value ? onSprite : offSprite);
}

void ToggleFlipGraphic::OnToggle(bool) {
  // The value plays no part: each call negates the chosen axes, so a second call restores them.
  const Vec3 scale = GetRect().Scale();
  GetRect().SetScale(Vec3(flipX ? -scale.x : scale.x, flipY ? -scale.y : scale.y, scale.z));
}
