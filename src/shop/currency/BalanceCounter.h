#pragma once

#include "engine/motion/Tween.h"
#include "shop/currency/WidgetCurrencyVisibilityController.h"
#include "ui/screens/Toastable.h"

class Text;

/// What all currency counters have in common: a number, and a note beside it. When the balance
/// changes, the note says by how much and the number counts there. It is blank until the server has
/// told the balance.
class BalanceCounter : public WidgetCurrencyVisibilityController, public IToastable {
 public:
  /// For its plus button.
  void OpenShop();
  /// Nothing is being counted.
  bool IsDone() const { return !_presentation.Running(); }
  int32_t Shown() const { return _shown; }
  /// Stops the presentation where it is.
  void CleanUp();
  /// It shows the balance; else it is on its way there.
  bool HasArrived() const { return _shown == _newCount; }

  bool SlidesIn() const override { return true; }
  Task PrepareRoutine() override;
  Object* ViewObject() override { return &GetObject(); }

  void Started() override;

 protected:
  static constexpr Seconds kFadeTime = 0.33;

  /// Shows the first at once; a presentation counts from there to the second.
  void SetCounts(int32_t previous, int32_t next);
  /// Presents the way from the last balance to this one.
  void ChangeTo(int32_t balance);
  void StartPresentation();
  int32_t Delta() const { return _newCount - _prevCount; }

  // The steps of a presentation.
  void ShowNumber(int32_t number);
  void ShowNote(float height);
  /// Takes up to a second more for large gains. The note goes afterwards.
  Task Count(Seconds baseTime);
  /// The count has reached another number.
  virtual void OnCounted(int32_t shown) {}

  int32_t _prevCount = 0;
  int32_t _newCount = 0;

 private:
  void HideNote();
  void CountTo(int32_t number);

  Ref<Text> _textCount;
  Ref<Text> _textNotification;
  Color _gainColor = Color::Hex(0xFFE27A);
  Color _lossColor = Color::Hex(0xF9504A);

  int32_t _shown = 0;
  TaskHandle _presentation;
  Tween _counting;

  BOOST_DESCRIBE_CLASS(BalanceCounter, (WidgetCurrencyVisibilityController), (OpenShop), (),
                       (_textCount, _textNotification, _gainColor, _lossColor))
};
