#include "ui/spare/OnVisibleInViewport.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Camera.h"

REGISTER_COMPONENT(OnVisibleInViewport);

Task OnVisibleInViewport::RunTask(Box inViewportTarget, std::function<void()> inOnVisible) {
  SetEnabled(true);
  while (IsEnabled()) {
    co_await Pause(0.33);
    if (!IsEnabled()) co_return;
    const Vec2 place = ViewOf(GetRect()).WorldToViewport(GetRect().WorldPosition());
    if (!inViewportTarget.Contains(place)) continue;
    SetEnabled(false);
    inOnVisible();
  }
}
