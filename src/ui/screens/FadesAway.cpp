#include "ui/screens/FadesAway.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"

REGISTER_COMPONENT(FadesAway);

void FadesAway::Begin(Object& screen) {
  if (screen.Get<FadesAway>()) return;
  if (!screen.IsActiveInHierarchy()) return screen.Destroy();
  auto& end = screen.Add<FadesAway>();
  auto& group = screen.GetOrAdd<GroupFade>();
  group.SetBlocksTouches(false);
  FadeTo(group, 0, 0.2).Unscaled().OnEnd(&end, [&end] { end.GetObject().Destroy(); });
}
