#pragma once

#include <functional>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

class Image;
class Text;

/// A countdown: a picture that empties, the seconds beside it if there is a text, and something
/// that happens at the end. It runs on while the game's time stands still, and in the background.
class WidgetFillTimer : public Component {
 public:
  /// Begins anew, instead of a countdown that is under way.
  void StartTimer(Seconds duration, std::function<void()> onFinish) {
    StartTimer(duration, duration, std::move(onFinish));
  }
  /// Goes on where another one was, with this much `left`.
  void StartTimer(Seconds duration, Seconds left, std::function<void()> onFinish);
  /// It stays where it is, and nothing happens at the end.
  void StopTimer() { _emptying.Stop(); }

  Seconds Duration() const { return _duration; }
  /// What is left.
  Seconds Current() const { return _current; }
  const std::function<void()>& OnFinish() const { return _onFinish; }

  void Enabled() override;
  void Disabled() override;

 private:
  Task Empty();
  void ShowTime(Seconds left);
  void Finish();
  void SwitchText(bool on);

  Ref<Image> _timerImageFill;
  Ref<Text> _timerText = MayBeMissing;

  Seconds _duration = 0;
  Seconds _current = 0;
  std::function<void()> _onFinish;
  TaskHandle _emptying;

  BOOST_DESCRIBE_CLASS(WidgetFillTimer, (Component), (StopTimer), (), (_timerImageFill, _timerText))
};
