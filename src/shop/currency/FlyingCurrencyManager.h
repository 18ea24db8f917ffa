#pragma once

#include <functional>

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/shop/CurrencyWidgets.h"

class FlyingCurrencyManager;
class Image;
class Particles;

/// One icon on its way: it bursts out, hangs in the air for a moment, and curves into the counter.
class CurrencyFlyTo : public Component {
 public:
  using Hit = std::function<void()>;

  Image& Icon() const { return *_currencyObject; }
  /// `burstRadius` is a share of the screen's width.
  void DoBurstAndFlight(Vec3 origin, FlyingCurrencyManager& target, float burstRadius,
                        Seconds duration, Hit onHit);
  void FlyToTarget(Vec3 pausePoint, FlyingCurrencyManager& target, Seconds duration, Hit onHit);

 private:
  Ref<Image> _currencyObject;
  float _arrivalScale = 1;

  BOOST_DESCRIBE_CLASS(CurrencyFlyTo, (Component), (), (), (_currencyObject, _arrivalScale))
};

/// What the player has gained bursts from the middle of the screen and flies into the counter that
/// this sits on: the more it is, the more icons, and the longer they take. `FlyCurrencyToBank`
/// starts it.
class FlyingCurrencyManager : public Component {
 public:
  /// Icons are flying, or have only just landed.
  bool Presenting() const { return _presentation.Running(); }
  // What the counter holds back until then; each replaces the one before.
  void SetPresentCompleteVisibilityAction(std::function<void()> action) {
    _presentCompleteVisibility = std::move(action);
  }
  void SetPresentCompleteLayeringAction(std::function<void()> action) {
    _presentCompleteLayering = std::move(action);
  }

  int GetDesiredNumParticles(int32_t amount) const;
  Seconds GetCeilingAnimationTime(int32_t amount) const { return Share(amount) + 1; }
  /// In the world. Off the screen while the counter is hidden.
  Vec3 GetFlyToDestination() const;

  void Enabled() override;
  void Destroyed() override;

 private:
  struct Flight {
    Seconds delay;
    Seconds duration;
    float burstRadius;
    bool hits;
    bool isHeard;
  };

  void OnFlyCurrencyToBank(const FlyCurrencyToBank& event);
  /// Of what is a lot: 0 to 1.
  float Share(int32_t amount) const;
  Task SpawnIcons(int32_t amount, bool isHeard);
  Task FlyIcon(Flight flight);
  void Hit(bool isHeard);
  Task Present(int32_t amount);
  Object& Sky();

  // Set in the template. Without a currency it takes that of the counter beside it.
  Currency _currencyType = Currency::Unknown;
  Template<> _skyTemplate;
  Template<CurrencyFlyTo> _iconTemplate;
  Template<Particles> _hitTemplate;
  Ref<Image> _particleTarget;  // the counter's icon: those that fly look like it
  Ref<Rect> _hiddenTarget;
  int32_t _lotsOfCurrency = 500;
  int _minParticles = 2;
  int _maxParticles = 20;

  Ref<Object> _sky;          // where icons fly: over all screens, and not hidden with the counter
  TaskHandle _presentation;  // the latest
  std::function<void()> _presentCompleteVisibility;
  std::function<void()> _presentCompleteLayering;

  BOOST_DESCRIBE_CLASS(FlyingCurrencyManager, (Component), (), (),
                       (_currencyType, _skyTemplate, _iconTemplate, _hitTemplate, _particleTarget,
                        _hiddenTarget, _lotsOfCurrency, _minParticles, _maxParticles))
};
