#include "ui/loading/Sunrise.h"

#include "engine/motion/Skeleton.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(Sunrise);

namespace {
/// A share of the way that is left, so that steps of a download become one movement.
float Approach(float now, float goal, float perSecond, Seconds passed) {
  return now + (goal - now) * std::min(1.f, perSecond * float(passed));
}
}  // namespace

void Sunrise::ObserverOnEnable() {
  _height = 0;
  _place = 0.5f;
  Show();
}

void Sunrise::UpdateState() {
  const double all = double(TypedData()->Max());
  const double share = all > 0 ? double(TypedData()->Progress()) / all : 0;
  _loaded = float(std::clamp(share, 0.0, 1.0));
}

void Sunrise::EachFrame() {
  const Seconds passed = GetWorld().Time().unscaledDelta;
  const bool measures = _tube->IsActive();
  _height =
      measures ? Approach(_height, _loaded, 5, passed) : Approach(_height, 0.9f, 0.3f, passed);
  _place = Approach(_place, measures ? _loaded : 0.5f, 5, passed);
  if (std::exchange(_runs, measures) != measures) {
    _runner->Play(measures ? "run" : "idle", Skeleton::Repeat::Yes);
  }
  Show();
}

void Sunrise::Show() {
  _sky->SetAnchoredPosition({0, _rise * _height});
  // The runner may still be on the way from where he has waited.
  _juice->SetAnchorMax({std::min(_place, _loaded), 1});
  _percent->SetText(fmt::format("{:.0f}%", _loaded * 100));
  // All of the runner stays on the screen.
  const float place = std::clamp(_place, 0.1f, 0.9f);
  _runner->GetRect().SetAnchors({place, 1}, {place, 1});
}
