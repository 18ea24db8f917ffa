#pragma once

#include <optional>

#include "engine/motion/Tween.h"
#include "engine/scene/Event.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"

class Image;
class Text;

/// A number. It can count to a new value, with a sound at each step; when it was off meanwhile, it
/// counts when it comes back.
class TextIntDataObserver : public DataObserver<IntDataElement> {
 public:
  void LanguageChanged() override {
    if (_data) Draw();
  }

 protected:
  void UpdateState() override;
  void ObserverOnEnable() override;

 private:
  void CountTo(int32_t value);
  void Draw();
  void PlayTick(int32_t start);

  Ref<Text> _valueText = MayBeMissing;
  /// The number stands for its "{0}".
  std::string _format;
  std::string _numberFormat = "N0";
  Seconds _animateDuration = 0;

  /// Of the UI's sounds. The parameter follows the number, from `min` up to `max` at most.
  std::string _sfxSoundName;
  std::string _sfxParameterName;
  int32_t _sfxParameterMin = 0;
  int32_t _sfxParameterMax = 0;

  int32_t _currentValue = 0;
  Tween _counting;

  BOOST_DESCRIBE_CLASS(TextIntDataObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _valueText, _format, _numberFormat, _animateDuration,
                        _sfxSoundName, _sfxParameterName, _sfxParameterMin, _sfxParameterMax))
};

/// A bar between two numbers. It tells how full it is, then whether it is full or empty.
class FillDataObserver : public DataObserver<IntDataElement> {
 public:
  /// From the next value on.
  void SetRange(int32_t min, int32_t max) {
    _min = min;
    _max = max;
  }

  Event<float> OnValueChanged;
  Event<> OnFull;
  Event<> OnEmpty;

 private:
  void UpdateState() override;

  Ref<Image> _fill = MayBeMissing;
  int32_t _min = 0;
  int32_t _max = 100;

  BOOST_DESCRIBE_CLASS(FillDataObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _fill, _min, _max, OnValueChanged, OnFull, OnEmpty))
};

/// A bar with its numbers, "3/10 wins"; beyond the goal it says "COMPLETE".
class ProgressBarObserver : public DataObserver<ProgressDataElement> {
  void UpdateState() override;
  void ObserverOnEnable() override;
  Task MoveFill();
  std::string Label() const;

  Ref<Image> _fill = MayBeMissing;
  Ref<Text> _progressText = MayBeMissing;
  /// Whether the bar glides to its new value.
  bool _tweenFill = false;
  std::string _progressSuffix;
  /// Shows the numbers in thousands, say.
  int32_t _progressTextDenominator = 1;

  std::optional<float> _target;
  TaskHandle _moving;

  BOOST_DESCRIBE_CLASS(ProgressBarObserver, (DataObserver<ProgressDataElement>), (), (),
                       (_dataTag, _fill, _progressText, _tweenFill, _progressSuffix,
                        _progressTextDenominator))
};
