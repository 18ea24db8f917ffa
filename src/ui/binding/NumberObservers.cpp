/*
 * Shows numbers as text that counts, as a fill between two limits, and as a progress bar with an
 * optional label. A redraw sets where the display should go; the text's animation and the bar's
 * MoveFill can then get there over several frames, starting from what is shown now. Both pick up
 * their value again when the node is enabled.
 */
#include "ui/binding/NumberObservers.h"

#include "core/audio/AudioManagerService.h"
#include "engine/device/Format.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(TextIntDataObserver);
REGISTER_COMPONENT(FillDataObserver);
REGISTER_COMPONENT(ProgressBarObserver);

namespace {
/// Of a whole that is nothing, any part is all.
float Share(double part, double whole) {
  return whole == 0 ? float(part > 0) : float(part / whole);
}
}  // namespace

void TextIntDataObserver::UpdateState() {
  // Nothing is counted while the node is inactive; ObserverOnEnable starts it later, when it can
  // be seen.
  if (GetObject().IsActiveInHierarchy()) CountTo(TypedData()->Value());
}

void TextIntDataObserver::ObserverOnEnable() {
  if (_data) CountTo(TypedData()->Value());
}

void TextIntDataObserver::CountTo(int32_t value) {
  _counting.Stop();
  if (_animateDuration <= 0 || value == _currentValue) {
    _currentValue = value;
    return Draw();
  }
  const int32_t start = _currentValue;
  const auto show = [this, start](int32_t now) {
    _currentValue = now;
    Draw();
    PlayTick(start);
  };
  _counting = Animate(
                  this, [this] { return _currentValue; }, show, value, _animateDuration)
                  .Ease(Ease::Linear);
}

void TextIntDataObserver::Draw() {
  if (!HasTarget(_valueText)) return;
  const std::string number = Format::Number(_currentValue, _numberFormat);
  if (_format.empty()) return _valueText->SetText(number);
  _valueText->Say(_format, {number});
}

void TextIntDataObserver::PlayTick(int32_t start) {
  if (_sfxSoundName.empty()) return;
  SoundInstance tick = GetService<AudioManagerService>()->PlaySfxUI(_sfxSoundName);
  if (_sfxParameterName.empty()) return;
  // Started at 10 and now at 13, with a minimum of 2, the step is 5; counting down to 4 gives -4,
  // which is raised to 0.
  const int64_t step = int64_t(_currentValue) + _sfxParameterMin - start;
  tick.SetParameter(_sfxParameterName,
                    float(std::min<int64_t>(std::max<int64_t>(step, 0), _sfxParameterMax)));
}

void FillDataObserver::UpdateState() {
  Image& fill = Target(_fill);
  // Widened to double before subtracting, so that far limits can't overflow. A value of 30 between
  // 10 and 50 gives 20 / 40 = 0.5.
  const float amount = Share(double(TypedData()->Value()) - _min, double(_max) - _min);
  fill.SetFillAmount(std::clamp(amount, 0.f, 1.f));
  const float now = fill.FillAmount();
  OnValueChanged.Raise(now);
  constexpr float nearly = 0.000001f;
  if (now > 1 - nearly) {
    OnFull.Raise();
  } else if (now < nearly) {
    OnEmpty.Raise();
  }
}

void ProgressBarObserver::UpdateState() {
  Image& fill = Target(_fill);
  const float share = Share(double(TypedData()->Progress()), double(TypedData()->Max()));
  if (_tweenFill) {
    _target = share;
    // A running move reads _target each frame and so follows the new one; a second would move the
    // same fill as well.
    if (!_moving.Running()) _moving = Run(MoveFill());
  } else {
    fill.SetFillAmount(share);
  }
  if (_progressText) _progressText->SetText(Label());
}

void ProgressBarObserver::ObserverOnEnable() {
  if (_target && !_moving.Running()) _moving = Run(MoveFill());
}

Task ProgressBarObserver::MoveFill() {
  constexpr float kTooSmallToSee = 0.0005f;
  while (_target) {
    co_await NextFrame();
    const float now = _fill->FillAmount();
    const float left = std::clamp(*_target, 0.f, 1.f) - now;
    if (std::abs(left) < kTooSmallToSee) {
      _fill->SetFillAmount(*_target);
      _target.reset();
    } else {
      // A frame of 0.02 seconds covers a tenth of the rest: from 0.2 towards 0.7, the fill goes to
      // 0.25. The limit of 1 keeps a long frame from overshooting.
      _fill->SetFillAmount(now + left * float(std::min(GetWorld().Time().delta * 5, 1.0)));
    }
  }
}

std::string ProgressBarObserver::Label() const {
  // At least 1, so that nothing is divided by zero. A unit of 1000 turns 2500 of 5000 into "2/5",
  // and 5400 of 5000 into "5/5", not yet "COMPLETE".
  const int64_t unit = std::max(_progressTextDenominator, 1);
  const int64_t progress = TypedData()->Progress() / unit;
  const int64_t max = TypedData()->Max() / unit;
  return max < progress ? "COMPLETE" : fmt::format("{}/{}{}", progress, max, _progressSuffix);
}
