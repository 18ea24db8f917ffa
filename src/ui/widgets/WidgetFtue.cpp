/*
 * Shows the explanation of its key and keeps the routine going until that is closed; without a
 * hints service it ends at once.
 */
#include "ui/widgets/WidgetFtue.h"

#include "core/UpperServices.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(WidgetFtue);

Task WidgetFtue::PrepareRoutine() {
  co_return;
}

Task WidgetFtue::PresentRoutine() {
  auto* hints = FindBeside<IFirstTimeHints>(*this);
  if (!hints) co_return;
  auto closed = std::make_shared<bool>(false);
  hints->ShowFtue(_key, false, [closed] { *closed = true; });
  while (!*closed) co_await EndOfFrame();
}
