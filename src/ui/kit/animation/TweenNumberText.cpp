/*
 * Counts between two whole numbers by a share that is moved from outside through
 * `animationPosition`. Setting a target rewinds the share and enables the component; `EachFrame`
 * then derives the number, writes it, ticks if it has come far enough, and disables the component
 * at the target.
 */
#include "ui/kit/animation/TweenNumberText.h"

#include <charconv>

#include "core/audio/AudioManagerService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(TweenNumberText);

void TweenNumberText::SetTargetVales(int fromValue, int targetValueIn) {
  originValue = fromValue;
  targetValue = targetValueIn;
  // From the last time: the clip is still to begin.
  animationPosition = 0;
  SetEnabled(true);
}

void TweenNumberText::SetCurrentValueAsTarget(int fromValue) {
  const std::string& text = GetText().GetText();
  int shown = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), shown);
  // The whole text must be a number: parsing "1,250" stops at the comma, which leaves a rest and
  // is refused, as is an empty text.
  if (error != std::errc() || end != text.data() + text.size()) {
    return LogError("{}: \"{}\" is no number to count to", GetObject().Name(), text);
  }
  SetTargetVales(fromValue, shown);
}

void TweenNumberText::SetSFX(std::string name, std::string param) {
  sfx = std::move(name);
  sfxParam = std::move(param);
}

void TweenNumberText::EachFrame() {
  // Both start at -1, which stands for no target yet; the text is then left alone.
  if (originValue < 0 || targetValue < 0) return SetEnabled(false);
  const float share = std::clamp(animationPosition, 0.f, 1.f);
  // Large numbers lose their last digits on the way, but not at the end.
  currentValue =
      share < 1 ? int(float(originValue) + float(targetValue - originValue) * share) : targetValue;
  GetText().SetText(std::to_string(currentValue));
  if (currentValue != lastValue) {
    // With an interval of 50, a tick at 100 is followed by the next at 151 or later. Reaching the
    // target ticks whatever the distance.
    if (currentValue - lastAudioTick > audioTickInterval || currentValue == targetValue) Tick();
    lastValue = currentValue;
  }
  if (currentValue == targetValue) SetEnabled(false);
}

void TweenNumberText::Tick() {
  lastAudioTick = currentValue;
  if (sfx.empty()) return;
  SoundInstance sound = GetService<AudioManagerService>()->PlaySfxUI(sfx);
  // Whole steps: with an interval of 100, a count of 250 sets the parameter to 2. An interval of 0
  // gives 0 instead of a division by zero.
  const int step = audioParamTickInterval ? currentValue / audioParamTickInterval : 0;
  sound.SetParameter(sfxParam, float(step));
}

Text& TweenNumberText::GetText() {
  if (!_uiText) _uiText = Get<Text>();
  return *_uiText;
}
