#pragma once

#include <functional>
#include <vector>

#include "ui/screens/Toastable.h"

class Button;

enum class eToastStage { None, Preparing, Entering, Presenting, Exiting };
enum class eToastEdge { Left, Right };

/// A banner in the lower third of the screen, over which results pass one after another. A tap
/// sends the present one away.
class ToastScreen : public Component {
 public:
  struct ToastRecord {
    Ref<IToastable> Toastable;
    std::function<void()> OnInitialize;  ///< fills it, just before it is prepared
  };
  struct ToastsCommand {
    std::vector<ToastRecord> ToastableRecords;
    void Add(IToastable* toastable, std::function<void()> onInitialize = {}) {
      ToastableRecords.push_back({toastable, std::move(onInitialize)});
    }
  };

  /// Toasts that are still passing stop where they are.
  TaskHandle ShowToasts(ToastsCommand command);
  void ToggleAllToasts(bool state);
  /// Just outside the banner.
  Vec3 GetLocalPositionForToastEdge(const Rect& target, eToastEdge edge) const;

  void Created() override;
  void Enabled() override;

 private:
  Task Toasts(ToastsCommand command);
  Task ShowToast(Ref<IToastable> toastable, std::function<void()> onInitialize);
  void OnTap();
  void PlaySound(const char* name) const;

  // Set in the template.
  Seconds _waitShort = 0.33;  // each movement
  Seconds _waitLong = 1.5;    // after each toast
  Ref<Rect> _widgetToast;     // the banner
  Ref<Button> _buttonFullscreen;
  // The screen's own toasts, as far as the template has them.
  Ref<Object> _widgetRatingBar = MayBeMissing;
  Ref<Object> _widgetTavos = MayBeMissing;
  Ref<Object> _widgetHardCurrency = MayBeMissing;
  Ref<Object> _widgetCurrencyActivation = MayBeMissing;
  Ref<Object> _widgetTokens = MayBeMissing;
  Ref<Object> _widgetNewCard = MayBeMissing;
  Ref<Object> _widgetNewProfessional = MayBeMissing;
  Ref<Object> _widgetDiscoveryRoad = MayBeMissing;
  Ref<Object> _widgetFtue = MayBeMissing;

  TaskHandle _routine;
  eToastStage _toastStage = eToastStage::None;
  bool _requestSpeedUp = false;

  BOOST_DESCRIBE_CLASS(ToastScreen, (Component), (), (),
                       (_waitShort, _waitLong, _widgetToast, _buttonFullscreen, _widgetRatingBar,
                        _widgetTavos, _widgetHardCurrency, _widgetCurrencyActivation, _widgetTokens,
                        _widgetNewCard, _widgetNewProfessional, _widgetDiscoveryRoad, _widgetFtue))
};
