/*
 * Plays a list of toasts one after another in a banner that grows from no height and shrinks back
 * at the end. `ShowToasts` switches the screen on and starts `Toasts` in place of any earlier run;
 * that awaits `ShowToast` for each record in turn. The task and `OnTap` share `_toastStage` and
 * `_requestSpeedUp`: a tap moves the stage on, and the waiting task notices it.
 */
#include "ui/screens/ToastScreen.h"

#include "core/audio/AudioManagerService.h"
#include "engine/Log.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/controls/Control.h"

REGISTER_COMPONENT(ToastScreen);

namespace {
constexpr float kBannerHeight = 140;
}

void ToastScreen::Created() {
  _buttonFullscreen->clicked.Add(this, &ToastScreen::OnTap);
}

void ToastScreen::Enabled() {
  ToggleAllToasts(false);
  _widgetToast->SetSize(Axis::Vertical, 0);
}

void ToastScreen::ToggleAllToasts(bool state) {
  for (const Ref<Object>& widget :
       {_widgetRatingBar, _widgetTavos, _widgetHardCurrency, _widgetCurrencyActivation,
        _widgetTokens, _widgetNewCard, _widgetNewProfessional, _widgetDiscoveryRoad, _widgetFtue}) {
    if (widget) widget->SetActive(state);
  }
}

Vec3 ToastScreen::GetLocalPositionForToastEdge(const Rect& target, eToastEdge edge) const {
  // Half of each width: a banner of 1000 and a toast of 400 give 700 to either side, where their
  // edges just meet if both are centred.
  const float distance = (_widgetToast->Width() + target.Width()) / 2;
  return {edge == eToastEdge::Left ? -distance : distance, 0, 0};
}

TaskHandle ToastScreen::ShowToasts(ToastsCommand command) {
  GetObject().SetActive(true);
  _routine.Stop();
  return _routine = Run(Toasts(std::move(command)));
}

Task ToastScreen::Toasts(ToastsCommand command) {
  if (command.ToastableRecords.empty()) {
    GetObject().SetActive(false);
    co_return;
  }
  // All views are hidden before the banner opens, so none shows ahead of its turn; `ShowToast`
  // switches each on.
  for (const ToastRecord& record : command.ToastableRecords) {
    Object* view = record.Toastable ? record.Toastable->ViewObject() : nullptr;
    if (view) view->SetActive(false);
  }
  PlaySound("Lower Third Appear");
  co_await ResizeTo(*_widgetToast, {0, kBannerHeight}, _waitShort).From(Vec2{0, 0});

  _toastStage = eToastStage::None;
  for (const ToastRecord& record : command.ToastableRecords) {
    // A record that can't be shown is logged and skipped, and the others still have their turn.
    if (!record.Toastable) {
      LogError("Null toastable in Toast_Coroutine.");
    } else if (!record.Toastable->ViewObject()) {
      LogError("IToastable implementing classes must be part of a UI hiearchy.");
    } else {
      co_await ShowToast(record.Toastable, record.OnInitialize);
    }
  }

  PlaySound("Lower Third Close");
  co_await ResizeTo(*_widgetToast, {0, 0}, _waitShort);
  GetObject().SetActive(false);
}

Task ToastScreen::ShowToast(Ref<IToastable> toastable, std::function<void()> onInitialize) {
  // Cleared for each toast, so that a tap hurries only the one it was meant for.
  _requestSpeedUp = false;
  const Ref<Rect> view = toastable->ViewObject()->GetRect();
  view->GetObject().SetActive(true);
  const bool slides = toastable->SlidesIn();
  // This comes before the filling and preparing, so both happen while the toast is still outside
  // the banner.
  if (slides) view->SetLocalPosition(GetLocalPositionForToastEdge(*view, eToastEdge::Left));
  _toastStage = eToastStage::Preparing;
  if (onInitialize) onInitialize();
  PlaySound("Stat Whoosh");
  co_await toastable->PrepareRoutine();

  const Ref<GroupFade> group = view->GetObject().Find<GroupFade>(Search::All);
  if (slides) {
    _toastStage = eToastStage::Entering;
    const Sequence entry = Sequence(this).Append(MoveTo(*view, {0, 0}, _waitShort));
    if (group) entry.Join(FadeTo(*group, 1, _waitShort).From(0.f));
    co_await entry;
  }

  _toastStage = eToastStage::Presenting;
  // After a tap it goes on unseen.
  const TaskHandle presentation = Run(toastable->PresentRoutine());
  // Ends with whichever comes first: the presentation is over, or `OnTap` has changed the stage.
  co_await Until([this, presentation] {
    return _toastStage != eToastStage::Presenting || !presentation.Running();
  });
  // Needed when the presentation ended by itself. From here `OnTap` ignores taps, so
  // `_requestSpeedUp` can't change between the exit and the pause.
  _toastStage = eToastStage::Exiting;

  if (slides) {
    // With the default of 0.33 seconds a tap shortens the exit to 0.165, and the long pause at the
    // end is left out.
    const Seconds length = _requestSpeedUp ? _waitShort / 2 : _waitShort;
    const Vec3 edge = GetLocalPositionForToastEdge(*view, eToastEdge::Right);
    const Sequence exit = Sequence(this).Append(MoveTo(*view, edge.Flat(), length));
    if (group) exit.Join(FadeTo(*group, 0, length));
    PlaySound("Stat Whoosh");
    co_await exit;
    view->GetObject().SetActive(false);
  }
  if (!_requestSpeedUp) co_await Pause(_waitLong);
}

void ToastScreen::OnTap() {
  // A tap while a toast is prepared, enters or leaves has no effect, nor has a second tap on the
  // same one.
  if (_toastStage != eToastStage::Presenting) return;
  _toastStage = eToastStage::Exiting;
  _requestSpeedUp = true;
}

void ToastScreen::PlaySound(const char* name) const {
  GetService<AudioManagerService>()->PlayerSfxUIPostGameScreen(name);
}
