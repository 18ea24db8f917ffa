#include "tutorial/WidgetFtue.h"

#include "engine/reflect/Register.h"
#include "tutorial/FtueService.h"

REGISTER_COMPONENT(WidgetFtue);

Task WidgetFtue::PrepareRoutine() {
  co_return;
}

Task WidgetFtue::PresentRoutine() {
  auto closed = std::make_shared<bool>(false);
  GetService<FtueService>()->ShowFtue(_key, false, [closed] { *closed = true; });
  while (!*closed) co_await EndOfFrame();
}
