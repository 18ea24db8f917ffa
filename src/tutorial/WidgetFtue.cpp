/*
 * Lets a hint take its turn as a toast, which lasts until Explained returns.
 */
#include "tutorial/WidgetFtue.h"

#include "engine/reflect/Register.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(WidgetFtue);

Task WidgetFtue::PrepareRoutine() {
  co_return;
}

Task WidgetFtue::PresentRoutine() {
  co_await Explained(*this, _key);
}
