/*
 * Lets icons of a currency fly to its counter when a gain is announced. OnFlyCurrencyToBank checks
 * the currency and starts two tasks side by side: SpawnIcons sends out the icons, and Present
 * waits until they and the balance have arrived before it runs the completion actions. An icon
 * first bursts away from the origin, pauses there and then flies along a bent path, asking the
 * manager for the destination. The icons and hit effects live in a shared sky under the outermost
 * UI root, which the manager creates when first needed and destroys with itself.
 */
#include "shop/currency/FlyingCurrencyManager.h"

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "engine/Random.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Particles.h"
#include "engine/motion/Path.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Camera.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiRoot.h"
#include "shop/currency/WidgetCurrency.h"

REGISTER_COMPONENT(CurrencyFlyTo);
REGISTER_COMPONENT(FlyingCurrencyManager);

namespace {
/// Of an icon's time; the rest is its flight.
constexpr double kBurstShare = 0.43;
/// How far a flight bends, as a share of its length.
constexpr float kOrthogonalFactor = -0.1f;
constexpr Seconds kLatestStart = 0.5;
/// How long the counter stays after the first icon has landed.
constexpr Seconds kAfterglow = 1.5;
}  // namespace

void CurrencyFlyTo::DoBurstAndFlight(Vec3 origin, FlyingCurrencyManager& target, float burstRadius,
                                     Seconds duration, Hit onHit) {
  GetRect().SetWorldPosition(origin);
  const View view = ViewOf(GetRect());
  // The distance between the left and right edges gives the screen's width in world units, so
  // burstRadius is a share of that width.
  const float screenWidth = view.ViewportToWorld({1, 0.5}).x - view.ViewportToWorld({0, 0.5}).x;
  const Vec3 pause = origin + Random::Current().InUnitCircle() * (screenWidth * burstRadius);
  // Of a duration of 1 second the burst takes 0.43 and the flight 0.57.
  MoveWorldTo(*this, pause, duration * kBurstShare)
      .Ease(Ease::OutCirc)
      .OnComplete(&target, [this, &target, pause, duration, onHit = std::move(onHit)] {
        FlyToTarget(pause, target, duration * (1 - kBurstShare), onHit);
      });
}

void CurrencyFlyTo::FlyToTarget(Vec3 pausePoint, FlyingCurrencyManager& target, Seconds duration,
                                Hit onHit) {
  // The destination is read after the burst, so a counter that was hidden or moved in the meantime
  // is still met.
  const Vec3 destination = target.GetFlyToDestination();
  const Vec3 middle = (pausePoint + destination) / 2;
  Vec2 side = middle.Length() > 0.00001f ? Vec2{middle.y, -middle.x} / middle.Length() : Vec2{};
  if (Random::Current().Float() > 0.5f) side = -side;
  // A way 10 units long gives a bend of -1; the side it goes to is drawn at random.
  const float bend = (destination - pausePoint).Length() * kOrthogonalFactor;
  const Vec3 control(middle.Flat() + side * bend, pausePoint.z);

  ScaleTo(*this, _arrivalScale, duration).Ease(Ease::InCirc);
  MoveAlong(*this, Path::Smooth({pausePoint, control, destination}), duration)
      .Ease(Ease::InCirc)
      .OnComplete(&target, [this, onHit = std::move(onHit)] {
        if (onHit) onHit();
        GetObject().Destroy();
      });
}

void FlyingCurrencyManager::Enabled() {
  Listen(&FlyingCurrencyManager::OnFlyCurrencyToBank);
}

void FlyingCurrencyManager::Destroyed() {
  // The sky hangs under the outermost root and not under this object, so it has to be destroyed
  // separately.
  if (_sky) _sky->Destroy();
}

float FlyingCurrencyManager::Share(int32_t amount) const {
  // At least 1, so that Share never divides by zero.
  const int32_t lots = std::max(_lotsOfCurrency, 1);
  return float(std::clamp(amount, 0, lots)) / float(lots);
}

int FlyingCurrencyManager::GetDesiredNumParticles(int32_t amount) const {
  // With 5 to 25 particles and 200 as a lot, a gain of 50 is a share of 0.25 and gives 10 icons.
  // From 200 on it stays at 25, and fractions are cut off.
  return int(float(_minParticles) + Share(amount) * float(_maxParticles - _minParticles));
}

Vec3 FlyingCurrencyManager::GetFlyToDestination() const {
  const auto* group = Get<GroupFade>();
  // A group faded out to 0 means that the counter can't be seen, and the icons go to the hidden
  // target instead.
  const Rect& target = !group || group->Alpha() > 0 ? _particleTarget->GetRect() : *_hiddenTarget;
  return target.WorldPosition();
}

void FlyingCurrencyManager::OnFlyCurrencyToBank(const FlyCurrencyToBank& event) {
  // With its own type unset, the manager takes the currency of the widget beside it.
  const auto* counter = _currencyType == Currency::Unknown ? Get<ICurrencyWidget>() : nullptr;
  if (event.CurrencyType != (counter ? counter->CurrencyType() : _currencyType)) return;
  _presentation = Run(Present(event.AmountGained));
  Run(SpawnIcons(event.AmountGained, event.PlayAudio));
}

Task FlyingCurrencyManager::Present(int32_t amount) {
  // The first icon starts at once and the last up to 0.5 seconds later, so after the last landing
  // about 1 second remains.
  co_await Pause(GetCeilingAnimationTime(amount) + kAfterglow);
  // On a slow line the icons are there before the balance.
  const auto* counter = Get<BalanceCounter>();
  if (counter && !counter->HasArrived()) {
    co_await Until([counter] { return counter->HasArrived(); });
    co_await Pause(0.5);
  }
  // The member is emptied before the call, so an action runs once, and one that it sets anew isn't
  // lost.
  if (const auto action = std::exchange(_presentCompleteVisibility, {})) action();
  if (const auto action = std::exchange(_presentCompleteLayering, {})) action();
}

Task FlyingCurrencyManager::SpawnIcons(int32_t amount, bool isHeard) {
  co_await EndOfFrame();
  const int count = GetDesiredNumParticles(amount);
  for (int i = 0; i < count; ++i) {
    const bool isFirst = i == 0, isLast = i == count - 1;
    // The first icon starts at 0 and the last at 0.5 seconds, with the others anywhere between. A
    // single icon counts as the first and starts at once.
    const float lateness = isFirst ? 0 : isLast ? 1 : Random::Current().Float();
    Run(FlyIcon({.delay = lateness * kLatestStart,
                 .duration = GetCeilingAnimationTime(amount),
                 .burstRadius = float(count - 3) / 22 * 0.4f + 0.1f,
                 .hits = isFirst || isLast,
                 .isHeard = isHeard}));
  }
}

Task FlyingCurrencyManager::FlyIcon(Flight flight) {
  co_await Pause(flight.delay);
  CurrencyFlyTo& icon = Instantiate(_iconTemplate, Sky());
  icon.Icon().SetSprite(_particleTarget->GetSprite());
  CurrencyFlyTo::Hit onHit;
  // The icons between the first and the last land without sound or effect, so a gain brings two
  // hits at most.
  if (flight.hits) onHit = [this, isHeard = flight.isHeard] { Hit(isHeard); };
  icon.DoBurstAndFlight(Sky().GetRect().WorldPosition(), *this, flight.burstRadius, flight.duration,
                        std::move(onHit));
  if (!flight.isHeard) co_return;
  GetService<AudioManagerService>()->PlaySfxUI("Currency Gain Reveal");
  co_await Pause(0.2);
  GetService<AudioManagerService>()->PlaySfxUI("Currency Gain Whoosh");
}

void FlyingCurrencyManager::Hit(bool isHeard) {
  if (isHeard) GetService<AudioManagerService>()->PlaySfxUI("Currency Gain Collect");
  Particles& effect = Instantiate(_hitTemplate, Sky());
  effect.GetRect().SetWorldPosition(GetFlyToDestination());
  // Whatever the copied effect has already emitted is cleared, so that it plays from its
  // beginning.
  effect.StopAndClear();
  effect.Play();
  if (auto* pop = _particleTarget->Get<Animator>()) pop->Trigger("Hit");
}

Object& FlyingCurrencyManager::Sky() {
  if (!_sky) _sky = Instantiate(_skyTemplate, UiRoot::Of(GetObject())->Outermost());
  return *_sky;
}
