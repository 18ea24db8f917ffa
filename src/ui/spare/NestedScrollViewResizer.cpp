#include "ui/spare/NestedScrollViewResizer.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Layout.h"

REGISTER_COMPONENT(NestedScrollViewResizer);

Task NestedScrollViewResizer::Resize() {
  // The screen needs a moment to fill the list.
  co_await EndOfFrame();
  co_await EndOfFrame();
  auto* element = Get<LayoutElement>();
  if (!element || !_content) co_return;
  element->SetPreferredHeight(std::min(element->PreferredHeight(), _content->Height()));
}
