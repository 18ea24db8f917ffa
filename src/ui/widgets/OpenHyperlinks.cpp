#include "ui/widgets/OpenHyperlinks.h"

#include "engine/device/Device.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(OpenHyperlinks);

void OpenHyperlinks::OnPointerClick(PointerEvent& event) {
  const Rect& rect = textMesh->GetRect();
  const Vec3 touched = rect.ToWorld(Vec3(ScreenToLocal(rect, event.position)));
  const std::string link = textMesh->LinkAt(touched);
  // Texts come from outside: the device opens only web pages.
  if (!link.empty()) Device::Current().OpenLink(link);
}
